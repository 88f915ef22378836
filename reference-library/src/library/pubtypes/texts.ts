import { lazy } from '@reflorium/shared';
import { getAuthorHelp, getTitleHelp } from '../types/helpSuffixes';
import german from './data/de.json?raw';
import spanish from './data/es-ES.json?raw';
import french from './data/fr-FR.json?raw';
import brazilian from './data/pt-BR.json?raw';
import portuguese from './data/pt-PT.json?raw';
import { english } from './english';
import { findLocale } from './locales';
import type { FieldTexts, LocaleTexts } from './textTypes';

interface Translation {
  /** By their English text. One that is missing stays empty: no language stands in for another. */
  phrases: Record<string, string>;
  /** Texts that are not what their English ones mean. */
  fields?: FieldTexts;
}

/** What the help of many fields ends with. */
const endings = [getAuthorHelp(), getTitleHelp()];

function translate(text: string, phrases: ReadonlyMap<string, string>): string {
  const ending = endings.find((ending) => text.length > ending.length && text.endsWith(ending)) ?? '';
  const start = phrases.get(text.slice(0, text.length - ending.length)) ?? '';
  return start && start + (phrases.get(ending) ?? '');
}

/** The same structure with each of its texts translated. */
function translateAll<T>(value: T, phrases: ReadonlyMap<string, string>): T;
function translateAll(value: unknown, phrases: ReadonlyMap<string, string>): unknown {
  if (typeof value === 'string') return translate(value, phrases);
  if (Array.isArray(value)) return value.map((item) => translateAll(item, phrases));
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([key, item]) => [key, translateAll(item, phrases)]));
}

const translation = (file: string) =>
  lazy((): LocaleTexts => {
    const { phrases, fields }: Translation = JSON.parse(file);
    const texts = translateAll(english(), new Map(Object.entries(phrases)));
    return { ...texts, fields: { ...texts.fields, ...fields } };
  });

const inGerman = translation(german);

const texts = {
  'de-AT': inGerman,
  'de-CH': inGerman,
  'de-DE': inGerman,
  'en-US': english,
  'es-ES': translation(spanish),
  'fr-FR': translation(french),
  'pt-BR': translation(brazilian),
  'pt-PT': translation(portuguese),
};

export type TextLocale = keyof typeof texts;

export const textLocales = Object.keys(texts) as TextLocale[];

export const findTextLocale = (language: string): TextLocale | undefined => findLocale(language, textLocales);

export const textsOf = (locale: TextLocale): LocaleTexts => texts[locale]();
