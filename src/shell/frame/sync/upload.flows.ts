/** Sends work that was done without a network. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { isRefused } from '@core/data/failures';
import { changeLost$, goesOn, unsentWorkChanged$, writtenLate$ } from '@core/data/offline/unsent-changes';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { Notices } from '@core/services/notices';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { labelled } from '@helpers/format';
import { translateStoredText } from '@helpers/text';
import { setBusyMarker } from '@helpers/ui-hooks';
import { merge } from 'rxjs';
import { FEATURES } from '../../utils/feature';
import { serverErrorOf, textOf } from '../../utils/outcome.flows';
import { UtilsService } from '../../utils/utils.service';
import type { UnsentWork } from '../frame-hooks';

/** Milliseconds after which a failed upload is tried again. Each further pause is twice as long. */
const FIRST_PAUSE = 1000;
const LONGEST_PAUSE = 300_000;
/** Milliseconds after which people go on with other things while their work is being sent. */
const LONG = 5000;
/** Milliseconds that a logout waits for work to be sent. */
const AT_THE_DOOR = 10_000;

@Injectable({ providedIn: 'root' })
export class UploadFlows {
  private readonly features = inject(FEATURES);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly tracking = inject(EventTrackingService);
  private readonly notices = inject(Notices);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private running?: Promise<boolean>;
  /** Somebody has asked for the present upload, and is told when it fails. */
  private isAwaited = false;
  private nextTry?: ReturnType<typeof setTimeout>;
  private isChangeLost = false;

  constructor() {
    writtenLate$.subscribe(() => this.tryAgainLater());
    changeLost$.subscribe(() => (this.isChangeLost = true));
  }

  /** Sends all waiting work. It never fails: what could not be sent stays on the device, and the user is told. */
  async uploadDatabase(ask = false): Promise<void> {
    await this.upload({ ask });
  }

  /**
   * Sends what it can in a short time, before the user leaves this device to somebody else. Answers whether all that is left was
   * refused.
   */
  async sendBeforeLeaving(): Promise<boolean> {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const patience = new Promise<boolean>((resolve) => (timer = setTimeout(() => resolve(false), AT_THE_DOOR)));
    const isRefused = await Promise.race([this.upload({ isQuiet: true }), patience]);
    clearTimeout(timer);
    return isRefused;
  }

  /** Tries again later, without messages, as the user has not asked for it. */
  private tryAgainLater(pause = FIRST_PAUSE): void {
    clearTimeout(this.nextTry);
    this.nextTry = setTimeout(() => {
      if (!this.network.isOffline() && this.session.userId) void this.upload({ isQuiet: true, pause });
    }, pause);
  }

  /** A call while an upload runs waits for that upload, which from then on also shows its messages. */
  private upload(how: { ask?: boolean; isQuiet?: boolean; pause?: number }): Promise<boolean> {
    const { running, isAwaited } = this;
    this.isAwaited ||= !how.isQuiet;
    if (running && this.isAwaited && !isAwaited) void this.underProgress('UPLOADDATABASE', () => running, false);
    return running ?? (this.running = this.run(how));
  }

