/** The values of a record by tag, in the order in which the tags first appear. A value keeps its line ends. */
export type TaggedRecord = Map<string, string[]>;

/** What tells a format of tagged lines from the others. */
export interface TaggedFormat {
  /** A line with a tag: the tag, and what stands behind it. */
  tagLine: RegExp;
  /** Whether a tag line begins a record, given the tags read since the last one began. */
  begins(tag: string, value: string, before: { tags: ReadonlySet<string>; afterEmptyLine: boolean }): boolean;
  /** The tag of the line that ends a record. */
  end?: string;
  /** Whether lines without a tag go on with the value before them; true unless given. */
  hasLongValues?: boolean;
}

interface Entry {
  tag: string;
  lines: string[];
}

function toRecord(entries: readonly Entry[]): TaggedRecord {
  const record: TaggedRecord = new Map();
  for (const { tag, lines } of entries) {
    const value = lines.join('\n').trim();
    const held = value && record.get(tag);
    if (held) held.push(value);
    else if (value) record.set(tag, [value]);
  }
  return record;
}

/** Cuts a text into records. Its lines end with line feeds; what stands before the first tag belongs to none. */
export function readTaggedText(text: string, format: TaggedFormat): TaggedRecord[] {
  const records: TaggedRecord[] = [];
  let entries: Entry[] = [];
  let tags = new Set<string>();
  let afterEmptyLine = false;
  const close = () => {
    const record = toRecord(entries);
    if (record.size > 0) records.push(record);
    entries = [];
    tags = new Set();
  };
  for (const raw of text.split('\n')) {
    const line = raw.trimEnd();
    if (!line) {
      afterEmptyLine = true;
      continue;
    }
    const [, tag, behind = ''] = format.tagLine.exec(line) ?? [];
    const value = behind.trim();
    if (tag === undefined) {
      if (format.hasLongValues ?? true) entries.at(-1)?.lines.push(line.trimStart());
    } else if (tag === format.end) close();
    else {
      if (format.begins(tag, value, { tags, afterEmptyLine })) close();
      entries.push({ tag, lines: [value] });
      tags.add(tag);
    }
    afterEmptyLine = false;
  }
  close();
  return records;
}
