import { extend as assign, isPlainRecord } from '../objects';

/** Where an instance writes what it does. */
export interface DiagnosticConsole {
  log(...args: unknown[]): void;
  warn(...args: unknown[]): void;
  error(...args: unknown[]): void;
}

/** What every instance of a library class has. */
export interface LibraryObject {
  /** The real console when `debug` is true, else one that writes errors only. */
  c: DiagnosticConsole;
}

/** The members that a class is made from: functions and default values that its instances share. */
export interface MemberTable {
  /** The constructor's body; it gets all arguments. */
  initialize?(...args: never[]): void;
  debug?: boolean;
  /** Members of the class itself. */
  statics?: object;
  /** Tables whose members are copied in; a later one wins. */
  includes?: readonly object[];
  /** Merged over the parent's options. */
  options?: object;
  [member: string]: unknown;
}

type Union<T> = (T extends unknown ? (part: T) => void : never) extends (whole: infer W) => void ? W : never;
type Included<M> = M extends { includes: readonly (infer Mixin)[] } ? Union<Mixin> : unknown;
type Statics<M> = M extends { statics: infer S } ? S : unknown;
type InstanceOf<Parent, M> = Omit<Parent, keyof M> & Included<M> & Omit<M, 'statics' | 'includes'>;

export interface LibraryClass<Instance, S = unknown> {
  // biome-ignore lint/suspicious/noExplicitAny: what a constructor takes is its `initialize`'s business.
  new (...args: any[]): Instance;
  readonly prototype: Instance;
  /**
   * Makes a subclass. Default values belong in the member table: fields of an ECMAScript subclass are set after this
   * constructor has run and would overwrite the options that a caller passed.
   */
  extend<M extends MemberTable>(
    members: M & ThisType<InstanceOf<Instance, M>>,
  ): LibraryClass<InstanceOf<Instance, M>, S & Statics<M>> & S & Statics<M>;
}

type AnyInstance = LibraryObject & MemberTable;
type AnyClass = LibraryClass<AnyInstance> & Record<string, unknown>;

const quietConsole: DiagnosticConsole = {
  log() {},
  warn() {},
  error: (...args) => console.error(args),
};

function construct(instance: AnyInstance, args: never[]): void {
  if (isPlainRecord(args[0])) assign(instance, args[0]);
  instance.c = instance.debug === true ? console : quietConsole;
  instance.initialize?.(...args);
  if (instance.debug === true) instance.c = console;
}

function extend(this: AnyClass, members: MemberTable): AnyClass {
  const { statics, includes = [], ...own } = members;
  const made = function (this: AnyInstance, ...args: never[]) {
    construct(this, args);
  } as unknown as AnyClass;
  const table = Object.create(this.prototype, { constructor: { value: made, writable: true } });
  Object.defineProperty(made, 'prototype', { value: table });
  assign(made, this, statics);
  assign(table, ...includes, own);
  if (own.options && this.prototype.options) {
    table.options = assign({}, this.prototype.options, own.options);
  }
  return made;
}

/** The root of all library classes. */
export const Class = Object.assign(function Class() {}, { extend }) as unknown as LibraryClass<LibraryObject>;
