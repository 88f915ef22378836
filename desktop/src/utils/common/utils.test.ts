import { afterEach, describe, expect, it, vi } from 'vitest';
import { crashReporter } from '../../bugsnag/common/logToBugsnag';
import { arrayFindSeriesAsync } from './arrayFindSeriesAsync';
import { assertUnreachable } from './assertUnreachable';

describe('assertUnreachable', () => {
  const report = vi.spyOn(crashReporter, 'report').mockResolvedValue();
  afterEach(() => report.mockClear());
  const unknown = { type: 'NEW' } as never;

  it('throws without a fallback', () => {
    expect(() =>
      assertUnreachable(unknown, (value: { type: string }) => `modal: Unknown "${value.type}"`),
    ).toThrow('modal: Unknown "NEW"');
    expect(report).not.toHaveBeenCalled();
  });

  it.each([null, undefined, []])('reports the caller and returns the fallback %j', (fallback) => {
    expect(assertUnreachable(unknown, 'modal: Unknown', fallback)).toBe(fallback);
    const stack = (report.mock.calls[0]![0] as Error).stack!;
    expect(stack).toMatch(/^UnreachableError: modal: Unknown\n\s+at .*utils\.test\.ts/);
  });
});

it('finds the first element that passes, one at a time', async () => {
  const tested: number[] = [];
  const passes = async (item: number) => {
    tested.push(item);
    return item > 1;
  };
  expect(await arrayFindSeriesAsync([1, Promise.resolve(2), 3], passes)).toBe(2);
  expect(tested).toEqual([1, 2]);
  expect(await arrayFindSeriesAsync([], passes)).toBeUndefined();
});
