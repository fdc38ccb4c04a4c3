import { framedStyles } from '@design-system/foundation/overlays/dialog.styles';
import { css } from '@design-system/foundation/theme/css';

/** On a surface of its own: heads and feet keep their height, something between them scrolls. */
export const todoDialogStyles = css`
  ${framedStyles}
  :host {
    background: var(--surface);
  }
`;
