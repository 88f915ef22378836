import { byShade, uiConstants } from '../../../styleKit';
import { dialogThemes } from '../Dialog/Dialog.theme';

const { light, dark } = uiConstants.colors;

export const citationDetailsTheme = {
  backgroundColor: byShade(light.gray[200], dark.gray[800], dialogThemes),
  addedByColor: byShade(light.gray[400], dark.gray[400], dialogThemes),
  editForm: { checkboxColor: byShade(light.gray[600], dark.gray[300], dialogThemes) },
  reference: { expandButtonHover: byShade(light.gray[300], undefined, dialogThemes) },
};
