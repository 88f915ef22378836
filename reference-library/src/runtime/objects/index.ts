export * from './callbacks';
export * from './fixtures';
export * from './json';
export * from './records';
export * from './types';
