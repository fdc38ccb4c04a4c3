/*
 * Changes the members of groups, looks up related groups, and keeps the geofilters and
 * campaignfilters of users. A change to these filters reads the user's stored record through find,
 * works out the new lists in memory and writes them back with upsert. Each list is kept twice, as
 * records and as ids, and both are rewritten together. Joining a whole filter also works for a
 * user without a stored record, while changing a single list needs one.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { RequestService, succeeded } from '@core/data/request.service';
import type { Campaignfilter } from '@models/campaignfilter.model';
import type { Geofilter } from '@models/geofilter.model';
import { type Observable, map, of, switchMap } from 'rxjs';
import { ConfigService } from './config.service';

type Ancestry = 'descendants' | 'ancestors' | 'both';
type FilterCollection = 'geofilters' | 'campaignfilters';
type UserFilter = Partial<Geofilter> | Partial<Campaignfilter>;
/** Members that hold records; the ids of the same records stand in a second list ("locationsRef"). */
type ListName = 'locations' | 'locationtypes' | 'campaigns';
type Lists = Partial<Record<ListName | `${ListName}Ref`, unknown>> & { _id: string };

/**
 * Tells join which lists to merge. A list missing here would be written as the caller gave it,
 * without the stored entries.
 */
const LISTS: Record<FilterCollection, ListName[]> = {
  geofilters: ['locations', 'locationtypes'],
  campaignfilters: ['campaigns'],
};

const idsOf = (records: readonly { _id: string }[]): string[] => records.map(({ _id }) => _id);
/**
 * Keeps one record for each id, with the content of the first and the place of the last. [a1, b,
 * a2] is reversed to [a2, b, a1]; in the map a1 replaces a2 but keeps its place, so reversing
 * again gives [b, a1]. Callers put the records that should win first.
 */
const unique = <T extends { _id: string }>(records: readonly T[]): T[] =>
  [...new Map([...records].reverse().map((record) => [record._id, record])).values()].reverse();

/** Groups of users, and the stores and campaigns for which somebody is responsible. */
@Injectable({ providedIn: 'root' })
export class GroupsService {
  private readonly broker = inject(BrokerService);
  private readonly rq = inject(RequestService);
  private readonly config = inject(ConfigService);

  /** Removes members first and then adds: somebody who is in both lists stays in the group. */
  updateGroup(
    groupId: string,
    addUsers: EntityBase[],
    removeUsers: EntityBase[] = [],
    addGroups: EntityBase[] = [],
    removeGroups: EntityBase[] = [],
  ): Observable<EntityBase> {
    const removing = { 'users.list': idsOf(removeUsers), groups: idsOf(removeGroups) };
    // Without $each, $addToSet would add the whole array as a single element.
    const adding = { 'users.list': { $each: idsOf(addUsers) }, groups: { $each: idsOf(addGroups) } };
    // MongoDB refuses an update in which two operators change the same path, so this takes two
    // patches. The second waits for the first, and if that fails, nothing is added.
    return this.broker
      .patch('groups', { _id: groupId, $pullAll: removing })
      .pipe(switchMap(() => this.broker.patch('groups', { _id: groupId, $addToSet: adding })));
  }

  /** The given groups with the groups below them, above them, or both. */
  getAncestry(groupIds: readonly string[], mode: Ancestry = 'descendants'): Observable<string[]> {
    const url = `${this.config.apiUrl}groups/getAncestry`;
    // For ['b'] with descendants ['c'] and groups ['a'], this gives [c, b] for descendants, [a, b]
    // for ancestors and [c, a, b] for both.
    return this.rq.post<{ descendants: string[]; groups: string[] }>({ url, body: { groupIds } }).pipe(
      map((answer) => succeeded(answer)),
      map(({ descendants, groups }) => [
        ...new Set([...(mode === 'ancestors' ? [] : descendants), ...(mode === 'descendants' ? [] : groups), ...groupIds]),
      ]),
    );
  }

  // Stores and campaigns of a user, in one record for each user

