import { expect, test, vi } from 'vitest';
import { createRepeatFilter } from './createRepeatFilter';

test('the same failure is reported once an hour, others are reported meanwhile', () => {
  vi.useFakeTimers();
  const isRepeated = createRepeatFilter();
  const ask = (errorMessage: string) => isRepeated([{ errorClass: 'Error', errorMessage, stacktrace: [] }]);
  expect(['a', 'a', 'b'].map(ask)).toEqual([false, true, false]);
  vi.advanceTimersByTime(3_599_000);
  expect(ask('a')).toBe(true);
  vi.advanceTimersByTime(1000);
  expect(['a', 'a'].map(ask)).toEqual([false, true]);
  vi.useRealTimers();
});
