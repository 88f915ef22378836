import type { ComponentProps } from 'react';
import { cleanMarkup } from './cleanMarkup';

/** A text whose formatting is shown as such. */
export function Markup({ text, ...rest }: ComponentProps<'span'> & { text: string }) {
  return <span {...rest} dangerouslySetInnerHTML={{ __html: cleanMarkup(text) }} />;
}
