import { host } from '../../host';
import { escape as escapeMarkup } from '../text/markup';

/** The current call stack. */
export const stackTrace = (): string => new Error('Custom').stack ?? '';

/** The value of a JSON text. Text that is none is reported, and the parse failure thrown. */
export function decode(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    host.log?.({
      type: 'exception',
      subtype: 'Follow up: Invalid JSON',
      msg: 'Could not decode JSON string in Utils.decode ',
      str: escapeMarkup(text),
      stack: stackTrace(),
      error,
    });
    throw error;
  }
}

export const encode = (value: unknown): string => JSON.stringify(value);
