import { byShade, css, uiConstants } from '../../styleKit';

const { light, dark } = uiConstants.colors;

export const ringColor = byShade(light.blue[600], dark.blue[200]);

/** The gap lets it stand out from a blue button too. */
export const ring = css`
  outline: 2px solid ${ringColor};
  outline-offset: 1px;
`;

/** The ring around what the keyboard has reached; a click shows none. */
export const focusRing = css`
  outline: none;
  &:focus-visible {
    ${ring}
  }
`;
