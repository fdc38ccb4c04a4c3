/**
 * The pictures, videos, sounds or documents of a post or question. Several can be swiped through.
 *
 * @fires photoEditorClicked
 * @fires showDetail
 * @fires slideChanges
 * @fires enteringViewPort
 * @fires imageZoomed
 * @fires swipedDown
 */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { lateElement } from '@design-system/cards/late-element';
import { saveFileToDevice } from '@design-system/foundation/documents';
import '@design-system/foundation/components/zux-icon';
import type { PhotoAnnotation } from '@helpers/annotations';
import { isNativeShell, isWebHost } from '@helpers/device';
import type { ImageSize } from '@helpers/image-fit';
import { isCloudinaryUrl } from '@helpers/media-hosts';
import { observeIntersection } from '@helpers/observers';
import { translateKey } from '@helpers/texts';
import { openSlidesMedia } from '@design-system/foundation/overlays/media-viewers';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-swipe-container';
import '@design-system/widgets/zux-img';
import '@design-system/widgets/zux-tag';
import { carouselStyles } from './carousel.styles';
import { canOfferActions } from './document-record';
import { type MediaEntry, addressOf, firstOf, showMediaActions } from './media-actions';

type CarouselType = 'photo' | 'video' | 'audio' | 'document';

/** Milliseconds for which the number of the picture stays visible after a change. */
const COUNT_TIME = 2500;

/**
 * The owner sets currentSlideIndex, while swiping changes only the private currentActiveIndex and
 * reports it with slideChanges. That inner index decides which slides have content, which video
 * has a source, and what the count and the arrows show.
 */
@customElement('zux-form-carousel')
export class ZuxFormCarouselComponent extends ZuxElement {
  static override styles = [baseStyles, carouselStyles];

  @property({ attribute: false }) mediaSrc?: MediaEntry[] | null;
  @property() mediaType: CarouselType = 'photo';
  /**
   * Sets the slide to start with. Swiping doesn't write back to it, so it may differ from the
   * slide in front.
   */
  @property({ type: Number }) currentSlideIndex = 0;
  /** The carousel fills the whole screen, where pictures can be enlarged. */
  @property({ type: Boolean }) previewMode = false;
  /**
   * Shows pictures in the photo view instead of as plain images, and turns a tap into events for
   * the owner. It takes precedence over allowPreview.
   */
  @property({ type: Boolean }) usePhotoEditor = false;
  /** A tap on a picture shows it over the whole screen. */
  @property({ type: Boolean }) allowPreview = false;
  /**
   * Videos start by themselves only if this is false and the carousel is not in preview mode.
   */
  @property({ attribute: false }) preventAutoPlayMedia = true;
  @property() playerCommand?: string;
  /**
   * Has an effect only together with previewMode and more than one entry, as just that strip is
   * wrapped in the swipe container.
   */
  @property({ attribute: false }) allowSwipeDownDismiss = true;
  @property({ type: Boolean }) isFeed = false;
  @property({ type: Boolean }) isModalMode = false;
  @property({ type: Boolean }) hasGradient = false;
  @property({ type: Boolean }) preventScaledUp = false;
  /** In pixels. */
  @property({ type: Number }) maxHeight?: number;
  /** The size of each picture, where it is known. */
  @property({ attribute: false }) mediaDimension?: (ImageSize | null)[] | null;
  @property({ type: Boolean }) contained = false;
  @property({ type: Boolean }) instant = false;
  @property({ attribute: false }) annotations?: (PhotoAnnotation[] | null)[] | null;
  @property({ attribute: false }) drawings?: (string | null)[] | null;
  @property({ attribute: false }) topBarActions: unknown[] = [];
  @property({ type: Boolean }) allowOrientation = false;
  /** For printing: everything is drawn at once. */
  @property({ type: Boolean }) isPdf = false;
  @property({ type: Boolean }) readonly = false;

  @state() private currentActiveIndex = 0;
  @state() private showPhotoCounts = true;
  /**
   * Turns true when the carousel first comes into view and is not reset, so enteringViewPort is
   * sent at most once per element.
   */
  @state() private visibility = false;
  @state() private isZoomed = false;
  @query('zux-ion-slides') private slides?: ZuxIonSlides;
  private countTimer?: ReturnType<typeof setTimeout>;
  private sight?: IntersectionObserver;

