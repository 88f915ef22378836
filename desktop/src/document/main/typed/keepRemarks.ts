import type { WordText } from '../../../csl/main/convertCslOutput';
import { alignWords, findWords } from './alignWords';
import { clean } from './citationText';

/**
 * Returns what the user has typed amid the words of a work. Typed words that have become options are in `printed` too, at
 * another place. They aren't returned.
 */
function findRemarks(printed: string, users: string): string {
  const words = findWords(printed);
  const inUsers = alignWords(words, findWords(users));
  const options = words.filter((_, i) => !inUsers[i]).map(({ word }) => word);
  const remarks = inUsers.slice(1).map((word, i) => {
    const previous = inUsers[i];
    const typed = previous && word ? clean(users.slice(previous.to, word.from)) : '';
    const isRemark = /^[^\p{L}\p{N}]*[,;([].*\p{L}{3}/su.test(typed);
    const isOption = findWords(typed).some((one) => options.includes(one.word));
    return isRemark && !isOption ? typed.replace(/[\s,:]+$/, '') : '';
  });
  return remarks.join('');
}

/**
 * Puts what the user has typed amid the words of a work at its end, because the citation now has another form. A note
 * with "Les fermes [The Farms] (Lyon: Presses, 1999)" becomes "Bottin [The Farms]." In a citation of several works, such
 * text is dropped, because it might stand at a wrong one.
 */
export function keepRemarks(earlier: WordText, users: string, next: WordText): WordText {
  const [work, ...others] = earlier.works ?? [];
  if (!work || others.length > 0 || next.works?.join() !== work) return next;
  const remarks = findRemarks(earlier.string, users);
  const end = next.string.search(/[\s.)\]]*$/);
  const styleEntry = next.styles.styleEntry.map(({ style, offsets }) => {
    const [from = 0, to = 0] = offsets.split(',').map(Number);
    return { style, offsets: `${from},${to > end ? to + remarks.length : to}` };
  });
  return {
    ...next,
    string: next.string.slice(0, end) + remarks + next.string.slice(end),
    styles: { styleEntry },
  };
}
