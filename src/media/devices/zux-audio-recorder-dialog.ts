/** Records a sound and plays it back. Closes with the sound's address if the user keeps it. */
import { html, nothing } from 'lit';
import { customElement, property, query, state } from 'lit/decorators.js';
import { keepAppAwake } from '@core/platform/wake-lock';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon-button';
import '@design-system/foundation/components/zux-icon';
import { isNativeShell } from '@helpers/device';
import { writeBlobToDeviceFile } from '@helpers/files';
import { translateKey } from '@helpers/texts';
import { centredDialogStyles } from '@design-system/foundation/overlays/dialog.styles';
import { dismissTopModal, leaveModal } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import '@design-system/widgets/audio/zux-audio-player';
import '@design-system/widgets/info/zux-date';
import type { ZuxDate } from '@design-system/widgets/info/zux-date';
import { SoundRecorder } from './sound-recorder';

/**
 * The dialog has two views, and finalFile decides between them. Without it, the record button
 * starts and ends a recording; with it, the user can listen, retry or save. Every way to end a
 * recording goes through onStopRecording(), which also stops the timer and lets the device sleep
 * again.
 */
@customElement('zux-audio-recorder-dialog')
export class ZuxAudioRecorderDialog extends ZuxElement {
  /**
   * The red disc in the record button shrinks to a rounded square while recording. "all: unset"
   * also removes the browser's focus outline, so the focus-visible rule has to bring one back.
   */
  static override styles = [
    baseStyles,
    centredDialogStyles,
    css`
      header,
      main {
        background: var(--anthracite);
        color: var(--light);
      }
      header {
        border-color: var(--light-20);
      }
      main {
        display: grid;
        align-content: center;
        justify-items: center;
        gap: var(--spacing-16);
        padding: var(--spacing-24) var(--spacing-16) calc(var(--spacing-24) + var(--safe-area-inset-bottom));
        text-align: center;
      }
      .time {
        font-size: var(--font-size-42);
        font-weight: var(--font-weight-900);
      }
      .record {
        all: unset;
        box-sizing: border-box;
        display: grid;
        place-items: center;
        width: 5rem;
        height: 5rem;
        border: 0.25rem solid var(--light);
        border-radius: 50%;
        cursor: pointer;
      }
      .record::before {
        content: '';
        width: 3.75rem;
        height: 3.75rem;
        border-radius: 50%;
        background: var(--danger);
        transition: all calc(var(--motion) * 0.2s);
      }
      .record.running::before {
        width: 1.75rem;
        height: 1.75rem;
        border-radius: var(--border-radius-04);
      }
      .record:focus-visible {
        outline: 2px solid var(--accent);
        outline-offset: 4px;
      }
      .hint {
        color: var(--light-80);
      }
      zux-audio-player {
        max-width: 26rem;
      }
    `,
  ];

  @property() heading = 'TAKEANEWAUDIO';
  /** The greatest length of the recording, in seconds. */
  @property({ type: Number }) duration?: number;
  /**
   * True from the moment the microphone is open until the recording is stopped; waiting for
   * permission doesn't count.
   */
  @state() private isRecording = false;
  /** The finished recording. */
  @state() private finalFile?: File;
  @state() private finalRecordingDuration = '';
  @state() private isRefused = false;
  /**
   * Exists only while a recording is shown, since the timer is rendered just then.
   */
  @query('zux-date') private dateEl?: ZuxDate;

  private readonly recorder = new SoundRecorder();
  private timeLimit?: ReturnType<typeof setTimeout>;
  private letSleep?: () => void;

