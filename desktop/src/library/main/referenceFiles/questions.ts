import { isDamage } from '@reflorium/local-library';
import { type ImportTarget, putIntoLibrary } from './putIntoLibrary';
import { type FileFormat, readReferenceFile } from './readReferenceFile';

/** Asks for the references of a file to be put into the library. */
export interface ImportQuestion extends Omit<ImportTarget, 'reader'> {
  path: string;
  format: FileFormat;
}

export interface Imported {
  /** How many references the file has. Without any, the library stays as it is. */
  total: number;
  /** The ids of the references that read otherwise now. */
  changed: string[];
}

/** Nothing is imported into a damaged library. Whoever asks has to save it first. */
export type ImportAnswer = Imported | 'damaged library';

/** Answers one question after another: of two imports the later one counts. */
export function createReferenceFileAnswers(reader: string) {
  let last: Promise<unknown> = Promise.resolve();

  async function importFile({ path, format, ...target }: ImportQuestion): Promise<ImportAnswer> {
    const pubs = await readReferenceFile(path, format);
    if (pubs.length === 0) return { total: 0, changed: [] };
    try {
      return { total: pubs.length, changed: await putIntoLibrary(pubs, { ...target, reader }) };
    } catch (error) {
      // Behind the thread nobody could tell it from other errors.
      if (isDamage(error)) return 'damaged library';
      throw error;
    }
  }

  return (question: ImportQuestion): Promise<ImportAnswer> => {
    const answer = last.then(() => importFile(question));
    last = answer.catch(() => undefined);
    return answer;
  };
}