  /**
   * `pause` is the time that this try has waited. The pause before the next one is longer. Answers whether all that is left was
   * refused.
   */
  private async run({ ask = false, isQuiet = false, pause = FIRST_PAUSE / 2 }): Promise<boolean> {
    clearTimeout(this.nextTry);
    let isMoreToSend = false;
    let reason = '';
    const following = merge(writtenLate$, this.network.connectionChange$).subscribe(() => (isMoreToSend = true));
    setBusyMarker();
    try {
      if (!(await this.getOfflineEntitiesCount())) {
        void this.notices.sendKept();
        return false;
      }
      if (ask && !(await this.dialog.confirm({ header: 'UPLOADDATABASE', message: 'UPLOADDATABASECONFIRM' }))) return false;
      this.tracking.trackEvent(this.tracking.events.missionUploadOffline);
      await tryEach([
        () => this.underProgress('UPLOADDATABASE', (progress) => this.broker.uploadDatabase(progress), isQuiet),
        () => this.uploadExtraDatabase(isQuiet),
      ]);
      this.tellOthers();
      return false;
    } catch (error) {
      this.log.error('Some work is not sent.', error);
      if (serverErrorOf(error).seconds) reason = this.explain(error);
      // The backend has accepted all others.
      if (isRefused(error)) this.tellOthers();
      else this.tryAgainLater(Math.min(2 * pause, LONGEST_PAUSE));
      // When the network is gone again, the banner says so, and the user need not do anything.
      if (this.isAwaited && !this.network.isOffline()) this.warn(this.explain(error));
      return isRefused(error);
    } finally {
      following.unsubscribe();
      this.running = undefined;
      this.isAwaited = false;
      setBusyMarker(false);
      goesOn.set(reason);
      unsentWorkChanged$.next();
      if (this.isChangeLost) this.warn('CHANGELOST');
      this.isChangeLost = false;
      if (isMoreToSend && !this.network.isOffline()) void this.upload({ isQuiet });
    }
  }

  private tellOthers(): void {
    this.utils.databaseUploaded$.emit(true);
    void this.notices.sendKept();
  }

  /** Sends the work that features keep themselves, one feature after another. */
  async uploadExtraDatabase(isQuiet = false): Promise<void> {
    const { unsentWork } = this;
    const { unasked: utils } = this.utils;
    const send = (work: UnsentWork) => this.underProgress(work.message, (progress) => work.send(utils, progress), isQuiet);
    await tryEach(unsentWork.map((work) => () => send(work)));
  }

  /** Says when the work goes on, or names the record that was refused and the reason, when these are known. */
  private explain(failure: unknown): string {
    const { title } = failure as { title?: string };
    const error = serverErrorOf(failure);
    const reason = textOf(error, this.translate);
    if (error.seconds && reason) return reason;
    return title && reason ? labelled(translateStoredText(title), reason) : 'UPLOADFAILED';
  }

  private warn(message: string): void {
    void this.dialog.createToast({
      message,
      icon: 'warning',
      iconColor: 'danger',
      position: 'top',
      duration: 10_000,
      closeButtonText: 'ZUVEXAOK',
    });
  }

  /**
   * How much work on this device waits to be sent. With `withRefused` it is all that the backend does not have, also what it has
   * refused and the user has to correct.
   */
  async getOfflineEntitiesCount(withRefused = false): Promise<number> {
    const counts = this.unsentWork.map(({ count }) => count(this.utils.unasked, withRefused));
    const all = await Promise.all([this.broker.uploadDatabaseOrGetCount(true), ...counts]);
    return all.reduce<number>((sum, count) => sum + (count ?? 0), 0);
  }

  private get unsentWork(): UnsentWork[] {
    return this.features
      .flatMap(({ frame }) => frame?.unsentWork ?? [])
      .filter(({ isForUser }) => isForUser(this.authentication))
      .sort((one, other) => one.position - other.position);
  }

  private async underProgress(
    message: string,
    work: (progress: EventEmitter<number>) => Promise<unknown>,
    isQuiet: boolean,
  ): Promise<void> {
    const progressEvent = new EventEmitter<number>();
    if (isQuiet) return void (await work(progressEvent));
    const options = { message, progressEvent, position: 'top', showBackdrop: true, closable: false, maxLength: 50 };
    const toast = await this.dialog.createToast(options);
    const close = { text: () => 'CLOSE', handler: () => void toast.dismiss() };
    const timer = setTimeout(() => Object.assign(toast, { showBackdrop: false, extraButtons: [close] }), LONG);
    try {
      await work(progressEvent);
    } finally {
      clearTimeout(timer);
      void toast.dismiss();
    }
  }
}

/** Runs all uploads, even if one of them fails. It fails at the end in that case. */
async function tryEach(uploads: (() => Promise<unknown>)[]): Promise<void> {
  const failures: unknown[] = [];
  for (const upload of uploads) await upload().catch((error: unknown) => failures.push(error));
  if (failures.length) throw failures.find((failure) => !isRefused(failure)) ?? failures[0];
}
