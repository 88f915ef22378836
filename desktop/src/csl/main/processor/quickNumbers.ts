/** A number, or the beginning or end of a range, with how it is to be printed. */
interface NumberPart {
  /** What stands before the number itself: letters, or the noughts of "1008–09". */
  particle?: string;
  value: string;
}

/** What the processor has found out about one number of a reference, such as its volume. */
interface KnownNumber {
  values: NumberPart[];
  /** How the style labels it, which the processor notes here too. */
  labelForm?: unknown;
  labelCapitalizeIfFirst?: unknown;
  labelDecorations?: unknown;
}

interface NumberHost {
  tmp: { shadow_numbers: Record<string, KnownNumber>; just_looking: boolean };
  opt: { lang: string; 'page-range-format'?: string };
  fun: { page_mangler(range: string): string };
}

/** The part of a style that prints a number. Its case is set anew for each reference. */
interface NumberPlace {
  strings: { 'text-case'?: string };
}

type ProcessNumber = (
  this: NumberHost,
  /** False where the number is only asked about. */
  node: NumberPlace | false,
  item: Record<string, unknown> | undefined,
  name: string,
  type?: string,
) => void;

export interface NumberLibrary {
  Engine: { prototype: { processNumber: ProcessNumber } };
  /** Texts that may be shown in several languages. */
  LangPrefsMap: Record<string, string>;
}

const plainNumber = /^[1-9]\d{0,8}(?:[-–][1-9]\d{0,8})?$/;

/** What is read otherwise than by its digits alone: a place may have a label of its own, and a count is one or many. */
const hasRulesOfItsOwn = (name: string) => /^(?:locator|number-of-)/.test(name);

/** The digits of a plain number or range. None for a number that is missing. */
function findDigits(name: string, value: unknown): string[] | undefined {
  if (value === undefined) return [];
  if (typeof value !== 'string' || !plainNumber.test(value) || hasRulesOfItsOwn(name)) return undefined;
  const digits = value.split(/[-–]/);
  const [first, last] = digits.map(Number);
  return last === undefined || (name === 'page' && first! < last) ? digits : undefined;
}

/** The end of a range as the style shortens it. */
function shortenEnd({ opt, fun }: NumberHost, first: string, last: string): string {
  const format = opt['page-range-format'] ?? 'expanded';
  if (format === 'expanded') return last;
  if (format !== 'minimal') return /\d+$/.exec(fun.page_mangler(`${first} - ${last}`))![0];
  let shared = 0;
  while (first.length === last.length && first[shared] === last[shared]) shared++;
  return last.slice(shared);
}

function writeEnd(host: NumberHost, first: string, last: string): NumberPart {
  const [, particle = '', value = ''] = /^(0*)(\d+)$/.exec(shortenEnd(host, first, last)) ?? [];
  return { particle, value };
}

/**
 * The processor takes each number apart with dozens of patterns that it builds anew every time. It finds the same for all
 * plain numbers that are printed in one place, but for their digits.
 */
export function quickenNumbers(library: NumberLibrary): void {
  const { processNumber } = library.Engine.prototype;
  const found = new WeakMap<object, Map<string, KnownNumber>>();

  library.Engine.prototype.processNumber = function (node, item, name, type) {
    const { shadow_numbers: numbers, just_looking: isLooking } = this.tmp;
    const digits = item && findDigits(name, item[name]);
    if (!digits) {
      processNumber.call(this, node, item, name, type);
      return;
    }
    const known = numbers[name];
    if (known?.values.length && !node) return;
    if (digits.length === 0 && !library.LangPrefsMap[name]) {
      numbers[name] ??= { values: [] };
      return;
    }
    const place = node || this;
    const kept = found.get(place) ?? new Map<string, KnownNumber>();
    found.set(place, kept);
    const letterCase = node ? node.strings['text-case'] : '';
    const key = [name, digits.length, this.opt.lang, isLooking, letterCase].join(' ');
    const alike = kept.get(key);
    if (alike) {
      const [first, last] = digits;
      const values = alike.values.map((part, at) => ({ ...part, value: digits[at] ?? part.value }));
      if (first && last && node) Object.assign(values[1]!, writeEnd(this, first, last));
      numbers[name] = { ...known, ...alike, values };
      return;
    }
    processNumber.call(this, node, item, name, type);
    const { labelForm, labelCapitalizeIfFirst, labelDecorations, ...own } = numbers[name]!;
    kept.set(key, { ...own, values: own.values.map((part) => ({ ...part })) });
  };
}
