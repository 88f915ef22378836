import type { DocPub } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { startCiting } from '../../test/citingUser';
import { createAuthor } from '../../test/makeDocument';

const { command, seen, userWord, waitForIdle } = await startCiting();

test('hundreds of citations are formatted in place, and the text around them stays', async () => {
  const { makeReference } = createAuthor(1);
  const keep = (pub: DocPub) => ({ ...pub, _id: pub._id! });
  const references = Array.from({ length: 100 }, (_, index) => keep(makeReference(`reference ${index}`)));
  const paragraphs = Array.from({ length: 300 }, (_, index) => [
    `Sentence ${index} `,
    { references: [references[(index * 7) % 100]!], text: '(old)' },
    ' ends here.',
  ]);
  const thesis = await userWord.open(paragraphs);
  command('ReformatCitations');
  await seen(() => thesis.bibliography).toHaveLength(100);
  await waitForIdle();
  const lines = thesis.text.split('\n');
  for (const [index, line] of lines.slice(0, 300).entries()) {
    expect(line).toMatch(new RegExp(`^Sentence ${index} \\(.*(19|20)\\d\\d[a-z]?\\) ends here\\.$`));
  }
  expect(lines).toHaveLength(400);
  const asked = userWord.record.flatMap((one) =>
    one.kind === 'request' && one.name === 'sendData' ? one.request.sendData : [],
  );
  expect(asked).toMatchObject([{ rfCluster: { length: 251 } }, { rfCluster: { length: 49 } }]);
});
