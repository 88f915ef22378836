import { phrase } from '../../phrases/common/phrase';

/** The path of the file with references that the user chooses, or null. */
export async function chooseSourceFile(): Promise<string | null> {
  const { filePaths } = await doVuvudud.window.showOpenDialog({
    filters: [
      { name: phrase('settings.sources.allSupportedFiles'), extensions: ['ris', 'bib'] },
      { name: 'BibTex', extensions: ['bib'] },
      { name: 'RIS', extensions: ['ris'] },
    ],
  });
  return filePaths[0] ?? null;
}
