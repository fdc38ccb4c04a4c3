/**
 * A SCORM course package within a lesson, which was made with another program. Its player opens over the page. The answer is
 * the learner's score in the package, in percent.
 *
 * @fires scormRegistrationFetched with how far the learner is
 * @fires scormRuntimeInteractionsFetched with what was answered within the package
 */
import type { ScormInteraction, ScormRegistration } from '@contract/learning.procedures';
import { nativeBridge } from '@core/platform/native-bridge';
import { html, nothing } from 'lit';
import { customElement, property, state } from 'lit/decorators.js';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { ZuxField } from '@design-system/foundation/fields/zux-field';
import { isAndroidDevice, isNativeShell, isSafariBrowser, isWebHost } from '@helpers/device';
import { isAppOffline, readSession, sendHostRequest } from '@helpers/host-bridge';
import { modalAnimationName } from '@helpers/modal-animation';
import { safeAddress } from '@helpers/open-link';
import { translateKey } from '@helpers/texts';
import { presentModal, showConfirm } from '@design-system/foundation/overlays/presenters';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import '@design-system/widgets/overlays/zux-form-iframe-dialog';
import { scoreOfRegistration } from '@forms/rules/marking';
import type { Scorm } from '@models/scorm.model';

/**
 * Any of these can be missing. Without a scormCloudId no progress is read and no button to open
 * the package is drawn.
 */
type Package = Partial<Pick<Scorm, '_id' | 'title' | 'scormCloudId'>>;
/**
 * The status in a launch reply that means the package is missing, as opposed to a failure that may
 * pass.
 */
const GONE = 404;
interface Launch {
  registrationId?: string;
  launchLink?: string;
  status?: number;
}

/**
 * Opening runs in a fixed order: learn of earlier attempts, ask for a link, show the player, then
 * fetch the registration again and take its score. Earlier attempts and the one just finished both
 * go through take, which stores the score and raises the events.
 */