  /**
   * Empty values are dropped here. Indexes in this class, also those into mediaDimension,
   * annotations and drawings, refer to positions in this filtered list.
   */
  private get entries(): MediaEntry[] {
    return (this.mediaSrc ?? []).filter(Boolean);
  }

  override connectedCallback(): void {
    super.connectedCallback();
    // Leaving the view is ignored, as is coming back into it. The count starts to fade only now,
    // so that it doesn't vanish before anyone could see it.
    this.sight = observeIntersection(this, ([{ isIntersecting }]) => {
      if (!isIntersecting || this.visibility) return;
      this.visibility = true;
      this.emit('enteringViewPort');
      this.fadeCount();
    });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Connecting the element again creates a new observer, so the old one has to go, and the timer
    // shouldn't fire for an element that has left the page.
    this.sight?.disconnect();
    clearTimeout(this.countTimer);
  }

  protected override willUpdate(changed: PropertyValues<this>): void {
    super.willUpdate(changed);
    // Done before rendering, so the same update already draws the slides around the new index. The
    // check keeps updates of other properties from undoing a swipe.
    if (changed.has('currentSlideIndex')) this.currentActiveIndex = this.currentSlideIndex;
  }

  /**
   * Each call starts the time afresh. After a swipe at 2000 ms the count stays until 4500 ms
   * instead of vanishing at 2500 ms.
   */
  private fadeCount(): void {
    clearTimeout(this.countTimer);
    this.showPhotoCounts = true;
    this.countTimer = setTimeout(() => (this.showPhotoCounts = false), COUNT_TIME);
  }

  // What the user does

  private async onIonSlideTransitionEnd(event: Event): Promise<void> {
    // The strip's own event ends here; the owner listens to slideChanges instead.
    event.stopPropagation();
    const index = (await this.slides?.getActiveIndex()) ?? 0;
    // The strip may also report a slide that is already current, for instance after the owner has
    // set the index. That is no news for the owner.
    if (index === this.currentActiveIndex) return;
    this.currentActiveIndex = index;
    this.fadeCount();
    this.emit('slideChanges', index);
  }

  /**
   * In preview mode or with the editor the owner is told and the click travels on. With
   * allowPreview the click is stopped, so that a surrounding card doesn't react to it as well.
   * Otherwise nothing happens.
   */
  private onTap(event: Event, index: number): void {
    if (this.previewMode || this.usePhotoEditor) {
      this.emit('showDetail', index);
      this.emit('photoEditorClicked', true);
    } else if (this.allowPreview) {
      event.stopPropagation();
      void this.showPhotoDialog(index);
    }
  }

  private async showPhotoDialog(index: number): Promise<void> {
    const { entries, annotations, drawings, allowOrientation } = this;
    // All entries are handed over, not just the tapped one, so that the viewer can move between
    // them. Missing annotations or drawings become null.
    const items = entries.map((entry, at) => ({
      value: addressOf(entry),
      type: 'photo',
      annotations: annotations?.[at] ?? null,
      drawings: drawings?.[at] ?? null,
    }));
    const more = {
      icon: 'more',
      text: 'MORE',
      // The viewer passes the position of the picture in front, which may no longer be the tapped
      // one. It fits entries, as the items were made from that list in the same order.
      handler: (event: Event, at: number) => showMediaActions(entries[at], event.currentTarget as Element, event),
    };
    await openSlidesMedia({ items, currentSlideIndex: index, isReadonly: true, allowOrientation, secondaryActions: [more] });
  }

  private onZoom({ detail }: CustomEvent<{ isZoomed: boolean }>): void {
    this.isZoomed = detail.isZoomed;
    // While a picture is enlarged, dragging should move the picture and not turn to the next
    // slide. Zooming out releases the strip again.
    void this.slides?.lockSwipes(detail.isZoomed);
    this.emit('imageZoomed', detail.isZoomed);
  }

  // What is drawn

  protected override hostClasses() {
    return {
      [this.mediaType]: true,
      preview: this.previewMode,
      auto: this.usePhotoEditor,
      'feed-detail': this.isFeed && this.previewMode,
      multiple: this.entries.length > 1,
      gradient: this.hasGradient,
    };
  }

