import type { Pub } from '@reflorium/shared';

/** "arXiv preprint arXiv:2301.01234" in the place of a journal names an archive and the work's number there. */
export function readPreprintJournal(record: Pub): void {
  const eprint = /^arXiv\b.*\barXiv:\s*(\S+)$/i.exec(record.journal ?? '')?.[1];
  if (eprint) Object.assign(record, { archivePrefix: 'arXiv', eprint, arxivid: eprint });
}
