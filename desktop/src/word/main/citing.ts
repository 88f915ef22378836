import type { DocPub } from '@reflorium/shared';
import { clearClusterAction } from '../../cluster/common/actions';
import type { OpenDocument } from '../../document/main/createDocProcessor';
import type { AppStore } from '../../store/common/createAppStore';
import { wordCommands } from '../common/wordCommands';
import type { WordServices } from './wordServices';

/** How long an insert waits for Word to say where it belongs, in ms. */
export const REQUEST_LIMIT = 10_000;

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
type Citation =
  | { at: 'none' }
  | { at: 'asked'; failed?: boolean; insert?: (place: CitationPlace | null) => void }
  | { at: 'placed'; place: CitationPlace };

export interface CitationPlace {
  document: OpenDocument;
  /** The references that the citation has had in Word. */
  edited: readonly DocPub[];
}

interface CitingServices extends Pick<WordServices, 'runWordMacro'> {
  dispatch: AppStore['dispatch'];
  getLastDocProcessor(): OpenDocument | null;
}

export function createCiting({ dispatch, getLastDocProcessor, runWordMacro }: CitingServices) {
  let citation: Citation = { at: 'none' };

  function leave(next: Citation): void {
    const left = citation;
    citation = next;
    if (left.at === 'asked') left.insert?.(null);
  }

  /** Has Word say where the citation belongs. Without Word, or without a document, it can't. */
  async function ask(): Promise<void> {
    if (citation.at === 'asked') citation.failed = false;
    const result = await runWordMacro(wordCommands.AddOrEditCitation, async () => citation.at !== 'asked');
    if ((result.type === 'ok' && result.value.message === 'ok') || citation.at !== 'asked') return;
    citation.failed = true;
    citation.insert?.(null);
  }

  return {
    ask,

    /** A command opens the dialog. Until Word has answered the first, another one goes on with the same citation. */
    begin(): void {
      if (citation.at === 'asked') return;
      const last = getLastDocProcessor();
      if (citation.at === 'placed' && citation.place.document !== last) citation.place.document.resetState();
      leave({ at: 'asked' });
      // The dialog searches in the document that was in front last, until Word names another.
      if (last) last.resetState();
      else dispatch(clearClusterAction());
    },

    isWanted: () => citation.at !== 'none',
    isPlaced: () => citation.at === 'placed',
    /** The dialog has been closed by an insert that waits for Word's request. */
    hasInsertWaiting: () => citation.at === 'asked' && citation.insert !== undefined,

    /** Word says where the citation belongs. */
    join(place: CitationPlace): void {
      const insert = citation.at === 'asked' ? citation.insert : undefined;
      citation = insert ? { at: 'none' } : { at: 'placed', place };
      insert?.(place);
    },

    /** Where the citation goes that the user inserts now. Null when Word does not say so in time, or it was cancelled. */
    takePlace(): Promise<CitationPlace | null> {
      if (citation.at === 'placed') {
        const { place } = citation;
        citation = { at: 'none' };
        return Promise.resolve(place);
      }
      const isAsked = citation.at === 'asked' && !citation.failed;
      return new Promise((resolve) => {
        const timer = setTimeout(() => insert(null), REQUEST_LIMIT);
        const insert = (place: CitationPlace | null) => {
          clearTimeout(timer);
          // Word may still ask, and finds the dialog open again.
          if (!place && citation.at === 'asked' && citation.insert === insert) delete citation.insert;
          resolve(place);
        };
        citation = { at: 'asked', insert };
        if (!isAsked) ask();
      });
    },

    cancel: () => leave({ at: 'none' }),
  };
}

export type Citing = ReturnType<typeof createCiting>;
