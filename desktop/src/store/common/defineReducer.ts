import type { ActionType, AppAction, PayloadOf } from './actions';

/** What a slice makes of an action's payload, by action type. The value before is never changed. */
export type ReducerCases<S> = { [T in ActionType]?: (state: S, payload: PayloadOf<T>) => S };

export type SliceReducer<S> = (state: S | undefined, action: AppAction) => S;

export function defineReducer<S>(initialState: S, cases: ReducerCases<S>): SliceReducer<S> {
  const reducers = new Map<string, (state: S, payload: unknown) => S>(
    Object.entries(cases) as [string, (state: S, payload: unknown) => S][],
  );
  return (state = initialState, action) => {
    const reduce = reducers.get(action.type);
    return reduce ? reduce(state, 'payload' in action ? action.payload : undefined) : state;
  };
}
