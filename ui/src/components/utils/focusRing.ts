import { byShade, css, uiConstants, withAlpha } from '../../styleKit';

const { light, dark } = uiConstants.colors;

const ringColor = byShade(withAlpha(light.blue[600], 0.5), withAlpha(dark.blue[200], 0.7));

export const focusRingShadow = css`
  box-shadow: 0 0 0 2px ${ringColor};
`;

/** The ring around what the keyboard has reached; a click shows none. */
export const focusRing = css`
  outline: none;
  &:focus-visible {
    ${focusRingShadow}
  }
`;

/** The same ring with some air, for controls without a box of their own. */
export const looseFocusRing = css`
  outline: none;
  &:focus-visible {
    outline: 2px solid ${ringColor};
    outline-offset: 2px;
  }
`;
