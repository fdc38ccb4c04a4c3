/*
 * Sets up the store grid for the home page. `init` takes the filters and the position from
 * `aroundMe()` of the base class and puts the whole description of the list into `list`, for the
 * shared widget template. When a store is selected, `onSelected` opens its detail page inside the
 * modal host of the widget.
 */
import { Component, inject } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { loadAhead } from '@helpers/load-ahead';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** The stores near the user, or all stores by name if his position is not known. */
@Component({ selector: 'app-locations-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class LocationsGridComponent extends HomeGridWidgetBase {
  override readonly usesPosition = true;
  private readonly locations = inject(LocationsService);

  /**
   * Without an answer from `aroundMe()`, `list` stays as it was. With a position, `sorts` is
   * empty, so no column order is imposed on the rows; without one, they are sorted by title,
   * ascending.
   */
  override async init(): Promise<void> {
    const { locations } = this;
    const aroundMe = this.aroundMe();
    if (!aroundMe) return;
    const { filters, position } = aroundMe;
    loadAhead(() => import('../location-detail.page'));
    this.list.set({
      heading: 'LOCATIONPLURAL',
      collectionName: 'locations',
      progressCss: 'info',
      totalMax: 100,
      sorts: position ? [] : [{ colId: 'title', sort: 'asc' }],
      advancedFiltersFields: locations.getLocationAdvancedFiltersFields(),
      aggregateOptions: locations.getLocationAggregateOptions(filters),
      aggregateOptionsOffline: locations.getLocationAggregateOptionsOffline(position),
      // The rows already contain the number of visits, from the aggregation.
      mapTransform: (page: Parameters<typeof locations.calculateDistanceAndKpiData>[0]) =>
        locations.calculateDistanceAndKpiData(page, position),
      emptyState: 'locations',
      emptyStateDescription: 'LOCATIONEMPTY',
    });
  }

  protected override onSelected(store: Location): unknown {
    return this.utils.showLocationDetail(store, this.modalHost());
  }
}
