import { setTimeout as wait } from 'node:timers/promises';
import type { DocPub } from '@reflorium/shared';
import { joinCitationsAction, setCitationsAction } from '../../cluster/common/actions';
import type { AppStore } from '../../store/common/createAppStore';
import { wordCommands } from '../../word/common/wordCommands';
import type { WordConnection } from '../../word/common/wordConnection';
import type { DocProcessor } from './createDocProcessor';

/** How long an insert waits for Word to say where it belongs, in ms. */
export const REQUEST_LIMIT = 10_000;

/** Word goes on with a command whose helper has died. Its request may come a little later than the news of that, in ms. */
const TIME_TO_ASK = 500;

/*
 * The citation that the user makes. The command begins it, and the dialog opens at once; Word's request joins it later, with
 * the place in a document:
 *
 *   none ──command──▶ asked ──Word's request──▶ placed ──insert──▶ none
 *                       │                                            ▲
 *                       └──insert──▶ asked, with an insert that waits┘
 *
 * A cancel leads back to none from everywhere. The state of the window says nothing: an insert closes it too.
 */
type Citation = { at: 'none' } | AskedCitation | { at: 'placed'; place: CitationPlace };

interface AskedCitation {
  at: 'asked';
  /** The dialog holds all works of this citation already. */
  wholeId?: string;
  /** What was chosen for a new citation before the user gave the command once more. */
  earlier?: { document: DocProcessor; pubs: readonly DocPub[] };
  /** Word has been told, and may still send its request. */
  isExpected?: boolean;
  insert?: (place: CitationPlace | null) => void;
}

export interface CitationPlace {
  document: DocProcessor;
  /** The citation that the user edits. */
  editedId?: string;
  /** The references that the citation has had in Word. */
  edited: readonly DocPub[];
  /** The dialog has held them, so that those are meant to go that it lacks. */
  isWhole?: boolean;
}

interface CitingServices extends Pick<WordConnection, 'runWordMacro'> {
  store: Pick<AppStore, 'dispatch' | 'getState'>;
  getLastDocProcessor(): DocProcessor | null;
}

