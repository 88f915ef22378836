export { createSearchObject } from './components/AdvancedSearch/searchObject';
export { Button, ButtonUnstyled } from './components/Button/Button';
export { Checkbox } from './components/Checkbox/Checkbox';
export { CitationDialog } from './components/CitationDialog/CitationDialog';
export { dialogTheme } from './components/CitationDialog/Dialog/Dialog.theme';
export type {
  DialogCallbacks,
  OnlineSearchType,
  ResultGroup,
  SearchChannel,
  SearchStatus,
} from './components/CitationDialog/dialogState';
export type { ToolBarButton } from './components/CitationDialog/ToolBar/ToolBar';
export { CitationStyleSelect } from './components/CSLSelects/CitationStyleSelect';
export { type LocaleListItem, LocaleSelect } from './components/CSLSelects/LocaleSelect';
export { ElementNoDrag } from './components/ElementNoDrag/ElementNoDrag';
export { globalStyle } from './components/globalStyle';
export { Icon, type IconName } from './components/Icon/Icon';
export { Loader } from './components/Loader/Loader';
export { MetaEdit, type MetaEditHandle } from './components/MetaEdit/MetaEdit';
export { metaEditTheme } from './components/MetaEdit/MetaEdit.theme';
export { MiddleEllipsis } from './components/MiddleEllipsis/MiddleEllipsis';
export { Modal, type ModalProps } from './components/Modal/Modal';
export { Notification, type NotificationProps } from './components/Notification/Notification';
export {
  SELECT_OPTION_DESCRIPTION_CLASS,
  SELECT_OPTION_TITLE_CLASS,
  Select,
  type SelectOptionProps,
} from './components/Select/Select';
export { SelectionBox } from './components/SelectionBox/SelectionBox';
export { Shortcuts } from './components/Shortcuts/Shortcuts';
export { Switch } from './components/Switch/Switch';
export { Text } from './components/Text/Text';
export { textTheme } from './components/Text/Text.theme';
export { TextInput } from './components/TextInput/TextInput';
export { textInputTheme } from './components/TextInput/TextInput.theme';
export { TooltipLayer } from './components/Tooltip/TooltipLayer';
export { Markup } from './components/utils/Markup';
export { claimKey, ownKeys } from './components/utils/ownKeys';
export { Reorder } from './reorder/Reorder';
export { ReorderItem } from './reorder/ReorderItem';
export { moveItem } from './reorder/reordering';
export * from './styleKit';
export type { Os, Theme, ThemeName } from './theme/theme';
