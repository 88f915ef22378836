import { copyFileSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startCiting } from '../../test/citingUser';
import { cancelSearchAction } from '../search/common/actions';

const program = await startCiting();
const { addWork, command, cslBridge, insert, insertAt, store, userWord, waitForIdle } = program;
const [smith, jones, miller] = [
  addWork('Smith', '2020'),
  addWork('Jones', '2019'),
  addWork('Miller', '2018'),
];

const folder = mkdtempSync(join(tmpdir(), 'reflorium-test-'));
afterAll(() => rmSync(folder, { recursive: true }));
const original = join(folder, 'thesis.docx');

beforeAll(async () => {
  const thesis = await userWord.open(['One. Two. Three.']);
  await insertAt(thesis, 'One', smith);
  await insertAt(thesis, 'Three', jones);
  thesis.save(original);
  await userWord.close(thesis);
});

const troubles = {
  'the helper dies': () => userWord.helper.kill(),
  'the formatting thread dies': () => void cslBridge.getCslWorker().terminate(),
  'the user cancels': () => void store.dispatch(cancelSearchAction()),
  'the user gives another command': () => command('AddOrEditCitation'),
  'the user closes the document': () => userWord.close(userWord.front!),
};
/** Word sends references, and has the new text in hand. */
const moments = ['sendData', 'sendFormatting'];
const cases = moments.flatMap((moment) =>
  Object.entries(troubles).map(([name, cause]) => [name, moment, cause] as const),
);

test.each(cases)(
  '%s at "%s": no citation is harmed, and the next command works',
  async (_name, moment, cause) => {
    // A file with this ending is not read beside Word, so all references have to be asked for.
    const path = join(folder, 'THESIS.DOCX');
    copyFileSync(original, path);
    const thesis = await userWord.open(path);
    thesis.clickBehind('Two');
    userWord.once(moment, cause);
    command('AddOrEditCitation');
    insert([miller]);
    await waitForIdle();

    const left = userWord.documents.includes(thesis) ? thesis : await userWord.open(path);
    await insertAt(left, 'Three', miller);
    expect(left.text).toMatch(
      /^One\(Smith 2020\)\. Two(\(Miller 2018\))?\. Three\(Miller 2018; Jones 2019\)\.\nJones, A\..*\nMiller, A\..*\nSmith, A\..*$/,
    );
    await userWord.close(left);
  },
);
