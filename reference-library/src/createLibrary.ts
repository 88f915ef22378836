import { host, type LibraryHost, type LogEvent } from './host';
import { enterPage, keepsSingletons } from './pageForm';
import * as array from './runtime/array';
import { Class, Data, type LibraryClass, type LibraryObject } from './runtime/classSystem';
import { prettyPrint } from './runtime/objects';
import { utils } from './runtime/utils';
import { singletons } from './singletons';

const namespaces = [
  ...['addon', 'attach', 'backend', 'bg', 'cb', 'cloud', 'crawling', 'cs', 'files', 'fg', 'format', 'iframe'],
  ...[
    'library',
    'pdf',
    'plugin',
    'pop',
    'vexa',
    'scratch',
    'target',
    'test',
    'upload',
    'webimport',
    'wizard',
  ],
  'write',
] as const;

interface Row<M extends object = object> {
  kind: 'single' | 'kept' | 'plain';
  members: M;
  className?: string;
}

type InstanceOf<M> = M extends LibraryClass<infer Instance> ? Instance : M & LibraryObject;

type ClassName<R, K> = R extends { className: infer Name extends string }
  ? Name
  : R extends { kind: 'single' | 'kept' }
    ? `_${K & string}`
    : never;

/** The object that a table of rows describes: "Name" for each row, "_Name" for the class of a shared instance. */
type Made<T> = {
  [K in keyof T]: T[K] extends { kind: 'plain'; members: infer M }
    ? M
    : T[K] extends Row<infer M>
      ? InstanceOf<M>
      : Made<T[K]>;
} & {
  [K in keyof T as ClassName<T[K], K>]: T[K] extends Row<infer M> ? LibraryClass<InstanceOf<M>> : never;
};

type Namespaces = { [name in (typeof namespaces)[number]]: object };

/** The shared reference library as one object. */
export type Library = Namespaces &
  Made<typeof singletons> & {
    Array: typeof array;
    Utils: typeof utils;
    Class: typeof Class;
    Data: typeof Data;
    /** A value as indented JSON text, for debug lines. */
    pretty: typeof prettyPrint;
    /** The event log, which a host may install. */
    log(event: LogEvent): void;
    /** A decoder of HTML character references, which a host may install. */
    ent?: { decode(text: string): string };
  };

type Place = Record<string, unknown>;

const emptyNamespaces = (): Place => ({
  ...Object.fromEntries(namespaces.map((name) => [name, {}])),
  bg: { task: {} },
  vexa: { crawling: {}, db: {}, format: {}, deduplication: {} },
});

const isRow = (value: object): value is Row => 'kind' in value && 'members' in value;

function makeSingletons(place: Place, rows: object, keeps: boolean): void {
  for (const [name, row] of Object.entries(rows) as [string, object][]) {
    if (!isRow(row)) makeSingletons(place[name] as Place, row, keeps);
    else if (row.kind === 'plain') place[name] = row.members;
    else {
      const { members } = row;
      const made = typeof members === 'function' ? (members as typeof Class) : Class.extend({ ...members });
      place[row.className ?? `_${name}`] = made;
      if (!(keeps && row.kind === 'kept' && place[name])) place[name] = new made();
    }
  }
}

/**
 * Makes the library object and all that hangs on it. A process has one host and one library: what the host offers goes
 * to the functions behind the object too, which other modules call directly.
 */
export function createLibrary(given: Partial<LibraryHost> = {}): Library {
  Object.assign(host, given);
  const { globalScope, isPage, servers } = host;
  const fresh = emptyNamespaces();
  const library = isPage ? enterPage(globalScope, fresh, servers?.web?.production) : fresh;
  Object.assign(library, { Array: array, Utils: utils, Class, Data, pretty: prettyPrint });
  Object.defineProperty(library, 'log', {
    get: () => host.log ?? (() => {}),
    set: (log: LibraryHost['log']) => {
      host.log = log;
    },
    enumerable: true,
    configurable: true,
  });
  host.library = library as Library;
  makeSingletons(library, singletons, isPage === true && keepsSingletons(globalScope));
  return library as Library;
}
