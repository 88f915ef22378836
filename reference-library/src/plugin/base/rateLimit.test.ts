import { afterEach, expect, it, vi } from 'vitest';
import { calculateDelayTime, createRateLimit } from './rateLimit';

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('spaces requests from the planned start of the last one', () => {
  vi.useFakeTimers({ now: 1000 });
  const limit = createRateLimit(3000, 5000, 8000);
  expect(calculateDelayTime(limit)).toBe(0);
  vi.spyOn(Math, 'random').mockReturnValue(0);
  expect([calculateDelayTime(limit), calculateDelayTime(limit)]).toEqual([1500, 3000]);
  vi.mocked(Math.random).mockReturnValue(0.9999);
  expect(calculateDelayTime(limit)).toBe(3000 + 11_999);
  vi.setSystemTime(60_000);
  expect(calculateDelayTime(limit)).toBe(0);
  expect(calculateDelayTime({ ...limit, nextTimeAvailable: 5_000_000 })).toBe(900_000);
});
