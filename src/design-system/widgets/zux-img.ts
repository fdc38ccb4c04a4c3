/**
 * Every picture of the client. It requests the size in which it is shown, uses the stored copy when there is no network,
 * and shows a placeholder while the picture loads or when it is missing.
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { keyed } from 'lit/directives/keyed.js';
import '../foundation/components/zux-icon';
import { isGifUrl, replaceFileExtension } from '@helpers/file-types';
import { resolveOfflineFileUrl } from '@helpers/files';
import { ImageSize, forceJpgExtension } from '@helpers/image-fit';
import { closestAspectRatio } from '@helpers/image-size';
import { convertLocalFileUrl, isCloudinaryUrl } from '@helpers/media-hosts';
import { ImageUrlOptions, imageUrlOptions } from '@helpers/media-url';
import { onFirstSight, onScreenResize } from '@helpers/observers';
import { securedDocumentUrl } from '@helpers/secured-media';
import type { SvgOptions } from '@helpers/svg-injector';
import { followUi } from '@helpers/ui-state';
import { baseStyles } from '../foundation/theme/base-styles';
import { ZuxElement, type Watchers } from '../foundation/zux-element';
import { imgStyles } from './zux-img.styles';

/** Width divided by height. Pictures get the nearest of these shapes, so that several in a row look tidy. */
const RATIOS = [1, 1.33, 0.75, 3];
const PORTRAIT = 0.75;
/** For so many milliseconds after a change of the network, failed pictures are requested again, each after `PAUSE_MS`. */
const SETTLING_MS = 20_000;
const PAUSE_MS = 2000;

let networkChanged = -Infinity;

export interface ZuxImgOptions extends ImageUrlOptions {
  /** Requests the picture this many times as wide as the element. */
  widthFactor?: number;
}

@customElement('zux-img')
export class ZuxImg extends ZuxElement {
  static override styles = [baseStyles, imgStyles];
  static override watchers: Watchers<ZuxImg> = {
    src: (img) => img.onSourceChange(),
    cloudinaryOptions: (img) => img.onSourceChange(),
  };
  static override follows = [];

  @property() src?: string;
  /** A "background" lies behind the element's content. */
  @property({ reflect: true }) type: 'default' | 'background' = 'default';
  @property() alt = '';
  @property({ attribute: false }) allowCloudinary = true;
  @property({ attribute: false }) cloudinaryOptions: ZuxImgOptions = {};
  @property({ type: Boolean }) ignoreWidth = false;
  @property({ type: Boolean }) ignoreHeight = false;
  @property({ type: Boolean }) disableAspectRatioCalc = false;
  @property({ type: Boolean, reflect: true }) contained = false;
  @property({ type: Boolean, attribute: 'scaled-up', reflect: true }) scaledUp = false;
  @property({ type: Boolean }) scaledUpInWidth = false;
  @property({ type: Boolean }) scaledUpInHeight = false;
  @property({ type: Boolean }) scaledUpHeightPortraitOnly = false;
  @property({ attribute: false }) mediaDimension?: ImageSize;
  @property({ attribute: false }) svgOptions: SvgOptions = {};
  @property({ type: Boolean, reflect: true }) disabled = false;
  /** Shows the picture while it loads, without a placeholder, for cells and rows. */
  @property({ type: Boolean }) instant = false;
  @property({ type: Boolean, reflect: true }) zoomed = false;
  /** The picture stays sharp when it is enlarged, and keeps to the greatest size that was set on the element. */
  @property({ type: Boolean, reflect: true }) zoomable = false;

  @state() private loading = false;
  @state() private missing = false;
  /** The shown picture in three forms: as `src` names it, as an address with its size, and with the token for secured files. */
  private shownSource = '';
  private url = '';
  @state() private shownUrl = '';
  private hostSize?: ImageSize;
  private naturalSize?: ImageSize;
  private containerWidth?: number;
  /** Counts the requests, as only the answer to the latest one is used. */
  private asked = 0;
  private stopWaiting?: () => void;
  private stopMeasuring?: () => void;
  private stopFollowing?: () => void;
  @query('img') private image?: HTMLImageElement;

