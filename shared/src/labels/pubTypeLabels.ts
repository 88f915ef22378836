import { lazy } from '../text/lazy';
import table from './data/pubTypeLabels.json';

/** What each reference type is called, by its id and by the locale. */
export const pubTypeLabels = lazy<ReadonlyMap<string, ReadonlyMap<string, string>>>(
  () =>
    new Map(
      Object.entries(table).map(([type, { de, ...others }]) => [
        type,
        new Map(Object.entries({ 'de-AT': de, 'de-CH': de, 'de-DE': de, ...others })),
      ]),
    ),
);

/** The name of a type. One that is not known is called miscellaneous. */
export const getTranslatedPubTypeLabel = (type: string | undefined, locale = 'en-US'): string =>
  (pubTypeLabels().get(type ?? '') ?? pubTypeLabels().get('RF_MISC'))?.get(locale) ?? '';

/** The name of a type, or for articles and theses what kind they are. */
export function renderFormatType(type: string | undefined, kind?: string | null, locale?: string): string {
  const tellsMore = type === 'RF_THESIS' || (type === 'RF_ARTICLE' && kind !== 'Research Article');
  return (tellsMore && kind) || getTranslatedPubTypeLabel(type, locale);
}