  addGeofilter = (record: Partial<Geofilter>) => this.join('geofilters', record);
  addCampaignfilter = (record: Partial<Campaignfilter>) => this.join('campaignfilters', record);

  addGeofilterLocations = (user: EntityBase, records: EntityBase[]) => this.add('geofilters', 'locations', user, records);
  removeGeofilterLocations = (user: EntityBase, records: EntityBase[]) => this.remove('geofilters', 'locations', user, records);
  addGeofilterLocationTypes = (user: EntityBase, records: EntityBase[]) => this.add('geofilters', 'locationtypes', user, records);
  removeGeofilterLocationTypes = (user: EntityBase, records: EntityBase[]) =>
    this.remove('geofilters', 'locationtypes', user, records);
  addCampaignfilterCampaigns = (user: EntityBase, records: EntityBase[]) =>
    this.add('campaignfilters', 'campaigns', user, records);
  removeCampaignfilterCampaigns = (user: EntityBase, records: EntityBase[]) =>
    this.remove('campaignfilters', 'campaigns', user, records);

  /**
   * Writes into the caller's own object: its lists, and its id if a record is found, are replaced
   * before the upsert.
   */
  private join<T extends UserFilter>(collectionName: FilterCollection, record: T): Observable<T & EntityBase> {
    const given = record as T & Lists;
    return this.find(collectionName, record.user?._id ?? record.userRef).pipe(
      switchMap((known) => {
        if (known) given._id = known._id;
        for (const name of LISTS[collectionName]) {
          // Given records stand before stored ones, so their content wins where both have the same
          // id.
          const records = unique([...recordsOf(given, name), ...(known ? recordsOf(known, name) : [])]);
          // A record may have only the ids of its list.
          const refs = [...idsOf(records), ...refsOf(given, name), ...(known ? refsOf(known, name) : [])];
          // With given records [a] and only the ids [a, c] stored, the records stay [a] and the
          // ids become [a, c].
          Object.assign(given, { [name]: records, [`${name}Ref`]: [...new Set(refs)] });
        }
        return this.broker.upsert(collectionName, given);
      }),
    );
  }

  /**
   * Here the stored records come first, so adding one that is already listed keeps its stored
   * content.
   */
  private add(collection: FilterCollection, name: ListName, { _id }: EntityBase, records: EntityBase[]) {
    return this.change(collection, _id, (known) => ({
      [name]: unique([...recordsOf(known, name), ...records]),
      [`${name}Ref`]: [...new Set([...refsOf(known, name), ...idsOf(records)])],
    }));
  }

  /**
   * Filters records and ids separately, because an id may stand in the second list without its
   * record.
   */
  private remove(collection: FilterCollection, name: ListName, { _id }: EntityBase, records: EntityBase[]) {
    const gone = new Set(idsOf(records));
    return this.change(collection, _id, (known) => ({
      [name]: recordsOf(known, name).filter((record) => !gone.has(record._id)),
      [`${name}Ref`]: refsOf(known, name).filter((id) => !gone.has(id)),
    }));
  }

  /** Answers null for users without such a record; it creates none. */
  private change(collection: FilterCollection, userId: string, change: (known: Lists) => object): Observable<EntityBase | null> {
    return this.find(collection, userId).pipe(
      switchMap((known) => (known ? this.broker.upsert(collection, { ...known, ...change(known) }) : of(null))),
    );
  }

  private find(collectionName: FilterCollection, userId?: string | null): Observable<Lists | null> {
    // Without a user no request is sent, and join goes on as if nothing were stored.
    if (!userId) return of(null);
    const customFilter = { userRef: userId };
    return this.broker
      .getAll<Lists>({ collectionName, customFilter, limit: 1, noCount: true })
      .pipe(map(([record]) => record ?? null));
  }
}

const recordsOf = (lists: Lists, name: ListName): EntityBase[] => (lists[name] as EntityBase[] | undefined) ?? [];
/**
 * Falls back to the records only when the list of ids is missing; an empty one is taken as it is.
 */
const refsOf = (lists: Lists, name: ListName): string[] =>
  (lists[`${name}Ref`] as string[] | undefined) ?? idsOf(recordsOf(lists, name));
