/** Catalogues write the years of life behind a name: "Greene, Graham, 1904-1991". */
export const dropLifeYears = (name: string): string =>
  name.replace(/(?<!\s)\s*\d{4}.*$/s, '').replace(/[,-]\s*$/, '');

/** The name without what a catalogue adds to it: "Smith, John (John A.), 1950- author". */
export const bareCatalogueName = (text: string): string =>
  dropLifeYears(text.replace(/(?<!\s)\s+(?:author|editor)\s*$/i, '').replace(/(?<!\s)\s+\(.*$/s, ''))
    .replace(/\[.+$/s, '')
    .replace(/[,-]\s*$/, '')
    .trim();
