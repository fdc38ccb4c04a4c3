/*
 * Counts how many records bear each tag, by an aggregation at the backend or, offline, by going
 * through the cached records. In `getAllTags`, a collection for which `outsideCollection` supplies
 * its own `getAllTags` is answered by that, before the state of the network matters. `tagStages`
 * builds the pipeline for single and multiple queries alike, and `filtersOf` prepares their
 * filters. The `count` of a list made here is the number of tags in it, not of records.
 */
import { Injectable, Injector, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { NetworkService } from '@core/services/network.service';
import { SessionService } from '@core/session/session.service';
import { escapeRegExp } from '@helpers/text';
import type { Filters } from '@models';
import { type Observable, forkJoin, from, map, of } from 'rxjs';
import { Aggregations } from './aggregations';
import type { TagCount, TagList, TagOptions } from './broker-options';
import { buildAggregateQuery, withOwnFilters } from './entity-query';
import { CacheService } from './offline/cache.service';
import { outsideCollection } from './outside-collections';

/** The tags of collections, each with the number of records that bear it. */
@Injectable({ providedIn: 'root' })
export class TagLists {
  private readonly aggregations = inject(Aggregations);
  private readonly cache = inject(CacheService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly injector = inject(Injector);

  getAllTags(options: TagOptions): Observable<TagList> {
    const outside = outsideCollection(options.collectionName)?.getAllTags?.(options, this.injector);
    if (outside) return from(outside);
    if (this.network.isOffline()) return this.getAllTagsOffline(options);
    const { collectionName, subQuery } = options;
    const rows = this.aggregations.aggregateQuery({
      collectionName,
      filters: filtersOf(options),
      subQuery,
      aggregateOptions: tagStages(options),
    }) as Observable<TagCount[]>;
    return rows.pipe(map((data) => ({ data, count: data.length })));
  }

  getAllTagsOffline(options: TagOptions): Observable<TagList> {
    const { collectionName, search, filters, subQuery, orNone } = withOwnFilters(options, this.session);
    const mustKnow = !orNone;
    return this.cache.getAllOffline({ collectionName, search, filters, subQuery, mustKnow, limit: null, noCount: true }).pipe(
      map((records) => {
        const counts = new Map<string, number>();
        // A plain string counts as one tag, and a record without tags adds nothing: records with
        // ['a', 'b'], 'a' and no tags give 2 for a and 1 for b.
        const tags = (records as { tags?: string | string[] }[]).flatMap((record) => record.tags ?? []);
        for (const tag of tags) counts.set(tag, (counts.get(tag) ?? 0) + 1);
        const data = [...counts].map(([tag, count]) => ({ _id: tag, tag, count })).sort((a, b) => b.count - a.count);
        return { data, count: data.length, config: options };
      }),
    );
  }

  getMultipleAllTags(configs: TagOptions[], skip = 0, limit = 20): Observable<TagList[]> {
    // `forkJoin` of an empty array completes without a value, so an offline caller would never
    // receive a list.
    if (!configs.length) return of([]);
    if (this.network.isOffline()) return forkJoin(configs.map((config) => this.getAllTagsOffline(config)));
    const queries = configs.map((config) => {
      const { collectionName, search, subQuery, tagField } = config;
      const aggregateOptions = tagStages({ collectionName, tagField, skip, limit });
      return buildAggregateQuery(
        { collectionName, search, subQuery, filters: filtersOf(config), aggregateOptions },
        this.session,
      );
    });
    return this.aggregations.aggregateQueries(queries, false, null).pipe(
      map((lists) => {
        return configs.map((config, index) => {
          // Answers are matched to their configs by position, so the queries must keep the order
          // of `configs`. A missing answer becomes an empty list.
          const data = (lists as TagCount[][])[index] ?? [];
          return { data, count: data.length, config };
        });
      }),
    );
  }
}

/** A pipeline cannot begin with a search around a point. */
function filtersOf({ collectionName, filters }: TagOptions): TagOptions['filters'] {
  if (!Array.isArray(filters)) return filters ?? [[]];
  if (collectionName !== 'locations') return filters;
  // Only the conditions on the point are dropped; a group stays even when nothing is left in it.
  return (filters as Filters).map((group) => group.filter(({ field }) => field !== '_geoloc'));
}

/** The tags of the latest records are enough for the list, as there may be years of work. A search looks through all. */
const LATEST = 5000;
/**
 * The sort must come first, or the limit would keep any 5000 records instead of the latest.
 */
const ofLatest = [{ $sort: { _lmt: -1 } }, { $limit: LATEST }];
const OF_YEARS = ['missions', 'photos'];

/**
 * Splits each record into one document per tag, then groups these by tag to count them. The search
 * comes after the split: before it, a record with 'red' and 'blue' would also add 'blue' to a
 * search for 'red'. The searched text is escaped, so a dot in it matches only a dot. Sorting by
 * `_lmt` must precede the projection, which drops that field. A `limit` of 0 leaves out the last
 * stage and so returns all tags.
 */
function tagStages({
  collectionName,
  search,
  tagField = 'tags',
  skip = 0,
  limit = 20,
  lastUpdated,
}: TagOptions): PipelineStage[] {
  return [
    ...(OF_YEARS.includes(collectionName) && !search ? ofLatest : []),
    { $match: { [tagField]: { $gt: '' } } },
    { $unwind: `$${tagField}` },
    ...(search ? [{ $match: { [tagField]: { $regex: escapeRegExp(search.trim()), $options: 'i' } } }] : []),
    { $group: { _id: `$${tagField}`, count: { $sum: 1 }, ...(lastUpdated && { _lmt: { $max: '$_lmt' } }) } },
    { $sort: lastUpdated ? { _lmt: -1 } : { count: -1 } },
    { $project: { _id: 1, tag: '$_id', count: 1 } },
    ...(skip > 0 ? [{ $skip: skip }] : []),
    ...(limit > 0 ? [{ $limit: limit }] : []),
  ];
}
