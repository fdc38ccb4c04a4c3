/*
 * Lists the stores with search, filters and a map view, and offers actions on each row. The base
 * class draws the page from what `getLists()` returns, while this class adds the buttons for
 * importing and creating stores. Permissions shape it twice: some decide once, when the page is
 * created, and others are asked again through `isVisible`. Opening, importing and visits are all
 * delegated to `utils`.
 */
import { Component, inject } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { loadAhead } from '@helpers/load-ahead';
import type { Location } from '@models/location.model';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';

/** All stores that the user may see. The chosen one opens beside the list. */
@Component({
  selector: 'locations-page',
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class LocationsPageComponent extends TabbedListPage {
  protected readonly title = 'LOCATIONPLURAL';
  private readonly locations = inject(LocationsService);
  /**
   * Decided once per page. `firstSteps` reuses this object, so without the permission neither the
   * button nor the first steps appear.
   */
  protected override readonly create = this.permissions.canKeepStores
    ? { text: 'IMPORTSTORES', icon: 'file-upload', handler: () => this.onImport() }
    : undefined;

  /** Managers without a store are in no group that has one; more stores would not help them. */
  protected override readonly firstSteps = () =>
    this.create && this.runsCompany ? [{ text: 'NEWSTORE', handler: () => this.onAdd() }, this.create] : undefined;

  /**
   * Also decides the text of the empty list: these roles keep the default one, others get a text
   * that depends on whether they may keep stores.
   */
  private get runsCompany(): boolean {
    return this.authentication.hasRoles(['admin', 'clientadmin']);
  }

  protected getLists(): ListTab[] {
    // Fetches the detail page early, so that the first click on a store need not wait for it.
    loadAhead(() => import('./location-detail.page'));
    const { locations, translate } = this;
    const visit = {
      actionType: 'visit',
      icon: 'visit',
      iconColor: 'light-to-dark',
      cssClass: 'bg-stable light-to-dark',
      text: () => translate.get('CREATEVISIT'),
      // A function rather than a value, so the permission is read whenever the row's actions are
      // evaluated.
      isVisible: () => this.permissions.canCreateVisit,
      handler: ({ _id }: Location) => this.utils.showVisitUpsert(_id),
    };
    const forVisitors = [
      {
        actionType: 'code',
        icon: 'qr-code',
        iconColor: 'light-to-dark',
        cssClass: 'bg-stable light-to-dark',
        text: () => translate.get('CODEFORVISITORS'),
        // Hidden while offline; editing the words below needs a connection and the right to keep
        // stores.
        isVisible: () => !this.isOffline(),
        handler: (store: Location) => this.utils.showHistoryCode(store, 'locations'),
      },
      {
        actionType: 'words',
        icon: 'pen',
        iconColor: 'light-to-dark',
        cssClass: 'bg-stable light-to-dark',
        text: () => translate.get('WORDSFORVISITORS'),
        isVisible: () => this.permissions.canKeepStores && !this.isOffline(),
        handler: (store: Location) => this.utils.editHistoryWords(store, 'locations'),
      },
    ];
    const settings = {
      collectionName: 'locations',
      displayType: 'card-list',
      displayTypes: ['card-list', 'card-map'],
      gridStateId: 'webMainLocationsGrid',
      sorts: [{ colId: 'title', sort: 'asc' }],
      showSearch: true,
      showFilters: true,
      isCollapsible: true,
      advancedFiltersFields: locations.getLocationAdvancedFiltersFields(),
      aggregateOptions: locations.getLocationAggregateOptions(),
      aggregateOptionsOffline: locations.getLocationAggregateOptionsOffline(null),
      // The rows already contain the number of visits, from the aggregation.
      mapTransform: (page: Parameters<typeof locations.calculateDistanceAndKpiData>[0]) =>
        locations.calculateDistanceAndKpiData(page, null),
      emptyState: 'locations',
      ...(!this.runsCompany && {
        emptyStateDescription: this.permissions.canKeepStores ? 'NOSTOREINYOURGROUPS' : 'LOCATIONEMPTY',
      }),
    };
    // `menuPageEl` is read on selection, when the page has been drawn, and becomes the host beside
    // the list.
    const onSelected = (store: Location) => this.utils.showLocationDetail(store, this.menuPageEl);
    return [
      { title: 'LOCATIONPLURAL', value: 'locations', list: { settings, onSelected, rowActions: () => [visit, ...forVisitors] } },
    ];
  }

  private async onAdd(): Promise<void> {
    await this.utils.showConfiguration('locations', true);
  }

  private async onImport(): Promise<void> {
    const answer = await this.utils.showImportFileForm('locations', 'LOCATIONS');
    const document = answer?.data?.document;
    // Closing the form without a file leaves `document` undefined, and then nothing is imported.
    if (document) await this.utils.afterImport({ data: { document }, collectionName: 'locations' });
  }
}
