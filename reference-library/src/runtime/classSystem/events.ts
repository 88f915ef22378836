import { host } from '../../host';
import { splitWords } from '../text/cleaning';

export interface LibraryEvent {
  type: string;
  target: unknown;
  [data: string]: unknown;
}

// biome-ignore lint/suspicious/noExplicitAny: a listener names the data that its event brings.
export type Listener = (event: any) => void;

interface Registration {
  action: Listener;
  context: unknown;
}

/** The listeners of an object live on it, by event type. */
interface Source {
  _rf_events?: Map<string, readonly Registration[]>;
}

const listenersOf = (source: Source, type: string) => source._rf_events?.get(type) ?? [];

/** Always sets a new list: an event in progress goes on with the listeners that it began with. */
function setListeners(source: Source, type: string, listeners: readonly Registration[]): void {
  source._rf_events ??= new Map();
  source._rf_events.set(type, listeners);
}

/** Event types separated by blanks, or the action for each type; then the context takes the action's place. */
type Types = string | Record<string, Listener>;

function addEventListener(this: object, types: Types, action?: unknown, context?: unknown): void {
  if (typeof types !== 'string') {
    for (const [type, listener] of Object.entries(types)) addEventListener.call(this, type, listener, action);
    return;
  }
  const registration = { action: action as Listener, context: context ?? this };
  for (const type of splitWords(types)) setListeners(this, type, [...listenersOf(this, type), registration]);
}

function hasEventListeners(this: object, type: string): boolean {
  return listenersOf(this, type).length > 0;
}

/** Removes the listeners of the types, or of these only those with the action and the context, where given. */
function removeEventListener<T extends object>(
  this: T,
  types: Types,
  action?: unknown,
  context?: unknown,
): T {
  if (typeof types !== 'string') {
    for (const [type, listener] of Object.entries(types)) {
      removeEventListener.call(this, type, listener, action);
    }
    return this;
  }
  for (const type of splitWords(types)) {
    const stays = (listener: Registration) =>
      (action && listener.action !== action) || (context && listener.context !== context);
    const listeners = listenersOf(this, type);
    if (listeners.length > 0) setListeners(this, type, listeners.filter(stays));
  }
  return this;
}

/** Calls the listeners in order. One that throws is reported and does not stop the others. */
function fireEvent<T extends object>(this: T, type: string, data?: object): T {
  const event: LibraryEvent = { type, target: this, ...data };
  for (const { action, context } of listenersOf(this, type)) {
    try {
      action.call(context, event);
    } catch (error) {
      host.reportError(error);
    }
  }
  return this;
}

function clearListeners(this: object): void {
  (this as Source)._rf_events?.clear();
}

/** Named events with listeners, for classes to include. */
export const Events = {
  addEventListener,
  hasEventListeners,
  removeEventListener,
  fireEvent,
  clearListeners,
  removeAllListeners: clearListeners,
  on: addEventListener,
  un: removeEventListener,
  fire: fireEvent,
};