export function createCiting({ store, getLastDocProcessor, runWordMacro }: CitingServices) {
  const { dispatch, getState } = store;
  let citation: Citation = { at: 'none' };
  /** What Word has been told of and not answered yet. It follows one command after the other, so it asks for the first. */
  const told: AskedCitation[] = [];

  function leave(next: Citation): void {
    const left = citation;
    citation = next;
    if (left.at === 'asked') left.insert?.(null);
  }

  /**
   * Has Word say where the citation belongs. Without Word, or without a document, it can't. Told twice, Word would forget the
   * first place, which an insert may have taken by then.
   */
  async function ask(): Promise<void> {
    const own = citation;
    if (own.at !== 'asked' || own.isExpected) return;
    own.isExpected = true;
    told.push(own);
    const result = await runWordMacro(wordCommands.AddOrEditCitation, async () => {
      for (const end = Date.now() + TIME_TO_ASK; citation === own && Date.now() < end; ) await wait(20);
      return citation !== own;
    });
    told.shift();
    if (result.type === 'ok' && result.value.message === 'ok') return;
    own.isExpected = false;
    if (citation === own) own.insert?.(null);
  }

  /**
   * The user may have moved the cursor between two commands, and Word may have looked where it was at the first. So what Word
   * answers to that one is for no citation any more. A command that still waits for Word needs no other behind it.
   */
  function forgetFirstPlace(asked: AskedCitation): void {
    const isInWord = asked.isExpected && told.indexOf(asked) < 1;
    if (!isInWord || asked.insert) return;
    citation = { ...asked, isExpected: false };
    runWordMacro(wordCommands.CancelAction);
  }

  return {
    ask,

    /** A command opens the dialog. Until Word has answered the first, another one goes on with the same citation. */
    begin(): void {
      if (citation.at === 'asked') {
        forgetFirstPlace(citation);
        return;
      }
      const last = getLastDocProcessor();
      const place = citation.at === 'placed' ? citation.place : undefined;
      const ids = new Set(place?.edited.map(({ _id }) => _id));
      const pubs = place ? getState().cluster.filter(({ _id }) => !ids.has(_id)) : [];
      // In the same document it stays as it is: a work may have been chosen there that is not known here yet.
      const keepDialog = pubs.length > 0 || place?.document === last;
      if (place && place.document !== last) place.document.resetState({ keepDialog });
      leave({ at: 'asked', ...(place && keepDialog && { earlier: { document: place.document, pubs } }) });
      // The dialog searches in the document that was in front last, until Word names another.
      last?.resetState({ keepDialog });
      if (pubs.length < getState().cluster.length) dispatch(setCitationsAction(pubs));
    },

    /** The user goes on with works that could not be inserted. `wholeId` is the citation that they are to make up. */
    resume(wholeId?: string): void {
      getLastDocProcessor()?.resetState();
      leave({ at: 'asked', wholeId });
      ask();
    },

    /** Word has been told to forget the place of a citation that the user goes on with. */
    askAgain(): void {
      if (citation.at === 'none' || (citation.at === 'asked' && citation.insert)) return;
      citation = {
        at: 'asked',
        wholeId: citation.at === 'placed' ? citation.place.editedId : citation.wholeId,
      };
      ask();
    },

    /** Word has fallen silent before it had sent the document. The user goes on in the dialog, and an insert asks Word anew. */
    losePlace(): void {
      if (citation.at !== 'placed') return;
      const { document, editedId: wholeId } = citation.place;
      citation = { at: 'asked', wholeId };
      document.resetState({ keepDialog: true });
    },

    isWanted: () => citation.at !== 'none',
    /** Whether Word's request is for this citation, and not for one that was cancelled before Word came to it. */
    expectsRequest: () =>
      citation.at === 'placed' || (citation.at === 'asked' && (told[0] ?? citation) === citation),
    isPlaced: () => citation.at === 'placed',
    /** The dialog has been closed by an insert that waits for Word's request. */
    hasInsertWaiting: () => citation.at === 'asked' && citation.insert !== undefined,

    /** Word says where the citation belongs. What the dialog holds becomes what the user sees there. */
    join(asked: CitationPlace): void {
      const { document, edited, editedId } = asked;
      const { earlier, insert, wholeId }: Partial<AskedCitation> = citation.at === 'asked' ? citation : {};
      const place = { ...asked, isWhole: editedId !== undefined && editedId === wholeId };
      citation = insert ? { at: 'none' } : { at: 'placed', place };
      insert?.(place);
      if (insert) return;
      if (earlier && (editedId !== undefined || earlier.document !== document)) {
        const gone = new Set(earlier.pubs.map(({ _id }) => _id));
        dispatch(setCitationsAction(getState().cluster.filter(({ _id }) => !gone.has(_id))));
      }
      if (!place.isWhole && edited.length > 0) dispatch(joinCitationsAction([...edited]));
    },

    /** Where the citation goes that the user inserts now. Null when Word does not say so in time, or it was cancelled. */
    takePlace(): Promise<CitationPlace | null> {
      if (citation.at === 'placed') {
        const { place } = citation;
        citation = { at: 'none' };
        return Promise.resolve(place);
      }
      const asked: AskedCitation = citation.at === 'asked' ? citation : { at: 'asked' };
      citation = asked;
      return new Promise((resolve) => {
        const timer = setTimeout(() => insert(null), REQUEST_LIMIT);
        const insert = (place: CitationPlace | null) => {
          clearTimeout(timer);
          delete asked.insert;
          // Word may still ask, and finds the dialog open again. The next insert tells it once more.
          if (!place) asked.isExpected = false;
          resolve(place);
        };
        asked.insert = insert;
        ask();
      });
    },

    cancel: () => leave({ at: 'none' }),
  };
}

export type Citing = ReturnType<typeof createCiting>;
