/** Sends the work that was done without a network. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { unsentWorkChanged$, writtenLate$ } from '@core/data/offline/unsent-changes';
import { EventTrackingService } from '@core/services/event-tracking.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { setBusyMarker } from '@design-system/foundation/helpers/ui-hooks';
import { merge } from 'rxjs';
import { FEATURES } from '../../utils/feature';
import { UtilsService } from '../../utils/utils.service';
import type { UnsentWork } from '../frame-hooks';

@Injectable({ providedIn: 'root' })
export class UploadFlows {
  private readonly features = inject(FEATURES);
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly tracking = inject(EventTrackingService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly utils = inject(UtilsService);
  private isUploadingDatabase = false;

  /** Never fails: what could not be sent stays on the device, and the user reads it. */
  async uploadDatabase(ask = false): Promise<void> {
    if (this.isUploadingDatabase) return;
    this.isUploadingDatabase = true;
    let isMoreToSend = false;
    const following = merge(writtenLate$, this.network.connectionChange$).subscribe(() => (isMoreToSend = true));
    setBusyMarker();
    try {
      if (!(await this.getOfflineEntitiesCount())) return;
      if (ask && !(await this.dialog.confirm({ header: 'UPLOADDATABASE', message: 'UPLOADDATABASECONFIRM' }))) return;
      this.tracking.trackEvent(this.tracking.events.missionUploadOffline);
      await tryEach([
        () => this.uploadExtraDatabase(),
        () => this.underProgress('UPLOADDATABASE', (progress) => this.broker.uploadDatabase(progress)),
      ]);
      this.utils.databaseUploaded$.emit(true);
    } catch (error) {
      this.log.error('Some work is not sent.', error);
      void this.dialog.createToast({
        message: 'UPLOADFAILED',
        icon: 'warning',
        iconColor: 'danger',
        position: 'top',
        duration: 10_000,
        closeButtonText: 'ZUVEXAOK',
      });
    } finally {
      following.unsubscribe();
      this.isUploadingDatabase = false;
      setBusyMarker(false);
      unsentWorkChanged$.next();
      if (isMoreToSend && !this.network.isOffline()) void this.uploadDatabase();
    }
  }

  /** What features keep themselves, one after another. */
  async uploadExtraDatabase(): Promise<void> {
    const { unsentWork, utils } = this;
    await tryEach(unsentWork.map((work) => () => this.underProgress(work.message, (progress) => work.send(utils, progress))));
  }

  /** How many records wait. */
  async getOfflineEntitiesCount(): Promise<number> {
    const counts = this.unsentWork.map(({ count }) => count(this.utils));
    const all = await Promise.all([this.broker.uploadDatabaseOrGetCount(true), ...counts]);
    return all.reduce<number>((sum, count) => sum + (count ?? 0), 0);
  }

  private get unsentWork(): UnsentWork[] {
    return this.features
      .flatMap(({ frame }) => frame?.unsentWork ?? [])
      .filter(({ isForUser }) => isForUser(this.authentication))
      .sort((one, other) => one.position - other.position);
  }

  private async underProgress(message: string, work: (progress: EventEmitter<number>) => Promise<unknown>): Promise<void> {
    const progressEvent = new EventEmitter<number>();
    const options = { message, progressEvent, position: 'top', showBackdrop: true, closable: false, maxLength: 50 };
    const toast = await this.dialog.createToast(options);
    try {
      await work(progressEvent);
    } finally {
      void toast.dismiss();
    }
  }
}

/** What cannot be sent holds up nothing else, but in the end the upload has failed. */
async function tryEach(uploads: (() => Promise<unknown>)[]): Promise<void> {
  const failures: unknown[] = [];
  for (const upload of uploads) await upload().catch((error: unknown) => failures.push(error));
  if (failures.length) throw failures[0];
}
