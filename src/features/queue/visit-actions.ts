/** What staff can do with visits. A visit leaves its list at once, and comes back if the backend refuses the change. */
import { Injectable, inject } from '@angular/core';
import { CANCELLED, type VisitState } from '@contract/waitlist';
import { NoConnection } from '@core/data/failures';
import { LocationsService } from '@core/services/locations/locations.service';
import { NetworkService } from '@core/services/network.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { DialogService } from '@core/ui/dialog.service';
import { customerName } from '@design-system/cards/entries/queue-entry';
import type { EntityAction } from '@helpers/actions';
import { openLink } from '@helpers/open-link';
import type { Overlay } from '@design-system/foundation/overlays/overlay';
import type { ToastExtraButton } from '@design-system/foundation/overlays/overlay-options';
import type { Location } from '@models/location.model';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import type { QueueStore } from './queue-news';
import { QueueCopy } from './queue-copy.service';
import { StoreCalls } from './store-calls';
import { WaitlistUtilsService } from './waitlist-utils.service';

/** How long before its time a booked call may start. */
const EARLY_MS = 15 * 60_000;

/**
 * A function instead of the grid itself, so that each use gets the grid of that moment. It may
 * give `undefined`, and then the changes to the rows are skipped.
 */
type List = () => AppGridComponent | undefined;

const isCancelled = ({ tags }: WaitlistVisit): boolean => tags?.includes(CANCELLED) === true;
/**
 * Both checks count: a visit with the tag is closed, whatever its state says.
 */
const isOpen = (visit: WaitlistVisit): boolean => visit.state !== 'COMPLETE' && !isCancelled(visit);

/**
 * A booking for 10:00 may be called from 9:45 on, and also after its time, as there is no upper
 * limit. A booking without a date may not be called; visits in other states may.
 */
export const mayBeCalled = ({ state, date }: WaitlistVisit, now = Date.now()): boolean =>
  state !== 'BOOKED' || (!!date && new Date(date).getTime() - now <= EARLY_MS);

/** Whether the next step of a visit is to serve it, by a call or in the store. */
export const mayBeServed = (visit: WaitlistVisit): boolean =>
  isOpen(visit) && visit.state !== 'SERVING' && (!visit.callType || mayBeCalled(visit));

/**
 * Changes of a single visit go through `move`, which takes the row away, asks `QueueCopy` for the
 * change and restores the row on a refusal. What follows, such as a call, a toast or the end of a
 * call, happens only if `move` returned true. `updateVisits` handles its rows itself, because it
 * waits for several answers at once.
 */
@Injectable({ providedIn: 'root' })
export class VisitActions {
  private readonly copy = inject(QueueCopy);
  private readonly locations = inject(LocationsService);
  private readonly network = inject(NetworkService);
  private readonly dialog = inject(DialogService);
  private readonly utils = inject(UtilsService);
  private readonly queue = inject(WaitlistUtilsService);
  private readonly translate = inject(TranslateService);
  private readonly calls = inject(StoreCalls);
  private readonly authentication = inject(AuthenticationService);
  /**
   * The latest toast from `tell`, kept so that `serve` can dismiss it before a video call opens.
   */
  private told?: Overlay;

  /** Whether the user may serve customers. Others only see who waits. */
  get mayServe(): boolean {
    const { canViewWaitlist, canViewVirtualShopping } = this.authentication.getPermissions();
    return Boolean(canViewWaitlist || canViewVirtualShopping);
  }

  /** The next step, for the button on the row itself. */
  next(list: List, store: () => QueueStore | undefined): EntityAction<WaitlistVisit> {
    return {
      text: (visit) => this.translate.get(visit.state === 'SERVING' ? 'COMPLETE' : visit.callType ? 'CALL' : 'SERVE'),
      // `mayBeServed` is false for visits that are being served, so these are let in separately to
      // offer `COMPLETE`.
      isVisible: (visit) => this.mayServe && (mayBeServed(visit) || visit.state === 'SERVING'),
      handler: (visit) => (visit.state === 'SERVING' ? this.complete(list, visit) : this.serve(list, visit, store())),
    };
  }