@customElement('zux-form-scorm')
export class ZuxFormScormComponent extends ZuxField<number> {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: block;
      }
      .input-container {
        display: grid;
        justify-items: start;
        gap: var(--spacing-08);
        padding: var(--spacing-16);
        border: var(--border-width-01) solid var(--line);
        border-radius: var(--border-radius-08);
        background: var(--surface);
        color: var(--ink);
      }
      p {
        margin: 0;
      }
      b {
        font-size: var(--font-size-16);
      }
      .right {
        color: var(--success);
      }
      .wrong {
        color: var(--danger);
      }
      .warning {
        display: flex;
        gap: var(--spacing-08);
        color: var(--ink-soft);
      }
    `,
  ];

  @property({ attribute: false }) scorm?: Package | null;
  /** The lowest score in percent with which the answer is right. */
  @property({ type: Number }) min?: number;
  @property() size?: string;
  /**
   * Blocks a second start while the player is open or being prepared. It is reactive state, so the
   * button is redrawn as disabled.
   */
  @state() private isLoading = false;
  private isPreview = false;
  /**
   * True once a reply about earlier attempts has come, even one without registrations. After a
   * failed request it stays false, so opening the package asks again.
   */
  private isProgressKnown = false;
  /**
   * Decides in askForLink whether an attempt is resumed or a new one is created. It is also set
   * after the player closes, so a second opening resumes that attempt.
   */
  private pastRegistration?: ScormRegistration;
  /**
   * The registration to ask about when the player closes: the latest earlier one, or the one that
   * came with the launch link.
   */
  private currentRegistrationId?: string;

  protected override componentWillLoad(): void {
    // Has to be known before readProgress runs, which does nothing in a preview.
    void super.componentWillLoad();
    // In the course editor, authors can try out a lesson, also in the drawn phone.
    this.isPreview = location.href.includes('courseeditor');
    if (!isAppOffline()) void this.readProgress();
  }

  override disconnectedCallback(): void {
    super.disconnectedCallback();
    // The element can be removed while the player is open, and then the device should not stay
    // free to rotate.
    this.lockOrientation();
  }

  /** Reads how far the learner has come in earlier attempts. Without a network, this waits until the package is opened. */
  private async readProgress(): Promise<void> {
    if (this.isProgressKnown || this.isPreview || this.isFixed || !this.scorm?.scormCloudId) return;
    const params = { courseId: this.scorm.scormCloudId, learnerId: readSession<{ userId?: string }>()?.userId };
    const type = 'scorm-get-all-registrations';
    // A failed request becomes undefined, which differs from a reply with an empty list: the first
    // leaves the progress unknown, the second settles that there is none.
    const known = await sendHostRequest<{ registrations?: ScormRegistration[] }>({ type, params }).catch(() => undefined);
    this.isProgressKnown = known !== undefined;
    // The last entry counts as the latest attempt. Nothing here sorts the list, so this relies on
    // the order of the reply.
    const latest = known?.registrations?.at(-1);
    if (!latest) return;
    this.currentRegistrationId = latest.id;
    const now = new Date().toISOString();
    // The range for the interactions starts at the last access. Without that date, both ends are
    // the present moment.
    await this.take(latest, latest.lastAccessDate ?? now, now);
  }

  /**
   * Remembers the registration, reports it and stores its score before asking for the
   * interactions, so a failure of that last request costs neither the score nor the first event.
   */
  private async take(registration: ScormRegistration, since: string, until: string): Promise<void> {
    this.pastRegistration = registration;
    this.emit('scormRegistrationFetched', registration);
    const score = scoreOfRegistration(registration);
    // Only undefined is skipped, so a score of 0 is stored, and a registration without a score
    // leaves the present value alone.
    if (score !== undefined) await this.setValue(score);
    const params = { registration, since, until };
    const type = 'scorm-extract-and-transform-runtime-interactions';
    const answers = await sendHostRequest<ScormInteraction[]>({ type, params }).catch(() => undefined);
    if (answers?.length) this.emit('scormRuntimeInteractionsFetched', answers);
  }

  async onOpenScormPlayer(): Promise<void> {
    if (this.isLoading) return;
    this.isLoading = true;
    // Taken before anything is launched, so that the range given to take later covers the whole
    // session.
    const start = new Date().toISOString();
    if (isNativeShell()) void nativeBridge().orientation.unlock();
    let launch: Launch | undefined;
    try {
      // Must finish before the link is requested. If the first attempt to read failed or was
      // skipped offline, askForLink would otherwise create a new registration for a learner who
      // already has one.
      await this.readProgress();
      launch = await this.askForLink();
      // Remembers a newly created registration, so that its result can be fetched on closing. An
      // earlier registration keeps its id.
      if (launch?.registrationId && !this.isPreview && !this.pastRegistration) this.currentRegistrationId = launch.registrationId;
      // The package no longer exists.
      if (launch?.status === GONE) this.emit('contentMissing', true);
      // A missing link becomes an empty string, and an unusable address ends in the catch below
      // like a failed request.
      const link = safeAddress(launch?.launchLink ?? '');
      if (!link) throw new Error('There is no way into the package');
      // The steps after the try block count on this waiting until the player is closed, because
      // they read the result.
      await (isNativeShell() ? this.openInBrowser(link) : this.openInDialog(link));
    } catch {
      // Orientation and button are restored before the message is awaited, so the package can be
      // tried again once it is dismissed.
      this.lockOrientation();
      this.isLoading = false;
      // Otherwise the package is still there, and opens another time.
      const why = launch?.status === GONE ? undefined : translateKey(isAppOffline() ? 'NOTSENTOFFLINE' : 'UNKNOWN_ERROR');
      await showConfirm(`${this.scorm?.title ?? ''} ${translateKey('NOTFOUND')}`, [translateKey('ZUVEXAOK')], why);
      return;
    }
    // A preview leaves no result to fetch, so the value stays untouched.
    if (!this.isPreview) await this.onCloseScormPlayer(start);
    this.lockOrientation();
    this.isLoading = false;
  }

  private askForLink(): Promise<Launch | undefined> {
    const { scorm, pastRegistration } = this;
    // Preview comes first, whatever is known of earlier attempts. For a learner with a past
    // registration the type sent is 'scorm-get-launch-link', together with that registration's id;
    // without one it is 'scorm-create-registration' and the id is undefined.
    const kind = this.isPreview ? 'get-preview-link' : pastRegistration ? 'get-launch-link' : 'create-registration';
    return sendHostRequest<Launch>({ type: `scorm-${kind}`, params: { scorm, registrationId: pastRegistration?.id } });
  }

  /** Opens the player in a dialog, which closes when the package leads back to the application. */
  private async openInDialog(source: string): Promise<void> {
    const dialog = Object.assign(document.createElement('zux-form-iframe-dialog'), { source, heading: this.scorm?.title ?? '' });
    const [enter, leave] = isWebHost(this)
      ? ['fadeEnterAnimation', 'fadeLeaveAnimation']
      : [modalAnimationName('Enter', 'X', true), modalAnimationName('Leave', 'X', true)];
    await presentModal(dialog, {}, 'fullscreen', enter, leave, true);
  }

  /**
   * The promise resolves when the browser is left or a page fails to load, and has no path that
   * rejects. After a load error the caller therefore goes on to fetch the registration as after a
   * normal exit.
   */
  private openInBrowser(link: string): Promise<void> {
    const isAndroid = isAndroidDevice();
    const options =
      `location=${isAndroid ? 'yes,hideurlbar=yes' : 'no'},toolbar=yes,hidenavigationbuttons=${isAndroid ? 'yes' : 'no'}` +
      `,closebuttoncaption=${translateKey('CLOSE')},beforeload=yes,allowInlineMediaPlayback=yes,closebuttoncolor=#7577ff`;
    const browser = nativeBridge().browser.open(link, '_blank', options);
    return new Promise((done) => {
      browser.on('exit', () => done());
      // Only closes the browser; the promise then waits for the exit event.
      browser.on('returned', () => browser.close());
      // On Android the browser is closed as well. Should an exit event follow, its call to done
      // has no effect, because a promise settles once.
      browser.on('loaderror', () => {
        if (isAndroid) browser.close();
        done();
      });
    });
  }

  private async onCloseScormPlayer(since: string): Promise<void> {
    const params = { registrationId: this.currentRegistrationId };
    try {
      const registration = await sendHostRequest<ScormRegistration>({ type: 'scorm-get-registration', params });
      // A reply without an id is ignored. The end of the range is taken after the reply has come,
      // so it lies behind the whole session.
      if (registration?.id) await this.take(registration, since, new Date().toISOString());
    } catch {
      // Without an answer from the server the score stays as it was.
    }
  }

  private lockOrientation(): void {
    if (isNativeShell()) void nativeBridge().orientation.lock(isAndroidDevice() ? 'portrait-primary' : 'portrait');
  }

  protected override renderReadonly() {
    return this.renderPackage(true);
  }

  protected override renderEditable() {
    return this.renderPackage(false);
  }

  private renderPackage(isFixed: boolean) {
    const { scorm, min, size, localValue: score } = this;
    const isWeb = isWebHost(this);
    // With min 80, a score of 85 gives 'right' and 75 gives 'wrong'. Without a minimum, or with 0,
    // there is no verdict. A missing score would give 'wrong', since NaN is not at least 80, but
    // the line that uses the class is then not drawn.
    const verdict = isFixed && min ? (Number(score) >= min ? 'right' : 'wrong') : '';
    // A read-only field needs no network to show its score, so it gets no notice.
    const isOffline = !isFixed && isAppOffline();
    return html`
      <div class="input-container">
        <b>${scorm?.title}</b>
        ${
          typeof score === 'number'
            ? html`
                <p class=${verdict || nothing}>${translateKey('LASTSCORE')} : ${score} %</p>
              `
            : nothing
        }
        ${
          min
            ? html`
                <p>${translateKey('MINSCOREFORVALIDATION')} : ${min} %</p>
              `
            : nothing
        }
        ${
          isOffline
            ? html`
                <p>${translateKey('PACKAGENOTOFFLINE')}</p>
              `
            : nothing
        }
        ${
          !isFixed && !isOffline && scorm?.scormCloudId
            ? html`
                ${
                  isWeb && isSafariBrowser()
                    ? html`
                        <p class="warning">
                          <zux-icon name="warning" color="light-orange"></zux-icon>
                          ${translateKey('SCORMSAFARIWARNING')}
                        </p>
                      `
                    : nothing
                }
                <zux-button
                  color="app-color"
                  size=${size ?? (isWeb ? 'medium' : 'large')}
                  ?disabled=${this.isLoading}
                  @click=${() => this.onOpenScormPlayer()}
                >
                  ${translateKey(this.isPreview ? 'PREVIEW' : 'ZUVEXAOPEN')}
                </zux-button>
              `
            : nothing
        }
      </div>
    `;
  }
}
