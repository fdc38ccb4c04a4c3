/** What lists show of stores besides their records: the distance, the user's last visit, and key figures. */
import { inject } from '@angular/core';
import type { EntityBase, PipelineStage } from '@contract/wire';
import type { PagedResult, SortModel } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { GeolocService } from '@core/services/outside/geoloc.service';
import type { Position } from '@core/services/position';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { getDistance } from '@helpers/distance';
import { FormFieldType } from '@helpers/field-types';
import type { Filters, FormField } from '@models';
import { is, NO_TODOS_FROM_ANSWERS, oneOf } from '@models/filters';
import type { Location } from '@models/location.model';
import type { LocationKpiDefinition } from '@models/location-kpi.model';
import { type Observable, map, of } from 'rxjs';
import { pastVisits } from './past-visits';
import { type StorePipeline, type StoreViewer, publicStorePipeline, storePipeline } from './store-pipelines';

export type Place = Pick<Position, 'latitude' | 'longitude'>;

/** A key figure of a store, as rows and cards show it. */
export interface StoreFigure {
  category: string;
  title: string;
  value: number | null;
  icon?: string;
  extraSymbol?: string;
  variation: number | null;
}

/**
 * The transforms below fill these members in place on the rows they are given, so a member stays
 * undefined until its transform has run or when no answer exists for the store.
 */
export interface StoreRow extends EntityBase, Pick<Location, '_geoloc' | 'distance' | 'lastVisit' | 'countVisits'> {
  title?: string;
  missionStats?: MissionStats & { available: number };
  /** The figures as the record has them, until the list has converted them. */
  kpiData?: StoreFigure[] | Location['kpiData'];
}

/** Completes a page of rows before it is shown. */
export type ListTransform<Row = StoreRow> = (page: PagedResult<Row>) => Observable<PagedResult<Row>>;

/** Options for a list of stores around the user. */
export interface AroundMeFilter {
  filters: Filters;
  sortModel: { colId: string; sort: string }[];
  mapTransform: ListTransform;
  position: Position | null;
}

type MissionCounts = Partial<Record<'booked' | 'finished' | 'archived' | 'validated' | 'rejected' | 'count', number>>;

interface MissionStats extends MissionCounts {
  latest?: string | Date | null;
  progress?: number | null;
}

const MOST_METRES = 400_000;
/**
 * Rows without coordinates, and all rows when the position is null, keep whatever distance they
 * already have, such as the one that $geoNear has written.
 */
function addDistance(row: StoreRow, position: Place | null): void {
  // _geoloc holds the longitude first, while getDistance takes the latitude first. Swapping them
  // would give wrong distances without an error.
  const [longitude, latitude] = row._geoloc ?? [];
  // The type is tested rather than the truth of the value, because 0 is a valid coordinate on the
  // equator or the prime meridian.
  if (position && typeof latitude === 'number' && typeof longitude === 'number') {
    row.distance = getDistance(position.latitude, position.longitude, latitude, longitude);
  }
}

const idsOf = (rows: readonly { _id: string }[] | undefined): string[] => (rows ?? []).map(({ _id }) => _id);

export abstract class StoreLists {
  protected readonly broker = inject(BrokerService);
  protected readonly session = inject(SessionService);
  protected readonly authentication = inject(AuthenticationService);
  protected readonly geoloc = inject(GeolocService);

  /** Sorts by distance, or by name when the position is not known. */
  async getAroundMeFilter(useGeo = true, withStats = false, forcePosition = false): Promise<AroundMeFilter> {
    const found = useGeo ? await this.geoloc.getLocation(forcePosition) : null;
    // The default position is recognised by identity and counts as unknown. Otherwise distances
    // would be measured from a place where the user is not known to be.
    const position = found === this.geoloc.defaultPosition ? null : found;
    // Both transforms get the cleaned position, so a default position leads to no distances in the
    // rows either.
    const mapTransform = withStats
      ? this.getStatsAndDistanceTransformAsync(position)
      : this.getDistanceAndLastVisitTransform(position);
    if (!position) return { filters: [[]], sortModel: [{ colId: 'title', sort: 'asc' }], position, mapTransform };
    const near = { ...is('_geoloc', 'nearSphere', position.toGeoLoc(true)), max: MOST_METRES };
    // The sort model stays empty on purpose: storePipeline starts with the nearest stores only
    // when there is no search, no filter and no order other than by available missions.
    return { filters: [[near]], sortModel: [], position, mapTransform };
  }

