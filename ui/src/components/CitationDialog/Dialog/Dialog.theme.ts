import { byShade, inBoth, noCitvexa, uiConstants } from '../../../styleKit';

const { light, dark } = uiConstants.colors;

/** The dialog is for the desktop and for documents online. */
export const dialogThemes = { ...noCitvexa, ...inBoth('webapp', undefined) };

export const dialogTheme = {
  backgroundColor: byShade(light.gray[100], dark.gray[600], dialogThemes),
  /** Of the lines between the dialog's parts. */
  borderColor: byShade(light.gray[300], dark.gray[500], dialogThemes),
};
