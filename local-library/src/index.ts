export { oplog } from '@reflorium/shared';
export { identityKeys } from './identityKeys';
export type { FilterCondition, LibraryFilter } from './libraryFilter';
export { Model, type PubColumns, type PubSelector } from './model';
export { overrides, type SyncOverrides } from './overrides';
export { RecordCoder as Utils, type RecordTypes, type StoredRecord } from './recordCoder';
export { digestLibrary } from './sync/digestLibrary';
export type { SyncResponse, SyncStatus } from './sync/protocol';
export { SyncClient, type SyncOptions } from './sync/SyncClient';
