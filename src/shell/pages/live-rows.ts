/**
 * Lists stay current by the events of the client: each changes one row, and nothing is read again.
 *
 *     keepCurrent(() => grid, [rowsOf(utils.pollFinished$, 'remove'), ...missionRows(utils, 'todo')])
 */
import type { AnyRecord } from '@contract/wire';
import type { Mission } from '@models/mission.model';
import { type Observable, type Subscription, filter, map, merge } from 'rxjs';
import type { UtilsService } from '../utils/utils.service';

/** "insert" replaces a row in its place or puts a new one at the top; "update" adds nothing. */
export type RowChange = 'insert' | 'update' | 'remove';

export interface RowUpdate<Row extends AnyRecord = AnyRecord> {
  item: Row;
  change: RowChange;
}

type RowList = Record<RowChange, (item: AnyRecord) => unknown>;

export const rowsOf = <Row extends AnyRecord>(
  event: Observable<Row>,
  change: RowChange | ((item: Row) => RowChange),
): Observable<RowUpdate<Row>> =>
  event.pipe(map((item) => ({ item, change: typeof change === 'function' ? change(item) : change })));

/** What somebody has given back is open again for some lists, and gone for others: the event tells it. */
export const releasedRows = (event: Observable<{ item: Mission; remove: boolean }>): Observable<RowUpdate<Mission>> =>
  event.pipe(map(({ item, remove }) => ({ item, change: remove ? 'remove' : 'insert' })));

/** Of open missions: all, or those of one type. */
export function missionRows(utils: UtilsService, type?: 'mission' | 'todo'): Observable<RowUpdate<Mission>>[] {
  const { missionFinished$, missionFinishedOffline$, missionBooked$, missionScheduled$, missionUnbooked$ } = utils;
  const inserting = [missionFinishedOffline$, missionBooked$, missionScheduled$].map((event) => rowsOf(event, 'insert'));
  const all = [rowsOf(missionFinished$, 'remove'), ...inserting, releasedRows(missionUnbooked$)];
  return type ? all.map((event) => event.pipe(filter(({ item }) => item.type === type))) : all;
}

/** To-dos that are done leave the list of whoever has done them. */
export const todoRows = ({ todoUpdated$ }: UtilsService, userId: string | null): Observable<RowUpdate> =>
  rowsOf(todoUpdated$, ({ status, ownerRef }) => (status === 'finished' && ownerRef === userId ? 'remove' : 'insert'));

export const keepCurrent = (list: () => RowList | undefined, events: readonly Observable<RowUpdate>[]): Subscription =>
  merge(...events).subscribe(({ item, change }) => list()?.[change](item));
