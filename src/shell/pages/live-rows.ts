/**
 * Lists stay current by the events of the client: each changes one row, and nothing is read again.
 *
 *     keepCurrent(() => grid, [endedRows(utils.pollFinished$), ...missionRows(utils, 'todo')])
 */
import type { AnyRecord } from '@contract/wire';
import type { Mission } from '@models/mission.model';
import { type Observable, type Subscription, filter, map, merge, mergeMap } from 'rxjs';
import type { MissionEnd } from '../utils/event-hub';
import type { UtilsService } from '../utils/utils.service';

/** "insert" replaces a row in its place or adds a new one at the top; "update" adds none. */
export type RowChange = 'insert' | 'update' | 'remove';

export interface RowUpdate<Row extends AnyRecord = AnyRecord> {
  item: Row;
  change: RowChange;
}

interface RowList {
  follow(item: AnyRecord, change: RowChange): unknown;
}

export const rowsOf = <Row extends AnyRecord>(
  event: Observable<Row>,
  change: RowChange | ((item: Row) => RowChange),
): Observable<RowUpdate<Row>> =>
  event.pipe(map((item) => ({ item, change: typeof change === 'function' ? change(item) : change })));

/** Missions that were given back. Some lists show them again as open, others remove them; the event says which. */
export const releasedRows = (event: Observable<{ item: Mission; remove: boolean }>): Observable<RowUpdate<Mission>> =>
  event.pipe(map(({ item, remove }) => ({ item, change: remove ? 'remove' : 'insert' })));

/** Missions that have ended in any way leave lists of open work. */
export const endedRows = (event: Observable<MissionEnd>): Observable<RowUpdate<Mission>> =>
  event.pipe(mergeMap(({ item, formerId }) => [rowWith(item, 'remove'), ...withoutFormer(item, formerId)]));

/** Lists of finished work add missions that were finished, and no others. */
export const doneRows = (event: Observable<MissionEnd>): Observable<RowUpdate<Mission>> =>
  event.pipe(
    filter(({ outcome }) => outcome === 'finished'),
    mergeMap(({ item, formerId }) => [...withoutFormer(item, formerId), rowWith(item, 'insert')]),
  );

const rowWith = (item: Mission, change: RowChange): RowUpdate<Mission> => ({ item, change });
const withoutFormer = (item: Mission, _id?: string): RowUpdate<Mission>[] =>
  _id && _id !== item._id ? [rowWith({ ...item, _id }, 'remove')] : [];

/** The events for lists of open missions: for all, or for one type. */
export function missionRows(utils: UtilsService, type?: 'mission' | 'todo'): Observable<RowUpdate<Mission>>[] {
  const { missionFinished$, missionFinishedOffline$, missionBooked$, missionScheduled$, missionUnbooked$ } = utils;
  const inserting = [missionFinishedOffline$, missionBooked$, missionScheduled$].map((event) => rowsOf(event, 'insert'));
  const all = [endedRows(missionFinished$), ...inserting, releasedRows(missionUnbooked$)];
  return type ? all.map((event) => event.pipe(filter(({ item }) => item.type === type))) : all;
}

/** Finished to-dos leave the list of the user who has finished them. */
export const todoRows = ({ todoUpdated$ }: UtilsService, userId: string | null): Observable<RowUpdate> =>
  rowsOf(todoUpdated$, ({ status, ownerRef }) => (status === 'finished' && ownerRef === userId ? 'remove' : 'insert'));

export const keepCurrent = (list: () => RowList | undefined, events: readonly Observable<RowUpdate>[]): Subscription =>
  merge(...events).subscribe(({ item, change }) => list()?.follow(item, change));
