import { convertMath, emphasisToTags, stripBracesMarkup } from '@reflorium/shared';
import { printMath } from './printedMath';

/**
 * A pair of braces with none inside and the letters after it, and braces with a backslash before them, which are meant as
 * such.
 */
const innermostGroups = /\\[{}]|\{((?:[^{}\\]|\\[^{}])*)\}(\p{L}*)/gu;

const englishWords = /(?<!\p{L})(?:the|and|of|from|with|by|for|to|on|is|are|how|why)(?!\p{L})/iu;
const otherWords = /(?<!\p{L})(?:der|das|und|van|het|de|la|le|og|för|del)(?!\p{L})/iu;

/**
 * Some programs put every title in braces as a whole. That keeps a German one from English capitals, but an English one is
 * to be written as the style writes it.
 */
function dropOuterBraces(title: string, language?: string): string {
  const inside = /^\{((?:[^{}]|\{[^{}]*\})*)\}$/.exec(title)?.[1];
  if (!inside || !/\S\s+\S+\s+\S/.test(inside)) return title;
  const isEnglish = language ? language === 'en' : englishWords.test(inside) && !otherWords.test(inside);
  return isEnglish ? inside : title;
}

/**
 * A title as HTML. What stands in braces keeps its case in every style. So does the rest of its word: processors would
 * take that for a word of its own and make "BAyesian" of "{B}ayesian".
 */
export function titleToHtml(title: string, language?: string): string {
  if (!/[{}\\$]/.test(title)) return title;
  const html = convertMath(emphasisToTags(dropOuterBraces(title, language)), printMath, (text) => text);
  return stripBracesMarkup(
    html.replace(innermostGroups, (group, content?: string, rest = '') =>
      content === undefined ? group : `<span class="nocase">${content}${rest}</span>`,
    ),
  );
}
