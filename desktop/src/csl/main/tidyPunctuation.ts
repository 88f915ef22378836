/** Links, DOIs, characters written as numbers, and dots that stand for something left out. */
const kept = /<a .*?<\/a>|https?:\/\/[^\s<]+|(?<!\d)10\.\d{4,}\/[^\s<]+|&#?\w+;|\s?\.(?:\s?\.){2,}/;

const doubled = [
  // "2005; : e12", "Past & Present,: 7", "Letter, ."
  /(?:[,;]\s*|:(?:\s+|(?!:)))(?=[,;:]|\.(?:\s|<|$))/,
  // "(2022). .", "Inc., ." and "15th ed. , 2009"
  /\.\s?(?=[,;:\s]{0,4}\.(?:\s|<|$))|\s(?=[.,](?:\s|<|$))/,
  // "<i>On Cells</i>.; 1998", "15th ed. ; 2009" and "(, 1983)"
  /(?<=<\/i>\.);|(?<=\.)\s;(?=\s\d)|(?<=\()[,;:]\s/,
];

const signs = new RegExp([kept, ...doubled].map(({ source }) => `(?:${source})`).join('|'), 'g');
const start = new RegExp(`^(?:${kept.source})$`);

/**
 * Many styles print the signs around a part that a reference doesn't have. Of two signs with nothing between, the last one
 * stays, and an entry ends with a point.
 */
export const tidyPunctuation = (html: string): string =>
  html
    .replace(signs, (found) => (start.test(found) ? found : ''))
    .replace(/([.?!]?)(?:[,:]|(?<!&#?\w{1,8});)\s*(?=(?:<\/\w+>\s*)*$)/, (_, end) => end || '.');
