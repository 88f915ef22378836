/** The path of a copy beside the document, whatever ending that has. */
export const proposeBackupPath = (filePath: string): string =>
  filePath.replace(/(?:\.[^.\\/]+)?$/, (ending) => ` - backup${ending}`);
