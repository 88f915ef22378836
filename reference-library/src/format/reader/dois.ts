/** What addresses of articles have behind the DOI. */
const ending =
  /[./](?:abstract|abs|pdf|php|event_abstract|front-matter|full|fulltext|summary|short|html?|xml)$/i;

/** The DOI in the part of an address that begins with it: "10.1000/182/full.pdf" is 10.1000/182. */
export const cutDoi = (text: string): string =>
  text.trim().replace(/\/$/, '').replace(ending, '').replace(ending, '').replace(/\/$/, '');
