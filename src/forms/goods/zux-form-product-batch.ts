/** Shows the batch that has to be checked: its product, and what has to be done with it. */
import { html, nothing } from 'lit';
import { customElement } from 'lit/decorators.js';
import { type BatchRecord, getProductBatchStatusTag } from '@design-system/cards/tags/batch-tags';
import { fieldStyles } from '@design-system/foundation/fields/field.styles';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { translateLabel } from '@helpers/texts';
import { modalAnimations } from '@helpers/modal-animation';
import { openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { renderTag } from '@design-system/widgets/render-tag';
import '@design-system/widgets/zux-img';

/**
 * The batch may lack its product, and the product its title, reference or picture, so the code
 * below reads them with optional chaining.
 */
interface ShownBatch extends BatchRecord {
  product?: { title?: string; reference?: string; image?: { _downloadURL?: string } | null } | null;
}

@customElement('zux-form-product-batch')
export class ZuxFormProductBatch extends ZuxField<ShownBatch> {
  /**
   * The unset takes away the browser's look of a button, its focus outline included, hence the
   * rule for focus-visible. The zero min-width lets the text column shrink, so that long titles
   * wrap beside the picture.
   */
  static override styles = [
    baseStyles,
    fieldStyles,
    css`
      .batch {
        display: flex;
        align-items: center;
        gap: var(--spacing-16);
      }
      .picture {
        all: unset;
        flex: none;
        width: 4.5rem;
        height: 4.5rem;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        cursor: pointer;
      }
      .picture:focus-visible {
        outline: 2px solid var(--accent);
      }
      .picture zux-img {
        width: 100%;
        height: 100%;
      }
      .about {
        display: grid;
        justify-items: start;
        gap: var(--spacing-04);
        min-width: 0;
        color: var(--ink-soft);
      }
      b {
        color: var(--ink);
        overflow-wrap: anywhere;
      }
    `,
  ];

  /**
   * A batch can't be changed here, so the content comes from renderReadonly alone.
   */
  protected override renderEditable() {
    return nothing;
  }

  protected override renderReadonly() {
    const batch = this.localValue as ShownBatch | null;
    // The picture becomes a button only if it has a download URL, so the viewer has something to
    // open.
    const { title, reference, image } = batch?.product ?? {};
    // Without a product the field stays empty, even if the batch has a status.
    if (!batch?.product) return nothing;
    const tag = getProductBatchStatusTag(batch, 'medium', true);
    return html`
      <div class="batch">
        ${
          image?._downloadURL
            ? html`
                <button type="button" class="picture" aria-label=${title ?? nothing} @click=${this.onShowPicture}>
                  <zux-img src=${image._downloadURL} type="background" contained></zux-img>
                </button>
              `
            : nothing
        }
        <div class="about">
          <b dir="auto">${title}</b>
          <span>${translateLabel('ZUVEXACODE')} ${reference}</span>
          ${tag ? renderTag(tag) : nothing}
        </div>
      </div>
    `;
  }

  /**
   * Lit calls the listener with the element as its this, so the method can be passed unbound. The
   * value is read again at the click, and the viewer gets this one picture as readonly.
   */
  private async onShowPicture(): Promise<void> {
    const { title, image } = (this.localValue as ShownBatch | null)?.product ?? {};
    await openSlidesMedia({ items: [{ value: image?._downloadURL, title }], isReadonly: true }, modalAnimations('Y'));
  }
}
