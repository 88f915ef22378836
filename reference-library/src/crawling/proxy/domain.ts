/** The registrable domain of an address, and its port; each is empty where there is none. */
export interface ProxyDomain {
  domain: string;
  port: string;
}

/**
 * Takes the domain by the length of its second-to-last label: "lib.b.co.uk" gives "b.co.uk", but "lib.c.edu.au" gives
 * "edu.au". Stored keys depend on this very reduction.
 */
export function getDomain(address: string | null | undefined, fullHost = false): ProxyDomain {
  const host = (address ?? '').replace(/^(?:https?|ftp):\/\//, '').match(/^\/*[^/]*/)![0];
  if (!host.includes('.')) return { domain: '', port: '' };
  const labels = host.split('.');
  const kept = fullHost ? labels : labels.slice(labels.at(-2)!.length > 2 ? -2 : -3);
  const [domain, port, ...more] = kept.join('.').split(':');
  return port === undefined || more.length > 0
    ? { domain: kept.join('.'), port: '' }
    : { domain: domain!, port };
}
