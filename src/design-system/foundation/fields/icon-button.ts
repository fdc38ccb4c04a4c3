/** The small icons within fields and beside their titles that do something. */
import { html, nothing } from 'lit';
import '../components/zux-icon';
import { css } from '../theme/css';

interface IconButton {
  icon: string;
  /** What it does, for those who do not see the icon. */
  label: string;
  action?: (event: Event) => void;
  /** Of a switch: whether it is on. */
  pressed?: boolean;
  disabled?: boolean;
  cssClass?: string;
  size?: string;
  /** Left out by the Tab key, because the keyboard has another way. */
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
  button:focus-visible {
    outline: 2px solid var(--accent);
    outline-offset: 2px;
  }
  /* Fingers need more room than the icons take. */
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
