/** The values of a record by tag, each in the order of the file. */
export type RisRecord = Map<string, string[]>;

const isTagLine = (line: string) => /^(?:[A-Z\d]{2}|DOI)\s+-/.test(line);

/** The line without the tags at its end that only break lines or end links. */
function withoutTagsAtEnd(line: string): string {
  let rest = line.trimEnd();
  for (let at = rest.lastIndexOf('<'); /^<(?:p|br|\/a)>$/i.test(rest.slice(at)); at = rest.lastIndexOf('<')) {
    rest = rest.slice(0, at).trimEnd();
  }
  return rest;
}

/** The records of a page that shows them, as lines. */
export function _extractRis(page: string): string {
  const kept: string[] = [];
  let keeps = false;
  for (const line of page.split('\n')) {
    if (/^TY\s{2}-\s/.test(line)) keeps = true;
    if (!keeps) continue;
    kept.push(withoutTagsAtEnd(line).replace(/<A HREF="[^">]{0,2000}"[^>]{0,200}>/, ''));
    if (/^\s*<\/body>/.test(line)) keeps = false;
  }
  return kept.join('\n');
}

/**
 * Cuts a text into records, each a list of lines that begin with a tag. A record ends with its ER line; where that is
 * missing, an empty line before the next TY line ends it too. In a text without any ER line each TY line begins one.
 */
export function splitRecords(text: string): string[][] {
  const source = /^\s*<!doctype html/.test(text) ? _extractRis(text) : text;
  const records: string[][] = [];
  let record: string[] = [];
  let afterEmptyLine = false;
  const hasEnds = /^\s*ER\s+-/m.test(source);
  const close = () => {
    if (record.length > 0) records.push(record);
    record = [];
  };
  for (const raw of source.split('\n')) {
    const line = raw
      .replaceAll('\t', ' ')
      .replace(/^\s+(?=\S\S\s\s-(?:\s|$))/, '')
      .trimEnd();
    if (!line) {
      afterEmptyLine = true;
      continue;
    }
    if (/^ER\s+-/.test(line)) close();
    else if (isTagLine(line)) {
      const isNext = afterEmptyLine || (!hasEnds && !record.at(-1)?.startsWith('TY'));
      if (isNext && line.startsWith('TY')) close();
      record.push(line);
    } else if (record.length > 0) record[record.length - 1] += ` ${line.trimStart()}`;
    afterEmptyLine = false;
  }
  close();
  return records;
}

/** The values in the lines of a record. */
export function readValues(lines: readonly string[]): RisRecord {
  const values: RisRecord = new Map();
  for (const line of lines) {
    const [, tag, text = ''] = /^([A-Z\d]{2}|DOI)\s+-\s(.+)/s.exec(line.replaceAll('\u2028', ' ')) ?? [];
    const value = text.trimStart();
    if (!tag || !value || value === 'null') continue;
    const held = values.get(tag);
    if (held) held.push(value);
    else values.set(tag, [value]);
  }
  return values;
}
