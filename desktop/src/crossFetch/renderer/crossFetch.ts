import type { CrossFetch } from '../common/crossFetch';

/** A page's way out. The back end names it on the way. */
export const crossFetch: CrossFetch = async (address, { body, ...options } = {}) => {
  if (body !== undefined && typeof body !== 'string') {
    throw new Error('A page can send only text bodies; send other bodies from the back-end process');
  }
  // Answers in the cache would keep the account key that stands in their addresses.
  return fetch(address, { ...options, body, cache: 'no-store' });
};
