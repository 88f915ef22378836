import { getConversion } from '../../conversion/common/selectors';
import { endConversion } from '../../conversion/main/endConversion';
import type { Citing } from '../../document/main/citing';
import type { DocProcessor } from '../../document/main/createDocProcessor';
import type { Result } from '../../errors/common/result';
import { logger } from '../../logger/common/logger';
import { startProfilerTimer } from '../../logger/main/speedTimers';
import type { AppStore } from '../../store/common/createAppStore';
import { changeViewAction, openSettingsAction } from '../../view/common/actions';
import { isInsertingOrEditing } from '../../view/common/selectors';
import type { SettingsViewName } from '../../view/common/state';
import { closeWindowAction, showModalAction } from '../../window/common/actions';
import { getModalType, isModalOpen, isReferenceEditorOpen } from '../../window/common/selectors';
import { wordCommands } from '../common/wordCommands';
import type { HasFollowed, MacroResponse, PluginState, WordConnection } from '../common/wordConnection';

const settingsCommands = new Map<string, SettingsViewName>([
  [wordCommands.OpenCitationStyleSettings, 'citation-style-settings'],
  [wordCommands.OpenDocSettings, 'document-settings'],
]);

/** How long Word may take to send its list after a command to format, in ms. A conversion of a long document takes longer. */
const LIST_LIMIT = 10_000;
/** How long Word may write. After that its template must have failed, and would never take a command again. */
const WRITE_LIMIT = 300_000;

interface PluginStateServices extends Pick<WordConnection, 'runWordMacro'> {
  store: Pick<AppStore, 'dispatch' | 'getState'>;
  citing: Pick<Citing, 'ask' | 'begin' | 'cancel'>;
  getLastDocProcessor(reportWhenMissing?: boolean): Pick<DocProcessor, 'resetState'> | null;
}

export function createPluginState({ store, citing, runWordMacro, getLastDocProcessor }: PluginStateServices) {
  const { dispatch, getState } = store;
  let pluginState: PluginState = 'INACTIVE';
  let ends = 0;
  /** Word has what it is to write. */
  let hasFetched = false;
  /** So its next report says that it has written. */
  let isEndExpected = false;
  let writing: NodeJS.Timeout | undefined;
  /** A command to format whose list Word has not sent yet. */
  let expected: object | undefined;
  /** A command that came while Word formatted. Its user has been asked to wait. */
  let postponed: string | undefined;

  const isAskedToWait = () => getModalType(getState()) === 'FORMATTING_IN_PROCESS';
  const logState = () => logger.log.info(`[STATE MANAGER] Plugin state: ${pluginState}`);

  function runPluginCommand(command: string, reset: boolean): void {
    logger.log.info(`[STATE MANAGER] Running command: ${command}`);
    if (command === wordCommands.AddOrEditCitation) {
      startProfilerTimer('open-citation-dialog');
      citing.begin();
      dispatch(changeViewAction('search-box', true));
      citing.ask();
      return;
    }
    citing.cancel();
    if (reset) getLastDocProcessor(false)?.resetState();
    if (command === wordCommands.ReformatCitations) {
      startProfilerTimer('reformat-citations');
      startFormatting((hasFollowed) => runWordMacro(command, hasFollowed));
    } else runWordMacro(command);
  }

  /**
   * Formatting begins with the command, not when Word's list arrives: a dialog that was opened in between would be closed
   * under the user's hands. Word is free again when no list comes.
   */
  async function startFormatting(
    tellWord: (hasFollowed: HasFollowed) => Promise<Result<MacroResponse>>,
  ): Promise<void> {
    pluginState = 'FORMATTING';
    // What Word has fetched before was for something else.
    forgetWriting();
    const own = {};
    expected = own;
    const result = await tellWord(async () => expected !== own);
    const waitForList = () => {
      const isConverting = hasFetched && getConversion(getState()).step === 'CONVERTING';
      if (expected === own && !isConverting) updatePluginState('INACTIVE');
      else if (expected === own) setTimeout(waitForList, LIST_LIMIT).unref();
    };
    if (result.type === 'ok') setTimeout(waitForList, LIST_LIMIT).unref();
    else if (expected === own) updatePluginState('INACTIVE');
  }

  /** What the program itself knows. When Word can't go on, neither can a conversion. */
  function updatePluginState(state: PluginState): void {
    setPluginState(state);
    if (state === 'INACTIVE' && getConversion(getState()).step === 'CONVERTING') {
      endConversion({ dispatch, getState });
    }
  }

  function setPluginState(state: PluginState): void {
    logger.log.info(`[STATE MANAGER] Handling state update: ${state}`);
    logState();
    pluginState = state;
    if (state === 'INACTIVE') ends++;
    forgetWriting();
    expected = undefined;
    if (state === 'FORMATTING') runWordMacro(wordCommands.DisableControlsFormatting);
    if (state === 'INACTIVE' && isAskedToWait()) dispatch(closeWindowAction('MODAL'));
  }

  function expectEnd(): void {
    isEndExpected = true;
    clearTimeout(writing);
    writing = setTimeout(() => updatePluginState('INACTIVE'), WRITE_LIMIT).unref();
  }

  function forgetWriting(): void {
    hasFetched = false;
    isEndExpected = false;
    clearTimeout(writing);
  }

  /** Runs a command, after ending what Word does. While Word formats, the command waits with its user. */
  function handleCommandTrigger(command: string): void {
    logger.log.info(`[STATE MANAGER] Handling command: ${command}`);
    logState();
    postponed = undefined;
    if (pluginState === 'FORMATTING') {
      const showsModal = !isModalOpen(getState());
      const suffix = showsModal ? ' and showing modal' : '';
      logger.log.info(`[STATE MANAGER] Formatting in progress, ignoring command${suffix}`);
      if (showsModal) dispatch(showModalAction({ type: 'FORMATTING_IN_PROCESS' }));
      postponed = command;
      // A Word that has ended meanwhile would never say that it is done.
      runWordMacro(wordCommands.SendPing);
      return;
    }
    // Somebody may write a reference beside Word.
    if (!isReferenceEditorOpen(getState())) dispatch(closeWindowAction('MODAL'));
    // The dialog has settings of its own; Word goes on with the citation.
    const settingsView = settingsCommands.get(command);
    if (settingsView && isInsertingOrEditing(getState())) {
      dispatch(openSettingsAction(settingsView));
      return;
    }
    const isSending = pluginState === 'SENDING_CLUSTER_DATA';
    if (isSending) {
      pluginState = 'INACTIVE';
      runWordMacro(wordCommands.CancelAction);
    }
    runPluginCommand(command, isSending);
  }

  return {
    getPluginState: () => pluginState,
    countEnds: () => ends,
    updatePluginState,
    startFormatting,

    noteFetched(): void {
      hasFetched = true;
      expectEnd();
    },

    /** What Word says of itself. The end of an earlier action may be told when the next one formats already. */
    handleReport(state: PluginState): void {
      if (state === 'INACTIVE' && pluginState === 'FORMATTING' && !isEndExpected) {
        logger.log.info('[STATE MANAGER] Word has ended an earlier action');
        return;
      }
      // Who has closed the notice doesn't wait any more. And what Word has not fetched comes back into the dialog.
      const next = state === 'INACTIVE' && hasFetched && isAskedToWait() ? postponed : undefined;
      setPluginState(state);
      // It will say too when it has done so.
      if (state === 'FORMATTING') expectEnd();
      if (next) handleCommandTrigger(next);
    },

    handleCommandTrigger,
  };
}

export type PluginStateManager = ReturnType<typeof createPluginState>;
