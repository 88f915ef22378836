export * from './class';
export * from './data';
export * from './events';