  protected override render() {
    const { entries } = this;
    // Without entries the slots aren't drawn either, so content that the owner puts into them
    // stays invisible.
    if (!entries.length) return nothing;
    return html`
      <div class="media ${this.readonly ? 'readonly' : ''}">
        <slot></slot>
        ${entries.length > 1 ? this.renderStrip(entries) : this.renderMediaByType(entries[0])}
      </div>
      <slot name="media-bottom"></slot>
      <div class="icons"><slot name="icons-top"></slot></div>
    `;
  }

  private renderStrip(entries: MediaEntry[]) {
    // Paper can't be swiped, so the entries are all drawn one after the other, without the strip,
    // the count or the arrows.
    if (this.isPdf) {
      return html`
        <div class="printed">${entries.map((entry, index) => this.renderMediaByType(entry, index))}</div>
      `;
    }
    // Only photos and videos outside the preview get the count; sounds and documents have none.
    const isLeafed = !this.previewMode && ['photo', 'video'].includes(this.mediaType);
    // Every entry gets a slide, but only the one in front and its neighbours have content. With
    // index 3 in front these are 2, 3 and 4; the others stay empty, which keeps the positions
    // right without loading all the media.
    const strip = html`
      <zux-ion-slides
        initialSlide=${this.currentSlideIndex}
        .options=${this.mediaType === 'document' ? PEEKING : SIDE_BY_SIDE}
        .waitForSlidesLoaded=${false}
        @ionSlideDidChange=${this.onIonSlideTransitionEnd}
      >
        ${entries.map(
          (entry, index) => html`
            <zux-ion-slide>
              ${Math.abs(index - this.currentActiveIndex) > 1 ? nothing : this.renderMediaByType(entry, index)}
            </zux-ion-slide>
          `,
        )}
      </zux-ion-slides>
    `;
    return html`
      ${
        this.allowSwipeDownDismiss && this.previewMode
          ? html`
              <zux-swipe-container>${strip}</zux-swipe-container>
            `
          : strip
      }
      ${
        isLeafed
          ? html`
              <zux-tag
                class="count ${this.showPhotoCounts ? 'shown' : ''}"
                color="dark-40"
                size=${isWebHost(this) ? 'small' : 'medium'}
              >
                <zux-icon slot="start" name="multiple-photos" size="small" color="light"></zux-icon>
                <span>${this.currentActiveIndex + 1}/${entries.length}</span>
              </zux-tag>
            `
          : nothing
      }
      ${isWebHost(this) && !this.isZoomed ? this.renderArrows(entries.length) : nothing}
    `;
  }

  private renderArrows(count: number) {
    // The click is stopped before turning, so that it isn't also taken for a tap on the carousel
    // or the card around it.
    const arrow = (side: 'left' | 'right', label: string, turn: () => unknown) => html`
      <button
        type="button"
        class="arrow ${side}"
        aria-label=${translateKey(label)}
        @click=${(event: Event) => {
          event.stopPropagation();
          turn();
        }}
      >
        <zux-icon name=${side}></zux-icon>
      </button>
    `;
    const { currentActiveIndex: at } = this;
    // There is no wrapping around. Of three slides the first has only the right arrow, the last
    // only the left one, and the middle one both.
    return [
      at > 0 ? arrow('left', 'PREVIOUSSLIDE', () => this.slides?.slidePrev()) : nothing,
      at < count - 1 ? arrow('right', 'NEXTSLIDE', () => this.slides?.slideNext()) : nothing,
    ];
  }

  /**
   * An entry can be truthy and still hold nothing, such as an empty list, so its first element is
   * checked once more. A single entry is drawn with index 0.
   */
  renderMediaByType(entry: MediaEntry, index = 0): unknown {
    if (!firstOf(entry)) return nothing;
    switch (this.mediaType) {
      case 'video':
        return this.renderVideo(entry, index);
      case 'audio':
        return html`
          <div class="audio">${lateElement('zux-audio-player', { src: addressOf(entry) })}</div>
        `;
      case 'document':
        return this.renderDocument(entry);
      default:
        return this.previewMode || this.usePhotoEditor ? this.renderPhotoView(entry, index) : this.renderPhoto(entry, index);
    }
  }

  private renderPhotoView(entry: MediaEntry, index: number) {
    // Within this method preview is true only if the photo editor is used outside preview mode.
    const photo = {
      src: addressOf(entry),
      preview: !this.previewMode,
      annotations: this.annotations?.[index] ?? [],
      drawings: this.drawings?.[index],
    };
    const listeners = { zoom: (event: CustomEvent<{ isZoomed: boolean }>) => this.onZoom(event) };
    return html`
      <div class="item" @click=${(event: Event) => this.onTap(event, index)}>
        ${lateElement('zux-photo-view', photo, { listeners })}
      </div>
    `;
  }

