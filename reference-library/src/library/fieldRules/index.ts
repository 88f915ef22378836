import type { FieldName } from '@reflorium/shared';
import { getField } from '../fields';
import { getPubType } from '../types';

/** The type's main fields in order, without the row marks that their names may end in. */
export function mainFields(typeId: string): FieldName[] {
  const names = getPubType(typeId)?.mandatory_fields.flat() ?? [];
  return names.map((name) => name.replace(/:\d/, '')) as FieldName[];
}

export function isFieldMandatory(name: string, typeId: string): boolean {
  return (mainFields(typeId) as string[]).includes(name);
}

/** What the type calls the field. Undefined when it has no label, null when the field is unknown. */
export function getFieldLabel(name: string, typeId: string): string | null | undefined {
  const field = getField(name);
  return field && (getPubType(typeId)?.field_labels?.[field.name] || field.label);
}

/** The editing hint for the field; null when the field is unknown. */
export function getFieldHelp(name: string, typeId: string): string | null {
  const field = getField(name);
  return field && (getPubType(typeId)?.field_help[field.name] || field.help || '');
}
