import { useEffect, useState } from 'react';

const DELAY = 200;

/**
 * What an address answers, in JSON. It is asked once nobody has changed it for a moment; until the next answer the one
 * before stays. Without an address there is no answer, and none arrives late.
 */
export function useDebouncedRequest(address: string | undefined, sourceApp: string): unknown {
  const [data, setData] = useState<unknown>();

  useEffect(() => {
    if (address === undefined) {
      setData(undefined);
      return undefined;
    }
    const request = new AbortController();
    const { signal } = request;
    const ask = async () => {
      try {
        const headers: HeadersInit = sourceApp ? { 'X-Source-App': `${sourceApp}/meta-edit` } : {};
        const response = await fetch(address, { headers, signal });
        if (!response.ok) throw new Error(`${response.status} ${response.statusText}`);
        const answer: unknown = await response.json();
        if (!signal.aborted) setData(answer);
      } catch (error) {
        if (signal.aborted) return;
        console.warn('Couldnot fetch', error);
        setData(undefined);
      }
    };
    const timer = setTimeout(ask, DELAY);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [address, sourceApp]);
  return data;
}
