/** Lets the user choose a part of a picture, and how bright and colourful it is. Closes with that part as a file of the same type, or without data when the user leaves. */
import Cropper from 'cropperjs';
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { fileNameOfUrl, mimeTypeFromExtension } from '@helpers/file-types';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement, type Watchers } from '@design-system/foundation/zux-element';
import { PICTURE_FILTERS, type PictureLook, applyLook, cssOfLook } from './picture-look';

/**
 * The action tells Cropper which edges a drag moves: "ne" becomes "ne-resize", for the top and
 * right edges.
 */
const HANDLES = ['n', 'e', 's', 'w', 'ne', 'nw', 'se', 'sw'].map(
  (side) => `<cropper-handle action="${side}-resize"></cropper-handle>`,
);
/**
 * The ratio is pasted into the selection's tag as a whole attribute, so it must be valid markup or
 * empty. The picture can be scaled and moved but not turned, and save() relies on that when it
 * reads the scale.
 */
const frame = (ratio: string): string => `
  <cropper-canvas background style="height:100%">
    <cropper-image initial-center-size="contain" scalable translatable></cropper-image>
    <cropper-shade hidden></cropper-shade>
    <cropper-handle action="move" plain></cropper-handle>
    <cropper-selection initial-coverage="0.8" movable resizable ${ratio}>
      <cropper-grid role="grid" bordered covered></cropper-grid>
      <cropper-handle action="move" theme-color="rgba(255, 255, 255, 0.2)"></cropper-handle>
      ${HANDLES.join('')}
    </cropper-selection>
  </cropper-canvas>`;

/**
 * A change of isAnimationFinished starts open(), which puts the cropper into main and sets
 * isReady. After that, save() combines the selection with the look that show() last stored, and
 * closes the dialog. Removal from the page frees the cropper and the address.
 */
