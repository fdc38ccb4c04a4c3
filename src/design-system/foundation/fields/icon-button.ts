/** A small icon to press, within a field or beside its title. */
import { html, nothing } from 'lit';
import '../components/zux-icon';
import { css } from '../theme/css';

interface IconButton {
  icon: string;
  /** What the button does, for screen readers. */
  label: string;
  action?: (event: Event) => void;
  /** For a button that switches something: whether it is on. */
  pressed?: boolean;
  disabled?: boolean;
  cssClass?: string;
  size?: string;
  /** The Tab key passes the button by, because the keyboard has another way to do the same. */
  skipped?: boolean;
}

export function iconButton({ icon, label, action, pressed, disabled = false, cssClass, size, skipped }: IconButton) {
  return html`
    <button
      type="button"
      class=${cssClass ?? nothing}
      tabindex=${skipped ? '-1' : nothing}
      aria-label=${label}
      aria-pressed=${pressed ?? nothing}
      ?disabled=${disabled}
      @click=${action}
    >
      <zux-icon name=${icon} size=${size ?? 'small'}></zux-icon>
    </button>
  `;
}

export const iconButtonStyles = css`
  button {
    all: unset;
    position: relative;
    display: inline-flex;
    align-items: center;
    gap: var(--spacing-04);
    flex: none;
    border-radius: var(--border-radius-04);
    color: var(--ink-soft);
    cursor: pointer;
  }
  /* Fingers need a larger area than the icon. */
  button::after {
    content: '';
    position: absolute;
    inset: -8px;
  }
  :host(.mobile) button::after {
    inset: -12px;
  }
  @media (hover: hover) {
    button:hover {
      color: var(--ink);
    }
  }
`;
