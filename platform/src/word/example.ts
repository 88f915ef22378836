import { ownFile } from '../ownFile';
import { createDocx } from './docx/createDocx';
import { OpenDocument } from './docx/OpenDocument';

/** The works that the document is about. */
export const exampleBibliography = ownFile('example/references.bib');

/** A document that tells a newcomer what to do, and has sentences that ask for citations. */
export const createExample = (): OpenDocument =>
  new OpenDocument(
    createDocx([
      { heading: 'Your first citations' },
      'Genes are written in a double helix, and today we can edit them ',
      'Whether machines think was asked before there were any ',
      'Every message can be measured, whatever it says ',
      { heading: 'How it is done' },
      '1. Put the cursor at the end of the first sentence and press “Insert citation”.',
      '2. You are asked to sign in. “Continue without account” will do, then “Finish installation”, which restarts Word. Press “Insert citation” again.',
      '3. Type “Watson”. You are asked where to cite from: press “Choose file...” and take this one:',
      exampleBibliography,
      '4. Enter takes the work that was found. Type “Doudna” and press Enter for a second one. Another Enter ends the citation.',
      '5. “Citation style” changes how all of it looks.',
    ]),
  );
