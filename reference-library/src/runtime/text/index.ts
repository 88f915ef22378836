export {
  cleanFileName,
  decodeProxyString,
  encodeProxyString,
  isUrlLike,
  midEllipsis,
  template,
} from '@reflorium/shared';
export * from './addresses';
export * from './cleaning';
export * from './inlineLatex';
export * from './markup';
export * from './patterns';
export * from './pdfFiles';
export * from './shortening';
export * from './wordBreaks';
