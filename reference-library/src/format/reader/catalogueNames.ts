/** Catalogues write the years of life behind a name: "Greene, Graham, 1904-1991". */
export const dropLifeYears = (name: string): string =>
  name.replace(/\s*\d{4}.*$/s, '').replace(/[,-]\s*$/, '');
