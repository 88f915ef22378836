export { expandOnPunctuation, getTextRange } from './context';
export { applyPattern, getRandomChar } from './patterns';
export { createSnippets, getSnippet, type PubWithSnippets, type SnippetRecord } from './snippets';
export * from './spans';
