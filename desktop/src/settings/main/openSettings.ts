import { put } from 'typed-redux-saga';
import { setActiveChannelAction } from '../../search/common/actions';
import type { Worker } from '../../store/main/runWorkflows';
import { selectState } from '../../store/main/selectState';
import { updateUiAction } from '../../view/common/actions';
import { isInsertingOrEditing, isOnOpenSearchBox } from '../../window/common/selectors';
import { switchView } from '../../window/main/workflows';

export const openSettings: Worker<'OPEN_SETTINGS'> = ({ payload: { settingsType } }, { windowManager }) =>
  windowManager.takeTurn.MAIN(function* () {
    const state = yield* selectState();
    const fromCitation = isInsertingOrEditing(state);
    if (isOnOpenSearchBox(state)) yield* put(setActiveChannelAction(0));
    if (!fromCitation) yield* put(updateUiAction({ viewStatus: 'settings' }));
    yield* switchView(windowManager, settingsType, true);
  });
