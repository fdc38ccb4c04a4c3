/**
 * Reads what is held before the camera: one code, several codes one after the other or at once, or a printed line. Each
 * text is reported by the event "scannedSuccess".
 *
 * @fires scannedSuccess
 */
import { html, nothing, svg } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { nativeBridge } from '@core/platform/native-bridge';
import '@design-system/foundation/components/zux-loader';
import { isNativeShell } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import { showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-empty-state';
import { type Box, CameraFrames } from './camera-frames';
import { readCodes } from './code-reader';
import type { FoundCode, Point } from './read-picture';
import { tellOfCode } from './scan-signal';
import { type Margins, seenPart, textBand } from './text-band';
import { LINE_FILTER, LINE_HEIGHT, findInLine, prepareTextReader, readLine } from './text-reader';

export type ScanMode = 'default' | 'batch' | 'ocr' | 'matrix';

/** The width of the picture in which codes are searched, in pixels. More would take longer, and find no more. */
const WIDTH = 1280;
const MOST_CODES = 10;
/** Milliseconds in which the same code counts only once. */
const REPEAT = 1000;
/** Milliseconds after which the dialog around the scanner is open. */
const OPENING = 1000;
/** How many pixels the page covers at the top of a phone, without and with a product. */
const HEADER = 230;
const HEADER_WITH_PRODUCT = 330;

@customElement('zux-scandit')
export class ZuxScandit extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        position: relative;
        display: block;
        overflow: hidden;
        height: 100%;
        min-height: 16rem;
        background: var(--dark);
        color: var(--light);
      }
      video,
      svg {
        position: absolute;
        inset: 0;
        width: 100%;
        height: 100%;
        object-fit: cover;
      }
      polygon {
        fill: var(--success-40, rgb(58 167 109 / 0.35));
        stroke: var(--success);
        stroke-width: 3;
        stroke-linejoin: round;
      }
      /* The corners of a frame, in which the code should be held. */
      .scanner-overlay > * {
        position: absolute;
        inset-block: calc(50% - min(30%, 7rem));
        width: 2rem;
        border: 3px solid var(--light);
        opacity: 0.9;
        mask: linear-gradient(#000 0 2rem, #0000 0 calc(100% - 2rem), #000 0);
      }
      .left-part {
        left: max(8%, 50% - 14rem);
        border-right: 0 !important;
        border-radius: var(--border-radius-08) 0 0 var(--border-radius-08);
      }
      .right-part {
        right: max(8%, 50% - 14rem);
        border-left: 0 !important;
        border-radius: 0 var(--border-radius-08) var(--border-radius-08) 0;
      }
      /* Darkens all but the line that is read. */
      .band {
        position: absolute;
        border: 2px solid var(--light);
        border-radius: var(--border-radius-08);
        box-shadow: 0 0 0 100vmax rgb(0 0 0 / 0.45);
      }
      .band.reading {
        border-color: var(--app-color);
      }
      .message {
        position: absolute;
        inset: 0;
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-24);
        background: var(--surface);
        color: var(--ink-soft);
        text-align: center;
      }
      zux-loader {
        position: absolute;
        inset: 0;
        margin: auto;
      }
      /* Marks the codes that were read. */
      .matrix polygon {
        fill: rgb(58 167 109 / 0.8);
      }
      .notice {
        position: absolute;
        inset: auto var(--spacing-16) var(--spacing-16);
        padding: var(--spacing-08) var(--spacing-16);
        border-radius: var(--border-radius-08);
        background: rgb(0 0 0 / 0.75);
        text-align: center;
      }
    `,
  ];

  @property() scanMode: ScanMode = 'default';
  /** The page shows a product, which covers more of the picture. */
  @property({ type: Boolean }) hasProduct = false;
  /** The pattern that a text must match. */
  @property({ attribute: false }) currentOcrRegex?: { regex?: string } | null;
  /** Texts are read only when the page asks for one. */
  @property({ type: Boolean }) preventAutoScan = false;

  @state() private isOpen = false;
  @state() private isStarting = false;
  @state() private isRefused = false;
  @state() private isReading = false;
  /** The code that reads barcodes or texts could not be loaded. It is requested again and again. */
  @state() private isReaderMissing = false;
  @state() private found: FoundCode[] = [];
  @state() private band?: Box;
  @query('video') private video!: HTMLVideoElement;
  private readonly camera = new CameraFrames();
  private margins?: Margins;
  /** Changes whenever the picture that is being read does not count any more. */
  private turn = 0;
  private readonly seen = new Map<string, number>();
  private stopWatching?: () => void;
  private readonly sizes = new ResizeObserver(() => this.placeBand());

  /** Browsers offer cameras only to pages with HTTPS. */
  private readonly isScanditSupported = Boolean((navigator.mediaDevices as MediaDevices | undefined)?.getUserMedia);

  protected override componentDidLoad(): void {
    this.sizes.observe(this);
    if (this.isScanditSupported) void this.start();
    else setTimeout(() => this.tellUnsupported(), OPENING);
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.sizes.disconnect();
    void this.cleanUpScandit();
  }

  pauseScanning(): Promise<void> {
    this.turn++;
    this.isReading = false;
    return Promise.resolve();
  }

  /** Resolves with false when there is no camera to read with. */
  async startScanning(): Promise<boolean> {
    if (this.isOpen) void this.read();
    else await this.start(true);
    return this.isReading;
  }

  resumeScanning(): Promise<boolean> {
    return this.startScanning();
  }

  cleanUpScandit(): Promise<void> {
    // Stops the video, so that the last code stays visible.
    this.video?.pause();
    this.camera.close();
    this.isOpen = false;
    this.stopWatching?.();
    this.stopWatching = undefined;
    return this.pauseScanning();
  }

  updateScannerMargin(margins: Margins): Promise<void> {
    this.margins = margins;
    this.placeBand();
    return Promise.resolve();
  }

  restartOcrScanner(): Promise<void> {
    return this.restartScannerByMode('ocr');
  }

  /** Any other mode, such as typing, switches the camera off. */
  async restartScannerByMode(mode: string): Promise<void> {
    await this.pauseScanning();
    if (!['default', 'batch', 'ocr', 'matrix'].includes(mode)) return this.cleanUpScandit();
    this.scanMode = mode as ScanMode;
    this.found = [];
    await this.start();
  }

  private async start(isAsked = false): Promise<void> {
    if (!this.isScanditSupported) return;
    if (this.scanMode === 'ocr') void prepareTextReader().catch(() => undefined);
    this.watchDevice();
    if (!this.isOpen) {
      this.isRefused = false;
      this.isStarting = true;
      try {
        if (!(await this.camera.open(this.video))) return;
      } catch {
        this.isRefused = true;
        return;
      } finally {
        this.isStarting = false;
      }
      this.isOpen = true;
    }
    await this.updateComplete;
    this.placeBand();
    if (isAsked || !(this.scanMode === 'ocr' && this.preventAutoScan)) void this.read();
  }

  private tellUnsupported(): void {
    if (!this.isConnected) return;
    void showConfirm('', [translateKey('ZUVEXAOK')], translateKey('SCANDITNOTSUPPORTED'), null, undefined, true);
  }

  /** Some devices recognise codes themselves. */
  private watchDevice(): void {
    if (!isNativeShell() || this.stopWatching) return;
    this.stopWatching = nativeBridge().scanner.watch((text) => {
      const result = this.scanMode === 'ocr' ? findInLine(text, this.currentOcrRegex?.regex) : text;
      if (result) this.onHasResult(result);
    });
  }

  /** Reads one picture after the other, until something is found or the scanner is stopped. */
  private async read(): Promise<void> {
    const turn = ++this.turn;
    this.isReading = true;
    while (turn === this.turn) {
      const isText = this.scanMode === 'ocr';
      const texts = await (isText ? this.readText() : this.readAll()).catch(() => undefined);
      if (turn !== this.turn) return;
      this.isReaderMissing = !texts;
      texts?.forEach((text) => this.onHasResult(text));
      // While the code that reads is missing, it is requested again, but not with every frame.
      await (texts ? nextFrame() : new Promise((resolve) => setTimeout(resolve, REPEAT)));
    }
  }

  private async readAll(): Promise<string[]> {
    const { clientWidth: width, clientHeight: height } = this.video;
    const picture = this.camera.take(this.video, { left: 0, top: 0, width, height }, { width: WIDTH });
    if (!picture) return [];
    const scale = width / picture.width;
    const codes = await readCodes(picture, this.scanMode === 'matrix' ? MOST_CODES : 1);
    const onScreen = ({ x, y }: Point): Point => ({ x: x * scale, y: y * scale });
    this.found = codes.map(({ text, corners }) => ({ text, corners: corners.map(onScreen) }));
    return codes.map(({ text }) => text);
  }

  private async readText(): Promise<string[]> {
    // The place of the band may have changed, as the dialog around it may still be moving in.
    this.placeBand();
    const { band } = this;
    const line = band && this.camera.take(this.video, band, { height: LINE_HEIGHT, filter: LINE_FILTER });
    const text = line && findInLine(await readLine(line), this.currentOcrRegex?.regex);
    return text ? [text] : [];
  }

  private onHasResult(text: string): void {
    const now = Date.now();
    if (this.scanMode === 'default' || this.scanMode === 'ocr') void this.pauseScanning();
    else if (now - (this.seen.get(text) ?? 0) < REPEAT) return void this.seen.set(text, now);
    this.seen.set(text, now);
    if (this.scanMode !== 'matrix') tellOfCode();
    this.emit('scannedSuccess', text);
  }

  private placeBand(): void {
    if (this.scanMode !== 'ocr' || !this.video) {
      this.band = undefined;
      return;
    }
    const shown = this.getBoundingClientRect();
    const screen = { width: window.innerWidth, height: window.innerHeight };
    const margins = this.margins ?? [0, this.hasProduct ? HEADER_WITH_PRODUCT : HEADER, 0, 0];
    const band = textBand(seenPart(shown, margins, screen));
    this.band = { ...band, left: band.left - shown.left, top: band.top - shown.top };
  }

  protected override render() {
    const { isRefused, isScanditSupported } = this;
    return html`
      <video autoplay muted playsinline></video>
      ${
        !isScanditSupported || isRefused
          ? this.renderMessage()
          : this.isStarting
            ? html`
                <zux-loader size="large"></zux-loader>
              `
            : this.renderOverlay()
      }
      ${
        this.isReaderMissing
          ? html`
              <div class="notice" role="status">${translateKey('READERNOTLOADED')}</div>
            `
          : nothing
      }
    `;
  }

  private renderMessage() {
    return html`
      <div class="message" role="alert">
        <zux-empty-state type="allowcamera"></zux-empty-state>
        ${translateKey(this.isRefused ? 'NOCAMERAACCESS' : 'SCANDITNOTSUPPORTED')}
      </div>
    `;
  }

  private renderOverlay() {
    const { band, found } = this;
    if (band) {
      const { left, top, width, height } = band;
      return html`
        <div
          class="band ${this.isReading ? 'reading' : ''}"
          style="left:${left}px;top:${top}px;width:${width}px;height:${height}px"
        ></div>
      `;
    }
    return html`
      <svg class=${this.scanMode} aria-hidden="true">
        ${found.map(({ corners }) => svg`<polygon points=${corners.map(({ x, y }) => `${x},${y}`).join(' ')}></polygon>`)}
      </svg>
      ${
        found.length
          ? nothing
          : html`
              <div class="scanner-overlay active">
                <div class="left-part"></div>
                <div class="right-part"></div>
              </div>
            `
      }
    `;
  }
}

const nextFrame = (): Promise<unknown> => new Promise(requestAnimationFrame);
