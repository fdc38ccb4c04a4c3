/** Opens single visits: by the QR code that is scanned at the door, or by a notification. */
import { Injectable, inject } from '@angular/core';
import type { Visit, VisitState } from '@contract/waitlist';
import { CoreConfigService } from '@core/services/core-config.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { customerName } from '@design-system/cards/entries/queue-entry';
import type { DateInput } from '@helpers/dates';
import type { TextParams } from '@helpers/texts';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { QueueCopy } from './queue-copy.service';
import { WaitlistUtilsService } from './waitlist-utils.service';

interface QueuePage {
  onOpenedByNotification?(visit: Visit): unknown;
}

/** Customers with a booking are let in without a question if they are at most this many minutes early or late. */
const ON_TIME = 15;
const MINUTE = 60_000;
/** Milliseconds until a page that was just opened reacts to events. */
const SOON = 500;

export const tabOf = (state?: string): VisitState | 'HISTORY' =>
  (['WAITING', 'BOOKED', 'SERVING'] as const).find((name) => name === state?.toUpperCase()) ?? 'HISTORY';

const isOnQueue = (): boolean => location.href.includes('/menu/waitlist');

@Injectable({ providedIn: 'root' })
export class VisitFlows {
  private readonly utils = inject(UtilsService);
  private readonly copy = inject(QueueCopy);
  private readonly dialog = inject(DialogService);
  private readonly network = inject(NetworkService);
  private readonly locations = inject(LocationsService);
  private readonly translate = inject(TranslateService);
  private readonly queue = inject(WaitlistUtilsService);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /** The customer's QR code was scanned: he comes in, or leaves. */
  async onScanWaitlist(visitId: string): Promise<void> {
    let visit: Visit | null;
    try {
      const kept = this.network.isOffline() ? await this.copy.visit(visitId) : undefined;
      visit = kept ?? ((await firstValueFrom(this.locations.getWaitlistVisitState(visitId))) as Visit | null);
    } catch (error) {
      return this.queue.tellRefusal(error);
    }
    const state = visit?.state.toUpperCase();
    if (!visit || state === 'COMPLETE') return this.say('WAITLISTVISITNOTFOUND', false);
    const isLeaving = state === 'SERVING';
    if (!isLeaving && !(await this.mayComeIn(visit))) return;
    try {
      await this.copy.move(visit, isLeaving ? 'COMPLETE' : 'SERVING');
    } catch (error) {
      return this.queue.tellRefusal(error);
    }
    return this.say(isLeaving ? 'WAITLISTCUSTOMERLEFT' : 'WAITLISTACCESSGRANTED', true, { name: customerName(visit) });
  }

  private async mayComeIn({ state, position, originalPosition, date }: Visit): Promise<boolean> {
    const ask = async (key: string, params: TextParams) =>
      (await this.dialog.confirm({ header: 'VIRTUALQUEUING', message: this.translate.get(key, params) })) === true;
    // Others may have left the queue since the customer came, so his present position counts first.
    const place = position ?? originalPosition ?? 1;
    if (state.toUpperCase() === 'WAITING') return place > 1 ? ask('WAITLISTNOFIRSTCONFIRM', { position: place }) : true;
    const delay = date ? Math.round(Math.abs(new Date(date).getTime() - Date.now()) / MINUTE) : 0;
    return delay > ON_TIME ? ask('WAITLISTBOOKINGNOTNOW', { delay }) : true;
  }

  private async say(key: string, isGood: boolean, params: TextParams = {}): Promise<void> {
    await this.dialog.createToast({
      message: this.translate.get(key, params),
      icon: isGood ? 'check' : 'warning',
      iconColor: isGood ? 'success' : 'danger',
      position: 'top',
      duration: 4000,
      showBackdrop: false,
      closable: true,
      showCloseButton: false,
    });
  }

  async showWaitlistById(id: string): Promise<void> {
    const asked = firstValueFrom<Visit | null>(this.locations.getWaitlistVisitState(id));
    const visit = await asked.catch((error: unknown) => this.queue.tellRefusal(error));
    if (visit === undefined) return;
    if (!visit) return this.say('WAITLISTVISITNOTFOUND', false);
    await this.showWaitlistFromNotifications(visit as Visit);
  }

  async showWaitlistFromNotifications(visit: Visit): Promise<unknown> {
    const { openWaitlistVisitFromNotification$: opened, goTo$ } = this.utils;
    if (this.isWeb) {
      if (!isOnQueue()) goTo$.emit({ path: 'waitlist' });
      await this.whenHeard();
      return opened.emit(visit);
    }
    const known = this.utils.appWaitlistLocationPageModal;
    const modal = known ?? (await this.queue.showWaitlist(visit.locationRef, tabOf(visit.state)));
    if (!known) await new Promise((resolve) => setTimeout(resolve, SOON));
    return (modal?.componentInstance as QueuePage | undefined)?.onOpenedByNotification?.(visit);
  }

  /** Waits until the page has loaded and listens to the event. One that was kept listens before it is shown again. */
  private async whenHeard(): Promise<void> {
    const { openWaitlistVisitFromNotification$: opened } = this.utils;
    for (let tries = 0; tries < 40 && !(opened.observed && isOnQueue()); tries++)
      await new Promise((resolve) => setTimeout(resolve, SOON / 2));
  }

  /** Free times, for the field in which the user chooses one. */
  async getWaitlistSlots(params: { locationId: string; startDate: DateInput; endDate: DateInput }): Promise<{ data: string[] }> {
    const { locationId, startDate, endDate } = params;
    return { data: await firstValueFrom(this.locations.getAvailableSlots(locationId, startDate, endDate)) };
  }
}
