import type { Row } from './schema';

/** A file on its way to or from another user. `fileInfo` is kept as JSON. */
export type ShareTask = Partial<Omit<Row<'ShareTasks'>, 'json'>> & { _id: string; fileInfo?: unknown };

export const toRow = ({ fileInfo, ...task }: ShareTask): Partial<Row<'ShareTasks'>> => ({
  ...task,
  json: fileInfo === undefined ? null : JSON.stringify(fileInfo),
});

export const fromRow = ({ json, ...task }: Row<'ShareTasks'>): ShareTask => ({
  ...task,
  fileInfo: json === null ? undefined : JSON.parse(json),
});