  /**
   * Also covers a dialog that goes away while the browser still asks for permission: the recorder
   * then closes the stream as soon as it arrives.
   */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.onStopRecording();
  }

  /** Asked by the modal before it closes. */
  isDirty(): boolean {
    return this.isRecording || Boolean(this.finalFile);
  }

  onRecordClicked(): void {
    if (this.isRecording) this.onStopRecording();
    else void this.onStartRecording();
  }

  /**
   * The start has three outcomes: null when it was rejected, undefined when it was ended or
   * overtaken by a newer start, and otherwise an object with the recording. Only null shows the
   * refusal; undefined returns silently.
   */
  private async onStartRecording(): Promise<void> {
    this.isRefused = false;
    const started = await this.recorder.start().catch(() => null);
    this.isRefused = started === null;
    if (!started) return;
    this.isRecording = true;
    this.letSleep = keepAppAwake();
    // A duration of 0 or none sets no limit; 90 gives a timer of 90000 ms.
    if (this.duration) this.timeLimit = setTimeout(() => this.onStopRecording(), this.duration * 1000);
    // Waits for the whole recording, whether the button, the timer or the browser ends it.
    const file = await started.recording;
    // It also ends by itself, for example when the microphone is unplugged.
    this.onStopRecording();
    this.finalFile = file;
  }

  /**
   * The timer and the recorder are ended before the check, because a start that still waits for
   * permission must be cancelled too. The rest runs once per recording: a second call, which
   * follows when the file arrives, would otherwise replace the measured time with an empty text.
   */
  private onStopRecording(): void {
    clearTimeout(this.timeLimit);
    this.recorder.end();
    if (!this.isRecording) return;
    // Must be read before the next render, which removes the timer element.
    this.finalRecordingDuration = this.dateEl?.getTime() ?? '';
    this.isRecording = false;
    this.letSleep?.();
  }

  /**
   * Without a file, the recording view returns. The old duration stays until the next stop
   * overwrites it, but isn't shown.
   */
  private onRetryRecording(): void {
    this.finalFile = undefined;
  }

  /**
   * In a browser the dialog closes with the File itself; in the native shell the file is written
   * to the device first, and the result of that is handed over.
   */
  private async onSave(): Promise<void> {
    const { finalFile: file } = this;
    if (!file) return;
    await dismissTopModal(isNativeShell() ? await writeBlobToDeviceFile(file.name, file) : file, this);
  }

  protected override render() {
    return html`
      ${this.renderHeader()}
      <main>${this.finalFile ? this.renderSavingView(this.finalFile) : this.renderRecordingView()}</main>
    `;
  }

  /**
   * Closing goes through leaveModal() and not dismissTopModal(), so that a recording isn't lost
   * without a question. The save button has to stay the third element, where the test looks for
   * it.
   */
  private renderHeader() {
    return html`
      <header>
        <zux-icon-button icon="close" color="light" text="CLOSE" @click=${() => leaveModal(this)}></zux-icon-button>
        <h1>${translateKey(this.heading)}</h1>
        ${
          this.finalFile
            ? html`
                <zux-button fill="transparent" color="light" @click=${this.onSave}>${translateKey('ZUVEXASAVE')}</zux-button>
              `
            : nothing
        }
      </header>
    `;
  }

  /**
   * A refusal takes precedence over the other hints, and stays until the next start clears it.
   */
  private renderRecordingView() {
    const { isRecording } = this;
    return html`
      <div class="time">
        ${
          isRecording
            ? html`
                <zux-date timerMode></zux-date>
              `
            : '00:00'
        }
      </div>
      <button
        class="record ${isRecording ? 'running' : ''}"
        aria-label=${translateKey(isRecording ? 'ENDRECORDING' : 'TAKEANEWAUDIO')}
        @click=${this.onRecordClicked}
      ></button>
      <div class="hint" role="status">
        ${translateKey(this.isRefused ? 'MICROPHONEREFUSED' : isRecording ? 'TAPTOENDRECORDING' : 'TAPTORECORD')}
      </div>
    `;
  }

  private renderSavingView(file: File) {
    return html`
      <zux-icon name="microphone" color="danger" size="large"></zux-icon>
      <div>
        <b>${translateKey('RECORDING')} ${this.finalRecordingDuration}</b>
        <div class="hint">${translateKey('TODAY')}</div>
      </div>
      <zux-audio-player class="dark" .src=${file}></zux-audio-player>
      <zux-button size="large" color="anthracite" @click=${this.onRetryRecording}>
        <zux-icon slot="start" name="restart" size="small" color="light"></zux-icon>
        ${translateKey('RETRY')}
      </zux-button>
    `;
  }
}
