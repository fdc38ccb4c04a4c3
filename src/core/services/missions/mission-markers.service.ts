/*
 * Asks the broker for records of a collection and turns the answer into map markers, together with
 * the legend of their colors. The records pass through `markersOfMissions`, which drops those it
 * cannot place, so there may be fewer markers than records.
 */
import { Injectable, inject } from '@angular/core';
import type { GetAllOptions } from '@core/data/broker-options';
import { BrokerService } from '@core/data/broker.service';
import type { Filters } from '@models/filters';
import { type Observable, map } from 'rxjs';
import { MISSION_LEGEND, type MissionMarker, markersOfMissions, popupOf } from './mission-markers';

const MOST_MARKERS = 5000;
const FIELDS = ['_id', 'title', '_geoloc', 'status', 'validated', 'address', 'locationRef', 'missionRef'];

/** Missions, and the answers to them, for charts that are maps. */
@Injectable({ providedIn: 'root' })
export class MissionMarkersService {
  private readonly broker = inject(BrokerService);

  readonly getMarkers = markersOfMissions;
  readonly getPopupTemplate = popupOf;

  getMarkersData(
    collectionName: string,
    limit = MOST_MARKERS,
    fields = FIELDS,
    filters?: Filters | null,
    subQuery?: GetAllOptions['subQuery'],
  ): Observable<{ markers: MissionMarker[]; legendColors: Record<string, string> }> {
    // `skip` stays 0 and `sorts` empty, so this is one request for up to `limit` records. A caller
    // with its own `fields` has to keep `_geoloc`: a record that arrives without coordinates gives
    // no marker.
    const asked = { collectionName, limit, fields, filters, subQuery, include: [], sorts: [], skip: 0 };
    return this.broker
      .getAll({ ...asked, noCount: true, tag: false })
      .pipe(map((records) => ({ markers: markersOfMissions(records), legendColors: MISSION_LEGEND })));
  }
}
