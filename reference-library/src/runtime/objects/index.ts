export * from './callbacks';
export * from './json';
export * from './records';
export * from './types';
