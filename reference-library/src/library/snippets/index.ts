export { expandOnPunctuation, getTextRange } from './context';
export { applyPattern, getRandomChar } from './patterns';
export {
  createSnippets,
  getSnippet,
  type PubWithSnippets,
  type SnippetRecord,
  snippetToHtml,
} from './snippets';
export * from './spans';
