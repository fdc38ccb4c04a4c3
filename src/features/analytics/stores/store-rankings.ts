/** Lists of stores that need attention: sorted by a figure, or by their last visit. */
import { Injectable, inject } from '@angular/core';
import type { PagedResult } from '@core/data/broker-options';
import { LocationsService } from '@core/services/locations/locations.service';
import type { StoreFigure, StoreRow } from '@core/services/locations/store-lists';
import { MissionsService } from '@core/services/missions/missions.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { DateInput } from '@helpers/dates';
import { modalAnimations } from '@helpers/modal-animation';
import type { Location } from '@models/location.model';
import type { Mission } from '@models/mission.model';
import type { EntityGridDialogOptions } from '@shell/dialogs/grid-dialog.options';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { rankedOffline, rankedStores, visitedOffline, visitedStores } from './store-pipelines';

/**
 * An answer holding rows comes in two shapes, a page with its rows under data or a bare array, and
 * rowsIn levels them. It hands out the very array inside the page, not a copy, which withFigure
 * relies on when it changes rows in place.
 */
type Rows<Row> = PagedResult<Row> | Row[];
const rowsIn = <Row>(page: Rows<Row>): Row[] => (Array.isArray(page) ? page : page.data);

/**
 * Shared defaults of both dialogs here. They are spread before the caller's options in show, so a
 * list can override any of them by naming the same key.
 */
const LIST = { multiple: false, keepSelection: false, hideSave: true, closeOnSelection: false } as const;
const FROM_BELOW = modalAnimations('Y');

@Injectable({ providedIn: 'root' })
export class StoreRankings {
  private readonly locations = inject(LocationsService);
  private readonly missions = inject(MissionsService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly utils = inject(UtilsService);

  getKpiLocationAggregateOptions(kpiKey: string, descending: boolean, top?: number, nonNullOnly?: boolean) {
    // Null goes to the pipeline for administrators, and the user's own id for everybody else. Both
    // roles run the same pipeline otherwise.
    const visitorId = this.authentication.isAdmin() ? null : this.session.userId;
    return rankedStores(kpiKey, descending, top, nonNullOnly, visitorId);
  }

  readonly getVisitAggregateOptions = visitedStores;

  /** Stores with the value of a figure, sorted from the highest or from the lowest. */
  rankingOf(kpiKey: string, descending: boolean, isCollapsible = false): GridSettings {
    // The online and the offline pipeline get the same key and direction, so both need changing
    // when the order changes. Only the online one is told to leave out stores without a value (the
    // last argument, true); top stays undefined, so no limit is asked for here.
    return {
      isCollapsible,
      collectionName: 'locations',
      entityType: 'locations',
      displayType: 'card-list',
      aggregateOptions: this.getKpiLocationAggregateOptions(kpiKey, descending, undefined, true),
      aggregateOptionsOffline: rankedOffline(kpiKey, descending),
      // The closure carries the key and the layout along, because the grid passes nothing but the
      // page.
      mapTransform: (page: Rows<StoreRow>) => this.withFigure(page, kpiKey, isCollapsible),
    };
  }

  /** A row for each visited store, with its last visit and the visitor. */
  lastVisits(): GridSettings {
    return {
      collectionName: 'missions',
      entityType: 'locations',
      displayType: 'card-list',
      filters: this.missions.getMissionVisitFilters(),
      aggregateOptions: this.getVisitAggregateOptions(true),
      aggregateOptionsOffline: visitedOffline,
    };
  }

  async showKpiLocationLeaderboard(kpiKey: string, title: string, descending = true): Promise<void> {
    // The third argument makes rows foldable, so withFigure narrows kpiData here instead of
    // setting figure.
    await this.show({
      ...this.rankingOf(kpiKey, descending, true),
      title,
      itemHandler: (store: Location) => this.utils.showLocationDetail(store),
    });
  }

  async showVisitList(locationId?: string | null, day?: DateInput | null): Promise<void> {
    await this.show({
      collectionName: 'missions',
      entityType: 'missions',
      title: 'VISITS',
      displayType: 'card-list',
      filters: this.missions.getMissionVisitFilters(locationId, day),
      sorts: [{ colId: 'finishedDate', sort: 'desc' }],
      // The mission is wrapped in an object here, whereas the store list above passes its row
      // directly.
      itemHandler: (mission: Mission) => this.utils.showMissionDetail({ mission }),
    });
  }

  private show(list: EntityGridDialogOptions): Promise<unknown> {
    return this.utils.showEntityGrid({ ...LIST, ...FROM_BELOW, ...list });
  }

  /** Of all figures of a store, shows only the one by which the list is sorted. */
  private withFigure(page: Rows<StoreRow>, kpiKey: string, isCollapsible: boolean): Rows<StoreRow> {
    const data = rowsIn(page);
    // This has to run before the loop, which reads kpiData of the same row objects. Its return
    // value is not used.
    this.locations.calculateDistanceAndKpiData({ count: data.length, data }, null);
    for (const row of data as (StoreRow & { figure?: StoreFigure })[]) {
      // With figures for 'a' and 'b' and the key 'b', only the entry for 'b' remains. If no
      // category matches, a foldable row gets an empty list and any other row an undefined figure.
      const figures = (row.kpiData as StoreFigure[]).filter(({ category }) => category === kpiKey);
      // Rows that can be folded show the figure below their text.
      if (isCollapsible) row.kpiData = figures;
      else row.figure = figures[0];
    }
    // The rows were changed in place, so the page goes back in the shape it came in, with whatever
    // it holds beside data.
    return page;
  }
}
