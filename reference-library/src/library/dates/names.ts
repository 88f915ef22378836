import { lazy } from '@reflorium/shared';

/** The months in English, French, German, Spanish and Italian, each with its English abbreviation first. */
const months = [
  ['JAN', 'JANUARY', 'JANVIER', 'JANUAR', 'ENERO', 'GENNAIO', 'GEN', 'ENE'],
  ['FEB', 'FEBRUARY', 'FÉVRIER', 'FEBRUAR', 'FEBRERO', 'FEBBRAIO', 'FEV'],
  ['MAR', 'MARCH', 'MARS', 'MÄRZ', 'MARZO'],
  ['APR', 'APRIL', 'AVRIL', 'ABRIL', 'APRILE', 'AVR', 'ABR'],
  ['MAY', 'MAI', 'MAYO', 'MAGGIO', 'MAG'],
  ['JUN', 'JUNE', 'JUIN', 'JUNI', 'JUNIO', 'GIUGNO', 'GIU'],
  ['JUL', 'JULY', 'JUILLET', 'JULI', 'JULIO', 'LUGLIO'],
  ['AUG', 'AUGUST', 'AOÛT', 'AGOSTO', 'AGO', 'AOU'],
  ['SEP', 'SEPTEMBER', 'SEPTEMBRE', 'SEPTIEMBRE', 'SETTEMBRE', 'SET'],
  ['OCT', 'OCTOBER', 'OCTOBRE', 'OKTOBER', 'OCTUBRE', 'OTTOBRE', 'OTT', 'OKT'],
  ['NOV', 'NOVEMBER', 'NOVEMBRE', 'NOVIEMBRE'],
  ['DEC', 'DECEMBER', 'DECEMBRE', 'DÉCEMBRE', 'DEZEMBER', 'DICIEMBRE', 'DICEMBRE', 'DIC', 'DEZ'],
] as const;

/** The months as dates are written, in English. */
export const englishMonths = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

const seasons = {
  Spring: ['Spring', 'Frühling', 'primavera', 'udaberria'],
  Summer: ['Summer', 'Sommer', 'estate', 'uda'],
  Autumn: ['Autumn', 'Herbst', 'autunno', 'udazkena'],
  Winter: ['Winter', 'inverno', 'negua'],
} as const;

/** Week days in the languages of the months. */
export const weekdays = [
  ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'],
  ['lundi', 'mardi', 'mercredi', 'jeudi', 'vendredi', 'samedi', 'dimanche'],
  ['Montag', 'Dienstag', 'Mittwoch', 'Donnerstag', 'Freitag', 'Samstag', 'Sonntag'],
  ['lunes', 'martes', 'miércoles', 'jueves', 'viernes', 'sábado', 'domingo'],
  ['lunedì', 'martedì', 'mercoledì', 'giovedì', 'venerdì', 'sabato', 'domenica'],
  ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'],
  ['Mo', 'Di', 'Mi', 'Do', 'Fr', 'Sa', 'So'],
].flat();

const numbered = (pick: (names: readonly string[]) => readonly string[]) =>
  lazy(
    (): ReadonlyMap<string, string> =>
      new Map(
        months.flatMap((names, place) => pick(names).map((name) => [name, String(place + 1)] as const)),
      ),
  );

/** From a month name in capitals to its number. */
export const monthMap = numbered((names) => names);
export const monthMapAbbr = numbered((names) => names.slice(0, 1));
export const monthMapFull = numbered((names) => (names[0] === 'MAY' ? names : names.slice(1)));

/** From a season word in capitals to the season. */
export const seasonsMap = lazy(
  (): ReadonlyMap<string, string> =>
    new Map(
      Object.entries(seasons).flatMap(([season, words]) =>
        words.map((word) => [word.toUpperCase(), season] as const),
      ),
    ),
);

/** The number of a month name in any case, "Sept" among them, or the value as it is. */
export const monthNumber = (month: string): string =>
  monthMap().get(month.toUpperCase().replace(/^SEPT$/, 'SEP')) ?? month;
