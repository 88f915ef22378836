export * from './item';
export { doRead } from './read';
export * from './styleRules';
export * from './write';
