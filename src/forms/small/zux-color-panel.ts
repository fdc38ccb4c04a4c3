/** The panel in which a colour is chosen. It reports each choice at once. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import 'vanilla-colorful/hex-color-picker.js';
import '@design-system/foundation/components/zux-button';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { PALETTE, TEXT_PALETTE } from './palette';

/**
 * Six digits are required. A short form such as #fff or a name does not match, and the free picker
 * then starts from its default colour.
 */
const WHOLE = /^#[\da-f]{6}$/i;

/** @fires colorSelected */
@customElement('zux-color-panel')
export class ZuxColorPanel extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        gap: var(--spacing-16);
        padding: var(--spacing-16);
        background: var(--surface);
        color: var(--ink);
      }
      :host(.web) {
        border-radius: var(--border-radius-08);
        box-shadow: var(--toast-shadow);
      }
      .palette {
        display: grid;
        grid-template-columns: repeat(8, 1fr);
        gap: var(--spacing-08);
      }
      .palette button {
        all: unset;
        aspect-ratio: 1;
        box-sizing: border-box;
        border: var(--border-width-01) solid var(--line);
        border-radius: 50%;
        cursor: pointer;
      }
      .palette button:is(:focus-visible, [aria-checked='true']) {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      hex-color-picker {
        width: 100%;
        height: 10rem;
      }
      zux-button {
        --button-width-container: 100%;
      }
    `,
  ];

  /**
   * Both the input and the current choice: it is overwritten with each colour chosen, which moves
   * the mark in the palette.
   */
  @property() color = '';
  /**
   * Adds the free picker and the button that finishes. It also decides whether a tap on the
   * palette closes the panel.
   */
  @property({ type: Boolean }) allowOther = false;
  @property({ type: Boolean }) rteColors = false;

  /**
   * The buttons exist only after the first rendering, so that is awaited. Focus goes to the chosen
   * colour, or to the first one if the colour is not in the palette.
   */
  async setFocus(): Promise<void> {
    await this.updateComplete;
    const buttons = this.renderRoot.querySelectorAll<HTMLElement>('.palette button');
    (Array.from(buttons).find(({ ariaChecked }) => ariaChecked === 'true') ?? buttons[0])?.focus();
  }

  protected override render() {
    // Both palettes are written in lower case, so the current colour is lowered before it is
    // compared: #FCAE49 marks the button of #fcae49. A colour outside the palette marks none.
    const colors = this.rteColors ? TEXT_PALETTE : PALETTE;
    return html`
      <div class="palette" role="radiogroup" aria-label=${translateKey('COLOR')}>
        ${colors.map(
          (color) => html`
            <button
              type="button"
              role="radio"
              style=${`background:${color}`}
              aria-label=${color}
              aria-checked=${color === this.color.toLowerCase()}
              @click=${() => this.choose(color, true)}
            ></button>
          `,
        )}
      </div>
      ${
        this.allowOther
          ? html`
              <hex-color-picker
                .color=${WHOLE.test(this.color) ? this.color : '#7577ff'}
                @color-changed=${({ detail }: CustomEvent<{ value: string }>) => this.choose(detail.value)}
              ></hex-color-picker>
              <zux-button color="app-color" @click=${() => dismissTopModal(undefined, this)}>
                ${translateKey('ZUVEXADONE')}
              </zux-button>
            `
          : nothing
      }
    `;
  }

  /**
   * Palette buttons pass true for isLast; the free picker leaves it out, since it reports again
   * and again while it is dragged and must not close the panel. With other colours allowed, a tap
   * on the palette closes the panel on a web host only; elsewhere it stays until the button is
   * pressed. The event goes out before the panel is dismissed, and it alone carries the colour, as
   * the modal is closed without a result.
   */
  private choose(color: string, isLast = false): void {
    this.color = color;
    this.emit('colorSelected', color);
    if (isLast && (!this.allowOther || isWebHost(this))) void dismissTopModal(undefined, this);
  }
}
