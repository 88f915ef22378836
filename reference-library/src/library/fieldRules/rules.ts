import type { FieldRules, PubTypeId } from '@reflorium/shared';
import { typeFieldHelp } from './help';
import { fieldGroups, ruleTable } from './table';

/** The type's rules for fields as its descriptor carries them. */
export function fieldRulesOf(id: PubTypeId): FieldRules {
  const { mandatory, groups, excluded, labels, shortLabels } = ruleTable[id];
  return {
    mandatory_fields: mandatory,
    excluded_fields: [...groups.flatMap((group) => fieldGroups[group]), ...excluded],
    ...(labels && { field_labels: labels }),
    ...(shortLabels && { field_shortlabels: shortLabels }),
    field_help: typeFieldHelp[id],
  };
}
