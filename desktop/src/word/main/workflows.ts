import { put, type SagaGenerator, select } from 'typed-redux-saga';
import { isAuthenticated } from '../../auth/common/selectors';
import type { AppAction } from '../../store/common/actions';
import type { RootState } from '../../store/common/rootReducer';
import type { Worker } from '../../store/main/runWorkflows';
import { changeViewAction, openSettingsAction } from '../../view/common/actions';
import { closeWindowAction } from '../../window/common/actions';
import type { PluginCommand } from '../common/actions';
import { wordCommands } from '../common/wordCommands';

/** What a command opens. */
const views = new Map<string, AppAction>(
  Object.entries({
    AddOrEditCitation: changeViewAction('search-box', true),
    OpenCitationStyleSettings: openSettingsAction('citation-style-settings'),
    OpenDocSettings: openSettingsAction('document-settings'),
  } satisfies { [C in PluginCommand]?: AppAction }),
);

/** Every command of someone who has not signed in leads to the welcome view. */
export const triggerCommand: Worker<'TRIGGER_COMMAND'> = function* ({ payload: { command } }) {
  const signedIn = yield* select((state: RootState) => isAuthenticated(state));
  const answer = signedIn ? views.get(command) : changeViewAction('welcome', true);
  if (answer) yield* put(answer);
};

export const cancelSearch: Worker<'CANCEL_SEARCH'> = function* (
  { payload: { closeMainWindow, runCancelActionMacro } },
  { word },
): SagaGenerator<void> {
  word.findCurrentDocProcessor()?.resetState();
  if (runCancelActionMacro) word.runWordMacro(wordCommands.CancelAction);
  if (closeMainWindow) yield* put(closeWindowAction('MAIN'));
};
