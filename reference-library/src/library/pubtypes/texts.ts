import { english } from './english';
import { findLocale } from './locales';
import type { LocaleTexts } from './textTypes';

const texts = {
  'en-US': english,
} satisfies Record<string, () => LocaleTexts>;

export type TextLocale = keyof typeof texts;

const locales = Object.keys(texts) as TextLocale[];

export const findTextLocale = (language: string): TextLocale | undefined => findLocale(language, locales);

export const textsOf = (locale: TextLocale): LocaleTexts => texts[locale]();
