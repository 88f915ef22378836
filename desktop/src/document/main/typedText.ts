import { type DocPub, isObject, isString } from '@reflorium/shared';
import type { ShownText } from './styledPieces';

/** What a user has made of a citation, and what the program had written there. */
export interface TypedText extends ShownText {
  base: string;
  /** What the user had made of it in another form, of which this text has no place for all. */
  other?: TypedText;
}

const isListOf = (value: unknown, isOne: (one: unknown) => boolean) =>
  Array.isArray(value) && value.every(isOne);
const isRun = (value: unknown) => isObject(value) && isString(value.style) && isString(value.offsets);

/** Anyone may have written the document, so none of these is asked for more than one `other`. */
const isTypedText = (value: unknown, isOther = false): value is TypedText =>
  isObject(value) &&
  isString(value.base) &&
  isString(value.string) &&
  (value.other === undefined || (!isOther && isTypedText(value.other, true))) &&
  (value.works === undefined || isListOf(value.works, isString)) &&
  (value.styles === undefined || (isObject(value.styles) && isListOf(value.styles.styleEntry, isRun)));

/**
 * What a citation's field is to hold. Another style may have no place for all that was typed, so that stands with the first
 * reference until the style is changed back.
 */
export const withTypedText = <Held extends DocPub>(pubs: readonly Held[], typedText?: TypedText): Held[] =>
  pubs.map((pub, i) =>
    i === 0 && typedText ? { ...pub, docExtraData: { ...pub.docExtraData, typedText } } : pub,
  );

export function readTypedText([pub]: readonly DocPub[]): TypedText | undefined {
  const typed = pub?.docExtraData?.typedText;
  return isTypedText(typed) ? typed : undefined;
}
