import type { Pub } from '@reflorium/shared';

/**
 * In the place of a journal, "arXiv preprint arXiv:2301.01234" names an archive and the work's number there, as does
 * "ArXiv" with the volume "abs/2301.01234".
 */
export function readPreprintJournal(record: Pub): void {
  const { journal = '', volume = '' } = record;
  const inVolume = /^arxiv$/i.test(journal) ? /^abs\/(\S+)$/.exec(volume) : null;
  const eprint = (inVolume ?? /^arXiv\b.*\barXiv:\s*(\S+)$/i.exec(journal))?.[1];
  if (!eprint) return;
  Object.assign(record, { archivePrefix: 'arXiv', eprint, arxivid: eprint });
  if (inVolume) delete record.volume;
}
