import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import type { SyncedCollection } from '@core/services/synced-collections';
import { TranslateService } from '@core/services/translate.service';
import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { Filters } from '@models/filters';
import { firstValueFrom } from 'rxjs';
import { inTime as within } from '@core/platform/in-time';
import type { ProgressEmitter } from '../broker-options';
import { getCollectionName } from '../entity-preparation';
import { buildAggregateQuery } from '../entity-query';
import { isOfflineEntity } from '../offline-id';
import { RequestService } from '../request.service';
import { CacheService } from './cache.service';
import { LocalRecords, type Row, WHOLE_LISTS, listNameOf } from './local-records';
import { takeIn } from './row-edits';
import { inTime } from './sync-failures';

/**
 * The list that notes which collections an interrupted download has already brought, and when that was: the next run asks
 * them for later changes only.
 */
const PROGRESS = 'unfinished download';
const MOST = 1000;
/** Milliseconds that the download waits for models of picture recognition after all lists have come. */
const LONGEST_WAIT = 30_000;

/** Brings the local copy of the synced collections up to date, one after another. */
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

  async run(
    lastSync: Date | string | null,
    progressEmitter?: ProgressEmitter | null,
    customModels: readonly { _id: string }[] = [],
  ): Promise<void> {
    const { owner } = this.records;
    const checkSession = this.records.sessionCheck();
    const collections = this.coreConfig.getSyncedCollections();
    if (customModels.length) {
      const ofModels = { field: 'custommodelRef', operator: { _id: 'inq' }, value: customModels.map(({ _id }) => _id) };
      collections.push({ name: 'custommodelinstances', filters: [[ofModels]] });
    }
    if (!collections.length) return;
    const whole: string[] = [];
    const before = lastSync ? [] : await this.records.read(PROGRESS, owner);
    const since = new Map(before.map(({ entity }) => [entity._id, entity['since'] as string]));
    for (const [index, collection] of collections.entries()) {
      if ((collection.max ?? MOST) <= 0) continue;
      const { name } = collection;
      const start = new Date().toISOString();
      const changedSince = lastSync ? new Date(lastSync).toISOString() : since.get(name);
      const rows = await this.bring(owner, collection, changedSince, () => {
        progressEmitter?.emit((index / collections.length) * 100);
        // When the session has ended in the meantime, nothing that still comes is kept.
        checkSession();
      });
      checkSession();
      if (!collection.newestBy && rows.length < (collection.max ?? MOST)) whole.push(...idsOf(collection));
      if (!lastSync) await this.records.change(PROGRESS, (rows) => takeIn(rows, [{ _id: name, since: start }]), owner);
    }
    await this.records.change(PROGRESS, () => [], owner);
    await this.records.change(WHOLE_LISTS, () => whole.map((_id) => ({ entity: { _id } })), owner);
    // The models are fetched while the lists load. A model that does not come does not make the download fail.
    await within(Promise.all(this.models.splice(0)), LONGEST_WAIT).catch(() => undefined);
    progressEmitter?.emit(100);
  }

  private async bring(
    owner: string,
    collection: SyncedCollection,
    changedSince: string | undefined,
    onAnswer: () => void,
  ): Promise<readonly Row[]> {
    const { name } = collection;
    const known = await this.records.read(name, owner);
    const cursor = known.length ? changedSince : undefined;
    const incoming = await this.ask(collection, cursor);
    onAnswer();
    const take = (before: readonly Row[]): readonly Row[] => newestOf(takeIn(before, notOutdated(incoming, before)), collection);
    const rows = await this.records.change(name, take, owner);
    this.models.push(this.cache.keepModels(incoming));
    if (changedSince || known.length) await this.dropDeleted(owner, name, rows);
    return rows;
  }

  private async ask({ name, filters, max, newestBy }: SyncedCollection, changedSince?: string): Promise<EntityBase[]> {
    const own: Filters = filters?.length ? deepCopy(filters) : [[]];
    for (const group of own) {
      for (const condition of group) {
        const { value } = condition;
        if (!Array.isArray(value)) continue;
        condition.value = value.map((entry) => (entry === 'currentLanguage' ? this.translate.getCurrentLanguage() : entry));
      }
      if (changedSince) group.push({ field: '_lmt', operator: { _id: 'gte' }, value: changedSince });
    }
    const aggregateOptions = [...(newestBy ? [{ $sort: { [newestBy]: -1 } }] : []), { $limit: Math.min(max ?? MOST, MOST) }];
    const params = buildAggregateQuery({ collectionName: name, filters: own, aggregateOptions }, this.session);
    const answer = await this.post<{ data?: EntityBase[] }>(name, 'aggregate', { params, streaming: true });
    if (!Array.isArray(answer.data)) throw new Error(`The collection "${name}" does not answer`);
    return answer.data;
  }

  /** Removes the records that the backend has deleted. Records that it never had, or that have unsent changes, are not asked for. */
  private async dropDeleted(owner: string, name: string, rows: readonly Row[]): Promise<void> {
    const isSettled = ({ entity, unsent }: Row): boolean =>
      !unsent && !isOfflineEntity(entity) && !(name === 'missions' && entity['status'] === 'pending');
    const ids = rows.filter(isSettled).map(({ entity }) => entity._id);
    if (!ids.length) return;
    const deleted = new Set(await this.post<string[]>(name, 'deleted', { ids }));
    if (!deleted.size) return;
    await this.records.change(name, (now) => now.filter((row) => !isSettled(row) || !deleted.has(row.entity._id)), owner);
  }

  private post<T>(name: string, call: string, body: object): Promise<T> {
    const url = `${this.config.apiUrl}${getCollectionName(name)}/${call}`;
    return inTime(() => firstValueFrom(this.rq.post<T>({ url, body })));
  }
}

/** The names under which a complete collection is noted. Datasets share a list, so each is noted by its own id. */
const idsOf = ({ name, filters }: SyncedCollection): string[] =>
  name === 'custommodelinstances' ? (filters?.[0][0].value as string[]) : [listNameOf(name)];

/** Keeps the newest records of a list that is limited, and all that are not yet sent. */
function newestOf(rows: readonly Row[], { max = MOST, newestBy }: SyncedCollection): readonly Row[] {
  if (!newestBy || rows.length <= max) return rows;
  const dayOf = ({ entity }: Row): number => Number(new Date(entity[newestBy] as string)) || 0;
  const kept = new Set([...rows].sort((a, b) => dayOf(b) - dayOf(a)).slice(0, max));
  return rows.filter((row) => kept.has(row) || row.unsent || isOfflineEntity(row.entity));
}

/** Leaves out records that are older than the local ones: these may have been saved from here while the answer was on its way. */
function notOutdated(incoming: readonly EntityBase[], rows: readonly Row[]): EntityBase[] {
  const known = new Map(rows.map(({ entity }) => [entity._id, timeOf(entity)]));
  return incoming.filter((entity) => !((known.get(entity._id) ?? NaN) > timeOf(entity)));
}

const timeOf = ({ _lmt }: EntityBase): number => (_lmt ? Number(new Date(_lmt)) : NaN);
