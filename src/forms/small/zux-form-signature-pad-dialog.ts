/**
 * The dialog in which the user signs. It closes with the picture of the signature, with null when the signature was deleted,
 * or without data when the dialog was cancelled.
 */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import SignaturePad from 'signature_pad';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { observeResize } from '@helpers/observers';
import { translateKey } from '@helpers/texts';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/zux-img';
import { fitStrokes } from './fit-strokes';

@customElement('zux-form-signature-pad-dialog')
export class ZuxFormSignaturePadDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      .body {
        position: relative;
        flex: 1;
        min-height: 0;
        background: var(--light);
      }
      canvas,
      zux-img {
        position: absolute;
        inset: 0;
        display: block;
        cursor: crosshair;
        touch-action: none;
      }
      /* Where to write; it is no part of the picture. */
      .body.empty::after {
        content: '';
        position: absolute;
        inset: auto 10% 30%;
        border-bottom: 1px dashed var(--stable);
        pointer-events: none;
      }
      footer {
        flex: none;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];

  @property() value?: string | null;
  @property({ type: Boolean }) readonly = false;
  @state() private hasContent = false;
  /** The user has deleted everything on the sheet. */
  private isDirty = false;
  @query('canvas') private canvas?: HTMLCanvasElement;

  private pad?: SignaturePad;
  /** The signature that the dialog was opened with, once it has loaded. */
  private picture?: Promise<HTMLImageElement | undefined>;
  private resizing?: ResizeObserver;

  /**
   * Once the user has signed, a tap beside the dialog does not close it, so that his signature does not get lost. He has to
   * press a button.
   */
  readonly beforeDismiss = async (): Promise<void> => {
    if (!this.hasChanges) await dismissTopModal(undefined, this);
  };

  get hasChanges(): boolean {
    return Boolean(this.pad?.toData().length);
  }

  protected override componentWillLoad(): void {
    this.hasContent = Boolean(this.value);
  }

  protected override componentDidLoad(): void {
    const { canvas } = this;
    if (!canvas?.parentElement) return;
    this.pad = new SignaturePad(canvas, { backgroundColor: '#ffffff', penColor: '#000000' });
    this.pad.addEventListener('endStroke', () => (this.hasContent = true));
    if (this.value) this.picture = loadPicture(this.value);
    this.resizing = observeResize(canvas.parentElement, () => void this.paint());
    void this.paint();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.resizing?.disconnect();
    this.pad?.off();
  }

  protected override render() {
    return html`
      <header>
        ${dialogHeading(this, translateKey('SIGNATURE'))}
        ${
          this.readonly
            ? nothing
            : html`
                <zux-button class="done" fill="transparent" color="app-color" @click=${this.finish}>
                  ${translateKey('ZUVEXADONE')}
                </zux-button>
              `
        }
      </header>
      <div class="body ${this.hasContent || this.readonly ? '' : 'empty'}">
        ${
          this.readonly
            ? this.renderPicture()
            : html`
                <canvas aria-label=${translateKey('SIGNHERE')}></canvas>
              `
        }
      </div>
      ${
        this.readonly
          ? nothing
          : html`
              <footer>
                <zux-button class="full-width" size="large" color="danger" ?disabled=${!this.hasContent} @click=${this.empty}>
                  ${translateKey('DELETE')}
                </zux-button>
              </footer>
            `
      }
    `;
  }

  private renderPicture() {
    return this.value
      ? html`
          <zux-img type="background" contained src=${this.value} .cloudinaryOptions=${{ pad: true }}></zux-img>
        `
      : nothing;
  }

  /** Adapts the sheet to the size of the dialog and draws its content again, for example after the phone was turned. */
  private async paint(): Promise<void> {
    const { canvas, pad } = this;
    const room = canvas?.parentElement;
    if (!canvas || !pad || !room?.clientWidth) return;
    const { clientWidth: width, clientHeight: height } = room;
    const loading = this.picture;
    const picture = await loading;
    const strokes = pad.toData();
    if (canvas.width !== width || canvas.height !== height) Object.assign(canvas, { width, height });
    pad.clear();
    // The signature may have been deleted meanwhile.
    if (picture && this.picture === loading) drawWhole(canvas, picture);
    pad.fromData(fitStrokes(strokes, width, height), { clear: false });
  }

  private readonly empty = (): void => {
    this.pad?.clear();
    this.picture = undefined;
    this.hasContent = false;
    this.isDirty = true;
  };

  private readonly finish = async (): Promise<void> => {
    const isSigned = Boolean(this.pad?.toData().length);
    // The earlier signature is part of the picture, so this waits until it has loaded.
    if (isSigned && this.picture) await this.picture.then(() => undefined);
    const unchanged = this.isDirty ? null : (this.value ?? null);
    await dismissTopModal(isSigned ? this.pad?.toDataURL() : unchanged, this);
  };
}

/**
 * Loads the earlier signature. Without `crossOrigin`, browsers would not let the sheet be read after a picture from another
 * server was drawn on it.
 */
function loadPicture(address: string): Promise<HTMLImageElement | undefined> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.crossOrigin = 'anonymous';
    picture.onload = () => resolve(picture);
    picture.onerror = () => resolve(undefined);
    picture.src = address;
  });
}

function drawWhole(canvas: HTMLCanvasElement, picture: HTMLImageElement): void {
  const { naturalWidth, naturalHeight } = picture;
  const scale = Math.min(canvas.width / naturalWidth, canvas.height / naturalHeight);
  const [width, height] = [naturalWidth * scale, naturalHeight * scale];
  canvas.getContext('2d')?.drawImage(picture, (canvas.width - width) / 2, (canvas.height - height) / 2, width, height);
}
