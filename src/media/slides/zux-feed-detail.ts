/**
 * The photos and videos of a post over the whole screen, with the post's text below, or photos alone, with small pictures
 * of all at the bottom. A tap hides everything except the photo, and another one shows it again.
 *
 * @slot - content that belongs to the pictures
 * @slot end - buttons of the page, at the top
 * @fires imageClicked
 * @fires slideChanges
 * @fires closed
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-icon';
import { isVideoFile } from '@helpers/file-types';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { type Raising, ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/zux-avatar';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-img';
import '../players/zux-videoplayer-core';
import { notesOf, type SlideMediaItem } from './slide-item';
import { feedDetailStyles } from './zux-feed-detail.styles';
import './zux-photo-view';

/**
 * Everything is optional, and an empty object gives a header without words or avatar. The entries
 * of notes belong to the addresses in mediaSrc by position: the picture at index 2 takes notes[2],
 * so a picture without notes still needs an entry, such as an empty object, when one with notes
 * follows it.
 */
export interface FullscreenParams {
  heading?: string;
  subheading?: string;
  user?: AvatarUser;
  /** What was drawn and written on each photo. */
  notes?: Pick<SlideMediaItem, 'drawings' | 'annotations'>[];
}

/**
 * One object for every render: Lit compares bound values by identity, and an object written within
 * the template would count as a new value each time.
 */
const VIDEO_OPTIONS = { modalMode: true, disableHeader: true };

/**
 * The page sets currentSlideIndex, while activeMediaIndex is where the viewer stands now and is
 * not written back to it. Swipes and the small pictures both end in onSlideChange, which moves
 * activeMediaIndex; from that follow the place in the header, the pressed small picture and which
 * slides have content.
 */
@customElement('zux-feed-detail')
export class ZuxFeedDetailComponent extends ZuxElement {
  static override styles = [baseStyles, feedDetailStyles];

  @property({ attribute: false }) mediaSrc: string[] = [];
  /** Shows photos alone, without a post. */
  @property({ type: Boolean, reflect: true }) fullscreenView = false;
  @property({ attribute: false }) fullscreenParams: FullscreenParams = {};
  @property({ type: Boolean }) focusMediaOnOpen = false;
  @property({ type: Number }) currentSlideIndex = 0;

