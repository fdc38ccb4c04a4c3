/**
 * The frame around the pages that customers see of a store's queue: on wide screens with the store's picture at the side,
 * on narrow ones with its logo above.
 */
import { html, nothing } from 'lit';
import { customElement, property } from 'lit/decorators.js';
import { baseStyles } from '../foundation/theme/base-styles';
import { css } from '../foundation/theme/css';
import { ZuxElement } from '../foundation/zux-element';
import '../widgets/overlays/zux-copyright';

@customElement('zux-waitlist-location-layout')
export class ZuxWaitlistLocationLayout extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        height: 100%;
        background: var(--page);
        color: var(--ink);
      }
      .picture,
      .logo {
        background: center / cover no-repeat;
      }
      .picture {
        flex: none;
        width: 25rem;
      }
      .panel {
        display: flex;
        flex: 1;
        flex-direction: column;
        min-width: 0;
        overflow-y: auto;
        padding: max(var(--safe-area-inset-top), var(--spacing-16)) var(--spacing-16)
          max(var(--safe-area-inset-bottom), var(--spacing-16));
      }
      .column {
        display: flex;
        flex: 1;
        flex-direction: column;
        width: 100%;
        max-width: 37.5rem;
        margin: 0 auto;
      }
      .logo {
        flex: none;
        height: 12.5rem;
        padding: 3.5rem 0;
        background-origin: content-box;
        background-size: contain;
      }
      ::slotted(*) {
        flex: 1;
      }
      zux-copyright {
        padding-top: var(--spacing-16);
      }
      @media (max-width: 1023px) {
        .picture {
          display: none;
        }
      }
      @media (min-width: 1024px) {
        .logo {
          display: none;
        }
        .column {
          flex: none;
          padding-top: 4rem;
        }
      }
      @media (min-width: 1024px) and (min-height: 800px) {
        zux-copyright {
          margin-top: auto;
        }
      }
    `,
  ];

  /**
   * The address of an image. When it is empty, the element for it is not rendered and takes up no
   * space; the same goes for leftImage.
   */
  @property() logo = '';
  @property() leftImage = '';
  @property({ type: Boolean }) whiteLabel = false;

  protected override render() {
    // Both images are in the page when their addresses are set, and only the styles choose between
    // them. The picture stands outside the panel, so it stays in place while the panel scrolls.
    return html`
      ${this.leftImage ? this.renderPicture('picture', this.leftImage) : nothing}
      <div class="panel">
        <div class="column">
          ${this.logo ? this.renderPicture('logo', this.logo) : nothing}
          <slot></slot>
        </div>
        ${
          this.whiteLabel
            ? nothing
            : html`
                <zux-copyright color="ink-soft"></zux-copyright>
              `
        }
      </div>
    `;
  }

  /**
   * The name becomes the class of the element, so it has to be one that the styles know: picture
   * or logo.
   */
  private renderPicture(name: string, address: string) {
    // JSON.stringify puts the address in quotes and escapes quotes within it. Without them, an
    // address with a bracket such as a(1).png would end url() too early.
    return html`
      <div class=${name} style=${`background-image:url(${JSON.stringify(address)})`}></div>
    `;
  }
}
