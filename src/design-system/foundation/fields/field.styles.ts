/** How every field with a value looks: its frame, its states, and the line that says what is wrong. */
import { css } from '../theme/css';

/**
 * The size sets two custom properties, --field-height and --field-padding, and the frame reads
 * them, so a new size needs no frame rule of its own. Order and specificity matter: the mobile
 * rule outweighs medium, which goes back from 14 to 16, while small keeps 12. A focused frame with
 * the class "invalid" turns to the app's colour, because both selectors weigh the same and the
 * focus comes later; with the attribute on the host it stays red. A disabled field hides its red
 * border for the same reason. The rule for [hidden] is needed because "display: flex" would
 * otherwise keep the message visible.
 */
export const fieldStyles = css`
  :host {
    display: block;
    min-width: 0;
    font-size: var(--input-font-size, var(--font-size-16));
    line-height: 1.5;
    color: var(--ink);
    --field-height: var(--spacing-48);
    --field-padding: var(--spacing-16);
  }
  :host([size='medium']) {
    font-size: var(--input-font-size, var(--font-size-14));
    --field-height: var(--spacing-32);
    --field-padding: 0.75rem;
  }
  :host([size='small']) {
    font-size: var(--input-font-size, var(--font-size-12));
    --field-height: var(--spacing-24);
    --field-padding: var(--spacing-08);
  }
  /* Phones zoom into a field whose text is smaller than this. */
  :host(.mobile:not([size='small'])) {
    font-size: var(--input-font-size, var(--font-size-16));
  }
  :host(.mobile[size='medium']) {
    --field-height: 2.5rem;
  }

  .input-container {
    box-sizing: border-box;
    display: flex;
    align-items: center;
    gap: var(--spacing-08);
    min-height: var(--field-height);
    padding: 0 var(--field-padding);
    border: var(--border-width-01) solid var(--line);
    border-radius: var(--border-radius-08);
    background: var(--input-background-color, var(--surface));
    transition:
      border-color calc(var(--motion) * 0.15s),
      box-shadow calc(var(--motion) * 0.15s);
  }
  :host([size='none']) .input-container {
    min-height: 100%;
    padding: 0;
    border: 0;
    border-radius: 0;
    box-shadow: none;
  }
  .input-container.invalid,
  :host([invalid]) .input-container {
    border-color: var(--danger);
  }
  .input-container:focus-within {
    border-color: var(--app-color);
    box-shadow: 0 0 0 3px var(--app-color-20);
  }
  :host([invalid]) .input-container:focus-within {
    border-color: var(--danger);
    box-shadow: 0 0 0 3px var(--danger-20);
  }
  :host([disabled]) .input-container {
    background: var(--input-background-color, var(--sunken));
    border-color: transparent;
    color: var(--ink-soft);
  }

  .invalid-message {
    display: flex;
    align-items: flex-start;
    gap: var(--spacing-04);
    margin-top: var(--spacing-04);
    font-size: var(--font-size-12);
    color: var(--danger-ink);
  }
  .invalid-message[hidden] {
    display: none;
  }
  .invalid-message zux-icon {
    margin-top: 0.0625rem;
  }
  p {
    margin: 0;
    overflow-wrap: anywhere;
  }
`;
