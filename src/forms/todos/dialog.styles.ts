import { framedStyles } from '@design-system/foundation/overlays/dialog.styles';
import { css } from '@design-system/foundation/theme/css';

/** The styles of to-do dialogs. Their header and footer keep their height; what is between them scrolls. */
export const todoDialogStyles = css`
  ${framedStyles}
  :host {
    background: var(--surface);
  }
`;
