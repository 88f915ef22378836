import { host } from '../../host';
import type { PortMessage } from '../messenger';

type Service = NonNullable<typeof host.services>;

/** A service that the product around the library must bring for a command. */
export function need<K extends keyof Service>(name: K): NonNullable<Service[K]> {
  const service = host.services?.[name];
  if (!service) throw new Error(`The host has no service "${name}"`);
  return service as NonNullable<Service[K]>;
}

/** What a host service calls back with, as a promise. Its error comes last. */
export const answered = <T>(ask: (done: (result?: T | null, error?: unknown) => void) => void): Promise<T> =>
  new Promise((resolve, reject) => {
    ask((result, error) => (error ? reject(error) : resolve(result as T)));
  });

export const textOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));

export const reply = (message: PortMessage, results: readonly unknown[]): void =>
  host.library?.Msg?.callback(message, results);

/** Answers the caller with what comes of the work, or with the text of what went wrong. */
export function replyWith(message: PortMessage, work: Promise<unknown>): void {
  work.then(
    (result) => reply(message, [result, null]),
    (error) => reply(message, [null, textOf(error)]),
  );
}

/** Says in the error which command it stopped. */
export async function within<T>(command: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    throw new Error(`${command} / ${textOf(error)}`);
  }
}

export const wait = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => {
    setTimeout(resolve, milliseconds);
  });
