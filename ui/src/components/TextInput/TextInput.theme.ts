import { byShade, type StyleFunction, uiConstants } from '../../styleKit';

export type TextInputVariant = 'outline' | 'filled';

type Role =
  | 'backgroundColor'
  | 'borderColor'
  | 'color'
  | 'fill'
  | 'disabledColor'
  | 'disabledBackgroundColor'
  | 'disabledBorderColor'
  | 'disabledFill'
  | 'hoverBackgroundColor'
  | 'placeholderColor'
  | 'focusColor';

const { light, dark } = uiConstants.colors;

/** The colours of every control that looks like a text input. */
export const textInputTheme: Record<TextInputVariant, Record<Role, StyleFunction<string>>> = {
  outline: {
    backgroundColor: byShade(light.gray[0], dark.gray[700]),
    borderColor: byShade(light.gray[300], dark.gray[500]),
    color: byShade(light.gray[600], dark.gray[100]),
    fill: byShade(light.gray[400], dark.gray[300]),
    disabledColor: byShade(light.gray[400], dark.gray[400]),
    disabledBackgroundColor: byShade(light.gray[0], dark.gray[700]),
    disabledBorderColor: byShade(light.gray[300], dark.gray[500]),
    disabledFill: byShade(light.gray[300], dark.gray[500]),
    hoverBackgroundColor: byShade(light.gray[0], dark.gray[700]),
    placeholderColor: byShade(light.gray[500], dark.gray[300]),
    focusColor: byShade(light.blue[300], dark.blue[500]),
  },
  filled: {
    backgroundColor: byShade(light.gray[200], dark.gray[500]),
    borderColor: byShade('transparent', 'transparent'),
    color: byShade(light.gray[600], dark.gray[100]),
    fill: byShade(light.gray[600], dark.gray[200]),
    disabledColor: byShade(light.gray[400], dark.gray[400]),
    disabledBackgroundColor: byShade(light.gray[200], dark.gray[500]),
    disabledBorderColor: byShade('transparent', 'transparent'),
    disabledFill: byShade(light.gray[400], dark.gray[400]),
    hoverBackgroundColor: byShade(light.gray[300], dark.gray[600], {
      'desktop-light': light.gray[200],
      'desktop-dark': dark.gray[500],
    }),
    placeholderColor: byShade(light.gray[500], dark.gray[300]),
    focusColor: byShade('transparent', 'transparent'),
  },
};
