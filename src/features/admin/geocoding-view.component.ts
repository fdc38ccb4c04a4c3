/** Finds the places of stores in a sheet. Nothing is stored here: the result is a sheet that the import takes. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type ElementRef, computed, inject, viewChild } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { TranslateService } from '@core/services/translate.service';
import { XlsxService } from '@core/services/xlsx.service';
import { DialogService } from '@core/ui/dialog.service';
import { menuEntry } from '@helpers/actions';
import { isDeepEqual } from '@helpers/objects';
import '@design-system/widgets/zux-ion-content';
import { MappingService } from '@forms/exchange/mapping.service';
import { storeColumnsIn } from '@forms/exchange/record-sheets';
import '@media/maps/zux-map';
import type { ZuxMapComponent } from '@media/maps/zux-map';
import type { FormSlide } from '@models/form-definition/definition';
import { NotAcceptable } from '@shell/dialogs/form-then-save';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from './ask-call-tell';
import { ConsoleHeaderComponent } from './console-header.component';
import { PlacedSheet, type PlacedStore, isCorrectable, isPlaced, sheetOf } from './placed-stores';

const CLOSE_UP = 14;

@Component({
  selector: 'app-geocoding-view',
  imports: [AppGridComponent, ConsoleHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-console-header>
      <zux-icon-button slot="end" icon="database-import" text="IMPORT" (click)="onImportGeocoding()" />
      @if (shown().length) {
        <zux-icon-button slot="end" icon="download" text="EXPORT" (click)="onShowExports($event)" />
      }
    </app-console-header>
    @if (markers().length) {
      <zux-map #map class="map" [markers]="markers()" [useCluster]="true" />
    }
    @if (missing(); as count) {
      <p role="status">{{ 'STORESNOTPLACED' | translate: { smart_count: count } }}</p>
    }
    <zux-ion-content class="page-body">
      <app-grid [settings]="settings()" (selected)="onGridgeocodingLocationSelect($event)" />
    </zux-ion-content>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    .map {
      flex: none;
      height: 40%;
    }
    p {
      margin: var(--spacing-16) var(--spacing-24) 0;
      color: var(--danger);
      font-weight: var(--font-weight-700);
    }
    zux-ion-content {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class GeocodingViewComponent {
  /**
   * PlacedSheet names no providedIn, so an injector above this component has to provide it. Its
   * stores and columns then outlive this view and are there again when the view is opened anew.
   */
  private readonly sheet = inject(PlacedSheet);
  /**
   * The very signal of PlacedSheet and not a copy: an update here also changes what the export
   * writes.
   */
  protected readonly shown = this.sheet.stores;
  protected readonly markers = computed(() => this.stores.getMarkers(this.shown()));
  /**
   * Counts the stores whose _geoloc doesn't have exactly two entries. A count of 0 is falsy, so
   * the template then shows no message.
   */
  protected readonly missing = computed(() => this.shown().filter((store) => !isPlaced(store)).length);

  private readonly map = viewChild<ElementRef<ZuxMapComponent>>('map');
  private readonly grid = viewChild.required(AppGridComponent);
  private readonly act = inject(AskCallTell);
  private readonly dialog = inject(DialogService);
  private readonly mapping = inject(MappingService);
  private readonly stores = inject(LocationsService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);
  private readonly xlsx = inject(XlsxService);

  /**
   * Computed anew whenever the stores change, so each correction or deletion hands the grid a
   * fresh items array. The columns are read only inside slidesTransform, at the moment when it is
   * called.
   */
  protected readonly settings = computed<GridSettings>(() => {
    const hasStores = this.shown().length > 0;
    return {
      collectionName: 'locations_geocode',
      entityType: 'locations',
      forceLocal: true,
      isLocal: true,
      items: this.shown(),
      hideAdvancedFilters: true,
      hideTags: true,
      editable: true,
      forceSelect: true,
      keepSelection: true,
      showSearch: hasStores,
      displayType: hasStores ? 'card-grid' : 'card-list',
      firstFields: ['title', 'address', 'status'],
      emptyState: 'location',
      emptyStateDescription: 'GEOCODEEMPTY',
      emptyStateButtonText: 'GEOCODECSV',
      emptyStateHandler: () => this.onImportGeocoding(),
      // Leaves only the fields that isCorrectable accepts. sheetOf writes no columns but those
      // that were read and _geoloc, so a value entered in another field would be lost in the
      // export. For a sheet with title and address, a field named phone is dropped, and a page
      // that had only this field goes with it. Pages are copied, so the given ones keep their
      // items.
      slidesTransform: (pages: FormSlide[]) =>
        pages
          .map((page) => ({ ...page, items: page.items.filter((field) => isCorrectable(field, this.sheet.columns())) }))
          .filter(({ items }) => items.length),
      // Replaces the source in the list by its corrected form. When correct throws, the update
      // isn't reached and the list stays as it was.
      beforeSaveFn: async (entered: PlacedStore, source: PlacedStore) => {
        const corrected = await this.correct(entered, source);
        // The row is found by the id of the source, not by that of the entered values. The
        // callback gets the list as it is after the search, so changes made during the wait are
        // kept.
        this.shown.update((stores) => stores.map((store) => (store._id === source._id ? corrected : store)));
        return corrected;
      },
      afterDeleteFn: ({ _id }: PlacedStore) => this.shown.update((stores) => stores.filter((store) => store._id !== _id)),
    };
  });

  /**
   * Asks for a document, reads its rows, finds the places and only then replaces the list. Both
   * the header button and the button of the empty grid come here.
   */
  protected async onImportGeocoding(): Promise<void> {
    const document = (await this.utils.showImportFileForm('locations', 'LOCATIONS'))?.data?.document;
    if (!document) return;
    try {
      // The rows are read once and serve twice: for the stores with their places, and for the
      // names of the columns.
      const { placed, columns } = await this.act.follow('GEOCODING', async (progress) => {
        const rows = await this.xlsx.read(document);
        const found = this.mapping.convertLocations(rows, progress);
        // firstValueFrom rejects when an observable completes without a value. The default turns
        // that case into an empty list, which the check below reports as an empty sheet.
        return { placed: await firstValueFrom(found, { defaultValue: [] }), columns: storeColumnsIn(rows) };
      });
      // Thrown before the signals are set: a sheet without stores leaves the earlier list and its
      // columns untouched.
      if (!placed.length) throw new Error('SHEETEMPTY');
      // Columns and stores are replaced together, with no wait in between, so that an export can't
      // combine the stores of one sheet with the columns of another.
      this.sheet.columns.set(columns);
      this.shown.set(placed as PlacedStore[]);
    } catch (error) {
      await this.act.tellError(error);
    }
  }

  protected async onShowExports(event: Event): Promise<void> {
    const buttons = [
      menuEntry('EXPORTEXCEL', 'file-excel', () => this.onExportgeocoding('xlsx')),
      menuEntry('EXPORTCSV', 'file-csv', () => this.onExportgeocoding('csv')),
    ];
    // The browser clears currentTarget once the click has been dispatched, so nothing may be
    // awaited before this line.
    await this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  private async onExportgeocoding(format: 'xlsx' | 'csv'): Promise<void> {
    const title = this.translate.get('LOCATIONPLURAL');
    // The sheet is built from the signals when the entry is chosen, with all corrections made so
    // far. The title names both the sheet and the written document.
    await this.act.call(() => this.xlsx.write([sheetOf(this.shown(), this.sheet.columns(), title)], title, format));
  }

  /** Shows a store on the map. One that is not on it opens in a form, to be corrected. */
  protected onGridgeocodingLocationSelect(row: PlacedStore | PlacedStore[] | null): void {
    // Brings the three kinds of selection into one form: null becomes an empty list and gives no
    // store, a single row gives itself, and [a, b] gives a.
    const [store] = [row ?? []].flat();
    if (!store) return;
    if (!isPlaced(store)) return void this.grid().onEdit(store);
    // The longitude comes first in _geoloc: [8.5, 47.4] means longitude 8.5 and latitude 47.4. The
    // cast holds because isPlaced has checked the length.
    const [longitude, latitude] = store._geoloc as [number, number];
    void this.map()?.nativeElement.flyTo(longitude, latitude, CLOSE_UP);
  }

  /** Looks for the place again when the address was changed. An address that was chosen from the list of places has one already. */
  private async correct(entered: PlacedStore, source: PlacedStore): Promise<PlacedStore> {
    // The place itself differs from the earlier one, so it was chosen and counts more than any
    // search. This also covers a store that had no place before.
    if (isPlaced(entered) && !isDeepEqual(entered._geoloc, source._geoloc)) return { ...entered, status: 'place' };
    // Place and address are both as before, so only other fields can have changed and no search is
    // needed.
    if (isPlaced(entered) && entered.address === source.address) return entered;
    // Reached when there is no place, or when the address is new but _geoloc is still the old one.
    // That old place would belong to the former address.
    const found = await this.mapping.findPlace({ address: entered.address ?? '', search: entered.title ?? '' });
    if (!isPlaced(found as PlacedStore)) throw new NotAcceptable(this.translate.get('ADDRESSNOTONMAP'));
    // What was found is spread last, so it replaces the entered values of the same name, the
    // outdated place among them.
    return { ...entered, ...found };
  }
}
