export * from './item';
export * from './styleRules';
export * from './write';
