import { css } from '@design-system/foundation/theme/css';

/** An element that fills the dialog around it: heads and feet keep their height, something between them scrolls. */
export const dialogStyles = css`
  :host {
    display: flex;
    flex-direction: column;
    height: 100%;
    color: var(--ink);
    background: var(--surface);
  }
`;
