export * from './compactServerChanges';
export * from './lookup';
export * from './normalizeData';
export * from './operations';
export * from './preprocess';
export * from './reconcile';