  override connectedCallback(): void {
    super.connectedCallback();
    this.stopWaiting = onFirstSight(this, (width, height) => {
      this.hostSize = { width: Math.round(width), height: Math.round(height) };
      this.stopMeasuring = onScreenResize(this, () => this.onScreenResize());
      void this.loadImageUrl();
    });
    this.stopFollowing = followUi(['offline'], () => {
      networkChanged = performance.now();
      if (this.missing || this.loading) this.onSourceChange();
    });
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.stopWaiting?.();
    this.stopMeasuring?.();
    this.stopFollowing?.();
    this.asked++;
  }

  onSourceChange(): void {
    if (this.hostSize) void this.loadImageUrl();
  }

  /** Finds the address for the size of the element, and shows the picture once it has loaded. */
  async loadImageUrl(): Promise<void> {
    const request = ++this.asked;
    const isCurrent = (): boolean => request === this.asked && this.isConnected;
    const source = this.src ?? '';
    if (source !== this.shownSource) this.clear();
    this.loading = Boolean(source) && !this.shownUrl;
    this.missing = !source;
    if (!source) return;
    if (this.scaledUp && this.mediaDimension) {
      this.preserveAspectRatio(this.hostSize?.width, this.mediaDimension.width, this.mediaDimension.height);
    }
    const stored = await resolveOfflineFileUrl(source).catch(() => source);
    if (!isCurrent()) return;
    // A copy on the device has only one size.
    const url = stored === source ? this.sizedUrl(source) : convertLocalFileUrl(stored);
    if (url === this.url) {
      this.loading = false;
      return;
    }
    this.emit('loadStarted');
    const address = securedDocumentUrl(url);
    const show = (): void => {
      Object.assign(this, { shownSource: source, url, shownUrl: address, loading: false });
    };
    // A sharper copy replaces the present one only when it is there.
    if (this.loading && this.instant && this.type === 'default') return show();
    const image = new Image();
    image.onload = () => {
      if (!isCurrent()) return;
      show();
      this.onLoad(image);
    };
    image.onerror = () => {
      if (!isCurrent()) return;
      // A sharper copy could not be loaded: the present one stays.
      if (this.shownUrl) this.loading = false;
      else this.onError();
    };
    image.src = address;
  }

  /** Sets the height of the element so that the picture gets one of a few shapes. */
  preserveAspectRatio(containerWidth?: number, naturalWidth?: number, naturalHeight?: number): void {
    this.containerWidth ||= containerWidth ?? (this.clientWidth || this.mediaDimension?.width);
    if (this.containerWidth === 0) setTimeout(() => this.clientWidth > 0 && this.onScreenResize(), 500);
    const width = this.containerWidth;
    const [natural, tall] = [naturalWidth || this.naturalSize?.width, naturalHeight || this.naturalSize?.height];
    if (!width || !Number.isFinite(width) || !natural || !tall) return;
    const ratio = closestAspectRatio(natural, tall, RATIOS);
    if (this.scaledUpInWidth && ratio === PORTRAIT) {
      this.resize(`${width / 2 / PORTRAIT}px`, `${width / 2}px`);
      this.style.setProperty('--image-width', 'fit-content');
    } else if (this.scaledUpInHeight) {
      const fills = !this.scaledUpHeightPortraitOnly || ratio === PORTRAIT;
      this.resize(fills ? '100%' : 'auto', fills ? `${this.clientHeight * ratio}px` : '100%');
    } else if (!this.disableAspectRatioCalc) {
      this.style.height = `${width / ratio}px`;
    }
    if (!this.isConnected) return;
    this.emit('itemHeightUpdated');
    this.emit('scaleUpDone');
  }

