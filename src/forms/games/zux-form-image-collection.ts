/**
 * Pictures that the user opens one after the other, each with a description.
 *
 * @fires validityChanged once all have been opened
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { iconButton, iconButtonStyles } from '@design-system/foundation/fields/icon-button';
import { userMarkup } from '@design-system/foundation/fields/user-markup';
import { isWebHost } from '@helpers/device';
import { modalAnimationName } from '@helpers/modal-animation';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-img';

/**
 * The picture is given either as an address or as an object that holds one. Both parts may be
 * missing.
 */
export interface DescribedPicture {
  image?: { _downloadURL?: string | null } | string | null;
  description?: string | null;
}

/**
 * Takes the address from either form and passes an empty text on if there is none.
 */
const addressOf = ({ image }: DescribedPicture): string =>
  securedDocumentUrl((typeof image === 'string' ? image : image?._downloadURL) ?? '');

/**
 * The same element serves two views. As a grid it lists the pictures; on a tap it opens itself
 * again in a modal, with detailedView set and the tapped picture as selectedPair. Which pictures
 * were opened is known only to the grid.
 */
@customElement('zux-form-image-collection')
export class ZuxFormImageCollectionComponent extends ZuxElement {
  /**
   * The pictures rise one after the other: the one with index 3 starts after 0.5s + 0.3s = 0.8s if
   * --motion is 1. The fill mode "backwards" holds a picture below the screen until its turn. The
   * grid has three columns on the web, but the class live-preview keeps it at two.
   */
  static override styles = [
    baseStyles,
    iconButtonStyles,
    css`
      :host {
        display: block;
      }
      .pictures {
        display: grid;
        grid-template-columns: repeat(2, 1fr);
        gap: var(--spacing-08);
      }
      :host(.web:not(.live-preview)) .pictures {
        grid-template-columns: repeat(3, 1fr);
      }
      .picture {
        position: relative;
        aspect-ratio: 4 / 3;
        padding: 0;
        overflow: hidden;
        border: 0;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
        cursor: pointer;
      }
      .animated .picture {
        animation: rise calc(var(--motion) * 0.4s) ease-out backwards;
        animation-delay: calc(var(--motion) * (0.5s + 0.1s * var(--at)));
      }
      @keyframes rise {
        from {
          translate: 0 100vh;
        }
      }
      .picture zux-img {
        width: 100%;
        height: 100%;
      }
      .revealed {
        position: absolute;
        inset: 0;
        display: grid;
        place-items: center;
        background: rgb(0 0 0 / 0.3);
      }
      .revealed span {
        display: grid;
        place-items: center;
        width: 2.5rem;
        height: 2.5rem;
        border-radius: 50%;
        background: white;
      }
      .detail {
        display: grid;
        grid-template-rows: auto 1fr auto;
        gap: var(--spacing-16);
        height: 100%;
        padding: var(--spacing-16);
        background: var(--dark);
        color: var(--light);
      }
      .detail header button {
        color: inherit;
      }
      .detail main {
        align-self: center;
        display: grid;
        gap: var(--spacing-16);
        overflow: auto;
      }
      .detail zux-img {
        width: 100%;
        aspect-ratio: 4 / 3;
      }
    `,
  ];

  @property({ attribute: false }) values: readonly DescribedPicture[] = [];
  @property({ attribute: false }) animated = true;
  @property({ type: Boolean }) livePreview = false;
  /** Shows a single picture on the whole screen. */
  @property({ type: Boolean }) detailedView = false;
  /**
   * Read only in the detailed view, which ignores the values.
   */
  @property({ attribute: false }) selectedPair?: DescribedPicture;
  /**
   * The indexes of the opened pictures. The set is replaced and never changed in place, because
   * Lit notices only a new object.
   */
  @state() private revealed: ReadonlySet<number> = new Set();
  /**
   * The values of the last update as JSON, to tell new pictures from a new list with the same
   * ones. It is empty only before the first update.
   */
  private shown = '';

  protected override hostClasses() {
    return { 'live-preview': this.livePreview };
  }

  /**
   * Other pictures start the progress anew, as the indexes would now point to different ones. A
   * new list with equal content keeps it.
   */
  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    const shown = JSON.stringify(this.values ?? []);
    if (shown === this.shown) return;
    // Done before rendering, so the marks vanish in the same update and no second one is needed.
    // At the first update there is nothing to reset.
    if (this.shown) this.revealed = new Set();
    this.shown = shown;
  }

  protected override render() {
    // Without a selected picture the detailed view is still drawn, with an empty address and no
    // description.
    if (this.detailedView) return this.renderDetail(this.selectedPair ?? {});
    return html`
      <div class="pictures ${this.animated ? 'animated' : ''}">
        ${(this.values ?? []).map(
          (picture, index) => html`
            <button
              type="button"
              class="picture"
              style="--at:${index}"
              aria-label="${translateKey('IMAGE')} ${index + 1}"
              aria-pressed=${this.revealed.has(index)}
              @click=${() => this.open(picture, index)}
            >
              <zux-img type="background" src=${addressOf(picture)}></zux-img>
              ${
                this.revealed.has(index)
                  ? html`
                      <span class="revealed">
                        <span><zux-icon name="check" color="app-color"></zux-icon></span>
                      </span>
                    `
                  : nothing
              }
            </button>
          `,
        )}
      </div>
    `;
  }

  private renderDetail(picture: DescribedPicture) {
    // Both the cross and the button at the bottom close the modal this way, without a result.
    const close = (): unknown => dismissTopModal(undefined, this);
    return html`
      <div class="detail">
        <header>${iconButton({ icon: 'cross', label: translateKey('CLOSE'), action: close })}</header>
        <main>
          <zux-img contained src=${addressOf(picture)}></zux-img>
          ${
            picture.description
              ? html`
                  <div class="fr-view" dir="auto">${userMarkup(translateStoredText(picture.description))}</div>
                `
              : nothing
          }
        </main>
        <zux-button color="app-color" size=${isWebHost(this) ? 'medium' : 'large'} @click=${close}>
          ${translateKey('ZUVEXADONE')}
        </zux-button>
      </div>
    `;
  }

  /** Without any pictures the question counts as answered. */
  protected override updated(changed: Map<PropertyKey, unknown>): void {
    super.updated(changed);
    // The detailed view is left out because open passes it no values: its list is empty, and it
    // would report an answered question each time a picture is opened.
    if (changed.has('values') && !this.values?.length && !this.detailedView) this.emit('validityChanged', true);
  }

  /**
   * Shows a picture in a modal and then notes it as opened. The order matters: the check mark and
   * the event wait until presentModal has resolved, and a failure there leaves the picture
   * unopened.
   */
  private async open(selectedPair: DescribedPicture, index: number): Promise<void> {
    const animations = [modalAnimationName('Enter', 'X'), modalAnimationName('Leave', 'X')] as const;
    const props = { detailedView: true, selectedPair };
    await presentModal('zux-form-image-collection', props, 'bg-dark-40 fullscreen', ...animations);
    // A picture may be looked at again, but that adds nothing and does not fire the event a second
    // time.
    if (this.revealed.has(index)) return;
    this.revealed = new Set([...this.revealed, index]);
    // Each index is in the set once, so equal sizes mean that all were opened. With three
    // pictures, the first two stay silent and the third fires the event, in whatever order they
    // are opened.
    if (this.revealed.size === this.values.length) this.emit('validityChanged', true);
  }
}
