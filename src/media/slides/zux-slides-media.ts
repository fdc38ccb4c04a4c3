/** Pictures over the whole screen, to leaf through and to look at closely. */
import { html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-zoom';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/zux-img';

export interface SlideMediaItem {
  /** The address of the picture. */
  value?: string;
  title?: string;
}

@customElement('zux-slides-media')
export class ZuxSlidesMedia extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        height: 100%;
        min-height: 0;
      }
      zux-ion-slides {
        background: var(--dark);
      }
      zux-ion-slides,
      zux-zoom {
        width: 100%;
        height: 100%;
      }
      zux-img {
        height: 100vh;
      }
      .close {
        position: absolute;
        top: calc(var(--spacing-08) + var(--safe-area-inset-top));
        inset-inline-start: var(--spacing-08);
        z-index: 1;
      }
    `,
  ];

  @property({ attribute: false }) items: SlideMediaItem[] = [];
  @property({ type: Number }) currentSlideIndex = 0;
  @property({ type: Boolean }) hideCloseButton = false;
  @query('zux-ion-slides') private slides!: ZuxIonSlides;

  protected override render() {
    return html`
      ${
        this.hideCloseButton
          ? nothing
          : html`
              <zux-button
                class="close"
                shape="circular"
                color="dark-60"
                size="large"
                aria-label=${translateKey('CLOSE')}
                @click=${() => dismissTopModal(undefined, this)}
              >
                <zux-icon name="close" color="light"></zux-icon>
              </zux-button>
            `
      }
      <zux-ion-slides initialSlide=${this.currentSlideIndex} ?navigation=${this.items.length > 1} ?pager=${this.items.length > 1}>
        ${this.items.map(
          ({ value, title }) => html`
            <zux-ion-slide>
              <zux-zoom animated @zoom=${this.onZoom}>
                <zux-img class="no-radius" contained src=${value ?? ''} alt=${title ?? ''}></zux-img>
              </zux-zoom>
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
    `;
  }

  /** A picture that is enlarged is moved by the finger, not turned. */
  private onZoom({ detail }: CustomEvent<{ isZoomed: boolean }>): void {
    void this.slides.lockSwipes(detail.isZoomed);
  }
}
