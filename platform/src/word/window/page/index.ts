import type { Act, ParagraphView, SpanView, WindowView } from '../protocol';
import style from './style.css?inline';

/** The template's commands as its menu names them. */
const commands = [
  ['AddOrEditCitation', 'Insert citation'],
  ['OpenCitationStyleSettings', 'Citation style'],
  ['OpenDocSettings', 'Document settings'],
  ['ReformatCitations', 'Update citations'],
  ['openPreferences', 'Preferences'],
] as const;

function element<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  properties: Partial<HTMLElementTagNameMap[Name]> = {},
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Name] {
  const made = Object.assign(document.createElement(name), properties);
  made.append(...children);
  return made;
}

const starts = new WeakMap<Node, number>();
const bar = element('nav');
const sheet = element('main');
const status = element('footer');
/** Takes what is typed, and shows Word's cursor by its own. */
const cursor = element('textarea', { rows: 1, spellcheck: false, ariaLabel: 'Document' });
let view: WindowView | undefined;
let last: Promise<unknown> = Promise.resolve();

/** One after the other, as they were done. */
function act(what: Act): void {
  last = last.then(() => fetch('/', { method: 'POST', body: JSON.stringify(what) })).catch(() => {});
}

function drawSpan({ start, text, styles, citation, isNoteNumber }: SpanView): HTMLElement {
  const letters = document.createTextNode(text);
  starts.set(letters, start);
  const className = [
    ...styles,
    ...(citation === undefined ? [] : ['citation']),
    ...(isNoteNumber ? ['note'] : []),
  ];
  return element('span', { className: className.join(' ') }, letters);
}

function drawParagraph({ start, kind, spans }: ParagraphView): HTMLElement {
  const paragraph = element('p', { className: kind }, ...spans.map(drawSpan));
  if (spans.length === 0) {
    const nothing = document.createTextNode('\u200b');
    starts.set(nothing, start);
    paragraph.append(nothing);
  }
  return paragraph;
}

/** Every text node of a story with the position where it starts. */
function* letters(story: Element): Generator<{ node: Text; start: number }> {
  const walker = document.createTreeWalker(story, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const start = starts.get(node);
    if (start !== undefined) yield { node: node as Text, start };
  }
}

function placeCursor({ cursor: { story, position } }: WindowView): void {
  const shown = sheet.children[story];
  if (!shown) return;
  const all = [...letters(shown)];
  const { node, start } = all.findLast((one) => one.start <= position) ?? all[0]!;
  const range = document.createRange();
  range.setStart(node, Math.max(0, Math.min(position - start, node.length)));
  const places = range.getClientRects();
  const place = places[places.length - 1] ?? node.parentElement!.getBoundingClientRect();
  const { left, top } = sheet.getBoundingClientRect();
  Object.assign(cursor.style, {
    left: `${place.left - left}px`,
    top: `${place.top - top}px`,
    height: `${place.height}px`,
  });
  cursor.scrollIntoView({ block: 'nearest' });
}

function draw(next: WindowView): void {
  const called = next.focused > (view?.focused ?? next.focused);
  view = next;
  const tabs = next.documents.map(({ name, isFront, isTouched }, index) =>
    element(
      'button',
      { className: isFront ? 'tab front' : 'tab', onclick: () => act({ type: 'switch', document: index }) },
      isTouched ? `${name} •` : name,
    ),
  );
  const own = ['Save', 'Undo'].map((name) =>
    element('button', { onclick: () => act({ type: name === 'Save' ? 'save' : 'undo' }) }, name),
  );
  const given = commands.map(([command, name]) =>
    element(
      'button',
      {
        className: 'command',
        disabled: !next.canCommand,
        onclick: () => act({ type: 'command', command }),
      },
      name,
    ),
  );
  bar.replaceChildren(
    element(
      'div',
      {},
      ...tabs,
      element('button', { title: 'New document', onclick: () => act({ type: 'new' }) }, '+'),
    ),
    element('div', {}, ...own, element('span', {}, 'Reflorium'), ...given),
  );
  sheet.replaceChildren(
    ...next.stories.map(({ number, paragraphs }) => {
      const drawn = paragraphs.map(drawParagraph);
      if (number === 0) return element('article', {}, ...drawn);
      drawn[0]?.prepend(element('span', { className: 'note' }, String(number)));
      return element('aside', {}, ...drawn);
    }),
    cursor,
  );
  status.textContent = next.message;
  placeCursor(next);
  cursor.focus({ preventScroll: true });
  if (called) window.focus();
}

/** Puts the cursor where the letter is that lies at a place of the window. */
function clickAt(x: number, y: number): void {
  const range = document.caretRangeFromPoint(x, y);
  const start = range ? starts.get(range.startContainer) : undefined;
  if (!range || start === undefined) return;
  const story = [...sheet.children].findIndex((one) => one.contains(range.startContainer));
  act({ type: 'click', story, position: start + range.startOffset });
}

function moveLine(direction: -1 | 1): void {
  const { left, top, height } = cursor.getBoundingClientRect();
  // The cursor itself must not be in the way.
  cursor.style.pointerEvents = 'none';
  clickAt(left + 1, top + height / 2 + direction * height * 1.5);
}

const keys: Readonly<Record<string, () => void>> = {
  ArrowLeft: () => act({ type: 'move', by: -1 }),
  ArrowRight: () => act({ type: 'move', by: 1 }),
  ArrowUp: () => moveLine(-1),
  ArrowDown: () => moveLine(1),
  Home: () => clickAt(sheet.getBoundingClientRect().left + 1, cursor.getBoundingClientRect().top + 3),
  End: () => clickAt(sheet.getBoundingClientRect().right - 1, cursor.getBoundingClientRect().top + 3),
  Backspace: () => act({ type: 'delete', by: -1 }),
  Delete: () => act({ type: 'delete', by: 1 }),
  Enter: () => act({ type: 'write', text: '\n' }),
};
const shortcuts: Readonly<Record<string, () => void>> = {
  z: () => act({ type: 'undo' }),
  s: () => act({ type: 'save' }),
};

cursor.addEventListener('keydown', (event) => {
  const table = event.ctrlKey || event.metaKey ? shortcuts : keys;
  if (event.isComposing || !Object.hasOwn(table, event.key)) return;
  event.preventDefault();
  table[event.key]!();
});
cursor.addEventListener('input', (event) => {
  if ((event as InputEvent).isComposing) return;
  act({ type: 'write', text: cursor.value });
  cursor.value = '';
});
cursor.addEventListener('compositionend', () => {
  act({ type: 'write', text: cursor.value });
  cursor.value = '';
});
sheet.addEventListener('mousedown', (event) => {
  event.preventDefault();
  clickAt(event.clientX, event.clientY);
});

document.head.append(element('style', {}, style));
document.body.append(bar, sheet, status);
new EventSource('/view').onmessage = ({ data }) => draw(JSON.parse(data));
