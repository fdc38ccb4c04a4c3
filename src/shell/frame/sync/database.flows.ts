/** Keeps a copy of the data on the device for work without a network: decides when to offer a new download, and shows its progress. */
import { EventEmitter, Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { keepCode } from '@core/platform/kept-code';
import { Persist } from '@core/platform/persist';
import { CoreConfigService } from '@core/services/core-config.service';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { PromiseService } from '@core/services/promise.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { setBusyMarker } from '@helpers/ui-hooks';
import { filter, firstValueFrom } from 'rxjs';
import { UtilsService } from '../../utils/utils.service';
import { TranslationFlows } from './translation.flows';

/** Hours after which the client offers to renew the copy. */
const LONGEST_AGE_HOURS = 240;
const HOUR = 3_600_000;
/** Milliseconds for which the full progress bar stays. */
const AT_THE_END = 1000;

/**
 * When the user has last downloaded the copy. For another user everything begins anew, and also for one who has changed his
 * store or his role: a download of what has changed since brings no older records that he may only read now.
 */
interface SyncDates {
  userId: string | null;
  reader?: string;
  /** When the last download was offered or made; it decides when to ask again. */
  asked?: string;
  /** When the last download that succeeded began: the next one brings what changed since then. */
  downloaded?: string;
  /** Some pictures, or some code, are still to be downloaded. */
  isUnfinished?: boolean;
  /** The collections and datasets that are too long for the device. */
  inPart?: string[];
}

@Injectable({ providedIn: 'root' })
export class DatabaseFlows {
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  private readonly broker = inject(BrokerService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly dialog = inject(DialogService);
  private readonly promise = inject(PromiseService);
  private readonly log = inject(LogService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly translations = inject(TranslationFlows);
  private readonly customModels = inject(CustomModelsService);
  @Persist('sync.dates', false, undefined, true) private storedDates!: SyncDates | null;
  /** True while the user is asked, and while a download runs. */
  private isSyncingDatabase = false;

  constructor() {
    this.network.connectionChange$.subscribe((isOffline) => !isOffline && void this.finish());
  }

  /**
   * Loads the tenant's texts and calls `onStart`. After that it offers a download when one is due; with `force` the download
   * starts at once. Resolves when the user has declined or the download has ended.
   */
  async syncDatabase(force = false, onStart?: (() => unknown) | null): Promise<void> {
    await this.translations.syncTranslations(true);
    await onStart?.();
    if (this.isSyncingDatabase) return;
    if (!force && !this.isDue()) return void this.finish();
    this.isSyncingDatabase = true;
    setBusyMarker();
    const isWanted = force || (await this.askForDownload());
    this.dates = { ...this.dates, asked: new Date().toISOString() };
    if (isWanted) return this.syncDatabaseAfter(force);
    this.isSyncingDatabase = false;
    setBusyMarker(false);
  }

  /** Downloads what has changed; with `force` everything. It never fails, as it tells the user what happened. */
  async syncDatabaseAfter(force = false): Promise<void> {
    const start = new Date().toISOString();
    const { reader } = this;
    const progressEvent = new EventEmitter<number>();
    this.isSyncingDatabase = true;
    setBusyMarker();
    const toast = await this.dialog.createToast({
      message: 'SYNCHRONISATIONDESCRIPTION',
      progressEvent,
      showBackdrop: true,
      fullscreen: true,
      image: await this.utils.getAppLogo(),
      imageContained: true,
      position: 'top',
      closable: false,
    });
    try {
      // Datasets of the tenant's own app are always kept, as its pages need their records without a network, too.
      const customModels = this.customModels.getAll().filter(({ syncOffline, customAppRef }) => syncOffline || customAppRef);
      const since = force ? null : (this.dates.downloaded ?? null);
      const inPart = await this.broker.syncDatabase(since, progressEvent, customModels);
      if (this.reader === reader) this.dates = { ...this.dates, downloaded: start, isUnfinished: true, inPart };
      void this.promise.wait(AT_THE_END).then(() => {
        void toast.dismiss();
        return this.finish();
      });
    } catch (error) {
      this.log.error('The download broke off.', error);
      void toast.dismiss();
      void this.offerAgain(force);
    } finally {
      this.isSyncingDatabase = false;
      setBusyMarker(false);
    }
  }

  private isDue(): boolean {
    const { asked } = this.dates;
    return !asked || Math.abs(Date.now() - new Date(asked).getTime()) > LONGEST_AGE_HOURS * HOUR;
  }

  private async askForDownload(): Promise<boolean> {
    let isWanted = false;
    await this.dialog.toast({
      message: 'SYNCINGDATABASEYESNO',
      duration: 0,
      position: 'top',
      closable: true,
      closeButtonText: 'NOTNOW',
      cssClass: 'fullscreen waits',
      extraButtons: [
        {
          text: () => 'SYNCNOW',
          cssClass: () => 'app-color',
          handler: (_, toast) => {
            isWanted = true;
            void toast.dismiss();
          },
        },
      ],
    });
    return isWanted;
  }

  /** Downloads missing pictures and code, and tells the user when all is on the device. */
  private async finish(): Promise<void> {
    const { userId } = this.session;
    const isOpen = (): boolean => this.session.userId === userId && !!this.dates.isUnfinished;
    if (!isOpen() || !(await this.broker.keepSyncedFiles()) || !(await this.keepCode()) || !isOpen()) return;
    this.dates = { ...this.dates, isUnfinished: false };
    await this.dialog.createToast({
      message: this.whatIsHere(),
      cssClass: 'app-color',
      icon: 'check',
      iconColor: 'app-color',
      position: 'top',
      showBackdrop: this.coreConfig.isWeb(),
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
  }

  private whatIsHere(): string {
    // The texts of forms are kept together with the forms.
    const inPart = (this.dates.inPart ?? []).filter((id) => id !== 'translations');
    if (!inPart.length) return 'SYNCED';
    const titles = new Map(this.customModels.getAll().map(({ _id, title }) => [_id, title]));
    const names = inPart.map((id) => titles.get(id) ?? this.translate.get(`COLLECTION${id.toUpperCase()}`));
    return this.translate.get('SYNCEDINPART', { lists: names.join(', ') });
  }

  private async keepCode(): Promise<boolean> {
    try {
      await keepCode('all');
      return true;
    } catch (error) {
      this.log.error('Some code is not on the device yet.', error);
      return false;
    }
  }

  /** Offers another try, and once more when the network is back: without it, the user could only let the offer pass. */
  private async offerAgain(force: boolean): Promise<void> {
    const { reader } = this;
    const toast = await this.dialog.createToast({
      message: 'SYNCFAILED',
      icon: 'warning',
      iconColor: 'danger',
      position: 'top',
      duration: 10_000,
      closeButtonText: 'TRYAGAIN',
    });
    const { data } = await toast.onDidDismiss();
    if (!data && this.network.isOffline()) {
      await firstValueFrom(this.network.connectionChange$.pipe(filter((isOffline) => !isOffline)));
      if (this.reader === reader) await this.offerAgain(force);
    } else if (data && !this.isSyncingDatabase) await this.syncDatabaseAfter(force);
  }

  private get dates(): SyncDates {
    const { storedDates: known, reader } = this;
    const { userId } = this.session;
    return known?.userId === userId && (known.reader ?? reader) === reader ? known : { userId };
  }

  private set dates(dates: SyncDates) {
    this.storedDates = { ...dates, reader: this.reader };
  }

  private get reader(): string {
    const { userId, user, groups } = this.session;
    return [userId, user?.['aclRoleRef'], ...[...groups].sort()].join();
  }
}
