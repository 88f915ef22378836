import {
  type DateLayout,
  type DateLayoutName,
  type DateLayoutPart,
  type FormDate,
  settleDate,
} from '@reflorium/shared';

/** An input of a date field. */
export type DateInputType = Exclude<DateLayoutPart['type'], 'sep'>;
type NumberPart = 'day' | 'month' | 'year';

/** What the field holds, and the layout in which it is typed. */
export interface TypedDate {
  value: FormDate;
  combination: DateLayoutName;
}

export type DateErrors = Partial<Record<NumberPart, string>>;

const numberParts = {
  month: { maxLength: 2, max: 12, error: 'Invalid month' },
  day: { maxLength: 2, max: 31, error: 'Invalid day' },
  year: { maxLength: 4, max: 9999, error: 'Invalid year' },
} as const satisfies Record<NumberPart, object>;

export function getInitialCombination(
  value: FormDate | '' | undefined,
  defaultLayout: DateLayoutName = 'year',
): DateLayoutName {
  if (!value) return defaultLayout;
  const { day, month, year } = value;
  if (!year) return 'freestyle';
  if (!month) return 'year';
  return day ? 'yearmonthday' : 'yearmonth';
}

const isDigits = (text: string) => /^\d*$/.test(text);

/** A date typed as a whole is month/day/year in every language. */
const wholeDate = /^(?:(?:(\d\d)\/)?(\d\d)\/)?(\d{4})$/;

function typeWhole(text: string, combination: DateLayoutName): TypedDate {
  if (combination === 'year' && !isDigits(text)) {
    return { value: { freestyle: text }, combination: 'freestyle' };
  }
  const [, first, second, year] = wholeDate.exec(text) ?? [];
  if (year === undefined) {
    return combination === 'year'
      ? { value: { year: text }, combination }
      : { value: { freestyle: text }, combination: 'freestyle' };
  }
  if (first !== undefined && second !== undefined) {
    return { value: { month: first, day: second, year }, combination: 'yearmonthday' };
  }
  if (second !== undefined) return { value: { month: second, year }, combination: 'yearmonth' };
  return { value: { year }, combination: 'year' };
}

/** A pasted date: year first, or month, day and year. The latter may stand the other way round. */
const pastedDate =
  /^(?:(?<first>\d{4})[-/. ](?<month>\d\d?)(?:[-/. ](?<day>\d\d?))?|(?<a>\d\d?)[-/. ]+(?<b>\d\d?)[-/. ]+(?<last>\d{4}))$/;

/** A date that was pasted into one of its parts. What is no date in numbers is kept as it is. */
function takePasted(text: string, combination: DateLayoutName): TypedDate | null {
  if (/^\d{4}$/.test(text)) return { value: { year: text }, combination };
  const { first, month, day, a, b, last } = pastedDate.exec(text.trim())?.groups ?? {};
  if (first && month) {
    return day
      ? { value: { year: first, month, day }, combination: 'yearmonthday' }
      : { value: { year: first, month }, combination: 'yearmonth' };
  }
  if (a && b && last) {
    return { value: settleDate({ month: a, day: b, year: last }), combination: 'yearmonthday' };
  }
  return /\D/.test(text) ? { value: { freestyle: text.trim() }, combination: 'freestyle' } : null;
}

/** What comes of a text that is typed into an input, or null when it isn't taken. */
export function typeDatePart(
  { value, combination }: TypedDate,
  type: DateInputType,
  text: string,
): TypedDate | null {
  if (type === 'yearOrFreestyle') return typeWhole(text, combination);
  const { maxLength } = numberParts[type];
  // By typing, a text gets one sign too long at most, and then loses it.
  if (text.length > maxLength + 1) return takePasted(text, combination);
  if (!isDigits(text) || text.length > maxLength) return null;
  return { value: { ...value, [type]: text }, combination };
}

/**
 * What somebody means who types a date in one go, in another order than that of its parts: "2020", "2005-", "5/2020",
 * "17 May". Some of it is clear only when the date has been left.
 */
export function readTypedThrough(typed: string, isLeft = false): FormDate | undefined {
  if (/\p{L}/u.test(typed)) return { freestyle: typed };
  const [, year, end, sign] = /^((?:1[5-9]|20)(\d\d))([-/. ]?)$/.exec(typed) ?? [];
  // The first two digits are no month. Where the others are none either, nothing else can be meant.
  if (year && (isLeft || sign || Number(end) > numberParts.month.max)) return { year };
  const [, month, itsYear] = (isLeft && /^(0?[1-9]|1[0-2])[-/. ]+(\d{4})$/.exec(typed)) || [];
  return month && itsYear ? { month, year: itsYear } : undefined;
}

/** The text that an input shows. */
export function getPartText({ value, combination }: TypedDate, type: DateInputType): string {
  const name = type === 'yearOrFreestyle' ? (combination === 'year' ? 'year' : 'freestyle') : type;
  return value[name] ?? '';
}

/** The date in a layout that was chosen: it keeps the parts that the layout has. */
export function changeLayout(value: FormDate, combination: DateLayoutName, layout: DateLayout): FormDate {
  const names = layout.fields.flatMap(({ type }): (keyof FormDate)[] => {
    if (type === 'sep') return [];
    return type === 'yearOrFreestyle' ? [combination === 'year' ? 'year' : 'freestyle'] : [type];
  });
  return Object.fromEntries(names.map((name) => [name, value[name] ?? '']));
}

/** What is wrong once an input has been left. Day and month may still be typed on in another order. */
export function findDateErrors(value: FormDate, left: DateInputType): DateErrors {
  const wrong = (Object.keys(numberParts) as NumberPart[]).filter((name) => {
    const number = Number.parseInt(value[name] ?? '', 10);
    const isLeft = name === left && name !== 'year';
    return !isLeft && (number < 1 || number > numberParts[name].max);
  });
  return Object.fromEntries(wrong.map((name) => [name, numberParts[name].error]));
}

/** What is wrong, or missing, once the whole date has been left. */
export function findAllErrors(value: FormDate): DateErrors {
  const { day, month, year } = value;
  const missing = (Object.keys(numberParts) as NumberPart[]).filter(
    (name) =>
      (name === 'month' && day && !month) ||
      // "5/7/20" may mean any century.
      (name === 'year' && (day || month) && (year ?? '').length < 3),
  );
  const errors = missing.map((name) => [name, numberParts[name].error]);
  return { ...findDateErrors(value, 'year'), ...Object.fromEntries(errors) };
}

/** The place of the input to type into first: the second one when only the first is filled. */
export function getFirstTarget(texts: readonly string[]): number {
  return texts.length > 1 && texts[0] && !texts[1] ? 1 : 0;
}
