import type { ReactNode } from 'react';
import { ExternalLink } from '../../externalLink/renderer/ExternalLink';
import { fillPhrase, type PhraseParameters } from '../../phrases/common/phrase';

const listLine = /^\s*\d+\./;
/** "1.5 mg" keeps its number: a blank must follow the full stop. */
const listNumber = /^\s*\d+\.\s+/;
/** The last link of a line; what stands before it stays as it is written. */
const linkInLine = /^(.*)<a href="([^"]*)">([^<]*)<\/\s*a>(.*)$/;

/** Values come in only now, as plain text: one that holds a link of its own makes none. */
function parseLine(line: string, values: PhraseParameters): ReactNode {
  const [, before, address, label, after] = linkInLine.exec(line) ?? [];
  if (address === undefined) return fillPhrase(line, values);
  return (
    <>
      {fillPhrase(before!, values)}
      <ExternalLink href={address} label={fillPhrase(label!, values)} />
      {fillPhrase(after!, values)}
    </>
  );
}

/**
 * The paragraphs and numbered lists of a text whose lines are paragraphs or begin with a number. The text is a phrase
 * with its placeholders still in it; `values` fill them.
 */
export function parseBody(text: string, values: PhraseParameters = {}): ReactNode[] {
  const blocks: (string | string[])[] = [];
  for (const line of text.split('\n').filter((each) => each.trim())) {
    const last = blocks.at(-1);
    if (!listLine.test(line)) blocks.push(line);
    else if (Array.isArray(last)) last.push(line);
    else blocks.push([line]);
  }
  return blocks.map((block, place) =>
    typeof block === 'string' ? (
      <p key={place}>{parseLine(block, values)}</p>
    ) : (
      <ol key={place}>
        {block.map((item) => (
          <li key={item}>{parseLine(item.replace(listNumber, ''), values)}</li>
        ))}
      </ol>
    ),
  );
}
