export const tables = ['Library', 'Collections', 'Attachments', 'Notes', 'Users'] as const;
export type Table = (typeof tables)[number];
export type Fields = Record<string, unknown>;

/** A change as programs upload it, and as the service passes it on. Times in seconds. */
export interface Change {
  _id: string;
  id: string;
  action: 'insert' | 'update' | 'remove';
  mcollection: Table;
  timestamp?: number;
  /** The changed fields of an update. */
  fields?: string[];
  /** The labels or folders that an update adds, or takes away. */
  push?: string[];
  pull?: string[];
  data?: Fields;
  /** Made by a comparison: the whole record takes the place of the service's. */
  resync?: boolean;
}

/** A change as programs get it. */
export interface SentChange extends Change {
  /** The service's time. */
  timestamp: number;
  /** When it was made. */
  client_time: number;
}

/** A change that the service has taken over. */
export interface TakenChange extends SentChange {
  /** The exchange in which it came. */
  session: string;
}
