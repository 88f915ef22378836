import { capitalize, lazy } from '@reflorium/shared';

const smallWords = lazy(
  () =>
    new Set(
      (
        'the a an some as because for and nor but or yet so abaft aboard about above absent across ' +
        'afore after against along alongside amid amidst among amongst apropos apud around aside ' +
        'astride at athwart atop barring before behind below beneath beside besides between beyond ' +
        'by circa concerning despite down during except excluding failing following forenenst from ' +
        "given in including inside into like mid midst minus modulo near next notwithstanding o' of " +
        'off on onto opposite out outside over pace past per plus pro qua regarding round sans save ' +
        'since than through throughout thru thruout till times to toward towards under underneath ' +
        'unlike until unto up upon versus via vice vis-à-vis with within without worth'
      ).split(' '),
    ),
);

/** Articles, conjunctions and prepositions stay small, unless they come first. */
function titleWord(word: string, first: boolean): string {
  const small = word.toLowerCase();
  if (!first && smallWords().has(small)) return small;
  return small.split('-').map(capitalize).join('-');
}

/** Words of languages in which names are written like sentences, or have capitals of their own. */
const foreignWords =
  /(?<!\p{L})(?:d'\p{L}+|d[aeiou]|das|de[lrs]|della|die|dos|e|een|el|en|et|f[uü]r|het|i|la|las|les?|los|och|og|und|van|voor|w|y|zur)(?!\p{L})|^(?:D[aei][rs]?|Die|El|Het|L[ae]s?|Los) /u;

/** "Journal of Clinical Oncology" for "Journal of clinical oncology". What has capitals keeps them: "PloS One". */
export const capitalizeEnglishName = (name: string): string =>
  foreignWords.test(name)
    ? name
    : name.replace(/(?<![\p{L}\p{N}'’])\p{Ll}+(?![\p{L}\p{N}])/gu, (word) =>
        smallWords().has(word) ? word : capitalize(word),
      );

/** The text in title case: "The Theory of Everything". */
export const toTitleCase = (text: string): string =>
  (text ?? '')
    .replace(/\s+|\S+/g, (run, at) => (run.trim() ? titleWord(run, at === 0) : run.at(-1)!))
    .replace(
      /(?<![\p{L}\p{N}_])(rna|dna|usa|hiv)(s?)(?![\p{L}\p{N}_])/giu,
      (_, acronym: string, plural: string) => acronym.toUpperCase() + plural,
    );
