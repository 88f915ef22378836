/** How to write markup in a title. */
export const getTitleHelp = () =>
  '<p>Italics: &lt;i&gt<i>Homo sapiens</i>&lt;/i&gt <br>Superscript: Ca&lt;sup&gt<sup>2+</sup>&lt;/sup&gt <br>Subscript: H&lt;sub&gt<sub>2</sub>&lt;/sub&gt;O</p>';

/** How to write a date. */
export const getDateHelp = () =>
  "<p>'2002' <i>or</i> 'June 2002' <i>or</i> 'June 24, 2002' <br/> <i>or free-form date in braces</i><br> '{May-June 1876}'</p>";

/** How to write a list of names. It continues a sentence. */
export const getAuthorHelp = () =>
  ', separated by semicolons <p>Last, First Middle <br>Darwin, Charles Robert; Curie, Marie</p><p>Collective names in braces: <br>{International Human Genome Sequencing Consortium}</p>';
