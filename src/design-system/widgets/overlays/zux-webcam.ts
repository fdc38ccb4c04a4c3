/** Shows the picture of the camera. The listener of "loaded" gets the stream, and must end it. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '../../foundation/theme/base-styles';
import { css } from '../../foundation/theme/css';
import { ZuxElement } from '../../foundation/zux-element';
import './zux-empty-state';

@customElement('zux-webcam')
export class ZuxWebcam extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: grid;
        place-items: center;
        color: var(--ink-soft);
        text-align: center;
      }
      video {
        max-width: 100%;
        max-height: 100%;
      }
    `,
  ];

  @property({ attribute: false }) audio?: boolean | MediaTrackConstraints;
  @property({ attribute: false }) video?: boolean | MediaTrackConstraints;

  /**
   * Browsers leave mediaDevices undefined on pages without a secure origin, so the optional chain
   * gives false there instead of throwing.
   */
  readonly supported = Boolean(navigator.mediaDevices?.getUserMedia);
  /**
   * True from the start, so the first picture drawn already asks for permission.
   */
  @state() private pending = true;
  @state() private error?: Error;
  @query('video') private screen?: HTMLVideoElement;

  protected override componentDidLoad(): void {
    if (this.supported) void this.start();
  }

  protected override render() {
    if (!this.supported) return this.renderEmpty('error', translateKey('NOWEBCAM'));
    // The video is hidden rather than left out while waiting, because start() needs the element to
    // exist when the stream arrives.
    return html`
      <video autoplay playsinline muted ?hidden=${this.pending || Boolean(this.error)}></video>
      ${this.pending ? this.renderEmpty('allowcamera', translateKey('ALLOWCAMERA')) : nothing}
      ${this.error ? this.renderEmpty('error', this.error.message) : nothing}
    `;
  }

  private renderEmpty(type: string, text: string) {
    return html`
      <div>
        <zux-empty-state type=${type}></zux-empty-state>
        ${text}
      </div>
    `;
  }

  /**
   * Handles its own failures, so the caller need not wait for it. Both constraints are read once
   * here; changing them later does not alter a running stream.
   */
  private async start(): Promise<void> {
    try {
      // Without `audio`, no sound is requested. `??` replaces a missing `video` but keeps false;
      // if both are off, the browser refuses and the catch below shows its message.
      const stream = await navigator.mediaDevices.getUserMedia({ audio: this.audio, video: this.video ?? true });
      // The element was removed before the user allowed the camera: nobody else would switch it off.
      if (!this.isConnected) return stream.getTracks().forEach((track) => track.stop());
      if (this.screen) this.screen.srcObject = stream;
      this.emit('loaded', stream);
    } catch (error) {
      this.error = error as Error;
      this.emit('errored', error);
    } finally {
      // Also runs after the early return and after an error, so the request for permission never
      // stays on display.
      this.pending = false;
    }
  }
}
