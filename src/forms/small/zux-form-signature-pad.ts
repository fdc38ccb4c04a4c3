/** A field for a signature: a small tile that shows it and opens the dialog to sign. The answer is the picture itself. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-img';

/**
 * One button serves both modes; `localValue` decides whether it shows a picture, and `isFixed`
 * whether it can be changed. A click loads the dialog, hands it the current picture, and stores
 * what comes back through `setValue`.
 */
@customElement('zux-form-signature-pad')
export class ZuxFormSignaturePad extends ZuxField<string> {
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .input-container {
        all: unset;
        position: relative;
        box-sizing: border-box;
        display: grid;
        place-items: center;
        width: var(--camera-container-height);
        height: var(--camera-container-height);
        overflow: hidden;
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--app-color);
        cursor: pointer;
      }
      .input-container:not(.signed) {
        border: 1.5px dashed var(--ink-faint);
      }
      .input-container:disabled {
        opacity: 0.5;
        cursor: default;
      }
      .input-container:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: 2px;
      }
      zux-img {
        position: absolute;
        inset: 0;
        background-color: var(--light);
      }
      .editable.signed::after {
        content: '';
        position: absolute;
        inset: 0;
        background: var(--dark);
        opacity: 0.5;
      }
      .editable.signed zux-icon {
        position: relative;
        z-index: 1;
        color: var(--light);
      }
      :host(.history) .input-container {
        width: 30px;
        height: 30px;
        border: 0;
      }
    `,
  ];

  /**
   * Swiper ignores drags that start on an element with its `swiper-no-swiping` class, so a touch
   * here does not turn the page of a surrounding slider. The `history` class shrinks the tile to
   * 30px.
   */
  protected override hostClasses() {
    return { 'swiper-no-swiping': true, history: this.isHistory };
  }

  protected override renderEditable() {
    return this.renderTile();
  }

  protected override renderReadonly() {
    // An unsigned field takes no room when it is readonly, whereas `renderEditable` shows the
    // empty tile as an invitation to sign.
    return this.localValue ? this.renderTile() : nothing;
  }

  private renderTile() {
    const { localValue: image, isFixed } = this;
    // A signed field that can be changed gets 'input-container signed editable', which lays a dark
    // veil and a light icon over the picture. A signed fixed one gets 'input-container signed' and
    // shows the plain picture. Without an image, 'signed' is missing and the border is dashed.
    const classes = ['input-container', image && 'signed', !isFixed && 'editable'];
    // A fixed tile stays clickable, so that the signature can be viewed larger, but it reports no
    // focus or blur and refers to no error text.
    return html`
      <button
        type="button"
        class=${classes.filter(Boolean).join(' ')}
        aria-haspopup="dialog"
        aria-label=${[this.ariaLabel, translateKey(image ? 'SIGNATURE' : 'SIGNHERE')].filter(Boolean).join(': ')}
        aria-description=${this.ariaDescription || nothing}
        aria-describedby=${isFixed ? nothing : 'error'}
        ?disabled=${this.disabled}
        @click=${this.open}
        @focus=${isFixed ? null : this.onFocus}
        @blur=${isFixed ? null : this.onBlur}
      >
        ${
          image
            ? html`
                <zux-img type="background" contained class="no-radius" src=${String(image)}></zux-img>
              `
            : nothing
        }
        ${
          isFixed
            ? nothing
            : html`
                <zux-icon name="signature"></zux-icon>
              `
        }
      </button>
    `;
  }

  private async open(): Promise<void> {
    // Loads the dialog, and with it the signature library, at the first click. It has to be
    // finished before `createElement`, so that the tag is defined and `value` and `readonly` reach
    // its reactive properties.
    await import('./zux-form-signature-pad-dialog');
    const isWeb = isWebHost(this);
    const dialog = Object.assign(document.createElement('zux-form-signature-pad-dialog'), {
      value: this.localValue,
      readonly: this.isFixed,
    });
    // A new picture arrives as a string and a deleted one as null, and both are stored; undefined
    // leaves the answer as it was. `isFixed` is read again afterwards, because the field may have
    // become fixed while the dialog was open.
    const outcome = await this.askInDialog(() =>
      presentModal<string | null>(
        dialog,
        { height: 'medium' },
        null,
        isWeb ? 'fadeEnterAnimation' : 'slideXEnterReverseAnimation',
        isWeb ? 'fadeLeaveAnimation' : 'slideXLeaveReverseAnimation',
        true,
      ),
    );
    // Without data the dialog was cancelled.
    if (!this.isFixed && outcome?.data !== undefined) await this.setValue(outcome.data);
  }
}
