import { type ImportTarget, putIntoLibrary } from './putIntoLibrary';
import { type FileFormat, readReferenceFile } from './readReferenceFile';

/** Asks for the references of a file to be put into the library. */
export interface ImportQuestion extends ImportTarget {
  path: string;
  format: FileFormat;
}

export interface ImportAnswer {
  /** How many references the file has. Without any, the library stays as it is. */
  total: number;
  /** The ids of the references that read otherwise now. */
  changed: string[];
}

/** Answers one question after another: of two imports the later one counts. */
export function createReferenceFileAnswers() {
  let last: Promise<unknown> = Promise.resolve();

  async function importFile({ path, format, ...target }: ImportQuestion): Promise<ImportAnswer> {
    const pubs = await readReferenceFile(path, format);
    return { total: pubs.length, changed: pubs.length > 0 ? await putIntoLibrary(pubs, target) : [] };
  }

  return (question: ImportQuestion): Promise<ImportAnswer> => {
    const answer = last.then(() => importFile(question));
    last = answer.catch(() => undefined);
    return answer;
  };
}
