export { globalStyle } from './components/globalStyle';
export { Icon, type IconName, iconNames } from './components/Icon/Icon';
export { type ShortcutMap, Shortcuts, type StopMiddleware } from './components/Shortcuts/Shortcuts';
export { Text } from './components/Text/Text';
export { textTheme } from './components/Text/Text.theme';
export * from './styleKit';
export type { Os, Theme, ThemeName } from './theme/theme';
