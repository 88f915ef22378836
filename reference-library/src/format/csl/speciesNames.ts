/** The second words of well-known names, which no English title has in another sense. */
const epithets =
  'abortus aegypti aeruginosa albicans annuum anthracis aureus baumannii botulinum brucei burgdorferi carolinensis catus ' +
  'cerevisiae coli crassa cruzi difficile discoideum elegans enterica epidermidis esculentum faecalis falciparum familiaris ' +
  'fascicularis fischeri fumigatus gallus gambiae gondii gorilla jejuni laevis lycopersicum maculatus maydis mays ' +
  'melanogaster mellifera monocytogenes mulatta musculus niger norvegicus oryzae paniscus patens plantarum pneumoniae pombe ' +
  'pylori reinhardtii rerio rubripes salar sapiens sativa sativum subtilis tabacum taurus thaliana trachomatis trichocarpa trutta ' +
  'troglodytes tuberosum tumefaciens typhi typhimurium vinifera vivax vulgaris';

const epithet = `(?:${epithets.replaceAll(' ', '|')})(?!\\p{L})`;

const bracedGenus = new RegExp(`\\{(\\p{Lu}\\p{Ll}*)\\}(?=\\. \\p{Ll}{3,}| ${epithet})`, 'gu');

/** In italics, after a genus that is cut to its initial, or well known. */
const names = new RegExp(
  [
    '(?<=<i>)\\p{Lu}(?:\\p{Ll}+|\\.) \\p{Ll}[\\p{Ll}. -]*(?=</i>)',
    '(?<![\\p{L}.])\\p{Lu}\\. \\p{Ll}{3,}',
    `(?<!\\p{L})\\p{Lu}\\p{Ll}+ ${epithet}`,
  ].join('|'),
  'gu',
);

/**
 * Marks the Latin names of species in a title, of which only the first word has a capital. Programs put that into braces.
 */
export const markSpecies = (title: string, mark: (name: string) => string): string =>
  title.replace(bracedGenus, '$1').replace(names, mark);
