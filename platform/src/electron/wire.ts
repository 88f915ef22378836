import { parse, stringify } from 'devalue';

interface ErrorParts {
  name: string;
  message: string;
  stack: string | undefined;
  cause: unknown;
}

const reducers = {
  Error: (value: unknown): ErrorParts | false =>
    value instanceof Error && {
      name: value.name,
      message: value.message,
      stack: value.stack,
      cause: value.cause,
    },
};

const revivers = {
  Error: ({ name, message, stack, cause }: ErrorParts) => {
    const error = new Error(message, cause === undefined ? undefined : { cause });
    if (name !== 'Error') error.name = name;
    if (stack !== undefined) error.stack = stack;
    return error;
  },
};

/** A value as text. What has no structured copy, such as a function, fails here as it does in Electron. */
export const pack = (value: unknown): string => stringify(structuredClone(value), reducers);

export const unpack = (text: string): unknown => parse(text, revivers);

/** What a page's `ipcRenderer` sends. */
export type PageMessage =
  | { kind: 'send'; channel: string; values: unknown[] }
  | { kind: 'ask'; channel: string; values: unknown[] }
  | { kind: 'invoke'; id: number; channel: string; values: unknown[] };

/** What the back end sends to a page's `ipcRenderer`. */
export type BackEndMessage =
  | { kind: 'send'; channel: string; values: unknown[] }
  | { kind: 'answer'; id: number; value: unknown }
  | { kind: 'failure'; id: number; message: string };