  // Rows

  /** Adds the user's last visit and, when his position is known, distances and key figures. */
  getStatsAndDistanceTransformAsync(position: Place | null): ListTransform {
    // Without a position the rows skip the conversion altogether, so their kpiData keeps the
    // stored form, keyed by category.
    return (page) => this.withLastVisits(position ? this.calculateDistanceAndKpiData(page, position) : page);
  }

  /** Adds the distance and the user's last visit; visitors with a public link have no visits. */
  getDistanceAndLastVisitTransform(position: Place | null): ListTransform {
    return (page) => {
      const complete = this.calculateDistanceAndKpiData(page, position);
      return this.session.isExternal ? of(complete) : this.withLastVisits(complete);
    };
  }

  /**
   * Rows are matched to the statistics by store id. A store without missions in the campaign gets
   * no answer, and its missionStats stays undefined instead of showing zeros.
   */
  getMissionStatsMapTransformAsync(campaignId: string): ListTransform {
    return (page) =>
      this.completed(page, this.getMissionStats(idsOf(page.data), campaignId), (row, { stats }) => {
        if (!stats) return;
        // The defaults keep a missing count from turning the result into NaN. With count 10,
        // booked 3 and finished 2, available becomes 5.
        const { count = 0, booked = 0, finished = 0 } = stats;
        row.missionStats = { ...stats, available: count - booked - finished };
      });
  }

  /**
   * The rows here are store types, not stores: their ids are looked up in the typeRef of the
   * stores.
   */
  getLocationTypesTransform(): ListTransform<EntityBase & { count?: number }> {
    return (page) => {
      if (!page.data?.length) return of(page);
      return this.getLocationTypesStat(idsOf(page.data)).pipe(
        map((answer) => {
          const counts = new Map(answer.map(({ _id, count }) => [_id, count]));
          // Grouping yields no entry for a type that no store uses, so a missing count means 0.
          for (const row of page.data) row.count = counts.get(row._id) ?? 0;
          return page;
        }),
        orWithoutNetwork(page),
      );
    };
  }

  /**
   * Changes the rows in place and returns the same page. Each stored kpiData object becomes an
   * array with one figure per visible definition, in the order of the tenant's definitions, even
   * where the store has no value.
   */
  calculateDistanceAndKpiData(page: PagedResult<StoreRow>, position: Place | null): PagedResult<StoreRow> {
    const kpis = this.visibleKpis();
    // A pipeline that finds no rows answers an empty list instead of a page.
    for (const row of page.data ?? []) {
      addDistance(row, position);
      // Rows may come here a second time, with converted figures.
      const { kpiData } = row;
      // figureOf looks a figure up by its category, which an array does not have. Converting a
      // second time would therefore replace each value with null.
      if (!Array.isArray(kpiData)) row.kpiData = kpis.map((kpi) => figureOf(kpi, { kpiData }));
    }
    return page;
  }

  // Queries for the rows

  getLastVisitDate(
    locationIds: readonly string[],
    userId = this.session.userId,
  ): Observable<{ _id: string; finishedDate?: string | Date | null; count: number }[]> {
    // The answer has one entry per store with at least one matching visit: $max keeps the latest
    // date and $sum counts the visits. Stores without such a visit are absent, not listed with a
    // count of 0.
    return this.groupMissions(
      locationIds,
      [is('ownerRef', 'eq', userId), is('status', 'eq', 'finished')],
      [pastVisits(), { $group: { _id: '$locationRef', finishedDate: { $max: '$finishedDate' }, count: { $sum: 1 } } }],
    );
  }

