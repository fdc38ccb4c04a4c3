/** All stores of a company where customers can queue, book or be called, for everybody who has the link. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { QUEUE_SWITCHES } from '@contract/waitlist';
import type { EntityBase } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';
import { CustomModelsService } from '@core/services/custom-models.service';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import type { FormPage } from '@forms/engine/form-options';
import { is } from '@models/filters';
import type { Location } from '@models/location.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { of } from 'rxjs';
import { webAddress } from './web-address';

const FIELDS = ['_id', 'publicTitle', 'title', 'waitlistUrl', '_geoloc', 'address', 'openingHours', 'distance'];
const HIDDEN = ['publicTitle', 'title', '_tenant'];
/** Milliseconds by which the map is drawn later than the list. */
const MAP_AFTER_MS = 1500;
/**
 * Loaded in one page for a map, since a store that is not loaded has no marker.
 */
const MOST_MARKERS = 1000;

/** Customers know a store by its public name; the other one may be a code. */
const named = <Page extends { data: EntityBase[] }>(page: Page): Page => ({
  ...page,
  data: page.data.map((store) => ({ ...store, title: store['publicTitle'] || store['title'] })),
});

/**
 * On a wide screen the list and, a little later, a second grid with the map are shown together. On
 * a mobile device the first grid serves for both by switching its display type, and the sorting
 * button is hidden while it shows the map.
 */