  /** Puts an SVG picture into the page itself, so that its colours follow the theme. */
  async updateSvg(): Promise<void> {
    const { image } = this;
    if (!image || !/svg$/i.test(this.url.replace(/[?#].*$/, ''))) return;
    const { createSvgInjector } = await import('@helpers/svg-injector');
    if (this.image !== image) return;
    const drawing = await createSvgInjector()(image, this.svgOptions);
    drawing?.addEventListener('click', () => this.toggleZoom());
  }

  protected override hostClasses() {
    return { gif: isGifUrl(this.src), missing: this.missing, 'scale-up-width': this.scaledUpInWidth };
  }

  protected override render() {
    this.style.backgroundImage = this.type === 'background' && this.shownUrl ? `url(${JSON.stringify(this.shownUrl)})` : '';
    if (this.type === 'background') {
      return html`
        ${this.loading ? this.renderPlaceholder() : nothing}
        <slot></slot>
      `;
    }
    if (this.shownUrl) return this.renderServerImage();
    return this.missing ? this.renderMissing() : this.renderPlaceholder();
  }

  /** Pulses only while the picture loads. Pictures out of sight would otherwise use the battery. */
  private renderPlaceholder() {
    return html`
      <div class="placeholder ${this.loading && !this.instant ? 'pulsing' : ''}"></div>
    `;
  }

  private renderServerImage() {
    return keyed(
      this.shownUrl,
      html`
        <img
          src=${this.shownUrl}
          alt=${this.alt}
          draggable="false"
          decoding="async"
          @click=${this.toggleZoom}
          @load=${this.onShown}
          @error=${this.onShownError}
        />
      `,
    );
  }

  /** A picture that has been replaced may still report an error, perhaps much later. */
  private onShownError({ target }: Event): void {
    if (target === this.image) this.onError();
  }

  private onShown({ target }: Event): void {
    if (target !== this.image) return;
    // With `instant`, the picture was not loaded before it was shown.
    if (this.instant) this.onLoad(target as HTMLImageElement);
    void this.updateSvg();
  }

  private renderMissing() {
    return html`
      <div class="placeholder" role=${this.alt ? 'img' : nothing} aria-label=${this.alt || nothing}>
        <zux-icon name="image-offline" color="stable-alt" size="large"></zux-icon>
      </div>
    `;
  }

  private sizedUrl(source: string): string {
    const options = this.cloudinaryOptions ?? {};
    let url = options.jpg && isCloudinaryUrl(source) ? replaceFileExtension(source, 'jpg') : source;
    if (this.type === 'background') url = forceJpgExtension(url);
    if (!url || (!this.allowCloudinary && !Object.keys(options).length)) return url;
    const { width = 0, height = 0 } = this.hostSize ?? {};
    return imageUrlOptions(url, {
      ...options,
      ...(!this.ignoreWidth && { width: options.width ?? Math.round(width * (options.widthFactor ?? 1)) }),
      ...(!this.ignoreHeight && !this.scaledUp && { height: options.height ?? height }),
    });
  }

  private clear(): void {
    this.shownSource = this.url = this.shownUrl = '';
    this.naturalSize = undefined;
  }

  private onLoad({ naturalWidth: width, naturalHeight: height }: HTMLImageElement): void {
    this.naturalSize = { width, height };
    if (this.scaledUp && !this.mediaDimension) this.preserveAspectRatio(this.clientWidth, width, height);
    this.emit('loaded', { width, height });
  }

  private onError(): void {
    this.clear();
    this.loading = false;
    this.missing = true;
    this.emit('errored');
    // Shortly after a change of the network, new requests may still fail, and older ones report their failure late.
    if (performance.now() - networkChanged < SETTLING_MS)
      setTimeout(() => this.isConnected && this.missing && this.onSourceChange(), PAUSE_MS);
  }

  private onScreenResize(): void {
    const { clientWidth: width, clientHeight: height, mediaDimension } = this;
    this.containerWidth = width;
    if (this.scaledUp) this.preserveAspectRatio(width, mediaDimension?.width, mediaDimension?.height);
    // A picture that is large enough stays.
    if (width <= (this.hostSize?.width ?? 0)) return;
    this.hostSize = { width, height };
    void this.loadImageUrl();
  }

  private toggleZoom(): void {
    this.zoomed = !this.zoomed;
    this.emit('zoomChanges', this.zoomed);
  }

  private resize(height: string, width: string): void {
    Object.assign(this.style, { height, width });
  }
}
