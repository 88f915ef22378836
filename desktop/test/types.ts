import type { ActionType } from '../src/entry/common/actions';
import type { ReducedType } from '../src/entry/common/rootReducer';
import type { sideEffects } from '../src/entry/main/sideEffects';
import type { workflows } from '../src/entry/main/workflows';

// Compiles only if every action changes the state, has a worker or a side effect, or is listed here with its purpose.

type Answered = ReducedType | keyof typeof workflows | keyof typeof sideEffects;

({
  CHANGE_VIEW_FINISHED: 'the sign-in waits for it',
  DEV_RELOAD_WINDOWS_FINISHED: 'resets the whole state',
  REACT_WINDOW_RENDERED: 'the code that shows a window waits for it',
  REPLACE_OWNERSHIP_OPTION_SELECTED: 'the change of ownership waits for it',
}) satisfies Record<Exclude<ActionType, Answered>, string>;
