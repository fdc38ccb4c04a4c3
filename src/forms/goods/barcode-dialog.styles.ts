/*
 * Styles for a dialog that shows a product, tabs, a scanner or a typed code, and the outcome.
 * Header and footer keep their height and make room for the safe areas of the device, while the
 * main area takes the remaining space.
 */
import { framedStyles } from '@design-system/foundation/overlays/dialog.styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * The shared frame comes first, so that rules of equal weight below override it. `.outcome:empty`
 * hides the box only while it holds no text at all; even a space or line break in the template
 * would keep its 5rem open. `min-height: 0` lets `main` become smaller than its content instead of
 * pushing the footer out.
 */
export const barcodeDialogStyles = css`
  ${framedStyles}
  header {
    flex: none;
    padding-top: var(--safe-area-inset-top);
    background: var(--surface);
  }
  .bar {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    min-height: var(--spacing-56);
    padding: 0 var(--spacing-08);
  }
  h1 {
    margin: 0;
    font-size: var(--font-size-18);
    font-weight: var(--font-weight-900);
  }
  zux-tabs {
    padding-inline: var(--spacing-16);
    border-bottom: var(--border-width-01) solid var(--line);
  }
  .product,
  zux-form-autocomplete {
    margin: var(--spacing-08) var(--spacing-16) 0;
  }
  .outcome {
    display: grid;
    justify-items: center;
    align-content: center;
    gap: var(--spacing-04);
    min-height: 5rem;
    padding: var(--spacing-08) var(--spacing-16);
    color: var(--ink-soft);
    text-align: center;
  }
  .outcome:empty {
    display: none;
  }
  .outcome b {
    max-width: 100%;
    overflow-wrap: anywhere;
    font-size: var(--font-size-24);
    font-weight: var(--font-weight-900);
    font-variant-numeric: tabular-nums;
    color: var(--ink);
  }
  .right {
    display: flex;
    align-items: center;
    gap: var(--spacing-04);
    font-weight: var(--font-weight-700);
    color: var(--success-ink);
  }
  .wrong {
    font-weight: var(--font-weight-700);
    color: var(--danger-ink);
  }
  main {
    flex: 1;
    display: flex;
    flex-direction: column;
    min-height: 0;
    background: var(--surface);
  }
  zux-scandit {
    flex: 1;
  }
  footer {
    flex: none;
    padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
  }
  .typed {
    display: grid;
    gap: var(--spacing-16);
    width: min(100%, 28rem);
    margin: 0 auto;
    padding: var(--spacing-24) var(--spacing-16);
  }
  .preview {
    display: grid;
    place-items: center;
    min-height: 12rem;
  }
  zux-barcode {
    width: 100%;
    height: 8rem;
  }
`;
