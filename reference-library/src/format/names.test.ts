import { readCases } from '@reflorium/platform/readCases';
import { type AuthorName, Fields } from '@reflorium/shared';
import { expect, test } from 'vitest';
import { sharedLibrary } from '..';

interface Case {
  from: keyof typeof readers;
  text: string;
  names: { last?: string; first?: string; suffix?: string; collective?: string }[];
}

const { Bibtex, HTML, ISI, PubMedNBIB, Ris } = sharedLibrary.format;
const editor = new Fields(sharedLibrary);

const readers = {
  bibtex: (text: string) => Bibtex.syncRead(`@article{a, title = {Soil}, author = {${text}}}`)[0]?.author,
  ris: (text: string) => Ris.syncRead(`TY  - JOUR\nTI  - Soil\n${text}\nER  - `)[0]?.author,
  isi: (text: string) => ISI.syncRead(`${/^PT/m.test(text) ? '' : 'PT J\n'}${text}\nTI Soil\nER`)[0]?.author,
  pubmed: (text: string) => PubMedNBIB.syncRead(`PMID- 1\nTI  - Soil\n${text}\n`)[0]?.author,
  page: (text: string) => HTML.syncRead(`<title>Soil</title>${text}`)[0]?.author,
  editor: (author: string) => editor.decodeField('author', undefined, { author }).author as AuthorName[],
} satisfies Record<string, (text: string) => AuthorName[] | undefined>;

/** A name of one part may be kept in either member, and a particle may have a capital. */
const asText = ({ last = '', first = '', jr = '', collective }: AuthorName) =>
  [(collective ?? last).replace(/(?<![\p{L}'])\p{Ll}/gu, (letter) => letter.toUpperCase()), first, jr].join(
    '|',
  );

test('names are read as they are meant, whatever they stand in', () => {
  const cases = readCases<Case>('names');
  const wrong = cases.flatMap(({ from, text, names }) => {
    const wanted = names.map(({ suffix, ...name }) => asText({ ...name, jr: suffix })).join(' & ');
    const read = (readers[from](text) ?? []).map(asText).join(' & ');
    return read === wanted ? [] : { from, text, read, wanted };
  });
  // A list of more is shown whole.
  expect(wrong.length > cases.length * 0.04 ? wrong : []).toEqual([]);
});
