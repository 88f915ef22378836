import { defineAction } from '../../store/common/defineAction';

/** The commands that the program's own menus and shortcut give; Word's template names further ones. */
export type PluginCommand =
  'AddOrEditCitation' | 'OpenCitationStyleSettings' | 'OpenDocSettings' | 'ReformatCitations';

export const triggerCommandAction = defineAction(
  'TRIGGER_COMMAND',
  // `string & {}` keeps the known names in the editor's suggestions.
  (command: PluginCommand | (string & {})) => ({ command }),
);
export const pluginActionEndedAction = defineAction('PLUGIN_ACTION_ENDED', (pluginAction: string) => ({
  pluginAction,
}));
