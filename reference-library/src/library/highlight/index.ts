export {
  renderHighlight as highlight,
  replaceOutsideTags,
  type SearchTermOptions as HighlightOptions,
} from '@reflorium/shared';
