/*
 * Shows the grid of the collection named in the route, with buttons that open the pickers for
 * people and stores. The route sets the collection signal, from which the settings are computed.
 * Whatever is chosen, in the grid or in a picker, ends up as text in the answer signal above the
 * grid. The choice of stores is also kept, so that the picker can start from it the next time.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal, viewChild } from '@angular/core';
import '@design-system/foundation/components/zux-button';
import { formatDay } from '@helpers/dates';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { GridDialogResult } from '@shell/dialogs/grid-dialog.options';
import { BasePage } from '@shell/pages/base.page';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings, Row } from '@shell/lists/grid-inputs';

/**
 * Settings by collection, laid over the defaults in settings. A collection that is not listed here
 * still works, with the defaults alone.
 */
const LISTS: Record<string, GridSettings> = {
  missions: {
    displayTypes: ['card-list', 'card-grid'],
    gridStateId: 'dev-missions',
    multiple: true,
    editable: true,
    showGlobalActions: true,
    taggable: true,
    sorts: [{ colId: 'validFrom', sort: 'desc' }],
    // The heading comes from the field by which the list is sorted, so missions of the same day
    // stand together under it.
    headerFn: ({ validFrom }) => formatDay(validFrom),
  },
  user: { sorts: [{ colId: 'firstName', sort: 'asc' }], multiple: true, showSelectAll: true },
  contacts: {
    editable: true,
    taggable: true,
    multiple: true,
    showGlobalActions: true,
    showSelectionOnlyToggle: true,
    customViewsId: 'contacts',
    displayTypes: ['card-list', 'card-grid'],
  },
  groups: {
    displayType: 'card-grid',
    treeParentFieldName: 'groups',
    editable: true,
    multiple: true,
    filters: [[{ field: 'title', operator: { _id: 'eq' }, value: 'Marigold Stores' }]],
    sorts: [{ colId: 'title', sort: 'asc' }],
  },
  locations: { sorts: [{ colId: 'title', sort: 'asc' }], customViewsId: 'locations' },
};

/** For development: lists with the demo data, and the pickers that open over a page. */
@Component({
  selector: 'app-lists-page',
  imports: [AppGridComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar class="main" [centerTitle]="false">
        {{ collection() }}
        @if (settings().editable) {
          <zux-button slot="end" fill="transparent" color="app-color" (click)="grid()?.onCreate($event)">Create</zux-button>
        }
        <zux-button slot="end" fill="transparent" color="app-color" (click)="pickPerson()">Pick a person</zux-button>
        <zux-button slot="end" fill="transparent" color="app-color" (click)="pickStores()">Pick stores</zux-button>
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPullToRefresh(grid()!, $event.target)" />
      <output>{{ answer() }}</output>
      @if (collection() === 'frames') {
        <app-grid heading="People" collectionName="user" [isFramed]="true" [framedPageSize]="4" [showSearchInModal]="true" />
        <app-grid heading="Stores" collectionName="locations" [isFramed]="true" [showSearchInModal]="true" />
      } @else {
        <app-grid [settings]="settings()" (selected)="show($event)" />
      }
    </zux-ion-content>
  `,
})
export class ListsPageComponent extends BasePage {
  protected readonly collection = signal('');
  /**
   * Undefined until the view exists, hence the optional calls. For 'frames' the template holds two
   * grids, and the query gives the first.
   */
  protected readonly grid = viewChild(AppGridComponent);
  protected readonly answer = signal('');
  /**
   * The entry is spread last, so it wins over the defaults. Spreading undefined adds nothing.
   */
  protected readonly settings = computed<GridSettings>(() => ({
    collectionName: this.collection(),
    showSearch: true,
    showFilters: true,
    showExport: true,
    ...LISTS[this.collection()],
  }));
  private stores?: GridDialogResult;

  override ngOnInit(): void {
    super.ngOnInit();
    // Angular keeps the page when only the parameter changes, so the collection has to be followed
    // and not read once.
    this.addSubscription(this.route.params, ({ collection }) => this.collection.set(collection));
  }

  /**
   * Takes one record, a list or nothing. A record is named by its title, else its first name, else
   * its id: a title 'A' and a first name 'B' give "A, B". Nothing gives an empty text, so a
   * cancelled choice of a person clears the answer.
   */
  protected show(chosen: Row): void {
    if (this.collection() === 'photos') {
      // The position is found by identity, so the chosen photo must be the very object that the
      // grid holds.
      const items = this.grid()?.data ?? [];
      void this.utils.showSlidesMedia({ items, index: items.indexOf(chosen), canAnnotate: true });
    }
    const titles = [chosen].flat().map((record: Row) => record?.title ?? record?.firstName ?? record?._id);
    this.answer.set(titles.join(', '));
  }

  protected async pickPerson(): Promise<void> {
    this.show((await this.utils.showUserSelection({ saveText: 'CONTINUE' }))?.data);
  }

  /** Opens the picker again with the last choice. */
  protected async pickStores(): Promise<void> {
    const picked = await this.utils.showEntityGrid({
      collectionName: 'locations',
      title: 'SELECTLOCATIONS',
      showSearch: true,
      showSelectAll: true,
      multiple: true,
      keepSelection: true,
      returnQuery: true,
      initialSelectionQuery: this.stores,
      required: true,
    });
    // A cancelled picker leaves both the earlier choice and the answer as they were.
    if (!picked?.data) return;
    this.stores = picked.data as GridDialogResult;
    // The choice is a query with a total and not a list of records, so it is shown as the number
    // and the condition.
    this.answer.set(`${this.stores.total}: ${JSON.stringify(this.stores.query?.where)}`);
  }
}
