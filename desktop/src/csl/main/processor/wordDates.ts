import { keepGeorgian } from '@reflorium/shared';

const dateEnd = '\uE002';

/** Words that stand where styles expect a year, and may put a letter behind it. */
export const toWordDate = (words: string) => ({ literal: words + dateEnd });

/** A text as the processor has written it, with "in press-a" for "in pressa". */
export const finishText = (text: string): string =>
  keepGeorgian(text).replace(/\uE002([a-z]?)/g, (_, letter: string) => letter && `-${letter}`);
