import { Injectable, inject } from '@angular/core';
import type { EntityBase, Where } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import type { SyncedCollection } from '@core/services/synced-collections';
import { TranslateService } from '@core/services/translate.service';
import { deepCopy } from '@helpers/objects';
import { type Filters, oneOf } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { inTime as within } from '@core/platform/in-time';
import type { ProgressEmitter } from '../broker-options';
import { getCollectionName } from '../entity-preparation';
import { buildAggregateQuery } from '../entity-query';
import { isOfflineEntity } from '../offline-id';
import { RequestService } from '../request.service';
import { CacheService } from './cache.service';
import { LocalRecords, type Row, WHOLE_LISTS, listNameOf } from './local-records';
import { neededFirst } from './needed-first';
import { findRow, takeIn } from './row-edits';
import { whileMoving } from '../broken-connection';

/** What an interrupted or earlier download has brought of a collection, and when. */
interface Brought {
  since: string;
  /** Set by an interrupted download only. */
  hasAllNeeded?: boolean;
}

/**
 * The list that notes which collections an interrupted download has already brought, and when that was: the next run asks
 * them for later changes only.
 */
const PROGRESS = 'unfinished download';
/** The most records of a list that the device keeps. */
const MOST = 1000;
/** The list with the records of all datasets. */
const ROWS = 'custommodelinstances';
/** Milliseconds by which the clock of a device may be ahead of the server's. Changes from that time are asked for once more. */
const AHEAD = 3_600_000;
/** Milliseconds that the download waits for models of picture recognition after all lists have come. */
const LONGEST_WAIT = 30_000;

/**
 * Brings the local copy of the synced collections up to date, one after another. Of a list that is too long, the device keeps
 * what its user needs first (`needed-first.ts`), and then the latest.
 */
@Injectable({ providedIn: 'root' })
export class DatabaseDownload {
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly cache = inject(CacheService);
  private readonly records = inject(LocalRecords);
  /** Models of picture recognition that are still being fetched. */
  private readonly models: Promise<void>[] = [];

  /** Answers the collections and datasets of which people may miss something on the device. */
  async run(
    lastSync: Date | string | null,
    progressEmitter?: ProgressEmitter | null,
    customModels: readonly { _id: string }[] = [],
  ): Promise<string[]> {
    const { owner } = this.records;
    const checkSession = this.records.sessionCheck();
    const collections = [...this.coreConfig.getSyncedCollections(), ...customModels.map(({ _id }) => rowsOfDataset(_id))];
    if (!collections.length) return [];
    const inPart: string[] = [];
    const before = lastSync ? [] : await this.records.read(PROGRESS, owner);
    const brought = new Map(before.map(({ entity }) => [entity._id, entity as EntityBase & Brought]));
    for (const [index, collection] of collections.entries()) {
      if (mostOf(collection) <= 0) continue;
      const _id = idOf(collection);
      const start = new Date().toISOString();
      const former = lastSync ? { since: new Date(lastSync).toISOString() } : brought.get(_id);
      const hasAllNeeded = await this.bring(owner, collection, former, () => {
        progressEmitter?.emit((index / collections.length) * 100);
        // When the session has ended in the meantime, nothing that still comes is kept.
        checkSession();
      });
      checkSession();
      if (!hasAllNeeded) inPart.push(_id);
      if (!lastSync) await this.records.change(PROGRESS, (rows) => takeIn(rows, [{ _id, since: start, hasAllNeeded }]), owner);
    }
    await this.records.change(PROGRESS, () => [], owner);
    const ids = new Set(collections.map(idOf));
    await this.records.change(WHOLE_LISTS, (rows) => rows.filter(({ entity }) => ids.has(entity._id)), owner);
    // The models are fetched while the lists load. A model that does not come does not make the download fail.
    await within(Promise.all(this.models.splice(0)), LONGEST_WAIT).catch(() => undefined);
    progressEmitter?.emit(100);
    return inPart;
  }

  /** Answers whether all that people need of the collection is on the device. */
  private async bring(
    owner: string,
    collection: SyncedCollection,
    former: Brought | undefined,
    onAnswer: () => void,
  ): Promise<boolean> {
    const { name } = collection;
    const most = mostOf(collection);
    const known = (await this.records.read(name, owner)).filter(belongsTo(collection));
    const mark = findRow(await this.records.read(WHOLE_LISTS, owner), idOf(collection));
    // If the device has only a part of the list, asking for changes is not enough: other records may be needed by now, as they
    // have become due or the user has another store. After an interrupted download, its part is still the right one.
    if (former && known.length && (mark || former.hasAllNeeded !== undefined)) {
      const changedSince = new Date(Date.parse(former.since) - AHEAD).toISOString();
      const changes = await this.ask(collection, { changedSince });
      const ids = new Set([...known.map(({ entity }) => entity._id), ...changes.map(({ _id }) => _id)]);
      if (changes.length < most && (ids.size <= most || !mark)) {
        onAnswer();
        const rows = await this.records.change(name, (now) => takeIn(now, notOutdated(changes, now)), owner);
        this.models.push(this.cache.keepModels(changes));
        await this.dropDeleted(owner, name, rows.filter(belongsTo(collection)));
        return former.hasAllNeeded ?? true;
      }
    }
    const { records, isWhole, hasAllNeeded } = await this.choose(owner, collection);
    onAnswer();
    if (!isWhole) await this.noteWhole(owner, collection, false);
    const [knownIds, chosen] = [known.map(({ entity }) => entity), records].map((list) => new Set(list.map(({ _id }) => _id)));
    const isLeft = (row: Row): boolean => knownIds.has(row.entity._id) && !chosen.has(row.entity._id) && isSettled(name, row);
    const take = (now: readonly Row[]): readonly Row[] => {
      const others = now.filter((row) => !isLeft(row));
      return takeIn(others, notOutdated(records, others));
    };
    await this.records.change(name, take, owner);
    if (isWhole) await this.noteWhole(owner, collection, true);
    this.models.push(this.cache.keepModels(records));
    return hasAllNeeded;
  }

