/** A field for a colour from a palette, or for any colour if that is allowed. */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { themeColorValue } from '@helpers/colors';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { computeContextMenuPosition, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';

/** In pixels. */
const WIDTH = 288;

/**
 * Shows the chosen colour and opens the panel to change it. Each choice in the panel is stored
 * through setValue at once, so closing the panel neither confirms nor reverts anything.
 */
@customElement('zux-form-color-field')
export class ZuxFormColorField extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    iconButtonStyles,
    css`
      .input-container {
        cursor: pointer;
      }
      .chosen {
        flex: 1;
        min-height: var(--field-height);
      }
      .chosen::after {
        content: none;
      }
      .chosen:focus-visible {
        outline: none;
      }
      .empty {
        color: var(--ink-soft);
      }
      .swatch {
        flex: none;
        width: 1rem;
        height: 1rem;
        border: var(--border-width-01) solid var(--line);
        border-radius: 50%;
      }
      p {
        display: flex;
        align-items: center;
        gap: var(--spacing-08);
      }
      p .swatch {
        width: 1.75rem;
        height: 1.75rem;
      }
    `,
  ];

  /** Any colour may be chosen, not only those of the palette. */
  @property({ type: Boolean }) allowOther = false;
  /** Offers the colours for formatted texts. */
  @property({ type: Boolean }) rteColors = false;
  @property({ reflect: true }) size = 'large';
  /**
   * The key of a text, not the text itself, as it goes through the translation.
   */
  @property() placeholder?: string;
  /**
   * On by default, and a boolean attribute could not switch it off in a template, so it is set as
   * a property.
   */
  @property({ attribute: false }) clearable = true;
  /**
   * True from the click until the dialog is over. It blocks a second opening and drives the arrow,
   * aria-expanded and the host's focused class.
   */
  @state() private isOpen = false;

  protected override hostClasses() {
    return { focused: this.isOpen };
  }

  /** The chosen colour. A colour of the theme is stored by its name and shown by its value. */
  private get color(): string {
    // A field without a value gives an empty string, which the rendering takes as no colour: no
    // swatch, and the placeholder in place of the text.
    const color = (this.localValue as string | null | undefined) ?? '';
    return themeColorValue(color, color);
  }

  private renderSwatch() {
    return this.color
      ? html`
          <span class="swatch" style=${`background:${this.color}`}></span>
        `
      : nothing;
  }

  protected override renderReadonly() {
    return html`
      <p>${this.renderSwatch()} ${this.color}</p>
    `;
  }

  /**
   * The click handler sits on the whole box, so the icons open the panel too. The button needs no
   * handler of its own, because its click, also one made by keyboard, bubbles up to the box. An
   * aria-label replaces the visible text for screen readers, so the text is appended to it.
   */
  protected override renderEditable() {
    const { color, disabled } = this;
    const text = color || translateKey(this.placeholder ?? 'SELECTCOLOR');
    return html`
      <div class="input-container" @click=${this.open}>
        ${
          color
            ? this.renderSwatch()
            : html`
                <zux-icon name="color-picker" size="small" color="stable"></zux-icon>
              `
        }
        <button
          type="button"
          class=${color ? 'chosen' : 'chosen empty'}
          aria-haspopup="dialog"
          aria-expanded=${this.isOpen}
          aria-label=${this.ariaLabel ? `${this.ariaLabel}: ${text}` : nothing}
          aria-description=${this.ariaDescription || nothing}
          ?disabled=${disabled}
          @focus=${this.onFocus}
          @blur=${this.onBlur}
        >
          ${text}
        </button>
        ${
          color && this.clearable && !disabled
            ? iconButton({ icon: 'cross', label: translateKey('CLEAR'), skipped: true, action: this.onClear })
            : nothing
        }
        <zux-icon name=${this.isOpen ? 'arrow-up' : 'arrow-down'} size="small" color="stable"></zux-icon>
      </div>
    `;
  }

  private readonly onClear = (event: Event): void => {
    // The cross lies inside the box that opens the panel. Without this, clearing the colour would
    // open the panel as well.
    event.stopPropagation();
    void this.setValue(null);
  };

  private readonly open = async (): Promise<void> => {
    if (this.disabled || this.isOpen) return;
    // Set before the first await, so that a second click during the loading is turned away above.
    this.isOpen = true;
    try {
      // Registers the panel's element before present creates one. If the loading fails, the
      // finally block still resets the state, and the field can be opened again.
      await import('./zux-color-panel');
      await this.askInDialog(() => this.present());
    } finally {
      this.isOpen = false;
    }
  };

  private async present(): Promise<void> {
    const { allowOther, rteColors, color } = this;
    // Hands over the resolved colour, not the stored name of a theme colour, because the panel
    // compares it with hex values to mark the current choice.
    const panel = Object.assign(document.createElement('zux-color-panel'), { allowOther, rteColors, color });
    // Fires for each colour, also repeatedly while the free picker is dragged, so the field's
    // value follows the panel live.
    panel.addEventListener('colorSelected', ({ detail }: CustomEventInit<string>) => void this.setValue(detail ?? null));
    const isWeb = isWebHost(this);
    if (isWeb) {
      // On a web host the panel is placed below the input like a context menu. The same width
      // serves for the position and for the style, so the two have to stay in step.
      const { left, top } = computeContextMenuPosition(this.inputContainer ?? this, 'below', panel, WIDTH);
      Object.assign(panel.style, { left: `${left}px`, top: `${top}px`, width: `${WIDTH}px` });
    }
    const motion = isWeb ? 'fade' : 'slideY';
    // Yields names such as fadeEnterAnimation on the web and slideYEnterAnimation elsewhere. As a
    // constant tuple, the pair has a fixed length and can be spread into two separate parameters.
    const animations = [`${motion}EnterAnimation`, `${motion}LeaveAnimation`] as const;
    await presentModal(panel, isWeb ? {} : { half: true }, isWeb ? 'context-menu' : null, ...animations, !isWeb, false);
  }
}
