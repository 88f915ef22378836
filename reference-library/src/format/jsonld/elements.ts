import { isPlainRecord, type Values } from '../../runtime/objects';

/** The data that one script of a page holds. */
export interface DataBlock {
  json?: unknown;
  /** The mark that the page gave the script. */
  dataSchema?: string;
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [value]);

/** What an edition may know of a book in the book's place. */
const editionProperties = [
  'numberOfPages',
  'isbn',
  'bookEdition',
  'inLanguage',
  'publisher',
  'datePublished',
  'bookFormat',
  'readBy',
];

const isTyped = (value: unknown): value is Values => isPlainRecord(value) && Boolean(value['@type']);

/** A thing with what its editions and offers say of it; what it is the page of comes first. */
function unfold(thing: Values): Values[] {
  const { mainEntity, workExample, offers, ...element } = thing;
  element['@type'] = listOf(thing['@type'])[0];
  for (const edition of listOf(workExample).filter(isPlainRecord)) {
    for (const property of editionProperties) {
      if (!Object.hasOwn(element, property) && edition[property]) element[property] = edition[property];
    }
  }
  const [offer] = listOf(offers);
  if (isPlainRecord(offer) && offer.gtin13) element.gtin13 = offer.gtin13;
  return isTyped(mainEntity)
    ? [{ ...mainEntity, '@type': listOf(mainEntity['@type'])[0] }, element]
    : [element];
}

/** The typed things in a page's data, in order. */
export function _getBlocks(blocks: readonly DataBlock[]): Values[] {
  const elements = blocks
    .flatMap(({ json }) => listOf(json))
    .flatMap((item) => (isPlainRecord(item) && item['@graph'] ? listOf(item['@graph']) : listOf(item)))
    .filter(isTyped)
    .flatMap(unfold);
  const [only] = elements;
  if (elements.length !== 1 || only!['@type'] !== 'BreadcrumbList') return elements;
  const entries = only!.itemListElement;
  if (!Array.isArray(entries)) return elements;
  return entries.flatMap((entry) => (isPlainRecord(entry) && isTyped(entry.item) ? [entry.item] : []));
}