  private renderPhoto(entry: MediaEntry, index: number) {
    // A null in the list means that the size is unknown and is passed on as undefined.
    const size = this.mediaDimension?.[index] ?? undefined;
    // A maximum height rules out scaling up, whatever preventScaledUp says. Pictures count as
    // instant once the carousel has been in view.
    const image = html`
      <zux-img
        style=${this.maxHeight ? `max-height:${this.maxHeight}px` : nothing}
        .src=${addressOf(entry)}
        .mediaDimension=${size}
        ?contained=${this.contained}
        ?scaled-up=${!this.preventScaledUp && !this.maxHeight}
        ?instant=${this.visibility || this.instant}
      ></zux-img>
    `;
    // A picture of 1600 by 900 gives a ratio of about 1.78. If a side is missing or zero, no ratio
    // is set, which also avoids dividing by zero.
    const ratio = size?.width && size.height ? `--ratio:${size.width / size.height}` : nothing;
    // Without a preview there is nothing to press, so this is a plain box and a click reaches
    // whatever surrounds the carousel.
    if (!this.allowPreview) {
      return html`
        <div class="item" style=${ratio}>${image}</div>
      `;
    }
    // A real button can be reached by keyboard, and its label counts from one: index 1 of five
    // pictures is announced as number 2 of 5.
    return html`
      <button
        type="button"
        class="item"
        style=${ratio}
        aria-label=${translateKey('PICTUREOF', { number: index + 1, count: this.entries.length })}
        @click=${(event: Event) => this.onTap(event, index)}
      >
        ${image}
      </button>
    `;
  }

  private renderVideo(entry: MediaEntry, index: number) {
    const source = addressOf(entry);
    const { previewMode, isModalMode } = this;
    // The same value sets muted below, as browsers generally refuse to start videos with sound by
    // themselves.
    const playsItself = !previewMode && !this.preventAutoPlayMedia;
    const download = {
      name: 'download',
      text: translateKey('DOWNLOAD'),
      // Checked when the button is shown. Videos from other hosts don't get the download.
      isVisible: () => isCloudinaryUrl(source),
      cssClass: isWebHost(this) ? 'bg-dark-hover' : 'bg-dark-to-light light-to-dark',
      handler: () => saveFileToDevice(source),
    };
    const parameters = {
      // Only the medium in front is loaded and plays.
      source: index === this.currentActiveIndex ? source : '',
      controls: true,
      fullscreen: true,
      showDuration: true,
      ...(!previewMode && {
        simpleMode: true,
        autoPauseOnLeavingViewPort: true,
        scaledUp: true,
        scaledUpInWidth: true,
        playerCommand: this.playerCommand,
        muted: playsItself,
        autoplay: playsItself,
        autoPlayOnEnteringViewPort: playsItself,
      }),
    };
    const modalOptions = { modalSecondaryActions: [download], baseRatio: isModalMode ? 1.8 : 1 };
    // Outside the preview a click on the video is meant for the player and must not open the card
    // around it. In preview mode it travels on.
    return html`
      <div class="item" @click=${(event: Event) => !previewMode && event.stopPropagation()}>
        ${lateElement('zux-videoplayer-core', { videoPlayerCoreParameters: parameters, modalOptions })}
      </div>
    `;
  }

  private renderDocument(entry: MediaEntry) {
    const first = firstOf(entry);
    // The field expects a record, so a bare address is wrapped in one.
    const document = typeof first === 'string' ? { _downloadURL: first } : first;
    // Actions need both the native app and a file of the general kind. A picture, a sound or an
    // article of the wiki gets none, even there.
    const showActionSheet = isNativeShell() && canOfferActions(document);
    const properties = { document, isPdf: this.isPdf, showActionSheet, extraClass: 'feed', className: 'expanded' };
    return lateElement('zux-form-document', properties);
  }
}

/**
 * Stands below the class that uses it, which works because it is read only while rendering, after
 * the whole module has run.
 */
const SIDE_BY_SIDE = { spaceBetween: 15, autoplay: false } as const;
/** Shows the edge of the next picture. */
const PEEKING = { ...SIDE_BY_SIDE, slidesPerView: 1.2 } as const;
