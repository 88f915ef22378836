import { type DocPub, formatSuffix, getCitationParts } from '@reflorium/shared';
import { memo } from 'react';
import { styled } from '../../../styleKit';
import { citationClusterTheme } from './CitationCluster.theme';

const Run = styled.span`
  flex: 1;
  min-width: 0;
  padding: 0 8px 0 3px;
  overflow: hidden;
  color: ${citationClusterTheme.color};
  text-overflow: ellipsis;
  white-space: nowrap;
  opacity: ${citationClusterTheme.opacity};
`;

/** A short form of what will stand in the text. An author who is left out there is only dimmed. */
export const CitationPreview = memo(function CitationPreview(props: {
  citation: DocPub;
  className?: string;
}) {
  const { prefix, author, authorSuppressed, year, locator, suffix } = getCitationParts(props.citation);
  return (
    <Run className={props.className}>
      {prefix && `${prefix} `}
      <span style={{ opacity: authorSuppressed ? 0.3 : 1 }}>{author}</span>
      {` ${year}`}
      {locator && `, ${locator}`}
      {formatSuffix(suffix)}
    </Run>
  );
});
