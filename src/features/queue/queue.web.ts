/*
 * Shows the queue of one chosen store on the web, on top of the shared QueuePage. The store comes
 * from the current locationId, else from localStorage, else from the user's own record; without
 * any of them, a small request finds out whether there is a queue to choose at all. A choice in
 * the form runs through onLocationSelected to selectStore, which remembers it before the base
 * class takes over. For each tab, layoutList combines the cached columns with the grid settings,
 * adding bulk actions or a calendar where they apply.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed } from '@angular/core';
import type { Visit } from '@contract/waitlist';
import { TranslatePipe } from '@core/services/translate.pipe';
import { isNext } from '@design-system/cards/entries/queue-entry';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tooltip';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { Location } from '@models/location.model';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { buttonColumn } from './button-column';
import { OccupancyBarComponent } from './occupancy-bar.component';
import { QueuePage } from './queue.page';
import { UnregisteredBannerComponent } from './unregistered-banner.component';
import { type QueueTabName, columnsOf } from './visit-tabs';

/**
 * The value under this key is JSON, so selectStore and readStore have to change together.
 */
const STORE_KEY = 'location-waitlist.webLocationId';

/** The queue of any store that has one, on the web. The store that was chosen last is remembered. */
@Component({
  selector: 'app-waitlist-location-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [
    AppFormDynamicComponent,
    AppGridComponent,
    FullscreenButtonComponent,
    OccupancyBarComponent,
    PageHeaderComponent,
    TranslatePipe,
    UnregisteredBannerComponent,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './queue.web.html',
  styleUrl: './queue.css',
})
export class AppWaitlistLocationPageComponent extends QueuePage {
  protected override readonly tabsKeptAs = 'location-waitlist.selectedTabIndex';
  /**
   * Used by the store picker and by lookForQueues, so both mean the same set of stores. It has to
   * stay above locationSlides, since field initialisers run from top to bottom.
   */
  protected readonly locationsFilters = this.broker.getLocationsWaitlistFilters();
  /**
   * The field name location is also the key in chosen and in the value that onLocationSelected
   * takes apart, so the three must match.
   */
  protected readonly locationSlides = [
    {
      title: '',
      items: [
        {
          name: 'location',
          type: FormFieldType.autocomplete,
          collectionName: 'locations',
          clearable: false,
          hideLabel: true,
          title: 'LOCATION',
          filters: this.locationsFilters,
          sorts: [{ colId: 'title', sort: 'asc' }],
        },
      ],
    },
  ];
  /** Stays the same object until another store is chosen: otherwise the form would start again with each message. */
  protected readonly chosen = computed(() => ({ location: this.selectedLocation() }), {
    // Only the ids count, so the location held here may carry old numbers. Code that needs current
    // counts should read selectedLocation, as hasNext does.
    equal: (a, b) => a.location?._id === b.location?._id,
  });
  /** Whether somebody waits. Then the button beside the next customer is filled, instead of that of the page. */
  protected readonly hasNext = computed(() => this.tab() === 'WAITING' && !!this.selectedLocation()?.numWaiting);
  /**
   * This and hasOwnStore are read once at creation, so a later change of roles or store does not
   * reach them.
   */
  protected readonly runsCompany = this.authentication.hasRoles(['admin', 'clientadmin']);
  protected readonly hasOwnStore = !!this.session.user?.locationRef;

  override ngOnInit(): void {
    // Has to come before super.ngOnInit, so that the base class starts with the store in place.
    // The last fallback turns null into undefined.
    if (!this.locationId()) this.locationId.set(readStore() ?? this.session.user?.locationRef ?? undefined);
    super.ngOnInit();
    this.addSubscription(this.utils.openWaitlistVisitFromNotification$, (visit) => this.onOpenedByNotification(visit as Visit));
    // With a store there is nothing more to do. Without one, the page counts as initialised at
    // once, and the search runs on without holding it up.
    if (this.locationId()) return;
    this.isInit.set(true);
    void this.lookForQueues();
  }

  private async lookForQueues(): Promise<void> {
    // One store with nothing but its _id is enough, as only its existence matters.
    const asked = { collectionName: 'locations', filters: this.locationsFilters, limit: 1, fields: ['_id'], include: [] };
    // A failed request becomes undefined, which the next line does not take for an empty result:
    // [] sets hasNoQueues to true, while one store or a failure sets it to false.
    const found = await firstValueFrom(this.broker.getAll({ ...asked, noCount: true })).catch(() => undefined);
    this.hasNoQueues.set(found?.length === 0);
  }

  /** The user may have turned on the queue of a store. */
  protected async onSwitchOn(): Promise<void> {
    // The search must wait for this, or it would look before the settings could change. It only
    // updates hasNoQueues; the user still chooses the store.
    await this.utils.showConfiguration('locations');
    await this.lookForQueues();
  }

  protected onLocationSelected({ location: store }: { location?: Location | null }): void {
    // An empty choice is ignored, and so is the store already shown, which would otherwise be
    // loaded again.
    if (store?._id && store._id !== this.locationId()) void this.selectStore(store._id);
  }

  protected override selectStore(id: string): Promise<void> {
    // Stored before the base class loads anything, so the choice is kept even if loading fails.
    localStorage.setItem(STORE_KEY, JSON.stringify(id));
    return super.selectStore(id);
  }

  /** They last while the numbers of the store change: new columns would lose the widths that the user has chosen. */
  private readonly columns = computed(() => {
    const tab = this.tab() ?? 'HISTORY';
    // The result is not used. Reading it makes the columns depend on the translations, so that
    // their titles are built again when those change.
    this.translate.version();
    // The store is passed as a signal and not as its value, so the action can look up the current
    // store when it needs it.
    const next = this.actions.next(this.list, this.selectedLocation);
    // The history gets no button column, and neither does a page without a tab, which counts as
    // HISTORY above.
    return columnsOf(tab, tab === 'HISTORY' ? [] : [buttonColumn<WaitlistVisit>(next, isNext)]);
  });

  protected layoutList(tab: QueueTabName): GridSettings {
    const isOpen = tab === 'WAITING' || tab === 'SERVING';
    // The state that the checked rows move to: waiting customers to SERVING, served ones to
    // COMPLETE. For BOOKED and HISTORY the value goes unused, because isOpen is false there.
    const state = tab === 'SERVING' ? 'COMPLETE' : 'SERVING';
    // Spreading false adds nothing, so each condition below switches its whole group of settings.
    // The BOOKED group must stay last, since it replaces the displayType set first.
    return {
      displayType: 'card-list',
      scrollable: true,
      showActionsAsMore: true,
      hasDefaultQuickView: false,
      columns: this.columns(),
      ...(isOpen &&
        this.actions.mayServe && {
          multiple: true,
          showGlobalActions: true,
          globalActions: [{ text: state === 'SERVING' ? 'SERVE' : 'COMPLETE', icon: 'check', handler: this.onRows(state) }],
        }),
      ...(tab === 'BOOKED' && { displayType: 'calendar', displayTypes: ['calendar', 'card-list'], ...this.calendar() }),
    };
  }
}

function readStore(): string | null {
  // Covers both a browser that denies access to the storage and a text that is not JSON.
  try {
    // A missing entry is parsed as the text null, so it gives the same result as a failure, and
    // ngOnInit goes on to the user's own store.
    return JSON.parse(localStorage.getItem(STORE_KEY) ?? 'null') as string | null;
  } catch {
    return null;
  }
}
