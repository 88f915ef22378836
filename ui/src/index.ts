export { Button, ButtonLink, ButtonUnstyled } from './components/Button/Button';
export { Checkbox } from './components/Checkbox/Checkbox';
export { ElementNoDrag } from './components/ElementNoDrag/ElementNoDrag';
export { globalStyle } from './components/globalStyle';
export { Icon, type IconName, iconNames } from './components/Icon/Icon';
export {
  InfiniteScroller,
  type InfiniteScrollerHandle,
  type InfiniteScrollerProps,
} from './components/InfiniteScroller/InfiniteScroller';
export { MessageWrapper, StatusMessage } from './components/InfiniteScroller/StatusMessage/StatusMessage';
export { Loader } from './components/Loader/Loader';
export { MiddleEllipsis } from './components/MiddleEllipsis/MiddleEllipsis';
export { type ShortcutMap, Shortcuts, type StopMiddleware } from './components/Shortcuts/Shortcuts';
export { Switch } from './components/Switch/Switch';
export { Text } from './components/Text/Text';
export { textTheme } from './components/Text/Text.theme';
export { TextInput } from './components/TextInput/TextInput';
export { textInputTheme } from './components/TextInput/TextInput.theme';
export { Tooltip, TooltipIcon, TooltipText } from './components/Tooltip/Tooltip';
export { TooltipLayer } from './components/Tooltip/TooltipLayer';
export * from './styleKit';
export type { Os, Theme, ThemeName } from './theme/theme';
