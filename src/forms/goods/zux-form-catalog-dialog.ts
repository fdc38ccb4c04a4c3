/** Shows all details of a product. */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { designSystemPipes } from '@helpers/format';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { dialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-img';
import type { Product } from './basket';

/**
 * Works from the product that the opener hands over and loads nothing itself. Details without
 * content get no row, apart from the title, whose row is always there.
 */
@customElement('zux-form-catalog-dialog')
export class ZuxFormCatalogDialog extends ZuxElement {
  /**
   * The picture's button drops all browser styles, so focus-visible draws its own outline, moved
   * inwards to lie within the picture. The width query measures the host, which needs its
   * container-type for that. From 500px on the ratio changes from 1 to 2: a picture 600px wide is
   * then 300px high instead of 600px.
   */
  static override styles = [
    baseStyles,
    dialogStyles,
    css`
      :host {
        container-type: inline-size;
      }
      .image {
        all: unset;
        display: block;
        width: 100%;
        aspect-ratio: 1;
        cursor: zoom-in;
      }
      .image:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: -2px;
      }
      zux-img {
        width: 100%;
        height: 100%;
      }
      /* On tablets a picture as high as the dialog is wide would leave no room. */
      @container (min-width: 500px) {
        .image {
          aspect-ratio: 2;
        }
      }
      dl {
        display: grid;
        gap: var(--spacing-16);
        margin: 0;
        padding: var(--spacing-16);
      }
      dt {
        color: var(--ink-soft);
        font-size: var(--font-size-14);
      }
      dd {
        margin: 0;
        overflow-wrap: anywhere;
      }
      .tags {
        display: flex;
        gap: var(--spacing-08);
        overflow-x: auto;
        padding: 0 var(--spacing-16) var(--spacing-16);
      }
      .tags span {
        flex: none;
        padding: var(--spacing-04) 0.75rem;
        border-radius: 1rem;
        background: var(--sunken);
        font-size: var(--font-size-14);
      }
    `,
  ];

  /**
   * Without a product nothing is drawn, not even the heading.
   */
  @property({ attribute: false }) product?: Product;

  protected override render() {
    const { product } = this;
    if (!product) return nothing;
    const { image, title, price, color, reference, shortdescription, description, tags = [] } = product;
    // The button for the picture is drawn only if there is an address, so showImage does not have
    // to test for a missing one.
    const address = image?._downloadURL;
    // The two descriptions share a row, and the short one has precedence.
    const text = shortdescription ?? description;
    // A price of 0 counts as no price and gets no row. Only the description goes through
    // userMarkup, because it may contain formatting, as that of the house blend in the examples
    // does. Title, colour, reference and tags are put in as plain text, so characters that look
    // like markup appear as they are.
    return html`
      <header>${dialogHeading(this, translateKey('PRODUCT'))}</header>
      <main>
        ${
          address
            ? html`
                <button class="image" aria-label=${image?._filename ?? title ?? ''} @click=${() => this.showImage(address)}>
                  <zux-img type="background" contained class="no-radius" src=${address}></zux-img>
                </button>
              `
            : nothing
        }
        <dl>
          ${this.renderRow('TITLE', title ?? '')}
          ${price ? this.renderRow('PRICE', designSystemPipes.currency.transform(price)) : nothing}
          ${color ? this.renderRow('COLOR', color) : nothing} ${reference ? this.renderRow('REFERENCE', reference) : nothing}
          ${text ? this.renderRow('DESCRIPTION', userMarkup(text)) : nothing}
        </dl>
        ${
          tags.length
            ? html`
                <div class="tags">
                  ${tags.map(
                    (tag) => html`
                      <span>${tag}</span>
                    `,
                  )}
                </div>
              `
            : nothing
        }
      </main>
    `;
  }

  /**
   * The title is a key that is translated here. The value can be whatever Lit is able to render, a
   * plain text as well as the outcome of userMarkup.
   */
  private renderRow(title: string, value: unknown) {
    return html`
      <div>
        <dt>${translateKey(title)}</dt>
        <dd>${value}</dd>
      </div>
    `;
  }

  /**
   * The address is passed in rather than read from the product again, so the viewer opens the
   * picture that was drawn. It gets a list with a single slide.
   */
  private async showImage(value: string): Promise<void> {
    await openSlidesMedia({ items: [{ value, title: this.product?.title }], isReadonly: true });
  }
}
