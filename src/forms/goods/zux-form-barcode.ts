/** A field for a code that is scanned, with a button and the code. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { translateKey } from '@helpers/texts';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/**
 * There is no input to type into: a new code comes from scanBarcode, or from outside as the value
 * of the field.
 */
@customElement('zux-form-barcode')
export class ZuxFormBarcode extends ZuxField<string> {
  /**
   * The button drops all browser styles, and with them the mark of the focus, so the rule for
   * focus-visible has to draw one again.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .outer-container {
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
      }
      .input-container {
        all: unset;
        flex: none;
        display: grid;
        place-items: center;
        width: var(--spacing-56);
        height: var(--spacing-56);
        border-radius: var(--border-radius-08);
        background: var(--app-color);
        color: var(--light);
        cursor: pointer;
      }
      .input-container:disabled {
        opacity: 0.5;
        cursor: default;
      }
      .input-container:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      .placeholder {
        color: var(--ink-soft);
      }
      b {
        display: block;
        overflow-wrap: anywhere;
        font-variant-numeric: tabular-nums;
      }
    `,
  ];

  /** The text of the button, which says what to scan. It is not translated. */
  @property() placeholder?: string;
  /**
   * Leaves the code out of the visible text and out of the button's label, for a parent such as
   * the catalogue that shows the result in its own way. The read-only view shows the code
   * regardless.
   */
  @property({ type: Boolean }) hideValue = false;

  protected override renderReadonly() {
    return html`
      <p>${this.localValue}</p>
    `;
  }

  protected override renderEditable() {
    const { localValue: code, placeholder, hideValue } = this;
    // The button contains nothing but an icon, so its label has to say what to scan and what was
    // scanned. Empty parts drop out: the placeholder "Box" and the code 42 give "Box", the
    // translated word for scanning and "42", joined by colons. With hideValue the 42 is missing.
    return html`
      <div class="outer-container">
        <button
          type="button"
          class="input-container"
          aria-haspopup="dialog"
          aria-label=${[this.ariaLabel ?? placeholder, translateKey('ZUVEXASCAN'), hideValue ? '' : code].filter(Boolean).join(': ')}
          aria-description=${this.ariaDescription || nothing}
          aria-describedby="error"
          ?disabled=${this.disabled}
          @click=${this.onOpenScanner}
          @focus=${this.onFocus}
          @blur=${this.onBlur}
        >
          <zux-icon name="barcode" size="large"></zux-icon>
        </button>
        <div>
          ${
            placeholder
              ? html`
                  <span class="placeholder">${placeholder}</span>
                `
              : nothing
          }
          ${
            code && !hideValue
              ? html`
                  <b>${code}</b>
                `
              : nothing
          }
        </div>
      </div>
    `;
  }

  /**
   * The click handler does not wait for this, so the rest of the form goes on while the dialog is
   * open.
   */
  private async onOpenScanner(): Promise<void> {
    const code = await this.askInDialog(() => scanBarcode());
    // Without a code the old one stays: a scan can replace the code but not empty the field.
    if (code) await this.setValue(code);
  }
}
