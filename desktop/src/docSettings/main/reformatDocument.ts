import type { DocProcessor, WordServices } from '../../word/main/wordServices';

/** Formats a whole document for a change that the user has made in the program. False when Word gets nothing to write. */
export async function reformatDocument(document: DocProcessor, word: WordServices): Promise<boolean> {
  word.updatePluginState('FORMATTING');
  const result = await document.formatCitations();
  if (!result) word.updatePluginState('INACTIVE');
  return result?.type === 'ok';
}
