/** Takes a photo with a camera of the computer, or in a phone's browser. Closes with the picture as a data address. */
import { html } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { toDataUrl } from '@core/platform/data-url';
import { toJpeg } from '@core/platform/jpeg';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { translateKey } from '@helpers/texts';
import { type Webcam, getPhotoMaxWidth, listWebcams } from '@design-system/foundation/overlays/device-media';
import { dialogHeading } from '@design-system/foundation/overlays/dialog-heading';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/overlays/zux-webcam';
import type { ZuxWebcam } from '@design-system/widgets/overlays/zux-webcam';

const QUALITY = 70;
/**
 * At 48,000 samples a second this makes a buffer of about 2,880 samples.
 */
const SHUTTER_SECONDS = 0.06;

/** A short noise that fades out, as a camera makes it. */
function playShutter(): void {
  const context = new AudioContext();
  const buffer = context.createBuffer(1, SHUTTER_SECONDS * context.sampleRate, context.sampleRate);
  const samples = buffer.getChannelData(0);
  // Each sample is random between -0.3 and 0.3, times a factor that falls from 1 towards 0.
  // Halfway it is 0.5 ** 3 = 0.125, so the noise reaches at most 0.0375 there.
  for (const at of samples.keys()) samples[at] = 0.3 * (2 * Math.random() - 1) * (1 - at / samples.length) ** 3;
  const noise = new AudioBufferSourceNode(context, { buffer });
  noise.connect(context.destination);
  // Closing the context sooner would cut the noise off; leaving it open would hold audio resources
  // after each photo.
  noise.onended = () => void context.close();
  noise.start();
}

/**
 * The constraints for the camera are chosen before the first drawing and handed to zux-webcam,
 * which answers with its stream in the event "loaded". From then on the button works, and saving
 * turns the current frame into a JPEG and closes the dialog with it.
 */
@customElement('zux-form-capture-webcam-dialog')
export class ZuxFormCaptureWebcamDialog extends ZuxElement {
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      main {
        display: grid;
        min-height: min(30rem, 60vh);
        background: var(--sunken);
      }
      zux-webcam {
        min-height: 0;
      }
      /* People see themselves as in a mirror until the photo is taken. */
      .mirror {
        transform: scaleX(-1);
      }
      footer {
        flex: none;
        display: grid;
        place-items: center;
        padding: 0.75rem var(--spacing-16) calc(0.75rem + var(--safe-area-inset-bottom));
        border-top: var(--border-width-01) solid var(--line);
      }
    `,
  ];

  /** Without one, the camera at the back of the phone is used, or the usual one of the computer. */
  @property({ attribute: false }) device?: Webcam;
  /**
   * False again while a photo is being made. The preview is only mirrored while this is true.
   */
  @state() private isReady = false;
  @state() private isMirror = false;
  @state() private camera?: MediaTrackConstraints;
  @query('zux-webcam') private webcam?: ZuxWebcam;
  private stream?: MediaStream;

  /** Until the user has allowed access, cameras have neither name nor id: then the camera is found by its place in the list. */
  protected override async componentWillLoad(): Promise<void> {
    const { deviceId, label } = this.device ?? {};
    // The label "webcam 0" gives place 0. A missing label, or one such as "Front camera", gives
    // NaN, which finds no entry in the list.
    const place = Number(label?.split(' ').at(-1));
    const id = deviceId || (await listWebcams().catch(() => undefined))?.[place]?.deviceId;
    const size = { width: { ideal: 4032 }, height: { ideal: 3024 } };
    // The exact id makes the request fail rather than open another camera, while facing mode and
    // size are only wishes that a camera may miss. An empty or missing id adds nothing.
    this.camera = { facingMode: 'environment', ...size, ...(id && { deviceId: { exact: id } }) };
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // Removing the video doesn't release the camera; its tracks must be stopped.
    for (const track of this.stream?.getTracks() ?? []) track.stop();
  }

  protected override render() {
    return html`
      <header>
        ${dialogHeading(this, translateKey('ADVANCED'))}
        <zux-button class="save" fill="transparent" color="app-color" ?disabled=${!this.isReady} @click=${this.save}>
          ${translateKey('ZUVEXASAVE')}
        </zux-button>
      </header>
      <main id="webcamHolder">
        <zux-webcam
          class=${this.isReady && this.isMirror ? 'mirror' : ''}
          .video=${this.camera}
          @loaded=${this.onLoaded}
        ></zux-webcam>
      </main>
    `;
  }

  private get video(): HTMLVideoElement | null {
    return this.webcam?.shadowRoot?.querySelector('video') ?? null;
  }

  private async onLoaded({ detail }: CustomEvent<MediaStream | null>): Promise<void> {
    // The picture that stands there before the camera reports itself, too.
    if (!detail) return;
    // Stored before the wait below, so that a dialog closed meanwhile still stops the camera.
    this.stream = detail;
    const { video } = this;
    // The width is 0 until the video knows its size, and no frame can be taken before that.
    if (video && !video.videoWidth) await new Promise((resolve) => video.addEventListener('loadeddata', resolve, { once: true }));
    this.isReady = Boolean(video);
    // The camera of a computer often reports no facing mode, so it is mirrored like the front
    // camera of a phone.
    this.isMirror = detail.getVideoTracks()[0]?.getSettings().facingMode !== 'environment';
  }

  private readonly save = async (): Promise<void> => {
    const { video } = this;
    if (!video || !this.isReady) return;
    // Stops a second tap from taking another photo while this one is converted.
    this.isReady = false;
    playShutter();
    const photo = await toJpeg(video, { quality: QUALITY, maxSize: getPhotoMaxWidth() }).catch(() => undefined);
    // After a failed conversion the button works again; after a good one it stays off while the
    // dialog closes.
    if (photo) await dismissTopModal(await toDataUrl(photo), this);
    else this.isReady = true;
  };
}
