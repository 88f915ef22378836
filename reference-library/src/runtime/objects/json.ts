import { host } from '../../host';
import { escape as escapeMarkup } from '../text/markup';
import { ellipsis } from '../text/shortening';
import { clone } from './records';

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

/** The value as indented JSON text. */
export const prettyPrint = (value: unknown): string => JSON.stringify(clone(value), null, 4);

/** Shows a value on the console. */
export const pp = (value: unknown): void => console.warn(prettyPrint(value));

/** The value as indented JSON for an HTML page. Texts in it are not escaped. */
export const objectToHtml = (value: unknown): string =>
  (JSON.stringify(value, null, 4) ?? '')
    .replace(/^\s+/gm, (blanks) => '&nbsp;'.repeat(blanks.length))
    .replaceAll('\n', '<br/>');

/** The keys of a record, for a line of a log. */
export const keySummary = (record: object): string =>
  `[${ellipsis(Object.keys(record).join(', '), 150, false, '')}]`;

/** A function that gives a console style. */
export const createLogLevel = (style: string) => () => style;

/** Names who sent a message, for reading logs. */
export const debugStamp = (source: string): string => `${source} ${new Date().toISOString()}`;
