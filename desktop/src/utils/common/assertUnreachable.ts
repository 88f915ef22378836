import { logToBugsnag } from '../../bugsnag/common/logToBugsnag';
import { removeErrorStackframe } from '../../bugsnag/common/removeErrorStackframe';
import { UnreachableError } from '../../errors/common/namedErrors';

/** The text for an impossible value, or what makes it from the value. */
type Message = string | ((value: never) => string);

/**
 * The end of every choice over a closed set of values; a new member of the set does not compile until it is handled.
 * With a fallback, null and undefined included, an unknown value is reported and survived; without one this throws.
 */
export function assertUnreachable(value: never, message: Message): never;
export function assertUnreachable<Fallback>(value: never, message: Message, fallback: Fallback): Fallback;
export function assertUnreachable(value: never, message: Message, ...fallback: [unknown?]): unknown {
  const error = new UnreachableError(typeof message === 'function' ? message(value) : message);
  if (fallback.length === 0) throw error;
  logToBugsnag(removeErrorStackframe(error, 1));
  return fallback[0];
}
