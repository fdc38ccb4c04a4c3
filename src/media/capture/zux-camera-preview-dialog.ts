/**
 * The camera inside the app. It takes one photo, for devices that can't open their own camera beside the app, or a row of
 * overlapping photos, in which each photo guides the next one. Closes with the photos' addresses.
 */
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import { isIOSDevice, isNativeShell, isNotchIphone } from '@helpers/device';
import { isImageFile } from '@helpers/file-types';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { translateKey } from '@helpers/texts';
import { getPhotoMaxWidth, photoSettings } from '@design-system/foundation/overlays/device-media';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { cameraPreviewStyles } from './camera-preview.styles';
import { tell } from './tell';

/**
 * The album on the device that receives the copy made by takeOne.
 */
const ALBUM = 'ZUVEXA';
/** Milliseconds after a photo until the hint appears again. */
const HINT_AFTER = 3000;
/**
 * A mode that isn't listed, such as the initial 'auto', gets the icon 'auto-flash' in render.
 */
const FLASH_ICONS: Record<string, string> = { on: 'flash-on', torch: 'flash-on', off: 'flash-off' };
/** The class that makes the page transparent, so that the camera's picture behind it can be seen. */
const SEE_THROUGH = 'camera-preview';
/** The dialog that was opened last has the camera. */
let lastTurn = 0;

/**
 * Loading starts the camera, and the shutter leads through onCapture to takeOne or takeNext. In
 * regular mode the dialog closes with one address as a string, otherwise with a list of addresses,
 * or with undefined when nothing was taken. Removing the element gives the camera back, whichever
 * way the dialog was closed.
 */
@customElement('zux-camera-preview-dialog')
export class ZuxCameraPreviewDialog extends ZuxElement {
  static override styles = [baseStyles, cameraPreviewStyles];

  /** The photo before, which the next one should overlap. */
  @property() imageData?: string;
  /**
   * Handed to the native capture in both modes.
   */
  @property({ type: Number }) quality = 70;
  @property({ type: Boolean }) isImageRecognition = false;
  /**
   * Counts only in regular mode; takeNext works out its size from the window.
   */
  @property({ type: Number }) maxWidth?: number;
  /** The greatest number of photos; with 0 there is no limit. */
  @property({ type: Number }) max = 0;
  /** Takes only one photo. */
  @property({ type: Boolean }) regularMode = false;
  /** Called with all photos taken so far, as the system may end the app. */
  @property({ attribute: false }) keep?: (photos: readonly string[]) => unknown;

  /**
   * Keeps the shutter disabled until the native camera has started.
   */
  @state() private isReady = false;
  @state() private flashMode = 'auto';
  /** `captures`: the picture on the screen at each shot. `photos`: the photos themselves, in the same order. */
  @state() private captures: readonly string[] = [];
  /**
   * Both lists must change together, as the strip and the guide show captures while save returns
   * photos.
   */
  @state() private photos: readonly string[] = [];
  @state() private hasStrip = true;
  @state() private hasHint = true;
  @state() private isClipped = false;
  /**
   * Blocks a second shot while one is being taken. It isn't a state, as nothing drawn depends on
   * it.
   */
  private isTapped = false;
  private hintTimer?: ReturnType<typeof setTimeout>;
  /**
   * Numbers the dialogs in the order of their creation. If dialog 2 is created before dialog 1 is
   * removed, lastTurn is 2, so dialog 1 leaves the camera running for its successor.
   */
  private readonly turn = ++lastTurn;

  protected override componentDidLoad(): void {
    void this.startCamera();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Otherwise the hint's timer would still fire on a removed element.
    clearTimeout(this.hintTimer);
    this.stopCamera();
  }

  /** Asked by the modal before it closes. */
  isDirty(): boolean {
    // In regular mode this stays false, because takeOne closes with its photo without adding it to
    // the list.
    return this.photos.length > 0;
  }

  /**
   * True only in the native app on iPhones and other iOS devices without a notch. startCamera and
   * stopCamera both ask it, so a status bar that was hidden is also shown again.
   */
  private get hidesStatusBar(): boolean {
    return isNativeShell() && isIOSDevice() && !isNotchIphone();
  }

