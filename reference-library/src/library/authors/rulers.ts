import { lazy } from '@reflorium/shared';

const word = String.raw`\p{Lu}[\p{L}'’-]+`;

/** Numbers that are nobody's initials: Henry VIII, Pope Benedict XVI, Napoleon III. */
const longNumber = `${word}(?: ${word})? (?:VII+|XI{2,3}|XIV|XVI+|XIX|XX[IV]+)|${word} III`;

/** Smirnov VI and Lee XI are persons with initials, so short numbers need one of the names that are cited with them. */
const shortNumber =
  '(?:Elizabeth|Catherine|Benedict|Pius|Paul|(?:John|Jean|Johannes) ?-?Paul|Juan Pablo|Giovanni Paolo|João Paulo|Jan Paweł) (?:II|IV|VI|IX|XI|XV)';

const rulersName = lazy(() =>
  RegExp(`^(?:(?:Pope|King|Queen|Emperor) )?(?:${longNumber}|${shortNumber})\\.?$`, 'u'),
);

const nameWithoutNumber = /^(?:(?:Emperor|Pope|Queen|Saint) \p{Lu}\p{Ll}+|Le Corbusier|El Greco)$/u;

/** Whether the text is the name of a ruler, pope or artist, who has a number or nothing in place of a family name. */
export const isRulersName = (text: string): boolean =>
  nameWithoutNumber.test(text) || (/[IVX]\.?$/.test(text) && rulersName().test(text));
