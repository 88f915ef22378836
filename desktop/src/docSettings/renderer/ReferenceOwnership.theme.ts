import { byThemeName, uiConstants } from '@reflorium/ui';

const { light, dark } = uiConstants.colors;

const inTheme = (inLight: string, inDark: string) =>
  byThemeName({ 'desktop-light': inLight, 'desktop-dark': inDark });

export const referenceOwnershipTheme = {
  borderColor: inTheme(light.gray[300], dark.gray[500]),
  titleColor: inTheme(light.gray[700], dark.gray[100]),
  descriptionColor: inTheme(light.gray[500], dark.gray[200]),
  hoverBackgroundColor: inTheme(light.gray[100], dark.gray[600]),
  hoverBorderColor: inTheme(light.gray[400], dark.gray[400]),
  activeBackgroundColor: light.blue[600],
  activeColor: light.blue[0],
  borderRadius: uiConstants.borderRadius,
};