  private async startCamera(): Promise<void> {
    // Set before the camera starts, so that its picture isn't covered by the page when it appears.
    // stopCamera takes the class away again.
    document.body.classList.add(SEE_THROUGH);
    if (this.hidesStatusBar) void nativeBridge().statusBar.hide();
    try {
      await nativeBridge().cameraPreview.start();
      this.isReady = true;
    } catch {
      void tell('CAMERAREFUSED', { icon: 'warning', color: 'danger' });
      // Without a camera the dialog is of no use, so it closes without data after the message.
      await dismissTopModal(undefined, this);
    }
    // The dialog was closed while the camera was starting.
    if (!this.isConnected) this.stopCamera();
  }

  private stopCamera(): void {
    // Only the newest dialog may stop the camera. An older one would also remove the transparent
    // page from under the newer one.
    if (this.turn !== lastTurn) return;
    document.body.classList.remove(SEE_THROUGH);
    void nativeBridge().cameraPreview.stop();
    if (this.hidesStatusBar) void nativeBridge().statusBar.show();
  }

  private readonly onCapture = async (): Promise<void> => {
    if (this.isTapped || !this.isReady || !isNativeShell()) return;
    this.isTapped = true;
    try {
      // The await keeps a failed shot inside this try. Without it the rejection would escape, and
      // isTapped would be reset while the shot is still running.
      await (this.regularMode ? this.takeOne() : this.takeNext());
    } catch {
      void tell('CAPTUREFAILED', { icon: 'warning', color: 'danger' });
    }
    this.isTapped = false;
  };

  private async takeOne(): Promise<void> {
    const maxSize = getPhotoMaxWidth(this.isImageRecognition, this.maxWidth);
    const photo = await nativeBridge().cameraPreview.capture({ quality: this.quality, maxSize });
    // Only image files are copied, and only if the settings don't ask for photos to be deleted.
    // The copy isn't awaited, so a slow album doesn't hold up the closing.
    if (isImageFile(photo) && !photoSettings().deletePhotos) {
      // If the user refuses access to the album, he still keeps the photo.
      void nativeBridge()
        .files.saveToAlbum(photo, ALBUM)
        .catch(() => undefined);
    }
    await dismissTopModal(photo, this);
  }

  private async takeNext(): Promise<void> {
    const { cameraPreview } = nativeBridge();
    // Taken before the real photo, so that it shows what the user saw at the shot. It later serves
    // as the guide for the next photo and as the picture in the strip.
    const seen = await cameraPreview.snapshot();
    this.dismissHint();
    // Four times the longer side of the window: a window of 390 by 844 gives 3376.
    const maxSize = 4 * Math.max(window.innerWidth, window.innerHeight);
    const photo = await cameraPreview.capture({ quality: this.quality, maxSize });
    // Reached only when both the snapshot and the photo succeeded, so a failed shot leaves the two
    // lists equally long.
    this.captures = [...this.captures, seen];
    this.photos = [...this.photos, photo];
    this.keep?.(this.photos);
    const { length } = this.photos;
    // With a limit of 3, the third photo saves and closes by itself. With 0 this never applies,
    // and the user ends the row with the save button.
    if (this.max > 0 && length >= this.max) return this.save();
    if (!(this.max > 0) || length < this.max - 1) this.hintTimer = setTimeout(() => (this.hasHint = true), HINT_AFTER);
  }

  /**
   * An arrow function, as the template passes it as a listener and takeNext calls it too.
   */
  private readonly save = (): Promise<void> => dismissTopModal(this.photos.length ? this.photos : undefined, this);

  private readonly dismissHint = (): void => {
    // A hint that is already planned is dropped as well, or it would come back soon after the user
    // closed it.
    clearTimeout(this.hintTimer);
    this.hasHint = false;
  };

  /**
   * Drops the last entry of both lists and reports the shorter list to keep. The guide then falls
   * back to the photo before, or to imageData when none is left.
   */
  private deleteLast(event: Event): void {
    event.stopPropagation();
    this.captures = this.captures.slice(0, -1);
    this.photos = this.photos.slice(0, -1);
    this.keep?.(this.photos);
  }

