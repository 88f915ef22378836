import { convertMath, emphasisToTags, stripBracesMarkup } from '@reflorium/shared';
import { printMath } from './printedMath';

/**
 * A pair of braces with none inside and the letters after it, and braces with a backslash before them, which are meant as
 * such.
 */
const innermostGroups = /\\[{}]|\{((?:[^{}\\]|\\[^{}])*)\}(\p{L}*)/gu;

/**
 * A title as HTML. What stands in braces keeps its case in every style. So does the rest of its word: processors would
 * take that for a word of its own and make "BAyesian" of "{B}ayesian".
 */
export function titleToHtml(title: string): string {
  if (!/[{}\\$]/.test(title)) return title;
  const html = convertMath(emphasisToTags(title), printMath, (text) => text);
  return stripBracesMarkup(
    html.replace(innermostGroups, (group, content?: string, rest = '') =>
      content === undefined ? group : `<span class="nocase">${content}${rest}</span>`,
    ),
  );
}