  @state() private activeMediaIndex = 0;
  @state() private imageEnlarged = false;
  @state() private zoomed = false;
  @query('zux-ion-slides') private slides?: ZuxIonSlides;

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Copied only when the page changes the value, so that other updates do not throw people back
    // to the slide they started on.
    if (changed.has('currentSlideIndex')) this.activeMediaIndex = this.currentSlideIndex;
    // This sets just the starting point; later taps change imageEnlarged without touching the
    // property.
    if (changed.has('focusMediaOnOpen')) this.imageEnlarged = this.focusMediaOnOpen;
  }

  /**
   * Each address gets a slide, but only the one in front and its direct neighbours are filled:
   * with index 4 in front, these are 3, 4 and 5. The empty slides keep the count and the positions
   * right for the slider. The slides beside the front one are inert, so that focus can't land in
   * them.
   */
  protected override render() {
    const isAlone = this.imageEnlarged || this.zoomed;
    return html`
      <zux-ion-slides
        initialSlide=${this.currentSlideIndex}
        ?navigation=${this.mediaSrc.length > 1}
        .waitForSlidesLoaded=${false}
        @ionSlideDidChange=${this.onSlideChange}
      >
        ${this.mediaSrc.map(
          (address, index) => html`
            <zux-ion-slide ?inert=${index !== this.activeMediaIndex}>
              ${Math.abs(index - this.activeMediaIndex) > 1 ? nothing : this.renderMedium(address, index)}
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
      <header ?hidden=${isAlone}>${this.renderHeader()}</header>
      <div class="bottom" ?hidden=${isAlone}>
        ${this.fullscreenView ? this.renderStrip() : nothing}
        <slot></slot>
      </div>
    `;
  }

  private renderMedium(address: string, index: number) {
    if (isVideoFile(address)) {
      // A video that is not in front any more stops.
      const source = index === this.activeMediaIndex ? address : '';
      return html`
        <zux-videoplayer-core
          .videoPlayerCoreParameters=${{ source, controls: true, noSwiping: true }}
          .modalOptions=${VIDEO_OPTIONS}
        ></zux-videoplayer-core>
      `;
    }
    // A missing list or entry becomes an empty object, so notesOf gets something to read in either
    // case.
    const { drawings, annotations } = notesOf(this.fullscreenParams.notes?.[index] ?? {});
    return html`
      <zux-photo-view
        src=${address}
        alt=${this.nameOf(index)}
        .drawings=${drawings}
        .annotations=${annotations}
        @zoom=${this.onZoom}
        @click=${this.onTap}
      ></zux-photo-view>
    `;
  }

  private renderHeader() {
    const { heading, subheading, user } = this.fullscreenParams;
    return html`
      <button type="button" aria-label=${translateKey('CLOSE')} @click=${() => this.emit('closed')}>
        <zux-icon name="close"></zux-icon>
      </button>
      ${
        user
          ? html`
              <zux-avatar size="small" .user=${user}></zux-avatar>
            `
          : nothing
      }
      <span class="words">
        ${heading}
        ${
          subheading
            ? html`
                <small>${subheading}</small>
              `
            : nothing
        }
      </span>
      ${
        this.mediaSrc.length > 1
          ? html`
              <span class="place">${this.activeMediaIndex + 1} / ${this.mediaSrc.length}</span>
            `
          : nothing
      }
      <slot name="end"></slot>
    `;
  }

  private renderStrip() {
    // A single picture leaves nothing to choose.
    if (this.mediaSrc.length < 2) return nothing;
    // A tap on a small picture only tells the slider to move. The pressed state follows once the
    // slider reports its change to onSlideChange.
    return html`
      <div class="strip">
        ${this.mediaSrc.map(
          (address, index) => html`
            <button
              type="button"
              aria-pressed=${index === this.activeMediaIndex}
              aria-label=${this.nameOf(index)}
              @click=${() => this.slides?.slideTo(index)}
            >
              <zux-img type="background" .src=${address} instant></zux-img>
            </button>
          `,
        )}
      </div>
    `;
  }

  private nameOf(index: number): string {
    // People count from one: index 1 of five pictures is given as number 2, count 5.
    return translateKey('PICTUREOF', { number: index + 1, count: this.mediaSrc.length });
  }

  private async onSlideChange(event: Event): Promise<void> {
    // The slider's own event ends here; the page listens for slideChanges, which carries the
    // index.
    event.stopPropagation();
    this.activeMediaIndex = (await this.slides?.getActiveIndex()) ?? 0;
    this.emit('slideChanges', this.activeMediaIndex);
  }

  /** While a picture is enlarged, the finger moves it instead of going to the next one. */
  private onZoom({ detail }: CustomEvent<{ isZoomed: boolean }>): void {
    this.zoomed = detail.isZoomed;
    // The lock has to be lifted again with the same event, so isZoomed is passed on for both
    // directions.
    void this.slides?.lockSwipes(detail.isZoomed);
  }

  private onTap(): void {
    // A tap on an enlarged photo must not toggle what is around it, as that is hidden already. In
    // the view of photos alone, taps have no effect.
    if (this.zoomed || this.fullscreenView) return;
    this.imageEnlarged = !this.imageEnlarged;
    // Carries the new state: true when the tap has just hidden the header and the text.
    this.emit('imageClicked', this.imageEnlarged);
  }
}

declare global {
  interface HTMLElementTagNameMap {
    'zux-feed-detail': Raising<
      ZuxFeedDetailComponent,
      {
        slideChanges: number;
      }
    >;
  }
}
