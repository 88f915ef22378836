/**
 * Shortens a text by taking words, or characters, out of its middle, each from the longer half. The marker put in
 * their place is not counted.
 */
export function midEllipsis(text: string, length: number, byCharacters = false, marker = ' ... '): string {
  if (!text || length < 1 || text.length <= length) return text;
  const units = text.split(byCharacters ? '' : /\s/);
  const separator = byCharacters ? 0 : 1;
  let headEnd = 0;
  let taken = 0;
  while (headEnd < units.length && taken <= text.length / 2) taken += units[headEnd++]!.length + separator;

  let tailStart = headEnd;
  let head = taken - separator;
  let tail = text.length - taken;
  for (let total = text.length; total > length; ) {
    const fromTail = tail > head;
    const dropped = units[fromTail ? tailStart++ : --headEnd]!.length + separator;
    if (fromTail) tail -= dropped;
    else head -= dropped;
    total -= dropped;
  }
  const joint = byCharacters ? '' : ' ';
  return units.slice(0, headEnd).join(joint) + marker + units.slice(tailStart).join(joint);
}
