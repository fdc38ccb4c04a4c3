/**
 * Shows the progress of image recognition in the field. The application uploads the photos, has them recognised, and
 * reports the progress.
 */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { isAnyFileTooLarge } from '@helpers/files';
import { isAppOffline } from '@helpers/host-bridge';
import { translateKey } from '@helpers/texts';
import { presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/overlays/zux-progress-bar';
import { storedRows } from './recognition';
import { tell } from './tell';
import type { ZuxFormCapture } from './zux-form-capture';

/** Milliseconds in which the bar runs to its end when the results have arrived. */
const FINISH = 500;

/**
 * Moves from idle through uploading and recognising back to idle. The expected calls are start,
 * onUpload for the photos, onUploadComplete, then onResults, and end can stop the run early. The
 * fields here are plain and not reactive, so a method that changes what is drawn must ask the
 * field for an update, or the screen keeps the old state.
 */
export class RecognitionRun {
  isProcessing = false;
  /** The user has stopped the recognition, so its results don't count any more. */
  ignoresResults = false;
  /**
   * Chooses between the bars on the photos' tiles and the one bar for the recognition below them.
   */
  private isUploading = false;
  /**
   * Percentages by the photo's index. Entries outlive a run and are cleared by the next start.
   */
  private readonly uploaded = new Map<number, number>();
  private hasResults = false;
  /**
   * Serves two waits in turn: the time limit for the results, then the short run of the bar to its
   * end. There must be only one pending, so onResults clears the first before it sets the second.
   */
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly field: ZuxFormCapture) {}

  async start(): Promise<void> {
    const { field } = this;
    const { algorithm } = field;
    // Without an algorithm or a valid value, the call does nothing and shows no message.
    if (this.isProcessing || !algorithm || !field.isValueValid) return;
    if (isAppOffline() && !algorithm.offline) return alert('IMAGERECOOFFLINE');
    // When a size can't be read, for example without a network, the photo is accepted.
    const tooLarge = field.photos.map(({ item }) => isAnyFileTooLarge([item]).catch(() => false));
    if ((await Promise.all(tooLarge)).some(Boolean)) return alert('IMAGETOOLARGE');
    // The size checks take time, so two quick taps can both pass the first test. The call that
    // resumes first sets isProcessing, and the second one stops here instead of emitting again.
    if (this.isProcessing) return;
    this.uploaded.clear();
    Object.assign(this, { isProcessing: true, isUploading: true, hasResults: false, ignoresResults: false });
    field.requestUpdate();
    // The progress is drawn before the event goes out, so that a listener that uploads at once
    // doesn't start ahead of the screen.
    await field.updateComplete;
    field.emit('imageRecognition', field.value);
  }

  onUpload(percentage: number, index = 0): void {
    this.uploaded.set(index, percentage);
    this.field.requestUpdate();
  }

  onUploadComplete(): void {
    if (!this.isProcessing) return;
    this.isUploading = false;
    // progressTime is in seconds: 30 gives 30,000 milliseconds. The bar's animation lasts equally
    // long, so it is full when the run gives up.
    this.timer = setTimeout(() => this.giveUp(), this.field.progressTime * 1000);
    this.field.requestUpdate();
  }

  onResults(): void {
    // After end or giveUp, late results change nothing here and bring no message of success.
    if (!this.isProcessing) return;
    this.hasResults = true;
    this.isUploading = false;
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      this.end();
      void tell('IMAGERECOGNITIONDONE', { icon: 'check', color: 'success' });
    }, FINISH);
    this.field.requestUpdate();
  }

  /**
   * Clearing the timer matters when a run is stopped early, as giveUp would otherwise report an
   * error for it later.
   */
  end(): void {
    clearTimeout(this.timer);
    this.isProcessing = this.isUploading = false;
    this.field.requestUpdate();
  }

  private giveUp(): void {
    // Stays set until the next start, so that results which arrive after the time limit can still
    // be told apart.
    this.ignoresResults = true;
    this.end();
    void tell('IMAGERECOGNITIONERROR', { icon: 'warning', color: 'danger' });
  }

  /** The progress of a photo's upload, on its tile. */
  renderUpload(index: number) {
    if (!this.isProcessing) return nothing;
    // A photo without a report yet shows 0. Once the uploads are over, each tile shows 100,
    // whatever was reported last.
    const value = this.isUploading ? (this.uploaded.get(index) ?? 0) : 100;
    return html`
      <zux-progress-bar
        class="photo-progress"
        hideProgressValue
        .progressValue=${value}
        .progressAnimationDuration=${FINISH / 1000}
        .percentProgressColorScheme=${false}
      ></zux-progress-bar>
    `;
  }

  renderArea() {
    const { field } = this;
    // A background process offers no buttons, so the area stays empty until a run is going.
    if (!field.isImageRecognition || (field.isBackgroundProcess && !this.isProcessing)) return nothing;
    return this.isProcessing ? this.renderProgress() : this.renderButtons();
  }

  private renderProgress() {
    return html`
      <div class="recognition" role="status">
        ${translateKey(this.isUploading ? 'UPLOADINGPHOTOS' : 'RECOGNIZINGIMAGES')}
        ${
          this.isUploading
            ? nothing
            : html`
                <zux-progress-bar
                  hideProgressValue
                  disableBackProgressAnimation
                  .progressValue=${100}
                  .progressAnimationDuration=${this.hasResults ? FINISH / 1000 : this.field.progressTime}
                  .percentProgressColorScheme=${false}
                ></zux-progress-bar>
              `
        }
      </div>
    `;
  }

  private renderButtons() {
    return html`
      <div class="recognition">
        <zux-button
          class="full-width"
          size="large"
          color="app-color"
          fill="outline"
          ?disabled=${!this.field.isValueValid}
          @click=${() => this.start()}
        >
          ${translateKey('STARTIMAGERECO')}
        </zux-button>
        ${this.renderShowResults('ink')}
      </div>
    `;
  }

  renderShowResults(color: string) {
    if (!storedRows(this.field.extraData).length) return nothing;
    return html`
      <zux-button class="full-width" size="large" fill="outline" color=${color} @click=${() => this.showResults()}>
        ${translateKey('SHOWIMAGERECOKPIS')}
      </zux-button>
    `;
  }

  private async showResults(): Promise<void> {
    const { photos, extraData } = this.field;
    const props = { items: photos.map(({ item }) => item), extraData, results: storedRows(extraData) };
    await presentModal('zux-form-capture-view-dialog', props, null, undefined, undefined, true);
  }
}

/**
 * Hides the browser's own alert within this module.
 */
async function alert(key: string): Promise<void> {
  await showConfirm('', [translateKey('ZUVEXAOK')], translateKey(key), null, undefined, true);
}
