import type { Pub } from '@reflorium/shared';

/**
 * In the place of a journal, "arXiv preprint arXiv:2301.01234" names an archive and the work's number there, as does
 * "ArXiv" with the volume "abs/2301.01234", "arXiv:2301.01234 [cs]" and, of old works, "arXiv preprint math/0211159".
 */
export function readPreprintJournal(record: Pub): void {
  const { journal = '', volume = '' } = record;
  // Computer science has a name of its own for its part of the archive.
  const inVolume = /^(?:arxiv|corr)$/i.test(journal) ? /^abs\/(\S+)$/.exec(volume) : null;
  const eprint = (inVolume ??
    /^arXiv(?:(?:\b.*\barXiv)?:\s*| preprint (?=[a-z-]+\/\d))([\w./-]{1,40})(?:\s\[[^\]]*\])?$/i.exec(
      journal,
    ))?.[1];
  if (!eprint) return;
  Object.assign(record, { archivePrefix: 'arXiv', eprint, arxivid: eprint });
  if (!inVolume) return;
  record.journal = 'arXiv';
  delete record.volume;
}
