import { capitalizeWords, dropCapitals, inCapitals, ownForm } from './capitals';

/** Google Scholar writes "Random house" and "Oxford university press". What begins small does so on purpose: "meson press". */
const inEnglish =
  /^\p{Lu}.* (?:associat\w+|books|business|company|group|hall|house|institute|press|publi(?:cations?|shers?|shing)|society|sons|university)(?!\w)/su;

/** The name of a publisher with capitals: "Sage Publications", "IEEE", but "transcript" and "UNICEF" as they stand. */
export function namePublisher(name: string): string {
  if (!/[ -]/.test(name)) return ownForm(name) ?? name;
  if (inCapitals(name)) return dropCapitals(name);
  return inEnglish.test(name) ? capitalizeWords(name) : name;
}

/** Where the city stands in an address: before the country, or before state and postcode. */
const cities = [
  /(?:^|, )([^,\d]+), [A-Z]{2} \d{5}(?:-\d{4})?(?: USA)?$/,
  /(?:^|, )([^,\d]+?) [A-Z]{1,2}\d[A-Z\d]? \d[A-Z]{2}(?=,|$)/,
  /(?:^|, )(?:[A-Z]{1,2}-?)?\d[\d-]*(?: [A-Z]{2})? ([^,\d]+), [^,\d]+$/,
  /(?:^|, )([^,\d]+)(?: \d+)?, [^,\d]+$/,
];

/** The city of a publisher with capitals. Web of Science gives its whole address: "345 E 47TH ST, NEW YORK, NY 10017 USA". */
export function nameCity(address: string): string {
  if (!/^(?=.*\p{Lu}{4})\P{Ll}+$/su.test(address)) return address;
  const city = /\d/.test(address) ? cities.map((form) => form.exec(address)?.[1]).find(Boolean) : undefined;
  return dropCapitals(city ?? address).replace(/(?<=, )\p{Lu}\p{Ll}$/u, (state) => state.toUpperCase());
}
