import { setTimeout as wait } from 'node:timers/promises';
import { DocProcessorError } from '../../errors/common/namedErrors';
import { fail, ok, type Result } from '../../errors/common/result';
import type { MacroResponse, Shuttle, WordConnection } from '../../word/common/wordConnection';
import { wordCommands } from '../../wordWire/common/wordCommands';

/** Something that Word may fetch, and what follows once it has. */
export interface KeptShuttle {
  shuttle: Shuttle;
  noteTaken?(): void;
}

interface Announced extends KeptShuttle {
  /** Word is asked for something, which it may still send when nobody counts on it. */
  isQuestion?: boolean;
  isTaken?: boolean;
  /** Word has followed the command without fetching. It may do so later. */
  isLate?: boolean;
}

/** How long Word may take to fetch a shuttle, in ms: after it has followed the command, or its helper has died over it. */
export const fetchLimits = { followed: 5000, died: 1000 };

/** The shuttles of a document: Word is told that one is ready, and fetches it. */
export function createHandover({ runWordMacro }: Pick<WordConnection, 'runWordMacro'>) {
  /** What Word has been told of, in that order: it fetches one for each time. */
  const announced: Announced[] = [];
  /** What Word gets when it asks without being told. */
  let kept: Announced | undefined;

  async function isFetched(one: Announced, limit: number, isWanted = () => true): Promise<boolean> {
    for (const end = Date.now() + limit; !one.isTaken && isWanted() && Date.now() < end; ) await wait(50);
    return one.isTaken === true;
  }

  async function announce(next: Announced, isWanted?: () => boolean): Promise<Result<MacroResponse>> {
    kept = next;
    announced.push(next);
    // Fetched a second time, a new citation would be inserted twice.
    const result = await runWordMacro(wordCommands.Shuttle, () => isFetched(next, fetchLimits.died));
    const hasFollowed = result.type === 'ok' && result.value.message === 'ok';
    next.isLate = true;
    if (hasFollowed) await isFetched(next, fetchLimits.followed, isWanted);
    if (next.isTaken) return ok({ message: 'ok' });
    announced.splice(announced.indexOf(next), 1);
    if (kept === next && !next.isQuestion) withdraw();
    return hasFollowed ? fail(new DocProcessorError('Word has not fetched what is ready for it')) : result;
  }

  function withdraw(): void {
    kept = undefined;
  }

  return {
    /** Fails when Word doesn't fetch it, or nobody wants it any more. It can't be fetched afterwards. */
    send: (shuttle: KeptShuttle, isWanted?: () => boolean) => announce({ ...shuttle }, isWanted),

    /** Word is asked once more when it has followed the command without fetching. */
    async ask(question: KeptShuttle, isWanted: () => boolean): Promise<void> {
      const result = await announce({ ...question, isQuestion: true }, isWanted);
      if (result.type === 'error' && isWanted()) await announce({ ...question, isQuestion: true }, isWanted);
    },

    /**
     * What Word fetches; the same again when it asks again. Nothing if that has been given up, was told by a program that has
     * ended since, or is another document's: Word is told of that, and works in this one by then.
     */
    take(): Shuttle | undefined {
      const next = announced.find(({ isLate }) => !isLate) ?? announced[0] ?? kept;
      if (!next) return undefined;
      if (announced.includes(next)) announced.splice(announced.indexOf(next), 1);
      next.isTaken = true;
      next.noteTaken?.();
      return next.shuttle;
    },

    /** What was kept for an earlier action is no longer true. */
    withdraw,
  };
}

export type Handover = ReturnType<typeof createHandover>;
