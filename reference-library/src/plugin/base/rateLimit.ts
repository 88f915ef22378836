/** When requests of one service may be sent. All lookups of a plugin share it. */
export interface RateLimit {
  /** The usual pauses between two requests, in milliseconds. */
  shortDelay: number;
  medDelay: number;
  longDelay: number;
  /** From when the next request may be sent. */
  nextTimeAvailable: number | null;
  /** The service has refused, and nothing is sent until `rateLimitCooledOff`. */
  isRateLimited: boolean;
  rateLimitCooledOff: number | null;
}

export const createRateLimit = (shortDelay: number, medDelay: number, longDelay: number): RateLimit => ({
  shortDelay,
  medDelay,
  longDelay,
  nextTimeAvailable: null,
  isRateLimited: false,
  rateLimitCooledOff: null,
});

const longestDelay = 900_000;
const longestRest = 1_800_000;

/** Whether the service still wants to be left alone. A clock that was set back doesn't make that longer. */
export function isResting({ rateLimitCooledOff }: RateLimit): boolean {
  const left = (rateLimitCooledOff ?? 0) - Date.now();
  return left > 0 && left <= longestRest;
}

/** A pause as a reader of pages would make it: one of the three, half as long to half as long again. */
export function sampleDelay({ shortDelay, medDelay, longDelay }: RateLimit): number {
  const draw = Math.random();
  const delay = draw < 0.33 ? shortDelay : draw < 0.66 ? medDelay : longDelay;
  return delay / 2 + delay * Math.random();
}

/** How long the next request has to wait. It counts as sent then, and the one after it waits from there on. */
export function calculateDelayTime(limit: RateLimit): number {
  const last = limit.nextTimeAvailable;
  const wait = last === null ? 0 : last + sampleDelay(limit) - Date.now();
  const delay = Math.min(Math.floor(Math.max(wait, 0)), longestDelay);
  limit.nextTimeAvailable = Date.now() + delay;
  return delay;
}
