/** For `vi.waitUntil`: a busy machine may take its time. */
export const wait = { timeout: 30_000, interval: 50 };
