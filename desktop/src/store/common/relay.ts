import type { AppAction } from '../../entry/common/actions';
import type { AppMiddleware } from '../../entry/common/createAppStore';
import type { ActionSource } from './defineAction';

/** To whom each process passes an action on, by the process that issued it. */
const routes: Record<ActionSource, Partial<Record<ActionSource, readonly ActionSource[]>>> = {
  main: {
    main: ['renderer-main', 'renderer-modal'],
    'renderer-main': ['renderer-modal'],
    'renderer-modal': ['renderer-main'],
  },
  'renderer-main': { 'renderer-main': ['main'] },
  'renderer-modal': { 'renderer-modal': ['main'] },
};

/**
 * Who gets a copy of an action that reached the store of the process `role`, and the copy, which names its source. So
 * every action is reduced once in each store, and none comes back to its sender.
 */
export function relay(
  action: AppAction,
  role: ActionSource,
): { to: readonly ActionSource[]; copy: AppAction } {
  const source = action.meta?.rfSource;
  if (!source) {
    return { to: routes[role][role] ?? [], copy: { ...action, meta: { ...action.meta, rfSource: role } } };
  }
  // What comes back under this process's own name has been everywhere already.
  return { to: (source !== role && routes[role][source]) || [], copy: action };
}

export const createRelayMiddleware =
  (role: ActionSource, send: (to: ActionSource, action: AppAction) => void): AppMiddleware =>
  () =>
  (next) =>
  (action) => {
    const { to, copy } = relay(action as AppAction, role);
    for (const target of to) send(target, copy);
    return next(action);
  };