  of(store: () => QueueStore | undefined, list: List): EntityAction<WaitlistVisit>[] {
    if (!this.mayServe) return [];
    return [
      {
        text: 'ALERTCUSTOMER',
        icon: 'notify',
        fill: 'outline',
        showInFormFooter: true,
        isVisible: (visit) => isOpen(visit) && isTold(visit, store()),
        handler: (visit) => this.alert(list, visit),
      },
      {
        text: 'SERVE',
        icon: 'check',
        showInFormFooter: true,
        // The test of `callType` here and in `CALL` keeps the two apart: a visit gets at most one
        // of them.
        isVisible: (visit) => !visit.callType && mayBeServed(visit),
        handler: (visit) => this.serve(list, visit, store()),
      },
      {
        text: 'CALL',
        showInFormFooter: true,
        icon: ({ callType }) => (callType === 'videocall' ? 'videocamera' : 'phonecall'),
        // Unlike `SERVE`, this stays while the visit is being served, so that staff can call
        // again. `serve` then skips the move.
        isVisible: (visit) => !!visit.callType && isOpen(visit) && mayBeCalled(visit),
        handler: (visit) => this.serve(list, visit, store()),
      },
      {
        text: 'COMPLETE',
        icon: 'check',
        showInFormFooter: true,
        isVisible: ({ state }) => state === 'SERVING',
        handler: (visit) => this.complete(list, visit),
      },
      {
        text: 'BACKTOQUEUE',
        icon: 'undo',
        isVisible: ({ state }) => state === 'SERVING',
        handler: (visit) => this.takeBack(list, visit),
      },
      {
        text: 'CANCELVISIT',
        icon: 'cross',
        cssClass: 'danger',
        isVisible: isOpen,
        handler: (visit) => this.cancel(list, visit),
      },
    ];
  }

  async serve(list: List, visit: WaitlistVisit, store?: Partial<Location>): Promise<void> {
    // This check and the next come before the move, so a call that cannot be made leaves the visit
    // in its list and state.
    if (visit.callType === 'videocall' && this.network.isOffline()) return this.queue.tellRefusal(new NoConnection('call'));
    if (visit.callType === 'phonecall' && !visit.phone) return void (await this.dialog.alert('CALL', 'WAITLISTNEEDSPHONE'));
    if (visit.state !== 'SERVING' && !(await this.move(list, visit, 'SERVING'))) return;
    if (visit.callType === 'phonecall') openLink(`tel:${visit.phone}`, '_system');
    if (visit.callType === 'videocall') {
      // The last message would cover the buttons of the call.
      void this.told?.dismiss();
      // If no store is given, an object with just the id from the visit takes its place.
      await this.calls.start(visit, store ?? { _id: visit.locationRef ?? '' });
    }
    // The toast with the undo button is only for visits in the store that were not yet being
    // served.
    if (visit.callType || visit.state === 'SERVING') return;
    const text = () => 'ZUVEXAUNDO';
    await this.tell('WAITLISTSERVED', visit, true, [
      { text, handler: (_, toast) => Promise.all([toast.dismiss(), this.takeBack(list, { ...visit, state: 'SERVING' })]) },
    ]);
  }

  /** The customer was served by mistake: puts him back to where he was before. */
  private async takeBack(list: List, visit: WaitlistVisit): Promise<void> {
    // The date tells where the visit came from: with one it becomes a booking again, without one
    // it waits. `move` only takes the row away, so the refresh below is needed to show it in its
    // old list.
    if (!(await this.move(list, visit, visit.date ? 'BOOKED' : 'WAITING'))) return;
    await this.calls.end(visit, true);
    await list()?.refresh();
  }

  async complete(list: List, visit: WaitlistVisit): Promise<void> {
    // The call ends only after the change is accepted. If it is refused, the customer stays in the
    // call.
    if (await this.move(list, visit, 'COMPLETE')) await this.calls.end(visit);
  }

  async cancel(list: List, visit: WaitlistVisit): Promise<void> {
    list()?.closeItemsSliding();
    const header = visit.state === 'BOOKED' ? 'WAITLISTVISITBOOKCANCEL' : 'WAITLISTVISITSTORECANCEL';
    const isSure = await this.dialog.confirm({ header, message: 'WAITLISTVISITSTORECANCELCONFIRM', cssClass: 'danger' });
    // A cancelled visit is stored as `COMPLETE` with an extra tag, and `isCancelled` tells it from
    // a served one by that tag.
    if (isSure && (await this.move(list, visit, 'COMPLETE', [CANCELLED]))) await this.calls.end(visit);
  }

