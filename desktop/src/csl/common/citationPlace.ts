import type { DocSettings } from '../../localSettings/common/getDefaultSettings';
import type { CslStyle } from './types';

export const isNoteStyle = ({ csljson }: CslStyle): boolean => csljson?.attrs.class === 'note';

/** Where a style wants its citations: in the text, or in notes, which would else stand as whole references in sentences. */
export function getCitationPlace(
  style: CslStyle,
  { clusterType }: Pick<DocSettings, 'clusterType'>,
): DocSettings['clusterType'] {
  if (!isNoteStyle(style)) return 'normal';
  return clusterType === 'normal' ? 'footnote' : clusterType;
}
