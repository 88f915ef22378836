export * from './objectHash';
export * from './reference/fieldNames';
export * from './reference/pubTypeIds';
export * from './reference/types';