  async alert(list: List, visit: WaitlistVisit): Promise<void> {
    try {
      // A press while this takes long would send the message twice.
      const [told] = await this.utils.whileLoading(() => firstValueFrom(this.locations.alertWaitlistVisits([visit._id])));
      const messages = told?.['messages'] as WaitlistVisit['messages'];
      if (told) list()?.update({ ...visit, messages });
      // Only the last message decides. If an earlier one failed and the last did not, the toast
      // reports success.
      const hasFailed = messages?.at(-1)?.state === 'FAILED';
      await this.tell(hasFailed ? 'WAITLISTNOTALERTED' : 'WAITLISTALERTED', visit, !hasFailed);
    } catch (error) {
      await this.queue.tellRefusal(error);
    }
  }

  private async tell(text: string, visit: WaitlistVisit, isGood: boolean, extraButtons?: ToastExtraButton[]): Promise<void> {
    this.told = await this.dialog.createToast({
      message: this.translate.get(text, { name: customerName(visit) }),
      icon: isGood ? 'check' : 'warning',
      iconColor: isGood ? 'success' : 'danger',
      position: 'bottom',
      duration: extraButtons ? 6000 : 3000,
      showBackdrop: false,
      closable: true,
      showCloseButton: false,
      extraButtons,
    });
  }

  /** Changes several visits at once. Refused ones stay in the list, and the reason is shown once. Calls can only be started one by one. */
  async updateVisits(list: List, chosen: readonly WaitlistVisit[], state: VisitState): Promise<void> {
    // Calls are left out only when the new state is `SERVING`. Of five chosen visits with two
    // calls, three are then served after a notice; for `COMPLETE` all five are changed.
    const visits = chosen.filter(({ callType }) => state !== 'SERVING' || !callType);
    if (visits.length < chosen.length) await this.dialog.alert('VIRTUALQUEUING', 'WAITLISTCALLEDALONE');
    if (!visits.length) return;
    // `allSettled` lets the other changes go on when one is refused. Its results have the order of
    // `visits`, so the index below finds the visit for each result.
    const results = await this.utils.whileLoading(() => Promise.allSettled(visits.map((visit) => this.copy.move(visit, state))));
    for (const [at, { status }] of results.entries()) {
      const visit = visits[at];
      if (status !== 'fulfilled' || !visit) continue;
      // Here a row goes only after its change was accepted, so refused ones need not be put back.
      list()?.remove(visit);
      if (state === 'COMPLETE') await this.calls.end(visit);
    }
    list()?.clearSelection(true);
    const refused = results.find((result) => result.status === 'rejected');
    if (refused) await this.queue.tellRefusal(refused.reason);
  }

  private async move(list: List, visit: WaitlistVisit, state: VisitState, tags?: string[]): Promise<boolean> {
    // Has to be read before the row is removed, as it is the place for putting it back. It is -1
    // if there is no grid or the visit is not in it.
    const place = list()?.data.findIndex(({ _id }) => _id === visit._id) ?? -1;
    list()?.remove(visit);
    try {
      await this.copy.move(visit, state, tags);
      return true;
    } catch (error) {
      // With the rows a, b, v, c the place of v is 2, and inserting it at 2 into a, b, c restores
      // the order. With -1 the rows stay as they are, since `toSpliced` would count it from the
      // end.
      list()?.rearrange((rows) => (place < 0 ? [...rows] : rows.toSpliced(place, 0, visit)));
      // The list may have changed for other reasons, too.
      void list()
        ?.refresh()
        .catch(() => undefined);
      await this.queue.tellRefusal(error);
      return false;
    }
  }
}

/**
 * Waiting and booked visits each have their own pair of settings, and one active setting of the
 * pair is enough. For other states, or without a store, the answer is false.
 */
function isTold({ state }: WaitlistVisit, store?: QueueStore): boolean {
  if (state === 'WAITING') return !!store?.emailAlertActive || !!store?.smsAlertActive;
  return state === 'BOOKED' && (!!store?.emailBookingAlertActive || !!store?.smsBookingAlertActive);
}
