/** The visits of all stores and their analysis, for head office. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import { menuEntry } from '@helpers/actions';
import { formatDate } from '@helpers/dates';
import { escapeMarkup } from '@helpers/escape-markup';
import { stateTitle } from '@helpers/record-states';
import { translateKey } from '@helpers/texts';
import { openActionSheet } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tooltip';
import type { FormPage } from '@forms/engine/form-options';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import type { WaitlistVisit } from '@models/waitlist-visit.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { openExportMenu } from '@shell/lists/export-menu';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { toForm } from './visit-form';
import { columnsOf } from './visit-tabs';
import { WaitlistUtilsService } from './waitlist-utils.service';

/**
 * ALL has no entry, so its view is undefined and the template shows the list of visits.
 */
const VIEWS: Record<string, string> = { VQANALYTICS: 'Waitlist/VirtualQueuing', VSANALYTICS: 'Waitlist/VirtualShopping' };

/**
 * With a path the analysis fills the page, without one the grid does. The two do not exist
 * together, so the grid is created anew when the user returns to ALL.
 */
@Component({
  selector: 'app-waitlist-analytics-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [AppGridComponent, FullscreenButtonComponent, OutsideViewComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" (closed)="closeModal()">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'VIRTUALQUEUING' | translate }}
      <zux-tooltip slot="end" placement="bottom" [hoverable]="true" [content]="'SHARE' | translate">
        <zux-icon-button icon="share" text="SHARE" (click)="onShare($event)" />
      </zux-tooltip>
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTabSelected($event)" />
    </app-page-header>
    <zux-ion-content class="page-body" [class.filled]="!view()">
      @if (view(); as path) {
        <app-outside-view class="whole" [path]="path" [title]="selectedTab()?.title ?? ''" />
      } @else {
        <app-grid class="whole" [settings]="settings">
          <zux-tooltip slot="search-buttons" placement="bottom" [hoverable]="true" [content]="'EXPORT' | translate">
            <zux-icon-button icon="export" text="EXPORT" (click)="onExport($event)" />
          </zux-tooltip>
        </app-grid>
      }
    </zux-ion-content>
  `,
  styles: '.whole { height: 100% }',
})
export class AppWaitlistAnalyticsPageComponent extends BasePage {
  protected override readonly tabsKeptAs = 'location-waitlist-analytics.selectedTabIndex';
  /**
   * Undefined while an analysis is shown, so its users have to allow for that.
   */
  protected readonly grid = viewChild(AppGridComponent);
  /**
   * Before a tab is selected the empty name finds nothing either, and the list is shown.
   */
  protected readonly view = computed(() => VIEWS[this.selectedTab()?.value ?? '']);
  private readonly waitlistUtils = inject(WaitlistUtilsService);
  /**
   * Either right is enough to edit visits. It is read once, when the page is created, and has to
   * stand above settings, which uses it.
   */
  private readonly runsQueues = this.permissions.canViewWaitlist || this.permissions.canViewVirtualShopping;

  protected readonly settings: GridSettings = {
    collectionName: 'waitlistZuvexaVisits',
    entityType: 'waitlistZuvexaVisits',
    isOnlineOnly: true,
    displayType: 'card-list',
    scrollable: true,
    mainColumnHeader: 'VISITS',
    formReadonlyTitle: 'VISIT',
    exportFileName: this.translate.get('VISITS'),
    hiddenFields: ['callScheduleType'],
    showSearch: true,
    showFilters: true,
    editable: true,
    disableEdit: !this.runsQueues,
    allowDelete: false,
    showFormEditTabs: false,
    sorts: this.utils.getDefaultSorts(),
    emptyStateDescription: 'WAITLISTEMPTYHISTORY',
    columns: [
      { title: 'LOCATION', width: 180, getValue: (visit: WaitlistVisit) => escapeMarkup(visit.location?.title ?? '') },
      { title: 'STATE', width: 120, getValue: (visit: WaitlistVisit) => translateKey(stateTitle('visit', visit) ?? '') },
      { title: 'CREATIONDATE', width: 150, getValue: ({ _ect }: WaitlistVisit) => formatDate(_ect ?? '', 'L LT') },
      ...columnsOf('SERVING'),
    ],
    // Holds even for users who may edit: a visit in the state COMPLETE is closed to changes.
    allowEditFn: (visit: WaitlistVisit) => visit.state !== 'COMPLETE',
    beforeUpsertFn: toForm,
    beforeShowReadonlyFormFn: toForm,
    // The list mixes visits of different stores, so no single store can say which questions apply.
    // The switches are therefore given here as turned on, and not read from a store's record.
    slidesTransform: (pages: FormPage[], readonly?: boolean) =>
      this.waitlistUtils.getWaitlistNoInfoSlidesTransform({
        activateWaitlist: true,
        activateBooking: true,
        activateBookingCallAndCollect: true,
        activateVideoCall: true,
        activatePhoneCall: true,
      })(pages, readonly),
    // saveVisit does the writing and gets the visit both as edited and as it was. Null is returned
    // whether or not it gave something back.
    beforeSaveFn: async (edited: WaitlistVisit, source: WaitlistVisit) => {
      const saved = await this.waitlistUtils.saveVisit(edited, source);
      // The location is taken from the edited visit, because the LOCATION column reads its title
      // and would be empty if the answer came without it. The grid may be gone by now, if the user
      // changed the tab during the saving.
      if (saved) this.grid()?.update({ ...saved, location: edited.location });
      return null;
    },
  };

  override ngOnInit(): void {
    super.ngOnInit();
    const { canViewWaitlistAnalytics, canViewVirtualShoppingAnalytics } = this.permissions;
    // A right that is false leaves false in the array, which the filter takes out. With the right
    // for VQANALYTICS alone, the tabs are ALL and VQANALYTICS.
    const names = ['ALL', canViewWaitlistAnalytics && 'VQANALYTICS', canViewVirtualShoppingAnalytics && 'VSANALYTICS'];
    // The value is also the key in VIEWS, so a tab that is renamed here needs its entry there
    // renamed too.
    this.tabs.set(names.filter((name) => name !== false).map((value) => ({ value, title: this.translate.get(value) })));
    // Comes after the tabs are set, so that the selection is made among the permitted ones.
    this.initSelectedTab();
  }

  protected onShare(event: Event): void {
    const { waitlistUtils } = this;
    // Link and iframe come from the same method, told apart by its argument. The work starts when
    // an entry is chosen, not when the menu opens.
    const entries = [
      menuEntry('STORELOCATORURL', 'link', () => waitlistUtils.getLocationWaitlistStoreLocator()),
      menuEntry('STORELOCATORQRCODE', 'qr-code', () => waitlistUtils.showLocationWaitlistStoreLocatorQRCode()),
      menuEntry('IFRAME', 'url', () => waitlistUtils.getLocationWaitlistStoreLocator(true)),
      menuEntry('WAITLISTALLCODES', 'download', () => this.onAllCodes(), { separator: true }),
    ];
    // currentTarget has to be read now, because the browser clears it once the event has been
    // handled.
    void openActionSheet(entries, '', {}, event.currentTarget as Element, event, 'below');
  }

  private async onAllCodes(): Promise<void> {
    // A failure goes to tellRefusal instead of leaving the menu entry with a rejected promise.
    await this.waitlistUtils.getLocationsWaitlistDoc().catch((error: unknown) => this.waitlistUtils.tellRefusal(error));
  }

  protected onExport(event: Event): void {
    // Hands over the query itself and not its present value, so the grid can be looked up when it
    // is needed.
    openExportMenu(this.grid, event);
  }
}
