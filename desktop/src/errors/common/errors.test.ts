import { describe, expect, it } from 'vitest';
import { type ErrorWithCause, serializeError } from './ErrorWithCause';
import { formatError } from './formatError';
import { AuthError, DocProcessorCancelledError, ModuleLoadError, SyncError } from './namedErrors';

const chain = () => {
  const innermost = new TypeError('socket closed', { cause: 'never followed' });
  const middle = new SyncError('sync failed', { cause: innermost });
  return { innermost, middle, outer: new AuthError('no session', { cause: middle }) };
};

describe('ErrorWithCause', () => {
  it("converts itself and its causes to JSON, down to the first error that is not the program's own", () => {
    const { innermost, middle, outer } = chain();
    expect(JSON.parse(JSON.stringify(outer))).toEqual({
      name: 'AuthError',
      message: 'no session',
      stack: outer.stack,
      cause: {
        name: 'SyncError',
        message: 'sync failed',
        stack: middle.stack,
        cause: { name: 'TypeError', message: 'socket closed', stack: innermost.stack },
      },
    });
    expect(outer.getAllErrors()).toEqual([outer, middle, innermost]);
  });

  it.each<[unknown, number]>([
    ['a text', 2],
    [0, 1],
    ['', 1],
    [null, 1],
  ])('counts %j as a cause only when it is true', (cause, length) => {
    const error: ErrorWithCause = new AuthError('x', { cause });
    expect(error.getAllErrors()).toHaveLength(length);
    expect('cause' in error.toJSON()).toBe(length === 2);
  });

  it('has a stack that begins with its own name and the place where it was created', () => {
    expect(chain().outer.stack).toMatch(/^AuthError: no session\n\s+at chain /);
  });
});

it('some errors build their own messages', () => {
  expect(new DocProcessorCancelledError()).toMatchObject({
    name: 'DocProcessorCancelledError',
    message: 'Cancelled',
  });
  expect(new ModuleLoadError('analytics', 'renderer').message).toBe(
    'analytics can only be used from the renderer process',
  );
});

it("converts values that JSON can't represent to text", () => {
  const loop: Record<string, unknown> = {};
  loop.self = loop;
  expect([serializeError({ a: 1 }), serializeError(loop), serializeError(undefined)]).toEqual([
    '{"a":1}',
    '[object Object]',
    'undefined',
  ]);
});

it('formats an error with its causes, and stops if they form a circle', () => {
  const { outer, middle, innermost } = chain();
  expect(formatError(outer)).toBe(
    [outer.stack, middle.stack, innermost.stack, 'never followed'].join('\nCaused by: '),
  );
  innermost.cause = outer;
  expect(formatError(outer).match(/Caused by/g)).toHaveLength(2);
});
