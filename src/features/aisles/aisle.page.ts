/** The missions of an aisle: what is to be done today, what was done, and what can be requested of others. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import { LocationsService } from '@core/services/locations/locations.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { Aisle } from '@models/aisle.model';
import type { Mission } from '@models/mission.model';
import type { MissionDescription } from '@models/mission-description.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';

/**
 * A mission with any other status, or with none, counts as open.
 */
const DONE = ['finished', 'archived'];

/** The list from which the page was opened; it recognises the page by these two fields. */
interface GridContext {
  currentAisleGrid?: unknown;
  currentAisleId?: string;
}

/**
 * Both list settings are computed signals, so a change of tab, aisle reference or tags gives new
 * settings without any call to rebuild them. The aisle record itself is needed only for its tags;
 * the missions are filtered by `aisleRef`, so they need not wait for it.
 */
@Component({
  selector: 'aisle-detail-page',
  host: { class: 'page' },
  imports: [AppGridComponent, PageHeaderComponent, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './aisle.page.html',
})
export class AisleDetailPageComponent extends BasePage {
  // Inputs
  readonly aisleRef = signal('');
  readonly locationRef = signal<string | undefined>(undefined);
  readonly title = signal<string | undefined>(undefined);
  readonly gridContext = signal<GridContext | undefined>(undefined);

  /**
   * Turns true when the first read of the aisle has ended, whether it succeeded or failed.
   */
  protected readonly isInit = signal(false);
  protected readonly canCreateService = this.permissions.canCreateService;
  protected readonly grid = viewChild<AppGridComponent>('missionList');
  /**
   * Null until it is read. The request list is therefore first filtered with undefined tags, and
   * again once the aisle arrives.
   */
  protected readonly aisle = signal<Aisle | null>(null);
  private readonly locations = inject(LocationsService);
  private readonly missions = inject(MissionsService);

  protected readonly missionSettings = computed<GridSettings>(() => {
    // Anything but the history tab counts as today, also when no tab is selected yet.
    const isToday = this.selectedTab()?.value !== 'history';
    // The lists depend on the language, and on the day.
    this.translate.version();
    const shared = { collectionName: 'missions', entityType: 'missions', displayType: 'card-list', emptyState: 'mission' };
    const aisleRef = this.aisleRef();
    // The history can grow long, so it is asked for in pages of 20.
    if (!isToday) {
      const filters = this.locations.getAisleHistoryFilter(aisleRef);
      return { ...shared, filters, sorts: [{ colId: '_ect', sort: 'desc' }], pageSize: 20, disableLoadingAnimation: true };
    }
    // The missions of the day are asked for in one page of up to 5000. They are ordered by status
    // first; within the same status, the latest `validFrom` comes first.
    return {
      ...shared,
      filters: this.locations.getAisleListFilter(aisleRef),
      pageSize: 5000,
      disableLoadingAnimation: true,
      sorts: [
        { colId: 'status', sort: 'asc' },
        { colId: 'validFrom', sort: 'desc' },
      ],
      headerFn: this.missions.getAisleHeaderFn(),
      gridExtraOptions: { collapsible: true, expandFirstItem: true },
      // A missing status becomes an empty text, which is not in `DONE`. Missions that are
      // finished, archived and without a status give 2.
      progressHandler: (missions: Mission[]) => missions.filter(({ status }) => DONE.includes(status ?? '')).length,
      showProgress: false,
    };
  });

  /**
   * Reads the aisle's tags and the translations, so it is worked out again when the aisle has been
   * read.
   */
  protected readonly requestSettings = computed<GridSettings>(() => ({
    collectionName: 'missiondescriptions',
    entityType: 'missiondescriptions',
    displayType: 'card-list-color',
    direction: 'horizontal',
    heading: this.translate.get('SERVICES'),
    forceHeading: true,
    showSeeAll: true,
    hideIfEmpty: true,
    hideTotal: true,
    showSearch: false,
    headerClickFn: () => this.onShowAllService(),
    filters: this.missions.getServiceAisleFilters(this.aisle()?.tags),
    sorts: this.missions.getServiceSorts(),
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set([
      { title: this.translate.get('TODAY'), value: 'today' },
      { title: this.translate.get('HISTORY'), value: 'history' },
    ]);
    // Must follow `tabs.set`, so that there are tabs to select from.
    this.initSelectedTab();
    const context = this.gridContext();
    // Writes into the caller's own object. With a copy, the list that opened the page would not
    // learn of it.
    if (context) Object.assign(context, { currentAisleGrid: this, currentAisleId: this.aisleRef() });
    // `initAisle` can run again without harm: it replaces the aisle and sets `isInit` to true once
    // more.
    this.keepRead(['aisles'], () => this.initAisle());
  }

  /** Reads the aisle. When that fails, the page still shows its missions, only without the forms that suit its tags. */
  private async initAisle(): Promise<void> {
    // There is no catch, so a failure still reaches the caller, and an aisle that was read earlier
    // stays in place.
    try {
      this.aisle.set(await firstValueFrom(this.broker.getById<Aisle>('aisles', this.aisleRef())));
    } finally {
      this.isInit.set(true);
    }
  }

  /**
   * Passes the same tag filter as the list in `requestSettings`, so both offer the same services.
   */
  protected readonly onShowAllService = async (): Promise<void> => {
    await this.utils.showServiceCreate(
      this.locationRef(),
      this.aisleRef(),
      this.missions.getServiceAisleFilters(this.aisle()?.tags),
    );
  };

  protected async onServiceSelect(service: MissionDescription): Promise<void> {
    // A second tap is dropped while the first is being handled. The `finally` below ends the
    // loading state even after a failure, otherwise the list would stay blocked.
    if (this.isLoading()) return;
    this.setLoading(true);
    try {
      await this.utils.afterShowServiceCreate(service, this.locationRef(), this.aisleRef());
    } finally {
      this.setLoading(false);
    }
  }

  protected onShowCode(): void {
    // Built from the inputs and not from the record, so the code can be shown before the aisle is
    // read, or when reading it failed.
    const place = { _id: this.aisleRef(), title: this.title(), locationRef: this.locationRef() };
    void this.utils.showHistoryCode(place, 'aisle');
  }

  protected async onMissionSelect(mission: Mission): Promise<void> {
    await this.utils.showMissionDetail({ mission });
    // Runs only after the mission detail has returned. The list may be absent by then, hence the
    // optional call.
    this.grid()?.clearSelection(true);
  }
}
