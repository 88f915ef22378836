import { byShade, inBoth, noCitvexa, onDesktop, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const referenceTheme = {
  colorTitle: byShade(light.blue[900], dark.gray[100]),
  authorsText: byShade(light.gray[700], dark.gray[200]),
  cursor: onDesktop('default', 'pointer'),
  highlightBackgroundColor: byShade(light.yellow[500], 'transparent'),
  highlightColor: byShade('inherit', dark.yellow[500]),
  noTitleColor: byShade(light.gray[500], dark.gray[500]),
  abstractColor: byShade(light.gray[500], dark.gray[300], { 'citvexa-dark': dark.gray[500] }),
  sourceColor: byShade(light.green[700], dark.green[300]),
  snippetColor: byShade(light.gray[400], dark.gray[300], { 'citvexa-dark': dark.gray[400] }),
  snippetHoverColor: byShade(light.gray[400], dark.gray[300], inBoth('citvexa', light.gray[500])),
  typeColor: byShade(light.gray[400], dark.gray[300]),
  yearColor: byShade(light.green[700], dark.green[300], {
    'citvexa-light': light.gray[700],
    'citvexa-dark': dark.gray[300],
  }),
  starColor: byShade(light.gray[300], dark.gray[300]),
  starHoverColor: byShade(light.gray[400], dark.gray[400]),
  starSelectedColor: byShade(light.yellow[500], dark.yellow[500]),
  expandButton: {
    background: 'transparent',
    hoverBackground: byShade(light.gray[200], dark.gray[500], noCitvexa),
    borderColor: byShade(light.gray[300], dark.gray[300], noCitvexa),
    color: byShade(light.gray[400], dark.gray[300], noCitvexa),
  },
};
