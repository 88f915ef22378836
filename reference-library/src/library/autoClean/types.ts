import type { FieldGroup, FieldName, Pub } from '@reflorium/shared';
import { remember } from '../../runtime/remember';
import { getFieldsForPubType } from '../fieldMaps';
import { getDataType, getFieldType } from '../fields';
import { getPubType } from '../types';
import { loose } from './values';

export function reportUnknownType({ pubtype }: Pub): void {
  if (!getPubType(pubtype)) console.warn(`BAD PUBTYPE: ${pubtype}`);
}

/** Whether the record's sub-type is one of its type. */
export const checkKindField = (pub: Pub): boolean =>
  pub.pubtype === undefined || !!getPubType(pub.pubtype)?.subtypes?.some(({ name }) => name === pub.kind);

export function cleanKind(pub: Pub): void {
  if (pub.kind && !checkKindField(pub)) delete pub.kind;
  const usual = getPubType(pub.pubtype)?.defaultSubtype;
  if (!pub.kind && usual) pub.kind = usual;
}

const emptyValues = {
  array: () => [],
  author: () => [],
  object: () => ({}),
  date: () => ({}),
};

/** Empties a field, so that a later comparison sees it as cleared. */
export function setEmpty(pub: Pub, name: FieldName): void {
  const dataType = getDataType(name);
  loose(pub)[name] = dataType ? emptyValues[dataType]() : '';
}

const typedGroups: ReadonlySet<FieldGroup | null> = new Set(['general', 'date', 'identifier', 'author']);

const usedFields = remember(
  (type: string | undefined): ReadonlySet<string> =>
    new Set(['pubtype', ...getFieldsForPubType(type).map(({ name }) => name)]),
);

/** Empties the fields that the record's type does not use. */
export function removeNonPubtypeSpecificFields(pub: Pub): void {
  if (!getPubType(pub.pubtype)) return;
  const used = usedFields(pub.pubtype);
  for (const name of Object.keys(pub) as FieldName[]) {
    if (!used.has(name) && typedGroups.has(getFieldType(name))) setEmpty(pub, name);
  }
}
