import type { FieldName } from '@reflorium/shared';

/** What the editor says about a field, as HTML. */
export const fieldHelp: Readonly<Partial<Record<FieldName, string>>> = {};
