/** A picture that the user scratches away, to see what is below it. */
import { type PropertyValues, html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { pointerPosition } from '@helpers/annotations';
import { contrastColorName, themeColorValue } from '@helpers/colors';
import { resolveOfflineFileUrl } from '@helpers/files';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { securedDocumentUrl } from '@helpers/secured-media';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/zux-img';
import { redrawOnResize } from './redraw-on-resize';

export interface ScratchSide {
  /**
   * Only TEXT is tested for, so a hidden side without a mode is shown as a picture. For the cover
   * the mode is not read at all.
   */
  mode?: 'IMAGE' | 'TEXT';
  image?: unknown;
  text?: string;
  bgColor?: string;
}

/** The width of a stroke, as a share of the picture's width. */
const BRUSH = 0.12;
/** The share of the cover that has to be scratched away. */
const ENOUGH = 0.5;
/** The size of the small copy on which this share is measured, in pixels. */
const SAMPLE = 32;

/**
 * Accepts an object with a _downloadURL or a plain string; other input counts as no picture.
 */
const addressOf = (image: unknown): string =>
  securedDocumentUrl((image as { _downloadURL?: string } | null)?._downloadURL ?? (typeof image === 'string' ? image : ''));

/**
 * A stroke runs through begin, wipe and finish; finish measures what is gone and calls uncover
 * once half is reached. Enter and space call uncover directly. The strokes exist only as erased
 * pixels of the canvas, so drawing the cover again loses them.
 */
@customElement('zux-scratch-card')
export class ZuxScratchCardComponent extends ZuxField<boolean> {
  static override styles = [
    baseStyles,
    css`
      .card {
        position: relative;
        max-width: 24rem;
        margin-inline: auto;
        aspect-ratio: 1;
        overflow: hidden;
        border-radius: var(--border-radius-08);
        background: var(--sunken);
      }
      .hidden,
      canvas,
      zux-img {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
      }
      div.hidden {
        display: grid;
        place-items: center;
        padding: var(--spacing-16);
        overflow: auto;
        font-size: var(--font-size-18, 1.125rem);
        font-weight: var(--font-weight-700);
        text-align: center;
        white-space: pre-line;
        overflow-wrap: anywhere;
      }
      canvas {
        cursor: grab;
        touch-action: none;
        transition: opacity calc(var(--motion) * 0.4s);
      }
      canvas:focus-visible {
        outline-offset: -2px;
      }
      .uncovered canvas {
        opacity: 0;
        pointer-events: none;
      }
    `,
  ];

  /** The cover, and the content below it. */
  @property({ attribute: false }) scratchValues: readonly ScratchSide[] = [];
  @state() private isUncovered = false;
  @query('canvas') private canvas?: HTMLCanvasElement;
  /**
   * The end of the stroke so far, in canvas pixels. It is cleared when the stroke ends, and so
   * also tells whether one is running.
   */
  private last?: { x: number; y: number };
  /**
   * The cover address drawn last. It starts as undefined, which differs from the address of an
   * absent picture, so the grey cover is drawn in that case too.
   */
  private drawn?: string;

  constructor() {
    super();
    redrawOnResize(this);
  }

  protected override hostClasses() {
    return { 'swiper-no-swiping': !this.isUncovered && !this.isFixed };
  }

  protected override render(): unknown {
    const { isFixed, localValue } = this;
    // A value that is already set opens the card as well, so an answered card needs no scratching
    // again.
    const isOpen = isFixed || this.isUncovered || Boolean(localValue);
    return html`
      <div class="card ${isOpen ? 'uncovered' : ''}">
        <div ?inert=${!isOpen} aria-hidden=${!isOpen}>${this.renderHidden()}</div>
        ${
          isFixed
            ? nothing
            : html`
                <canvas
                  tabindex=${isOpen ? -1 : 0}
                  role="button"
                  aria-label=${translateKey('SCRATCHCARD')}
                  ?inert=${isOpen}
                  @pointerdown=${this.begin}
                  @pointermove=${this.wipe}
                  @pointerup=${this.finish}
                  @pointercancel=${this.finish}
                  @keydown=${(event: KeyboardEvent) => ['Enter', ' '].includes(event.key) && this.uncover(event)}
                ></canvas>
              `
        }
      </div>
    `;
  }
  /**
   * render() is overridden and draws all states itself, without calling this method or
   * renderReadonly.
   */
  protected override renderEditable(): unknown {
    return nothing;
  }
  protected override renderReadonly(): unknown {
    return nothing;
  }

  private renderHidden() {
    const { mode, image, text = '', bgColor } = this.scratchValues?.[1] ?? {};
    if (mode !== 'TEXT') {
      return html`
        <zux-img type="background" src=${addressOf(image)}></zux-img>
      `;
    }
    const ink = bgColor ? `background:${bgColor};color:var(--${contrastColorName(bgColor)})` : nothing;
    return html`
      <div class="hidden" dir="auto" style=${ink}>${translateStoredText(text)}</div>
    `;
  }

  /**
   * A canvas that has no width yet is skipped without setting drawn, so a later update can still
   * draw the cover.
   */
  protected override updated(changed: PropertyValues): void {
    super.updated(changed);
    const address = addressOf(this.scratchValues?.[0]?.image);
    // A cover that is drawn again would hide what was scratched already.
    if (!this.canvas?.clientWidth || this.drawn === address) return;
    this.drawn = address;
    void this.cover(address);
  }

  /** Draws the cover. It is grey until its picture has loaded, so that the card also works without the picture. */
  private async cover(address: string): Promise<void> {
    const { canvas } = this;
    const pen = canvas?.getContext('2d', { willReadFrequently: true });
    if (!canvas || !pen) return;
    // At most two canvas pixels per CSS pixel: a width of 300 on a screen with a ratio of 3 gives
    // 600, not 900.
    const size = Math.max(1, Math.round(canvas.clientWidth * Math.min(2, devicePixelRatio)));
    // Setting the size clears the canvas and resets the pen, including the erasing mode of earlier
    // strokes, so it has to come before the fill.
    Object.assign(canvas, { width: size, height: size });
    pen.fillStyle = themeColorValue('stable', '#b2b2b2');
    pen.fillRect(0, 0, size, size);
    if (!address) return;
    const src = convertLocalFileUrl(await resolveOfflineFileUrl(address).catch(() => address));
    // crossOrigin has to be set before src starts the request. Without it, a picture from another
    // origin would taint the canvas, and getImageData in wipedShare would throw.
    const picture = Object.assign(new Image(), { crossOrigin: 'anonymous', src });
    await picture.decode().catch(() => undefined);
    // If the user has begun to scratch, the late picture is not drawn any more.
    if (!picture.naturalWidth || pen.globalCompositeOperation !== 'source-over') return;
    // The larger scale fills the square and crops the rest: a picture of 600 by 450 on a canvas of
    // 600 becomes 800 by 600, drawn from x = -100.
    const scale = Math.max(size / picture.naturalWidth, size / picture.naturalHeight);
    const [width, height] = [picture.naturalWidth * scale, picture.naturalHeight * scale];
    pen.drawImage(picture, (size - width) / 2, (size - height) / 2, width, height);
  }

  private readonly begin = (event: PointerEvent): void => {
    if (this.disabled || event.button) return;
    this.canvas?.setPointerCapture(event.pointerId);
    this.last = this.placeOf(event);
    this.draw(this.last);
  };

  private readonly wipe = (event: PointerEvent): void => {
    if (this.last && event.buttons) this.draw(this.placeOf(event));
  };

  private readonly finish = (): void => {
    if (!this.last) return;
    this.last = undefined;
    if (this.wipedShare() >= ENOUGH) this.uncover();
  };

  private placeOf(event: PointerEvent): { x: number; y: number } | undefined {
    const { canvas } = this;
    const place = canvas && pointerPosition(event, canvas);
    // Turns CSS pixels into canvas pixels: a canvas of 600 shown 300 wide gives a factor of 2. It
    // is worked out for each event, as the card can change its width without the canvas being
    // redrawn.
    const factor = canvas ? canvas.width / canvas.clientWidth : 1;
    return place && { x: place.x * factor, y: place.y * factor };
  }

  private draw(to: { x: number; y: number } | undefined): void {
    const pen = this.canvas?.getContext('2d');
    if (!pen || !to) return;
    const from = this.last ?? to;
    // Strokes erase, leaving the cover transparent. getContext returns the same pen as in cover(),
    // which reads this mode to see that scratching has begun.
    pen.globalCompositeOperation = 'destination-out';
    Object.assign(pen, { lineCap: 'round', lineJoin: 'round', lineWidth: pen.canvas.width * BRUSH });
    pen.beginPath();
    pen.moveTo(from.x, from.y);
    // A line of no length leaves no mark, so the small offset lets a mere tap wipe a round dot.
    pen.lineTo(to.x + 0.01, to.y);
    pen.stroke();
    this.last = to;
  }

  /**
   * Shrinks the canvas to 32 by 32 and counts the pixels with an alpha below 128, so few values
   * have to be read. Alpha is the last of the four bytes of a pixel, hence the start at 3. Of 1024
   * pixels, 512 give 0.5, which is just enough for finish.
   */
  private wipedShare(): number {
    const copy = Object.assign(document.createElement('canvas'), { width: SAMPLE, height: SAMPLE });
    const pen = copy.getContext('2d', { willReadFrequently: true });
    if (!pen || !this.canvas) return 0;
    pen.drawImage(this.canvas, 0, 0, SAMPLE, SAMPLE);
    const { data } = pen.getImageData(0, 0, SAMPLE, SAMPLE);
    let wiped = 0;
    for (let at = 3; at < data.length; at += 4) if ((data[at] as number) < 128) wiped++;
    return wiped / (SAMPLE * SAMPLE);
  }

  /**
   * Later calls return at the guard, so the value is set and validityChanged is emitted once. The
   * canvas is not removed here; the uncovered class fades it out and lets the pointer through.
   */
  private uncover(event?: Event): void {
    event?.preventDefault();
    if (this.isUncovered || this.disabled) return;
    this.isUncovered = true;
    void this.setValue(true);
    this.validity = true;
    this.emit('validityChanged', true);
  }
}