  /**
   * Works in three stages: each mission becomes a set of ones and zeros, these are added up per
   * store, and the sums are moved into a nested stats object.
   */
  getMissionStats(locationIds: readonly string[], campaignId: string): Observable<{ _id: string; stats?: MissionStats }[]> {
    const flag = (condition: unknown) => ({ $cond: [condition, 1, 0] });
    // A mission that has not been judged has neither true nor false in validated, so it counts as
    // neither validated nor rejected. The two sums can thus be less than count together.
    const flags = {
      ...Object.fromEntries(['booked', 'finished', 'archived'].map((status) => [status, flag({ $eq: ['$status', status] })])),
      validated: flag({ $eq: ['$validated', true] }),
      rejected: flag({ $eq: ['$validated', false] }),
    };
    // Reuses the names of the flags, so a new flag is summed without further changes here: booked
    // becomes { $sum: '$booked' }.
    const sums = {
      ...Object.fromEntries(Object.keys(flags).map((name) => [name, { $sum: `$${name}` }])),
      latest: { $max: '$finishedDate' },
      count: { $sum: 1 },
      progress: { $avg: '$progress' },
    };
    // Points each name at the sum of the same name, for example booked at '$booked', so the last
    // stage can nest them all under stats.
    const stats = Object.fromEntries(Object.keys(sums).map((name) => [name, `$${name}`]));
    // The first $project puts the store's id into _id in place of the mission's own, which is why
    // the $group after it can group by '$_id'. Averaging progress skips missions that have no
    // number there.
    return this.groupMissions(
      locationIds,
      [is('descriptionRef', 'eq', campaignId), NO_TODOS_FROM_ANSWERS],
      [
        { $project: { ...flags, progress: '$progress.value', finishedDate: '$finishedDate', _id: '$locationRef' } },
        { $group: { _id: '$_id', ...sums } },
        { $project: { _id: 1, stats } },
      ],
    );
  }

  /** How many stores there are of each type. */
  getLocationTypesStat(typeIds: readonly string[]): Observable<{ _id: string; count: number }[]> {
    if (!typeIds.length) return of([]);
    return this.broker.aggregateQuery({
      collectionName: 'locations',
      filters: [[oneOf('typeRef', typeIds)]],
      aggregateOptions: [{ $group: { _id: '$typeRef', count: { $sum: 1 } } }],
    });
  }

  // Queries for whole lists

  getLocationAggregateOptions(aroundFilters?: Filters | null): StorePipeline {
    // The viewer is passed as a function, so the user, groups and role are read afresh whenever
    // the list asks for a page, not once when the pipeline is made.
    return storePipeline(aroundFilters, () => this.viewer);
  }

  /**
   * The pipeline reads the first condition of the first group without a check, so aroundFilters
   * must begin with the condition on the location.
   */
  getLocationAggregateOptionsExternal(fields: readonly string[], aroundFilters: Filters): StorePipeline {
    return publicStorePipeline(fields, aroundFilters);
  }

  /** Makes the same rows from the stores on the device. It has to search, filter and sort them itself. */
  getLocationAggregateOptionsOffline(position: Place | null) {
    return (skip: number, limit: number, sortModel?: SortModel | null, search?: string | null, filters?: Filters | null) =>
      (stores: EntityBase[]): EntityBase[] => {
        // The figures stay as they are stored, as people filter and sort by them. The list converts them afterwards.
        const data = stores as StoreRow[];
        // The distances must be on the stores before selectRecords runs, since it may sort by
        // them.
        for (const store of data) addDistance(store, position);
        const nearestOrByName = [{ colId: position ? 'distance' : 'title', sort: 'asc' }];
        // Conditions on the location and the last visit are taken out of each group, so they do
        // not narrow this list. Nearness then shows only in the order, and stores at any distance
        // can appear.
        const found = selectRecords(data, {
          filters: filters?.map((group) => group.filter(({ field }) => !['_geoloc', 'lastVisit'].includes(field))),
          search,
          searchableFields: ['title', 'address', 'clientid'],
          sorts: sortModel?.length ? sortModel : nearestOrByName,
        });
        // A limit of 0 means no limit, as in the online pipeline. Skip 20 with limit 10 gives the
        // records at indexes 20 to 29; with limit 0 it gives everything from index 20.
        return found.slice(skip, limit > 0 ? skip + limit : undefined);
      };
  }

  /** The fields to filter stores by. Administrators make no visits, so they can't filter by the last one. */
  getLocationAdvancedFiltersFields(): FormField[] {
    const ofStores = this.authentication.isAdmin()
      ? []
      : [{ name: 'lastVisit', type: FormFieldType.datetime, sortable: false, filterable: true }];
    // The name is a path into the stored record, such as kpiData.healthscore.value. It does not
    // fit the converted array of figures, so filtering and sorting have to happen before the
    // conversion.
    const figures = this.visibleKpis(true).map(({ category, title, extraSymbol: unit, numberPrecision }) => ({
      name: `kpiData.${category}.value`,
      title,
      type: FormFieldType.number,
      columnDefinition: { cellRenderer: 'numberRenderer', cellRendererParams: { unit, numberPrecision } },
      sortable: true,
      filterable: true,
    }));
    return [...ofStores, { name: 'availableMissions', sortable: false, filterable: false }, ...figures];
  }