  /** All records, or those that are needed first, filled up with the latest. */
  private async choose(owner: string, collection: SyncedCollection) {
    const most = mostOf(collection);
    const latest = await this.ask(collection, { by: { [collection.newestBy ?? '_lmt']: -1 } });
    if (collection.newestBy) return { records: latest, isWhole: false, hasAllNeeded: true };
    if (latest.length < most) return { records: latest, isWhole: true, hasAllNeeded: true };
    const read = async (name: string) => (await this.records.read(name, owner)).map(({ entity }) => entity);
    const needed = await neededFirst(collection.name, this.session, read);
    const first = needed
      ? await this.ask(collection, { where: needed.where, by: needed.by ? { [needed.by]: 1 } : undefined })
      : [];
    const records = new Map([...first, ...latest].map((record) => [record._id, record]));
    const hasAllNeeded = needed?.isEnough === true && first.length < most;
    return { records: [...records.values()].slice(0, most), isWhole: false, hasAllNeeded };
  }

  private noteWhole(owner: string, collection: SyncedCollection, isWhole: boolean): Promise<unknown> {
    const _id = idOf(collection);
    const others = (rows: readonly Row[]) => rows.filter(({ entity }) => entity._id !== _id);
    return this.records.change(WHOLE_LISTS, (rows) => [...others(rows), ...(isWhole ? [{ entity: { _id } }] : [])], owner);
  }

  private async ask(
    collection: SyncedCollection,
    { changedSince, where, by = { _lmt: -1 } }: { changedSince?: string; where?: Where; by?: Record<string, 1 | -1> },
  ): Promise<EntityBase[]> {
    const { name, filters } = collection;
    const own: Filters = filters?.length ? deepCopy(filters) : [[]];
    for (const group of own) {
      for (const condition of group) {
        const { value } = condition;
        if (!Array.isArray(value)) continue;
        condition.value = value.map((entry) => (entry === 'currentLanguage' ? this.translate.getCurrentLanguage() : entry));
      }
      if (changedSince) group.push({ field: '_lmt', operator: { _id: 'gte' }, value: changedSince });
    }
    const aggregateOptions = [{ $sort: by }, { $limit: mostOf(collection) }];
    const params = buildAggregateQuery(
      { collectionName: name, filters: own, customFilter: where, aggregateOptions },
      this.session,
    );
    const answer = await this.post<{ data?: EntityBase[] }>(name, 'aggregate', { params, streaming: true });
    if (!Array.isArray(answer.data)) throw new Error(`The collection "${name}" does not answer`);
    return answer.data;
  }

  /** Removes the records that the backend has deleted. Records that it never had, or that have unsent changes, are not asked for. */
  private async dropDeleted(owner: string, name: string, rows: readonly Row[]): Promise<void> {
    const ids = rows.filter((row) => isSettled(name, row)).map(({ entity }) => entity._id);
    if (!ids.length) return;
    const deleted = new Set(await this.post<string[]>(name, 'deleted', { ids }));
    if (!deleted.size) return;
    await this.records.change(name, (now) => now.filter((row) => !isSettled(name, row) || !deleted.has(row.entity._id)), owner);
  }

  private post<T>(name: string, call: string, body: object): Promise<T> {
    const url = `${this.config.apiUrl}${getCollectionName(name)}/${call}`;
    return whileMoving(() => firstValueFrom(this.rq.post<T>({ url, body })));
  }
}

/** Datasets share a list, but each of them is downloaded, and noted, as a collection of its own. */
const rowsOfDataset = (_id: string): SyncedCollection => ({
  name: ROWS,
  filters: [[oneOf('custommodelRef', [_id])]],
});
const datasetOf = ({ name, filters }: SyncedCollection): string | undefined =>
  name === ROWS ? (filters?.[0][0].value as string[])[0] : undefined;
const idOf = (collection: SyncedCollection): string => datasetOf(collection) ?? listNameOf(collection.name);

function belongsTo(collection: SyncedCollection): (row: Row) => boolean {
  const dataset = datasetOf(collection);
  return ({ entity }) => dataset === undefined || entity['custommodelRef'] === dataset;
}

const mostOf = ({ max = MOST }: SyncedCollection): number => Math.min(max, MOST);

/** Whether the backend knows the record as it is here. */
const isSettled = (name: string, { entity, unsent }: Row): boolean =>
  !unsent && !isOfflineEntity(entity) && !(name === 'missions' && entity['status'] === 'pending');

/** Leaves out records that are older than the local ones: these may have been saved from here while the answer was on its way. */
function notOutdated(incoming: readonly EntityBase[], rows: readonly Row[]): EntityBase[] {
  const known = new Map(rows.map(({ entity }) => [entity._id, timeOf(entity)]));
  return incoming.filter((entity) => !((known.get(entity._id) ?? NaN) > timeOf(entity)));
}

const timeOf = ({ _lmt }: EntityBase): number => (_lmt ? Number(new Date(_lmt)) : NaN);
