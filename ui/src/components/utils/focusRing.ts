import { byShade, css, uiConstants, withAlpha } from '../../styleKit';

const { light, dark } = uiConstants.colors;

/** The ring around what the keyboard has reached; a click shows none. */
export const focusRingShadow = css`
  box-shadow: 0 0 0 2px ${byShade(withAlpha(light.blue[600], 0.5), withAlpha(dark.blue[400], 0.7))};
`;

export const focusRing = css`
  outline: none;
  &:focus-visible {
    ${focusRingShadow}
  }
`;
