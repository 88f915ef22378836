import { byShade, byThemeName, inBoth, noCitvexa, uiConstants, withAlpha } from '../../styleKit';

const { light, dark } = uiConstants.colors;

const webapp = <V>(value: V) => inBoth('webapp', value);

/** The web app's bar is yellow with dark text, the others are blue with light text. */
const role = (onLight: string, onDark: string, onYellow: string) =>
  byShade(onLight, onDark, { ...webapp(onYellow), ...noCitvexa });

const typeColor = (color: string) => byThemeName({ ...webapp(color), ...inBoth('google-docs', color) });

export const notificationTheme = {
  backgroundColor: role(light.blue[600], dark.blue[700], light.yellow[100]),
  color: role(light.blue[100], dark.blue[100], light.gray[700]),
  buttonColor: role(light.blue[0], dark.blue[0], light.gray[900]),
  buttonBackgroundColor: role(light.blue[400], withAlpha(dark.blue[400], 0.4), 'transparent'),
  buttonHoverBackgroundColor: role(light.blue[400], withAlpha(dark.blue[400], 0.4), light.yellow[300]),
  closeIconColor: role(light.blue[100], dark.blue[100], light.gray[700]),
  progressBarBackground: role(light.blue[400], withAlpha(dark.blue[400], 0.4), light.yellow[300]),
  progressBarFill: role(light.blue[0], dark.blue[0], light.yellow[700]),
  confirmationIconColor: typeColor(light.green[700]),
  warningIconColor: typeColor(light.red[400]),
  loaderForeColor: byThemeName(webapp(light.gray[700])),
  loaderBackColor: byThemeName(webapp(light.yellow[300])),
  tooltipLinkText: byThemeName(webapp(light.blue[600])),
  borderRadius: uiConstants.borderRadius,
  spaceBetweenElements: byShade(12, 12, { ...inBoth('desktop', 10), ...noCitvexa }),
};
