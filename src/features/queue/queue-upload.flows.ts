/** Keeps the queue of the user's store on phones, and sends the changes that were made offline. */
import { Injectable, inject } from '@angular/core';
import { REFUSED } from '@contract/waitlist';
import type { ProgressEmitter } from '@core/data/broker-options';
import { concernsAll, isRefused } from '@core/data/failures';
import { runtime } from '@core/platform/runtime';
import { LocationsService } from '@core/services/locations/locations.service';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { customerName } from '@design-system/cards/entries/queue-entry';
import { UtilsService } from '@shell/utils/utils.service';
import { labelled } from '@helpers/format';
import { type Subscription, debounceTime, firstValueFrom, merge, of } from 'rxjs';
import { QueueCopy, type QueueStep } from './queue-copy.service';
import { QueueNewsService } from './queue-news';
import { refusalText } from './refusals';

/** Milliseconds to wait for further messages: one change by a colleague causes several, and the next change soon follows. */
const TOGETHER_MS = 3000;

interface Refusal {
  step: QueueStep;
  text: string;
}

@Injectable({ providedIn: 'root' })
export class QueueUploadFlows {
  private readonly authentication = inject(AuthenticationService);
  private readonly copy = inject(QueueCopy);
  private readonly dialog = inject(DialogService);
  private readonly locations = inject(LocationsService);
  private readonly log = inject(LogService);
  private readonly network = inject(NetworkService);
  private readonly news = inject(QueueNewsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  /** Visits whose refusal the user has not closed yet. */
  private readonly asked = new Set<string>();
  private following?: Subscription;

  /** Loads the queue of the user's present store onto the phone: now, and after each change. */
  supplyQueue(): void {
    this.following?.unsubscribe();
    const storeId = this.session.user?.locationRef;
    const { canViewWaitlist, canViewVirtualShopping } = this.authentication.getPermissions();
    if (runtime.layout === 'web' || !storeId || !(canViewWaitlist || canViewVirtualShopping)) return;
    this.following = merge(of(null), this.news.of(storeId).pipe(debounceTime(TOGETHER_MS))).subscribe(() => {
      if (this.network.isOffline()) return;
      this.copy.keep(storeId).catch((error: unknown) => this.log.error('The queue is not kept.', error));
    });
  }

  /** If the backend refuses a change, the others are sent all the same. */
  async sendQueueSteps(progress: ProgressEmitter): Promise<void> {
    const steps = (await this.copy.steps()).filter(({ _id }) => !this.asked.has(_id));
    const refusals: Refusal[] = [];
    let failure: unknown;
    for (const [index, step] of steps.entries()) {
      try {
        await this.send(step);
        await this.copy.settle(step);
      } catch (error) {
        if (concernsAll(error)) throw error;
        if (isRefused(error)) refusals.push({ step, text: refusalText(error) });
        else failure = error;
      }
      progress.emit(((index + 1) / steps.length) * 100);
    }
    if (refusals.length) void this.tell(refusals);
    if (failure) throw failure;
  }

  private async send(step: QueueStep): Promise<void> {
    const { _id, locationRef, from, to, tags, visit, joined } = step;
    await this.copy.noteTried(step);
    if (visit) {
      await firstValueFrom(this.locations.createWaitlistLocationVisit(locationRef, { ...visit, _id }, undefined, joined));
    }
    if (tags || from.some((state) => state !== to))
      await firstValueFrom(this.locations.updateWaitlistVisitState(_id, to, tags, undefined, from));
  }

  /** Tells the user which changes were refused. Customers who could not be added open again in the form, to be corrected. */
  private async tell(refusals: Refusal[]): Promise<void> {
    for (const { step } of refusals) this.asked.add(step._id);
    const lines = refusals.map(({ step, text }) => labelled(customerName(step), this.translate.get(text)));
    await this.dialog.alert('WAITLISTNOTTAKEN', lines, 'warning', 'danger');
    for (const { step, text } of refusals) {
      const isKnown = text === refusalText({ status: 400, error: { message: REFUSED.duplicate } });
      if (step.visit && !isKnown) {
        const store = (await this.copy.read(step.locationRef))?.status ?? { _id: step.locationRef };
        await this.utils.onAddWaitlistVisitor(store, { ...step.visit, state: step.to });
      }
      await this.copy.settle(step);
      this.asked.delete(step._id);
    }
    this.utils.databaseUploaded$.emit(true);
  }
}
