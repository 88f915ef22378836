import { css, forApp, styled } from '../../styleKit';

/** An area of a frameless window that takes clicks and selections instead of moving the window. */
export const ElementNoDrag = styled.div`
  ${forApp('desktop', css`-webkit-app-region: no-drag;`)}
`;
