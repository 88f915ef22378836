import { byOs, byShade, uiConstants } from '@reflorium/ui';

const { light, dark } = uiConstants.colors;

export const screenTheme = {
  backgroundColor: byShade(light.gray[100], dark.gray[800]),
  borderColor: byShade(light.gray[300], dark.gray[600]),
  borderRadius: byOs({ mac: 2 * uiConstants.borderRadius, win: 0 }),
};
