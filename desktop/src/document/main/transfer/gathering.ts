import type { ClusterRecord } from '../../../wordWire/common/wordRequest';

/*
 * The progress of the data that Word sends for an action. Word sends the list of citations by itself. The program then
 * asks for their references, some at a time, until none is missing:
 *
 *   listing ⟲ part of the list
 *      │ last part
 *      ▼
 *   fetching ⟲ references of some citations, or a piece of one
 *      │ none missing
 *      ▼
 *   complete                    listing, fetching ──silence for too long, or the action is over──▶ ended
 */
export type Gathering =
  | { at: 'listing'; records: readonly ClusterRecord[] }
  | { at: 'fetching'; pieces: readonly string[] }
  | { at: 'complete' }
  | { at: 'ended'; why: 'cancelled' | 'late'; missing: MissingData };

/** The data that was still missing when the gathering ended. */
export type MissingData = 'CLUSTER_LIST' | 'PUBS';

export interface ListPart {
  type: 'list';
  records: readonly ClusterRecord[];
  isFirst: boolean;
  isLast: boolean;
}

export interface DataPiece {
  type: 'piece';
  clusterId: string;
  text: string;
  isFirst: boolean;
  /** Where the next piece begins; "0" after the last. */
  next: string;
  forConversion: boolean;
}

export type GatheringMessage =
  | ListPart
  | DataPiece
  /** References have been stored, and these citations still lack theirs. */
  | { type: 'missing'; clusterIds: readonly string[] }
  | { type: 'late' }
  | { type: 'cancel' };

export type GatheringCommand =
  | { do: 'build'; records: readonly ClusterRecord[] }
  | { do: 'ask'; clusterIds: readonly string[] }
  | { do: 'ask piece'; clusterId: string; startPosition: string; forConversion: boolean }
  | { do: 'read'; clusterId: string; json: string }
  | { do: 'finish' };

type Step = readonly [Gathering, GatheringCommand?];

/** The most citations that one request may ask for. */
export const LONGEST_REQUEST = 251;

/** How long Word may be silent in each state, in ms. */
export const silenceLimits = { listing: 10_000, fetching: 30_000 };

export const startGathering = (): Gathering => ({ at: 'listing', records: [] });

function addPart(before: readonly ClusterRecord[], { isFirst, isLast, records: added }: ListPart): Step {
  const records = isFirst ? added : [...before, ...added];
  return isLast
    ? [
        { at: 'fetching', pieces: [] },
        { do: 'build', records },
      ]
    : [{ at: 'listing', records }];
}

function addPiece(before: readonly string[], piece: DataPiece): Step {
  const { clusterId, next: startPosition, forConversion } = piece;
  const pieces = [...(piece.isFirst ? [] : before), piece.text];
  return startPosition === '0'
    ? [
        { at: 'fetching', pieces: [] },
        { do: 'read', clusterId, json: pieces.join('') },
      ]
    : [
        { at: 'fetching', pieces },
        { do: 'ask piece', clusterId, startPosition, forConversion },
      ];
}

/**
 * Returns the state after a message, and the command to carry out. A message that comes too late or too early changes
 * nothing.
 */
export function stepGathering(state: Gathering, message: GatheringMessage): Step {
  if (state.at === 'ended') return [state];
  if (message.type === 'cancel' || message.type === 'late') {
    if (state.at === 'complete' && message.type === 'late') return [state];
    const missing = state.at === 'listing' ? 'CLUSTER_LIST' : 'PUBS';
    return [{ at: 'ended', why: message.type === 'late' ? 'late' : 'cancelled', missing }];
  }
  switch (message.type) {
    case 'list':
      // A second list belongs to a request that the program has ignored.
      return state.at === 'listing' ? addPart(state.records, message) : [state];
    case 'piece':
      return state.at === 'fetching' ? addPiece(state.pieces, message) : [state];
    case 'missing': {
      if (state.at !== 'fetching') return [state];
      const clusterIds = message.clusterIds.slice(0, LONGEST_REQUEST);
      return clusterIds.length > 0
        ? [state, { do: 'ask', clusterIds }]
        : [{ at: 'complete' }, { do: 'finish' }];
    }
  }
}
