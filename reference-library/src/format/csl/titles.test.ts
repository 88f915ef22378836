import { expect, test } from 'vitest';
import { titleToHtml } from './titles';

const withBrackets = (title: string) =>
  titleToHtml(title).replace(/<span class="nocase">(.*?)<\/span>/g, '[$1]');

test('what stands in braces keeps its case, with the rest of its word', () => {
  const cases: [title: string, html: string][] = [
    ['The {DNA} of \\{x\\}', 'The [DNA] of {x}'],
    ['{B}ayesian and non-{G}aussian {mRNA}s', '[Bayesian] and non-[Gaussian] [mRNAs]'],
    ['{The impact of {DNA} on stuff}', 'The impact of [DNA] on stuff'],
    ['{Die Frage nach dem Ding}', '[Die Frage nach dem Ding]'],
    ['{{L}évy} \\emph{E. coli} {a', '[Lévy] <i>E. coli</i> a'],
  ];
  for (const [title, html] of cases) expect(withBrackets(title)).toBe(html);
});

test('math is printed without commands', () => {
  const cases: [math: string, html: string][] = [
    ['$\\sqrt{s_{\\rm NN}} = 5$ TeV', '√s<sub>NN</sub> = 5 TeV'],
    ['25 $^\\circ$C, $^{\\circ}$', '25 °C, °'],
    ['$z_{\\mathrm{eff}}$ $M_\\odot$ $\\ell_1$', 'z<sub>eff</sub> M<sub>⊙</sub> ℓ<sub>1</sub>'],
    ['$B\\bar{B}$ $\\bar{\\nu}_e$', 'BB\u0304 ν\u0304<sub>e</sub>'],
    ['$\\mathcal{O}(n \\log n)$ $\\sim$5%', 'O(n log n) ∼5%'],
    ['$\\{$beta$\\}$ and $\\{x_1\\}$', '{beta} and {x<sub>1</sub>}'],
    ['$a \\leq b$, $\\frac{1}{2}$, $5 and $10', 'a ≤ b, 1/2, $5 and $10'],
  ];
  for (const [math, html] of cases) expect(titleToHtml(math)).toBe(html);
});