@Component({
  selector: 'app-store-locator',
  host: { role: 'main' },
  imports: [AppGridComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <section>
      @if (logo(); as source) {
        <img [src]="source" alt="" />
      }
      <h1>{{ 'STORELOCATOR' | translate }}</h1>
      @if (!(isMobile() && currentDisplayType() === 'card-map')) {
        <zux-button color="app-color" fill="outline" (click)="onToggleGeoloc()">
          {{ (geolocEnabled() ? 'SORTBYNAME' : 'FINDASTORENEARYOU') | translate }}
        </zux-button>
      }
      <app-grid
        [settings]="settings()"
        (selected)="onLocationSelect($event, false)"
        (displayTypeChange)="onDisplayTypeChanged($event)"
      />
    </section>
    @if (!isMobile() && showMap()) {
      <app-grid class="map" #map [settings]="mapSettings()" (selected)="onLocationSelect($event, true)" />
    }
    @if (isLoading()) {
      <zux-loader size="large" class="fixed backdrop" />
    }
  `,
  styles: `
    :host {
      --page-edge: var(--spacing-16);
      display: flex;
      height: 100%;
      background: var(--page);
      color: var(--ink);
    }
    section {
      display: flex;
      flex: 1;
      flex-direction: column;
      align-items: center;
      gap: var(--spacing-16);
      min-width: 0;
      padding: max(var(--safe-area-inset-top), var(--spacing-24)) var(--page-edge) 0;
    }
    img {
      max-width: 12rem;
      max-height: 4rem;
      object-fit: contain;
    }
    h1 {
      margin: 0;
      font-size: 1.75rem;
    }
    app-grid {
      flex: 1;
      width: 100%;
      min-height: 0;
    }
  `,
})
export class StoreLocatorComponent extends BasePage implements OnInit {
  readonly logo = input<string>();
  readonly defaultAppColor = input.required<string>();
  /** Whether choosing a store opens its queue at once. */
  readonly disableDetail = input(false);
  readonly isMobile = input(false);

  /**
   * What the user wants, not whether a position was found. sortAround checks it before and after
   * it waits.
   */
  protected readonly geolocEnabled = signal(false);
  protected readonly showMap = signal(false);
  protected readonly currentDisplayType = signal('card-list');
  /**
   * The part of the list's settings that depends on the sorting. It is replaced as a whole, so
   * nothing of the sorting by distance is left when byName comes back.
   */
  private readonly around = signal<Pick<GridSettings, 'aggregateOptions' | 'mapTransform'> & { sorts: SortModel }>({
    sorts: [
      { colId: 'publicTitle', sort: 'asc' },
      { colId: 'title', sort: 'asc' },
    ],
  });
  /**
   * Has to be read here, below the declaration of around and before anything sets it again,
   * because fields are initialised in order.
   */
  private readonly byName = this.around();
  private readonly gridMap = viewChild<AppGridComponent>('map');
  private readonly locations = inject(LocationsService);
  private readonly customModels = inject(CustomModelsService);
  /**
   * Needs customModels, injected just above, and has to come before common, which reads it.
   */
  private readonly fields = [...FIELDS, 'waitlistWhitelabelColor', ...this.publicFields()];

  /**
   * Shared by list and map. There is one group of filters for each queue switch, and a store has
   * to fit just one group: it has a waitlistUrl, and that switch is on.
   */
  private readonly common = {
    collectionName: 'locations',
    showFilters: false,
    markersOnly: true,
    mapTransform: (page: unknown) => of(named(page as { data: EntityBase[] })),
    mapTransformAsync: true,
    fields: this.fields,
    filters: QUEUE_SWITCHES.map((name) => [
      { field: 'waitlistUrl', operator: { _id: 'exists' }, value: true },
      is(name, 'eq', true),
    ]),
  };
  /**
   * The value of around is spread last, so that its mapTransform, if it has one, replaces that of
   * common. The page size goes from 50 to 1000 when the list becomes a map on a mobile device.
   */
  protected readonly settings = computed((): GridSettings => ({
    ...this.common,
    displayType: this.currentDisplayType(),
    displayTypes: ['card-list', 'card-map'],
    showSearch: true,
    scrollable: true,
    loadMoreButton: false,
    hideTags: true,
    hideAdvancedFilters: true,
    animated: false,
    extraClass: 'external',
    pageSize: this.isMobile() && this.currentDisplayType() === 'card-map' ? MOST_MARKERS : 50,
    ...this.around(),
  }));
  /**
   * Reads no signal, so the map keeps the same settings object when the list is sorted anew.
   */
  protected readonly mapSettings = computed((): GridSettings => ({
    ...this.common,
    displayType: 'card-map',
    showSearch: false,
    pageSize: MOST_MARKERS,
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    setTimeout(() => this.showMap.set(true), MAP_AFTER_MS);
    // Sorts the list again when a position arrives late. If the user has turned this off
    // meanwhile, sortAround returns without a change.
    this.addSubscription(this.geoloc.foundLate$, () => this.sortAround(false));
  }

  async onToggleGeoloc(): Promise<void> {
    const isOn = !this.geolocEnabled();
    // Set before sortAround runs, because that returns at once while the signal is false.
    this.geolocEnabled.set(isOn);
    return isOn ? this.sortAround(true) : this.around.set(this.byName);
  }

  private async sortAround(isForced: boolean): Promise<void> {
    if (!this.geolocEnabled()) return;
    const { filters, sortModel, mapTransform, position } = await this.locations.getAroundMeFilter(true, false, isForced);
    // The user may have turned this off before the device had found his position.
    if (!this.geolocEnabled()) return;
    const sorts = [...sortModel] as SortModel;
    // Without a position the stores stay in the order of their names.
    if (!position) return this.around.set({ sorts });
    const aggregateOptions = this.locations.getLocationAggregateOptionsExternal(this.fields, filters);
    // The public names are put in first, then the transform from getAroundMeFilter gets the
    // result. This replaces the mapTransform of common, so without named the other titles would
    // come back.
    const near: typeof mapTransform = (page) => mapTransform(named(page));
    this.around.set({ sorts, aggregateOptions, mapTransform: near } as ReturnType<typeof this.around>);
  }

  onDisplayTypeChanged(displayType: string): void {
    this.currentDisplayType.set(displayType);
  }

  async onLocationSelect(store: Location, isFromMap: boolean): Promise<void> {
    if (this.disableDetail()) return this.goToStoreWaitlist(store);
    // A store chosen on the map needs no flight to it. While no map is drawn, gridMap is undefined
    // and nothing happens. The form does not wait for the flight.
    if (!isFromMap && store._geoloc) void this.gridMap()?.gridEl.flyToCoordinates(store._geoloc);
    const color = store['waitlistWhitelabelColor'] as string | undefined;
    if (color) this.utils.applyCssColor('app-color', color, true);
    // The colour of the store must not outlast its form, so the default is set again even if the
    // form fails.
    try {
      await this.utils.showFormDynamic({
        data: store,
        options: {
          collectionName: 'locations',
          title: store.publicTitle || store.title,
          readonly: true,
          showTabs: false,
          noTenant: true,
          // Opening hours lose their condition, so they do not depend on other values of the
          // record.
          slidesTransform: (pages: FormPage[]) =>
            pages.map((page) => ({
              ...page,
              items: page.items.map((field) => ({
                ...field,
                ...(field.name === 'openingHours' && { condition: undefined }),
                ...(HIDDEN.includes(field.name ?? '') && { forceHidden: true }),
              })),
            })),
          footerButtons: [
            {
              text: () => this.translate.get('GOTOWAITLIST'),
              color: () => 'app-color',
              isDisabled: () => false,
              handler: (_data, page) => {
                // Comes before the modal closes, while the click is still being handled, because
                // browsers may block windows that are opened later.
                this.goToStoreWaitlist(store);
                void page.closeModal();
              },
            },
          ],
        },
      });
    } finally {
      this.utils.applyCssColor('app-color', this.defaultAppColor(), true);
    }
  }

  /** Opens web addresses only, because a record could also contain code. */
  goToStoreWaitlist({ waitlistUrl }: Location): void {
    const address = webAddress(waitlistUrl);
    if (!address) return;
    // window.open gives null if the new tab was blocked, and the address then replaces this page.
    // With the noopener feature it would give null even on success and the address would open
    // twice, so the opener is cut by hand below.
    const opened = window.open(address, '_blank') ?? window.open(address, '_self');
    if (opened) opened.opener = null;
    opened?.focus();
  }

  /**
   * Finds the fields of public models that extend Location, so that their values are loaded too.
   * Models without slides and fields without a name add nothing.
   */
  private publicFields(): string[] {
    const models = this.customModels.getByExtended('Location').filter((model) => model['isPublic'] === true);
    return models.flatMap(({ slides }) => slides ?? []).flatMap(({ items }) => items.flatMap(({ name }) => name ?? []));
  }
}
