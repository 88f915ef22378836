import type { Challenge, Credentials } from '../../desk';

const known = new Map<string, Credentials>();

const keyOf = ({ isProxy, host, port, realm }: Challenge) => JSON.stringify([isProxy, host, port, realm]);

/**
 * Credentials for a challenge: those that were given for it before, unless the request has tried them already, else
 * what the program answers now.
 */
export async function findCredentials(
  challenge: Challenge,
  tried: Credentials | undefined,
  ask: () => Promise<Credentials | undefined>,
): Promise<Credentials | undefined> {
  const key = keyOf(challenge);
  const remembered = known.get(key);
  if (remembered && remembered !== tried) return remembered;
  known.delete(key);
  const answer = await ask();
  if (answer) known.set(key, answer);
  return answer;
}