@customElement('zux-image-cropper-dialog')
export class ZuxImageCropperDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      main {
        overflow: hidden;
        background: var(--dark);
      }
      footer {
        display: flex;
        flex-wrap: wrap;
        align-items: center;
        gap: var(--spacing-08) var(--spacing-16);
        padding: var(--spacing-08) var(--spacing-16);
      }
      label {
        display: flex;
        flex: 1;
        align-items: center;
        gap: var(--spacing-08);
        min-width: 14rem;
      }
      input {
        flex: 1;
        accent-color: var(--app-color);
      }
    `,
  ];

  static override watchers: Watchers<ZuxImageCropperDialog> = { isAnimationFinished: (dialog) => dialog.open() };

  @property() heading = '';
  /** The picture itself, or its address. */
  @property({ attribute: false }) file?: Blob | string;
  /** "square"; with any other value, the user chooses the shape. */
  @property() crop?: string;
  /** The greatest width of the result, in pixels. */
  @property({ type: Number }) imageWidth?: number;
  /**
   * The greatest height of the result, in pixels. For both limits, 0 or no value means no limit,
   * and the stricter one decides.
   */
  @property({ type: Number }) imageHeight?: number;
  @property({ type: Boolean }) upload = false;
  /**
   * Encodes at quality 0.92 instead of 0.7. This matters for JPEG and WebP; PNG has no such
   * setting.
   */
  @property({ type: Boolean }) maintainQuality = false;
  /** The dialog has stopped growing: only now is it known how much room there is for the picture. */
  @property({ type: Boolean }) isAnimationFinished = false;
  @state() private isReady = false;
  @state() private hasFailed = false;
  @state() private look: PictureLook = { filter: 'ORIGINALCOLOURS', brightness: 1 };
  @query('main') private room!: HTMLElement;
  private cropper?: Cropper;
  private address = '';

  /**
   * An object URL holds its Blob in memory until it is revoked. The check reads the file as it is
   * now, so it must not change from a Blob to an address after open().
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.cropper?.destroy();
    if (this.file instanceof Blob) URL.revokeObjectURL(this.address);
  }

  protected async open(): Promise<void> {
    const { file = '' } = this;
    this.address = file instanceof Blob ? URL.createObjectURL(file) : convertLocalFileUrl(file);
    const picture = new Image();
    // Browsers don't let the page read a picture from another origin that was loaded without this.
    picture.crossOrigin = 'anonymous';
    // Setting src starts the load, so crossOrigin has to be set before it.
    picture.src = this.address;
    const template = frame(this.crop === 'square' ? 'aspect-ratio="1"' : '');
    this.cropper = new Cropper(picture, { container: this.room, template });
    try {
      // $ready() rejects when the picture can't be loaded. Then isReady stays false, and a message
      // replaces the looks.
      await this.cropper.getCropperImage()?.$ready();
      this.isReady = true;
    } catch {
      this.hasFailed = true;
    }
  }

  private readonly save = async (): Promise<void> => {
    const selection = this.cropper?.getCropperSelection();
    // The first number of the transform matrix is the horizontal scale. It serves for the height
    // too, as long as the picture isn't turned or stretched.
    const [scale = 1] = this.cropper?.getCropperImage()?.$getTransform() ?? [];
    if (!selection) return;
    // Disables the button, so that a second click can't start another save during the encoding.
    this.isReady = false;
    // The size in the picture's own pixels, which is then reduced if it is too large.
    const [width, height] = [selection.width / scale, selection.height / scale];
    // A selection of 300 by 200 at scale 0.25 covers 1200 by 800 pixels of the picture. With
    // imageWidth 600 and no height limit, fit is 0.5 and the result 600 by 400. The 1 keeps a
    // small part from being enlarged.
    const fit = Math.min(1, (this.imageWidth || Infinity) / width, (this.imageHeight || Infinity) / height);
    const canvas = await selection.$toCanvas({ width: Math.round(width * fit), height: Math.round(height * fit) });
    // On screen the look is a CSS filter on the element, which the canvas doesn't contain. It must
    // go into the pixels before they are encoded.
    applyLook(canvas, this.look);
    const { name, type } = this.source;
    const part = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, this.maintainQuality ? 0.92 : 0.7));
    // A browser that can't encode the wanted type gives PNG instead, so the file takes its type
    // from the result. Without a result, the dialog closes without data.
    await dismissTopModal(part ? new File([part], name, { type: part.type }) : undefined, this);
  };

  private get source(): { name: string; type: string } {
    const { file = '' } = this;
    if (file instanceof Blob) return { name: (file as File).name ?? 'photo', type: file.type };
    return { name: fileNameOfUrl(file), type: mimeTypeFromExtension(file) };
  }

  protected override render() {
    return html`
      <header>
        ${dialogHeading(this, this.heading)}
        <zux-button class="save" fill="transparent" color="app-color" ?disabled=${!this.isReady} @click=${this.save}>
          ${translateKey('ZUVEXASAVE')}
        </zux-button>
      </header>
      <main role=${this.hasFailed ? 'alert' : 'group'}>${this.hasFailed ? translateKey('CAPTUREFAILED') : ''}</main>
      ${this.hasFailed ? nothing : this.renderLooks()}
    `;
  }

  private renderLooks() {
    const { filter, brightness } = this.look;
    return html`
      <footer>
        ${PICTURE_FILTERS.map(
          (name) => html`
            <zux-button
              size="small"
              color=${name === filter ? 'app-color' : 'light'}
              aria-pressed=${name === filter}
              @click=${() => this.show({ filter: name, brightness })}
            >
              ${translateKey(name)}
            </zux-button>
          `,
        )}
        <label>
          ${translateKey('BRIGHTNESS')}
          <input
            type="range"
            min="0.5"
            max="1.5"
            step="0.05"
            .value=${String(brightness)}
            @input=${({ target }: Event) => this.show({ filter, brightness: Number((target as HTMLInputElement).value) })}
          />
        </label>
      </footer>
    `;
  }

  /**
   * Takes a whole new object because Lit compares by identity: changing a field of the old one
   * wouldn't render the buttons again.
   */
  private show(look: PictureLook): void {
    this.look = look;
    this.cropper?.getCropperImage()?.style.setProperty('filter', cssOfLook(look));
  }
}
