import { type AttachmentRecord, cleanFileName, type Pub } from '@reflorium/shared';
import { interconvertString } from '../../runtime/strings';
import { formatAuthorYear } from '../labels';
import { couldBePdf } from './kinds';

/** The source name of an article's PDF that the system named itself. */
export const articlePdfName = '[article_pdf].pdf';

/** "Smith 2020 - Title.pdf" for the article itself; other files keep their own name after the label. */
export function getDefaultFilename(pub: Pub, attachment: AttachmentRecord): string {
  const title = pub.title || '[No title]';
  const shortTitle = title.length > 200 ? `${title.slice(0, 197)}[...]` : title;
  const { source_filename: source = shortTitle } = attachment;
  const name = source === articlePdfName ? `${shortTitle.replace(/\.pdf$/i, '')}.pdf` : source;
  return interconvertString(`${formatAuthorYear(pub)} - ${name}`, { format: 'nomarkup' });
}

/** Whether a file name has the record's label. Signs in a label are replaced when the whole name is cleaned. */
function isLabelled(filename: string, label: string): boolean {
  const name = cleanFileName(filename).toLowerCase();
  const start = cleanFileName(`${label} - x`).slice(0, -2).toLowerCase();
  return name.includes(start) || name.startsWith(start.replace(/\s*-$/, '.'));
}

/** The file name with the record's author and year in front, in place of an older label of up to four words. */
export function ensureFilenameContainsAuthorYear(pub: Pub, attachment: AttachmentRecord): string {
  const { filename = '', source_filename, article_pdf } = attachment;
  if (source_filename === articlePdfName && article_pdf === 1) return getDefaultFilename(pub, attachment);
  const label = formatAuthorYear(pub);
  if (isLabelled(filename, label)) return filename;
  return `${label} - ${filename.replace(/^(?:\S+\s+){1,4}?- /, '')}`;
}

/** "paper.pdf.pdf" becomes "paper.pdf". */
export const removeFilenameDoubleSuffix = ({ filename = '' }: AttachmentRecord): string =>
  filename.replace(/(\.[^.]{1,5})\1+$/, '$1');

export const ensureFilenameHasPdfSuffix = ({ filename = '' }: AttachmentRecord): string =>
  /\.pdf$/i.test(filename) ? filename : `${filename}.pdf`;

/** Brings a file name into a form that further cleaning leaves alone. */
export function settleFilename(attachment: AttachmentRecord): string {
  const { mimeType } = attachment;
  let filename = attachment.filename ?? '';
  // Each step can make work for another; a few rounds are enough for any name.
  for (let round = 0; round < 5; round++) {
    const named = couldBePdf({ filename, mimeType }) ? ensureFilenameHasPdfSuffix({ filename }) : filename;
    const settled = removeFilenameDoubleSuffix({ filename: cleanFileName(named) });
    if (settled === filename) break;
    filename = settled;
  }
  return filename;
}