  /**
   * With excludeHealthscore the answer is false when the health score is the only figure that the
   * user's permissions allow.
   */
  hasLocationKpis(excludeHealthscore = false): boolean {
    return this.visibleKpis(true).some(({ category }) => !excludeHealthscore || category !== 'healthscore');
  }

  /** The key figures on the page of a store. */
  getLocationProperties(location: Pick<Location, 'kpiData'>): StoreFigure[] {
    return this.visibleKpis()
      .filter(({ category }) => category !== 'healthscore')
      .map((kpi) => figureOf(kpi, location));
  }

  private get viewer(): StoreViewer {
    const { userId, groups, user } = this.session;
    return { userId, groups, role: user?.['role'] as string | undefined, isAdmin: this.authentication.isAdmin() };
  }

  /** The key figures that the tenant has defined and the user may see. */
  visibleKpis(byPermission = false): LocationKpiDefinition[] {
    const { authentication } = this;
    const { canViewHealthscore, canViewInsight } = authentication.getPermissions();
    const isAdmin = authentication.isAdmin();
    // The two modes differ for administrators: by role they pass without having it, but by
    // permission only the flag counts, even for them.
    const has = (role: string, permission: boolean): boolean =>
      byPermission ? permission : isAdmin || authentication.hasRole(role);
    // The health score has its own right, while figures of all other categories share the one for
    // store insights. A tenant without definitions gets an empty list.
    return ((this.session.tenant?.['locationKpis'] as LocationKpiDefinition[] | undefined) ?? []).filter(({ category }) =>
      category === 'healthscore' ? has('healthscore', canViewHealthscore) : has('storeinsights', canViewInsight),
    );
  }

  private withLastVisits(page: PagedResult<StoreRow>): Observable<PagedResult<StoreRow>> {
    return this.completed(page, this.getLastVisitDate(idsOf(page.data)), (row, { finishedDate, count }) => {
      // The date and the number of visits are set together or not at all, so countVisits is
      // undefined rather than 0 for a store without a visit.
      if (finishedDate) Object.assign(row, { lastVisit: finishedDate, countVisits: count });
    });
  }

  /**
   * Joins answers to rows by _id and emits the same page object with its rows changed. Rows
   * without an answer stay as they are, and an empty page returns before the query is subscribed
   * to.
   */
  private completed<Answer extends { _id: string }>(
    page: PagedResult<StoreRow>,
    answers: Observable<Answer[]>,
    complete: (row: StoreRow, answer: Answer) => void,
  ): Observable<PagedResult<StoreRow>> {
    if (!page.data?.length) return of(page);
    return answers.pipe(
      orWithoutNetwork([]),
      map((rows) => {
        const byId = new Map(rows.map((answer) => [answer._id, answer]));
        for (const row of page.data) {
          const answer = byId.get(row._id);
          if (answer) complete(row, answer);
        }
        return page;
      }),
    );
  }

  /**
   * The stages passed in must end with the store's id as _id, because completed matches rows on
   * it. The type parameter only asserts this shape; nothing checks it at run time.
   */
  private groupMissions<Answer extends { _id: string }>(
    locationIds: readonly string[],
    conditions: Filters[number],
    aggregateOptions: PipelineStage[],
  ): Observable<Answer[]> {
    // An empty list of ids would select everything.
    if (!locationIds.length) return of([]);
    return this.broker.aggregateQuery<Answer>({
      collectionName: 'missions',
      filters: [[oneOf('locationRef', locationIds), ...conditions]],
      aggregateOptions,
      includeCount: false,
    });
  }
}

function figureOf(
  { category, title, icon, extraSymbol }: LocationKpiDefinition,
  { kpiData }: Pick<Location, 'kpiData'>,
): StoreFigure {
  // The defaults turn a missing category or member into null, so a figure always has both members.
  // A stored 0 is kept.
  const { value = null, variation = null } = kpiData?.[category] ?? {};
  return { category, title, value, icon, extraSymbol, variation };
}
