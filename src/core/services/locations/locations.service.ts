/*
 * Adds map markers, aisle missions and the health score to what the service inherits about stores
 * and their queues. Both marker methods go through `readMarkers`, which asks the broker for
 * records and turns them into markers. The aisle members hand out functions from `aisle-lists`
 * unchanged, so callers get filters and pipelines to run themselves.
 */
import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import type { GetAllOptions, MapMarker } from '@core/data/broker-options';
import { markersOf } from '@core/data/markers';
import type { Filters } from '@models';
import { type Observable, map } from 'rxjs';
import * as aisles from './aisle-lists';
import { HealthScoreService } from './health-score.service';
import { QueueCalls } from './queue-calls';
import type { Place } from './store-lists';

const MARKER_FIELDS = ['_id', 'title', '_geoloc', 'address'];
const MOST_MARKERS = 5000;
const AROUND_METRES = 400_000;
const LEGEND = {
  available: 'energized',
  booked: 'info',
  validated: 'app-color',
  rejected: 'danger',
  tobevalidated: 'royal',
  archived: 'dark',
};

/** The service for stores. Its parts are inherited: `StoreLists` for lists of stores, `QueueCalls` for their queues of customers. */
@Injectable({ providedIn: 'root' })
export class LocationsService extends QueueCalls {
  private readonly healthScore = inject(HealthScoreService);

  /**
   * Bound because `getHealthscore` reads its own service's fields through `this`. `healthScore`
   * has to stay declared above, as fields are set in the order in which they are written.
   */
  readonly getHealthscore = this.healthScore.getHealthscore.bind(this.healthScore);
  readonly getMarkers = markersOf;

  loadMarkers(position?: Place | null, limit = MOST_MARKERS): Observable<MapMarker[]> {
    const { latitude, longitude } = position ?? this.geoloc.defaultPosition;
    // Coordinates go longitude first, the reverse of how a `Place` is usually spoken. The limit of
    // 400,000 metres is 400 km around the position.
    const near = { field: '_geoloc', operator: { _id: 'nearSphere' }, value: [longitude, latitude], max: AROUND_METRES };
    return this.readMarkers({ collectionName: 'locations', filters: [[near]], limit });
  }

  getMarkersData(
    collectionName: string,
    limit = MOST_MARKERS,
    fields = MARKER_FIELDS,
    filters?: Filters | null,
    subQuery?: GetAllOptions['subQuery'],
  ): Observable<{ markers: MapMarker[]; legendColors: Record<string, string> }> {
    return this.readMarkers({ collectionName, limit, fields, filters, subQuery }).pipe(
      map((markers) => ({ markers, legendColors: LEGEND })),
    );
  }

  // Aisles

  getAisleListFilter = aisles.aisleListFilter;
  getAisleHistoryFilter = aisles.aisleHistoryFilter;
  getAisleProgress = aisles.aisleProgress;

  getAisleAggregateOptions(_isMarkdownFixed?: boolean): (skip: number, limit: number) => PipelineStage[] {
    // Hands out the function itself, not its result, so the bounds of today are worked out when
    // the pipeline is built for a page.
    return aisles.aislePipeline;
  }

  /** The aisles of the user's store. For a user without a store the condition has no value, which selects nothing. */
  getAisleFilters(locationRef = this.session.user?.locationRef): Filters {
    return [[{ field: 'locationRef', operator: { _id: 'eq' }, value: locationRef }]];
  }

  private readMarkers(options: GetAllOptions): Observable<MapMarker[]> {
    // What stands before `...options` is a default that callers may replace, such as the fields;
    // what stands after it is fixed, so markers come unsorted, from the first record and without a
    // count.
    return this.broker
      .getAll({ fields: MARKER_FIELDS, include: [], ...options, tag: false, sorts: [], skip: 0, noCount: true })
      .pipe(map(markersOf));
  }
}
