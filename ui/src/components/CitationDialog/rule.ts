import type { DialogCallbacks, DialogState } from './dialogState';
import type { DialogEvent } from './tracking';

/** What the list of results is told. */
export interface ListCalls {
  searchResetResultsCache(row: number): void;
  forceRowToView(row: number): void;
}

type Callable = DialogCallbacks & ListCalls;
/** A function by its name, and what it is called with. */
export type Call = {
  [Name in keyof Callable]: [name: Name, ...values: Parameters<Callable[Name]>];
}[keyof Callable];

/** New values of the state, and what is called once they hold. */
interface Outcome {
  changes?: Partial<DialogState>;
  calls?: Call[];
}

export type Rule = (state: DialogState) => Outcome;

/** Leaves everything as it is. */
export const keep: Rule = () => ({});

/** Rules one after the other; each sees what those before it have changed. */
export const inTurn =
  (...rules: readonly Rule[]): Rule =>
  (state) => {
    let changes: Partial<DialogState> = {};
    const calls: Call[] = [];
    for (const rule of rules) {
      const outcome = rule({ ...state, ...changes });
      changes = { ...changes, ...outcome.changes };
      calls.push(...(outcome.calls ?? []));
    }
    return { changes, calls };
  };

export const call =
  (...made: Call): Rule =>
  () => ({ calls: [made] });

export const track = (eventName: DialogEvent) => call('onTrack', eventName);
