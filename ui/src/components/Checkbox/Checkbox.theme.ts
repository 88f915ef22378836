import { byApp, byThemeName, onDesktop, uiConstants } from '../../styleKit';

const { colors, borderRadius } = uiConstants;
const { light, dark } = colors;

/** The desktop and Google Docs share their colours; the web app and the sibling product have rows of their own. */
const colorRow = (desktop: [string, string], webapp: [string, string], citvexa: [string, string]) =>
  byThemeName({
    'desktop-light': desktop[0],
    'desktop-dark': desktop[1],
    'google-docs-light': desktop[0],
    'google-docs-dark': desktop[1],
    'webapp-light': webapp[0],
    'webapp-dark': webapp[1],
    'citvexa-light': citvexa[0],
    'citvexa-dark': citvexa[1],
  });

const clear: [string, string] = ['transparent', 'transparent'];
const grayBorder: [string, string] = [light.gray[400], dark.gray[400]];
const paleBorder: [string, string] = [light.gray[300], dark.gray[500]];

export const checkboxTheme = {
  general: {
    borderRadius: byApp({
      desktop: borderRadius,
      googleDocs: borderRadius,
      webapp: borderRadius / 2,
      citvexa: borderRadius,
    }),
    buttonCursor: onDesktop('default', 'pointer'),
    iconColor: colorRow(
      [light.blue[0], light.blue[0]],
      [light.blue[0], light.blue[0]],
      [light.blue[500], dark.blue[400]],
    ),
    disabledIconColor: colorRow(
      [light.blue[100], light.blue[100]],
      [light.blue[100], light.blue[100]],
      [light.blue[200], dark.blue[700]],
    ),
  },
  checked: {
    backgroundColor: colorRow([light.blue[500], dark.blue[500]], [light.blue[600], dark.blue[600]], clear),
    borderColor: colorRow(clear, clear, grayBorder),
    disabledBackgroundColor: colorRow(
      [light.blue[200], dark.blue[200]],
      [light.blue[200], dark.blue[200]],
      clear,
    ),
    disabledBorderColor: colorRow(clear, clear, paleBorder),
  },
  empty: {
    backgroundColor: colorRow([light.gray[0], dark.gray[500]], clear, clear),
    borderColor: colorRow([light.gray[300], 'transparent'], grayBorder, grayBorder),
    disabledBackgroundColor: colorRow([light.gray[100], dark.gray[700]], clear, clear),
    disabledBorderColor: colorRow([light.gray[300], 'transparent'], paleBorder, paleBorder),
  },
};
