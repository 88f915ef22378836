import { ownFile } from '../ownFile';
import { createDocx } from './docx/createDocx';
import { OpenDocument } from './docx/OpenDocument';

/** The works that the document is about. */
export const exampleBibliography = ownFile('example/references.bib');

export const exampleName = 'First citations.docx';

/** Ends where the first citation belongs. */
export const firstGap = 'today we can edit them ';

/** A document with sentences that ask for citations, and a place for the bibliography. */
export const createExample = (): OpenDocument =>
  new OpenDocument(
    createDocx([
      { heading: 'Your first citations' },
      `Genes are written in a double helix, and ${firstGap}`,
      'Whether machines think was asked before there were any ',
      'Every message can be measured, whatever it says ',
      { heading: 'References' },
    ]),
  );