  private async toggleFlashMode(): Promise<void> {
    const { cameraPreview } = nativeBridge();
    const modes = await cameraPreview.flashModes().catch((): string[] => []);
    // Takes the next mode and wraps around: with auto, on and off, 'off' at index 2 gives 3 % 3 =
    // 0, so 'auto'. A current mode that isn't in the list has index -1 and leads to the first. An
    // empty list, also after a failed query, makes the index NaN, so next is undefined and nothing
    // changes.
    const next = modes[(modes.indexOf(this.flashMode) + 1) % modes.length];
    if (!next) return;
    this.flashMode = next;
    await cameraPreview.setFlashMode(next);
  }

  /** While a finger touches the last photo, cuts it at the height of the finger. */
  private clip({ currentTarget, touches }: TouchEvent): void {
    const { style } = currentTarget as HTMLElement;
    this.isClipped = true;
    // Set on the element itself, so that the styles can read the height without another render.
    // Only the first finger counts.
    style.setProperty('--finger', `${touches[0]?.clientY ?? 0}px`);
  }

  protected override render() {
    const { regularMode, hasHint } = this;
    // The latest shot guides the next one. Before the first shot, the picture handed in by the
    // opener does, if there is one.
    const before = this.captures.at(-1) ?? this.imageData;
    return html`
      ${
        before && !regularMode
          ? html`
              <div
                class="image-bg ${this.isClipped ? 'clipped' : ''}"
                style="background-image:url(${JSON.stringify(convertLocalFileUrl(before))})"
                @touchmove=${this.clip}
              ></div>
            `
          : nothing
      }
      <header class="header-container">
        ${this.renderButton('close', 'CLOSE', () => leaveModal(this))}
        ${this.renderButton('rotate-camera', 'OTHERCAMERA', () => nativeBridge().cameraPreview.flip())}
        ${this.renderButton(FLASH_ICONS[this.flashMode] ?? 'auto-flash', 'FLASH', () => this.toggleFlashMode())}
        ${regularMode ? nothing : this.renderBurstButtons()}
      </header>
      ${regularMode || !this.hasStrip ? nothing : this.renderStrip()}
      ${
        regularMode
          ? nothing
          : html`
              <div class="frame"></div>
            `
      }
      ${
        regularMode || !hasHint
          ? nothing
          : html`
              <button type="button" class="hint" @click=${this.dismissHint}>
                ${translateKey('MOVERIGHTTOTAKEPICTURE')}
                <zux-icon name="right-circle" size="large"></zux-icon>
              </button>
            `
      }
      <footer>
        <button
          type="button"
          class="shutter"
          aria-label=${translateKey('TAKEANEWPHOTO')}
          ?disabled=${!this.isReady}
          @click=${this.onCapture}
        ></button>
      </footer>
    `;
  }

  /**
   * These are for rows of photos only. Saving needs at least one photo, while the other two
   * buttons merely switch the guide's clipping and the strip.
   */
  private renderBurstButtons() {
    return html`
      ${this.renderButton('circle', 'GUIDEPHOTO', () => (this.isClipped = !this.isClipped))}
      ${this.renderButton('multiple-photos', 'SHOWTAKENPHOTOS', () => (this.hasStrip = !this.hasStrip))}
      <zux-button class="save" fill="transparent" color="light" ?disabled=${!this.photos.length} @click=${this.save}>
        ${translateKey('ZUVEXASAVE')}
      </zux-button>
    `;
  }

  private renderButton(icon: string, text: string, handler: () => unknown) {
    return html`
      <zux-icon-button icon=${icon} color="light" size="large" text=${text} @click=${handler}></zux-icon-button>
    `;
  }

  private renderStrip() {
    // Only the last shot gets a delete button. Each photo overlaps the one before, so removing one
    // from the middle would leave a gap in the row.
    const last = this.captures.length - 1;
    return html`
      <div class="strip">
        ${this.captures.map(
          (picture, index) => html`
            <div class="shot" style="background-image:url(${JSON.stringify(picture)})">
              ${
                index === last
                  ? html`
                      <button type="button" aria-label=${translateKey('DELETEPHOTO')} @click=${this.deleteLast}>
                        <zux-icon name="cross" size="small" color="light"></zux-icon>
                      </button>
                    `
                  : nothing
              }
            </div>
          `,
        )}
      </div>
    `;
  }
}
