/*
 * Sets up the list of stores and what happens around saving them, one by one or many at once. For
 * a single store, the opening hours are first reduced to the days that differ, and after the save
 * its customer link is adjusted and the former hours are passed on for the bookings. For many
 * stores, hours and groups are written here in one update, and only the remaining fields go back
 * to the caller. Links and bookings are handled only if the user may see waitlists or virtual
 * shopping.
 */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { isDeepEqual } from '@helpers/objects';
import type { Location } from '@models/location.model';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';
import { archiveActions } from './archive';

type Store = Location & EntityBase;

const CALLS = ['activateCallAndCollect', 'activateBookingCallAndCollect'] as const;
const takesCalls = (store: Partial<Store>): boolean => CALLS.some((name) => store[name]);
/**
 * Any one of the four switches gives a store a queue, and with it a reason for a link.
 */
const hasWaitlist = (store: Store): boolean => !!store.activateWaitlist || !!store.activateBooking || takesCalls(store);

/** The days whose opening hours were changed. Each is saved by itself, since somebody else may change another day meanwhile. */
export function changedDays(now: unknown, before?: unknown): Record<string, unknown> {
  const [week, known] = [now ?? {}, before ?? {}] as Record<string, unknown>[];
  // The keys of both weeks are joined, so that a day which is missing now is noticed as well.
  const days = [...new Set([...Object.keys(week), ...Object.keys(known)])].filter((day) => !isDeepEqual(week[day], known[day]));
  // With monday and tuesday known and only a different monday given, the result has
  // 'openingHours.monday' with the new value and 'openingHours.tuesday' with null. The dotted key
  // addresses one day within the stored hours.
  return Object.fromEntries(days.map((day) => [`openingHours.${day}`, week[day] ?? null]));
}

function settings(grid: () => AppGridComponent): AdminSettings {
  const broker = inject(BrokerService);
  const locations = inject(LocationsService);
  const act = inject(AskCallTell);
  const utils = inject(UtilsService);
  const { canViewWaitlist, canViewVirtualShopping } = inject(AuthenticationService).getPermissions();
  const runsQueues = canViewWaitlist || canViewVirtualShopping;

  /** Gives a store with a queue its link for customers, and takes it away when there is no queue any more. */
  const updateLink = async (store: Store): Promise<Store> => {
    // The service gets a copy, so that `store` still holds its former link for the comparison
    // below.
    const { waitlistUrl } = await locations.updateWaitlistDefaultValues({ ...store });
    // Null and undefined both mean no link. If nothing differs, the write is saved. Otherwise a
    // missing link is written as null, since an undefined value would not clear the stored one.
    if ((waitlistUrl ?? null) === (store.waitlistUrl ?? null)) return store;
    const saved = await firstValueFrom(broker.patch('locations', { _id: store._id, waitlistUrl: waitlistUrl ?? null }));
    return { ...store, ...saved } as Store;
  };

  /** A store that begins to take calls takes calls of all kinds. */
  const offerAllCalls = (store: Store): Store =>
    runsQueues && !takesCalls(store) ? { ...store, activateVideoCall: true, activatePhoneCall: true } : store;

  return {
    ...archiveActions(grid),
    sorts: [{ colId: 'title', sort: 'asc' }],
    taggable: true,
    editsInFormOnly: true,
    firstFields: ['title', 'address', 'type', 'clientid', 'contactname'],

    beforeCreateFn: offerAllCalls,
    beforeUpsertFn: offerAllCalls,

    // Only a store whose source has `_ect` is compared day by day. Any other is saved with its
    // hours as a whole, as there is nothing to compare them with.
    beforeSaveFn: ({ openingHours, ...entered }: Store, source?: Store) => {
      const store: Partial<Store> = {
        ...entered,
        ...(source?._ect ? changedDays(openingHours, source.openingHours) : { openingHours }),
      };
      // Without queues, `offerAllCalls` has proposed nothing, and in a store that takes calls both
      // switches are a real choice. Either way they are saved as entered.
      if (!runsQueues || takesCalls(entered as Store)) return store;
      // A new store without calls must not keep the proposed switches, and a store that has just
      // stopped taking calls loses them: `activateCallAndCollect` going from true to false turns
      // video and phone off.
      if (!source?._ect || takesCalls(source)) return { ...store, activateVideoCall: false, activatePhoneCall: false };
      // The form has only proposed these two: a store that takes no calls keeps what it has.
      const { activateVideoCall: _video, activatePhoneCall: _phone, ...others } = store;
      return others;
    },

    afterUpsertFn: async (saved: Store, _isNew, { source }) => {
      // A store that still has a link goes on even without a queue, as otherwise the link would
      // stay after the last switch is turned off.
      if (!runsQueues || !(hasWaitlist(saved) || saved.waitlistUrl)) return saved;
      // If updating the link gives no result, the store that was saved before is returned.
      const store = (await act.call(() => updateLink(saved))) ?? saved;
      const former = (source as Partial<Store>).openingHours;
      // A new store has no earlier hours to compare. The call is not awaited, so the save finishes
      // without it.
      if (source?._ect && Object.keys(changedDays(saved.openingHours, former)).length)
        void act.call(() => utils.tellOfClosedBookings(new Map([[saved._id, former]])));
      return store;
    },

    /** When many stores are changed at once, only the days that were given change, and each store keeps its groups beside the new ones. */
    beforeUpsertAllFn: async ({ openingHours, group, ...others }: Partial<Store>, ids) => {
      // Without earlier hours to compare with, each day that was given a value counts as changed.
      const days = changedDays(openingHours);
      const query = { where: { _id: { inq: ids } } };
      const hasHours = Object.keys(days).length > 0;
      // The old hours must be read before the update, which overwrites them.
      const former =
        runsQueues && hasHours
          ? await firstValueFrom(
              broker.getAllQuery<Store>('locations', { ...query, fields: ['_id', 'openingHours'] }, null, true),
            )
          : [];
      // Hours for monday and the group 'a' give `$set` with 'openingHours.monday' and `$addToSet`
      // with 'a'. `$addToSet` skips a group that the store has already.
      const change = {
        ...(hasHours && { $set: days }),
        ...(group?.length && { $addToSet: { group: { $each: group } } }),
      };
      // With neither hours nor groups given, the change is empty and no update is sent.
      if (Object.keys(change).length) {
        await act.follow('UPDATING', async (progress) => {
          await firstValueFrom(broker.updateAll('locations', query, change));
          progress.emit(100);
        });
      }
      // The map is empty if no hours were given or the user runs no queues, and then nothing is
      // told.
      const hours = new Map(former.map((store) => [store._id, store.openingHours]));
      if (hours.size) void act.call(() => utils.tellOfClosedBookings(hours));
      // Hours and groups are left out, because saving them again as plain values would replace
      // whole weeks and group lists.
      return others;
    },

    afterUpsertAllFn: async (stores: Store[]) => {
      const queues = runsQueues ? stores.filter(hasWaitlist) : [];
      if (!queues.length) return;
      await act.follow('UPDATING', async (progress) => {
        // One store follows the other, so the bar moves evenly: with three stores it gets about
        // 33, 67 and 100.
        for (const [at, store] of queues.entries()) {
          await updateLink(store);
          progress.emit((100 * (at + 1)) / queues.length);
        }
      });
      grid().clearSelection(true);
    },
  };
}

export const stores: AdminList = {
  value: 'locations',
  title: 'LOCATIONPLURAL',
  icon: 'store',
  position: 100,
  createText: 'NEWSTORE',
  hasArchive: true,
  settings,
};
