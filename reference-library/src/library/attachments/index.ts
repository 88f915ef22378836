export * from './addresses';
export * from './changes';
export { addAttachment, autoClean } from './clean';
export { getFields } from './fields';
export {
  ensureFilenameContainsAuthorYear,
  ensureFilenameHasPdfSuffix,
  getDefaultFilename,
  removeFilenameDoubleSuffix,
} from './fileNames';
export * from './hostNames';
export * from './kinds';
export * from './open';
