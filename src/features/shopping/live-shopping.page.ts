/** The page on which live shopping shows are planned, started, and watched again. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { SessionPlaceholder } from '@helpers/conditions/session-placeholders';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tooltip';
import { OutsideViewComponent } from '@kpis/outside-view.component';
import { is } from '@models/filters';
import type { LiveShopping } from '@models/live-shopping.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { openExportMenu } from '@shell/lists/export-menu';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/** In milliseconds: from its time on, a show stands in the history, but its host may be late. */
const LATEST_START = 6 * 3_600_000;
/**
 * At 20:00 a show planned for 15:00 may still begin, but one planned for 13:00 may not. A show
 * without a date counts as 1970 and so may not begin.
 */
const mayBegin = ({ date }: LiveShopping): boolean => new Date(date ?? 0).getTime() > Date.now() - LATEST_START;

/**
 * The upcoming and history tabs share one grid, whose settings are rebuilt at each change of tab.
 * The analytics tab shows an outside view in its place.
 */
@Component({
  selector: 'app-live-shopping-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [AppGridComponent, FullscreenButtonComponent, OutsideViewComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" (closed)="closeModal()">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'LIVESHOPPING' | translate }}
      @if (selectedTab()?.value === 'upcoming' && permissions.canManageLiveShopping) {
        <zux-button slot="end" color="app-color" (click)="onShowCreate($event)">{{ 'NEWLIVESHOPPING' | translate }}</zux-button>
      }
      <zux-tabs [tabs]="tabs()" [initialIndex]="selectedTabIndex()" (tabSelected)="onTab($event)" />
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (selectedTab()?.value === 'analytics') {
        <app-outside-view class="whole" path="Waitlist/LiveShopping" [title]="'LIVESHOPPING' | translate" />
      } @else {
        @for (settings of [selectedGridConfig()]; track settings) {
          <app-grid class="whole" [settings]="settings">
            <zux-tooltip slot="search-buttons" placement="bottom" [hoverable]="true" [content]="'EXPORT' | translate">
              <zux-icon-button icon="export" text="EXPORT" (click)="onExport($event)" />
            </zux-tooltip>
          </app-grid>
        }
      }
    </zux-ion-content>
  `,
  styles: '.whole { height: 100% }',
})
export class AppLiveShoppingPageComponent extends BasePage {
  protected override readonly tabsKeptAs = 'live-shopping.selectedTabIndex';
  /**
   * Undefined while the analytics tab is open, since no grid is drawn there. Callers have to allow
   * for that.
   */
  protected readonly grid = viewChild(AppGridComponent);
  /**
   * The template tracks this object by identity, so each `set` replaces the grid by a new one
   * instead of changing the inputs of the old one.
   */
  protected readonly selectedGridConfig = signal<GridSettings>({});

  override ngOnInit(): void {
    super.ngOnInit();
    // Each value is also the translation key of its title once it is in capitals. The template and
    // `updateGridConfig` compare with these values.
    const names = ['upcoming', 'analytics', 'history'];
    this.tabs.set(names.map((value) => ({ value, title: this.translate.get(value.toUpperCase()) })));
    this.initSelectedTab();
    // Has to follow the selection of the tab, because the settings are derived from it. The same
    // order holds in `onTab`.
    this.updateGridConfig();
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    this.updateGridConfig();
  }

  private updateGridConfig(): void {
    // Only the history differs. The analytics tab gets the settings of the upcoming shows, but
    // draws no grid with them.
    const isPast = this.selectedTab()?.value === 'history';
    const { utils } = this;
    // A permission that is not set counts as refused.
    const isEditable = this.permissions.canManageLiveShopping === true;
    // Upcoming shows are sorted with the nearest first, the history with the latest first. The
    // filter splits both at the current time. The button for an empty list is added only where a
    // show can be planned: spreading `false` adds nothing.
    this.selectedGridConfig.set({
      collectionName: 'liveshoppings',
      entityType: 'liveshoppings',
      displayType: 'card-grid',
      isOnlineOnly: true,
      scrollable: true,
      showSearch: true,
      showFilters: true,
      showGlobalActions: true,
      exportFileName: this.translate.get('LIVESHOPPING'),
      showFormEditTabs: false,
      editable: true,
      disableEdit: !isEditable,
      allowDelete: isEditable,
      hasDefaultQuickView: false,
      sorts: [{ colId: 'date', sort: isPast ? 'desc' : 'asc' }],
      filters: [[is('date', isPast ? 'lt' : 'gt', SessionPlaceholder.sessionDateNow)]],
      ...(!isPast && isEditable && { emptyStateActions: [{ text: 'NEWLIVESHOPPING', handler: () => this.grid()?.onCreate() }] }),
      secondaryActions: [
        {
          text: this.translate.get('LIVESHOPPINGURL'),
          icon: 'link',
          isVisible: mayBegin,
          handler: (event: LiveShopping) => utils.shareLiveShopping(event),
        },
        {
          text: this.translate.get('LAUNCHLIVESHOPPING'),
          icon: 'videocamera',
          // Launching needs the permission to broadcast as well as a start that is not too long
          // ago. The link above depends on the time alone. Both tests also apply in the history,
          // so a late host finds his show there and can still launch it.
          isVisible: (event: LiveShopping) => this.permissions.canBroadcast === true && mayBegin(event),
          separator: () => true,
          handler: (event: LiveShopping) => utils.launchLiveShopping(event),
        },
      ],
    });
  }

  protected onShowCreate(event: Event): void {
    // Creation is left to the grid. Without a grid the click has no effect.
    void this.grid()?.onCreate(event);
  }

  protected onExport(event: Event): void {
    // Passes the signal itself and not the grid that it holds at this moment.
    openExportMenu(this.grid, event);
  }
}
