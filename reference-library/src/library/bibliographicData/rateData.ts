import type { Citation } from '../citationTemplates';

/** How much a record says; 0 when a part of it can't be what the template took it for. */
export function rateData(record: Citation): number {
  const points = raters.map((rate) => rate(record));
  return points.includes(undefined) ? 0 : points.reduce<number>((sum, more) => sum + (more ?? 0), 0);
}

/** The points of one part, none where it is missing and `undefined` where it is wrong. */
const raters: readonly ((record: Citation) => number | undefined)[] = [
  ({ journal }) => (journal ? (/[a-z]/i.test(journal) && journal.length > 1 ? 3 : undefined) : 0),
  ({ volume }) => (volume ? 2 : 0),
  ({ year }) => (year ? (Number.parseInt(year, 10) > new Date().getFullYear() + 2 ? undefined : 2) : 0),
  ratePages,
  ({ month }) => (month ? 1 : 0),
  ({ issue }) => {
    const [, first, last] = /(\d+)\s*-\s*(\d+)/.exec(issue ?? '') ?? [];
    return issue ? (Number(last) < Number(first) ? undefined : 1) : 0;
  },
  ({ doi }) => (doi ? 1 : 0),
];

function ratePages({ pages, year }: Citation): number | undefined {
  if (!pages) return 0;
  if (pages === year) return undefined;
  const [, start = '', end] = /(\d+)\s*[-–]\s*(\d+)/.exec(pages) ?? [];
  if (!end) return /\d\s*:\s*\d/.test(pages) ? undefined : 2;
  if (Number(end) - Number(start) > 1000) return undefined;
  // A shortened end, as in "860-71", counts on from the start.
  const isBackwards = end.length < start.length && Number(start.slice(-end.length)) > Number(end);
  return isBackwards ? undefined : 5;
}
