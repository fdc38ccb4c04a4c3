/**
 * All results at the desktop: dashboards, pages of other services, stores and people. A menu beside them replaces that of the client. The
 * user comes back to what he had open last.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { isDarkTheme } from '@helpers/colors';
import '@design-system/widgets/menus/zux-side-menu';
import type { SideMenuLogo } from '@design-system/widgets/menus/zux-side-menu';
import { DashboardService } from '@kpis/dashboard.service';
import type { Dashboard } from '@models/dashboard.model';
import { AccountMenu } from '@shell/menus/account-menu';
import { BasePage } from '@shell/pages/base.page';
import { lateCode } from '@shell/pages/late-code';
import type { GuardedPage } from '@shell/routing/routes';
import { firstValueFrom } from 'rxjs';
import { TableauPageComponent } from '../outside/tableau.page';
import { AppUsersPageComponent } from '../people/users.page';
import { SalesaiPageComponent } from '../sales/sales-rules.page';
import { StoresPerformancePageComponent } from '../stores/stores-performance.page';
import { type InsightPlace, PLACES, type Shown, bottomItemsOf, maySeeSalesRules, topItemsOf } from './analytics-menu';
import { AppDashboardPageComponent } from './dashboard.page';
import { DashboardsPageComponent } from './dashboards.page';

/** The ends of the session's keys that store what is open. */
const KEPT = ['currentPage', 'title', 'tableauPath', 'dashboardId'] as const;
/**
 * For example, currentPage is stored under dashboards.currentPage.
 */
const keyOf = (name: (typeof KEPT)[number]): string => `dashboards.${name}`;
/**
 * The number of dashboards that are fetched for the menu, those changed last.
 */
const LATEST = 5;
/**
 * Keys for the translate pipe. Whichever of them is pressed, the same help window opens.
 */
const QUESTIONS = ['DASHBOARDFAQ1', 'DASHBOARDFAQ2', 'DASHBOARDFAQ3', 'READMORE'];

/**
 * The list of dashboards is part of the page all the time and just gets the class "away" while
 * something else is open, so it keeps its state. The other pages are created by the switch when
 * they are needed. The loop over a single id makes Angular build a new dashboard component when
 * the id changes, instead of passing another id to the old one.
 */
@Component({
  selector: 'app-insights-page',
  host: { class: 'page with-menu' },
  imports: [
    AppDashboardPageComponent,
    AppUsersPageComponent,
    DashboardsPageComponent,
    SalesaiPageComponent,
    StoresPerformancePageComponent,
    TableauPageComponent,
    TranslatePipe,
  ],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="both">
      <zux-side-menu
        class="menu"
        [logoItem]="logo()"
        [topItems]="topItems()"
        [bottomItems]="bottomItems()"
        [helpCenterOptions]="helpCenterOptions"
        [hideSearch]="true"
        (logoClicked)="show({ page: 'mydashboards' })"
      >
        @if (questions.length) {
          <details class="questions" open>
            <summary>
              {{ 'FAQ' | translate }}
              <zux-icon name="arrow-down" size="small" />
            </summary>
            @for (question of questions; track question) {
              <button (click)="onOpenFAQ()">{{ question | translate }}</button>
            }
          </details>
        }
      </zux-side-menu>
      <div class="content">
        <app-dashboards-page
          [class.away]="shown().page !== 'mydashboards'"
          [place]="listed()"
          (opened)="show({ page: 'dashboard', id: $event._id, title: $event.title })"
        />
        @switch (shown().page) {
          @case ('tableau') {
            @defer (when code.tableau()) {
              <tableau-page [id]="shown().id" />
            }
          }
          @case ('users') {
            @defer (when code.users()) {
              <app-users-page />
            }
          }
          @case ('locations') {
            @defer (when code.stores()) {
              <stores-performance-page />
            }
          }
          @case ('salesai') {
            @defer (when code.sales()) {
              <salesai-page />
            }
          }
          @case ('dashboard') {
            @for (id of [shown().id]; track id) {
              @defer (when code.dashboard()) {
                <app-dashboard-page
                  #dashboard
                  [dashboardId]="id"
                  (missed)="onMissed()"
                  (duplicated)="show({ page: 'dashboard', id: $event._id, title: $event.title })"
                />
              } @placeholder {
                <zux-loader size="large" class="absolute" />
              }
            }
          }
        }
      </div>
    </div>
  `,
  styleUrl: './insights.page.css',
})
export class InsightsPageComponent extends BasePage implements GuardedPage {
  private readonly dashboards = inject(DashboardService);
  protected readonly helpCenterOptions = inject(AccountMenu).getMenuHelpCenterOptions();
  /**
   * Without a help desk the list is empty, and the template leaves out the whole block.
   */
  protected readonly questions = inject(CoreConfigConstants).helpDeskHost ? QUESTIONS : [];
  /**
   * Conditions for the defer blocks of the template. The page components must not be used
   * elsewhere in this class, or Angular would load them together with this page; for that reason
   * the open dashboard is queried by its template name and typed as a GuardedPage.
   */
  protected readonly code = {
    tableau: lateCode(() => import('../outside/tableau.page')),
    users: lateCode(() => import('../people/users.page')),
    stores: lateCode(() => import('../stores/stores-performance.page')),
    sales: lateCode(() => import('../sales/sales-rules.page')),
    dashboard: lateCode(() => import('./dashboard.page')),
  };
  /** The open dashboard, which may have unsaved changes. */
  private readonly dashboard = viewChild<GuardedPage>('dashboard');

  /**
   * Has to be initialised before the list's place below, which reads it: for the list, the stored
   * title is the name of a place. Any other title, such as that of a dashboard, falls back to ALL.
   */
  protected readonly shown = signal<Shown>(remembered());
  /** Which dashboards the list shows. It stays the same while something else is open. */
  protected readonly listed = signal<InsightPlace>(PLACES.find((place) => place === this.shown().title) ?? 'ALL');
  private readonly recentDashboards = signal<readonly Pick<Dashboard, '_id' | 'title'>[]>([]);

  protected readonly topItems = computed(() => {
    // The result is dropped on purpose. The call makes the menu depend on the translations, so
    // that its texts are built again when they change.
    this.translate.version();
    return topItemsOf(this.authentication, this.recentDashboards(), this.shown(), this.listed(), {
      show: (shown, listed) => void this.show(shown, listed),
      leave: () => this.goToMainMenu(),
    });
  });
  protected readonly bottomItems = computed(() => {
    this.translate.version();
    return bottomItemsOf(this.permissions, this.shown(), (shown) => void this.show(shown));
  });
  protected readonly logo = signal<SideMenuLogo>(logoOf());

  override ngOnInit(): void {
    super.ngOnInit();
    // One function serves both events below, so the recent dashboards in the menu are read again
    // after a change as well as after a deletion.
    const read = this.keepRead(['dashboards'], () => this.fetchMostRecentDashboards());
    this.addSubscription(this.utils.dashboardUpsert$, read);
    this.addSubscription(this.utils.dashboardDeleted$, ({ _id }) => {
      if (this.shown().id === _id) this.onMissed();
      void read();
    });
    this.addSubscription(this.utils.toggleDarkMode$, () => this.logo.set(logoOf()));
    // The user may have lost this right since his last visit.
    if (this.shown().page === 'salesai' && !maySeeSalesRules(this.authentication)) this.onMissed();
  }

  /** False when the user wants to stay with his unsaved changes. */
  override async canDeactivate(): Promise<boolean> {
    // The base class is asked first, and the dashboard only if that agrees. Without an open
    // dashboard, or while its code is still loading, there is nothing to ask and the answer is
    // true.
    return (await super.canDeactivate()) && ((await this.dashboard()?.canDeactivate?.()) ?? true);
  }

  protected async show(shown: Shown, listed?: InsightPlace): Promise<void> {
    // Nothing may be changed before this answer, or the menu would already point elsewhere when
    // the user decides to stay.
    if (!(await this.canDeactivate())) return;
    // Must come before open(), which stores the listed place as the title when the list itself is
    // opened.
    if (listed) this.listed.set(listed);
    this.open(shown);
  }

  /** The dashboard was deleted, or is no longer shared with the user. */
  protected onMissed(): void {
    // Goes past show() and its question, since changes to a dashboard that is gone need no
    // decision.
    this.open({ page: 'mydashboards' });
  }

  protected onOpenFAQ(): void {
    void this.utils.showZendesk();
  }

  /**
   * Shows a page and stores it for the next visit, in the form that remembered() reads. Callers
   * have settled the matter of unsaved changes before.
   */
  private open(shown: Shown): void {
    this.shown.set(shown);
    const { page, id = '', title = page === 'mydashboards' ? this.listed() : '' } = shown;
    // Both ids start out blank and all four keys are written each time, so no id of an earlier
    // page is left behind. Tableau page 7, for instance, gives the path tableau/7 and a blank
    // dashboardId.
    const kept = { currentPage: page, title, tableauPath: '', dashboardId: '' };
    if (page === 'tableau') kept.tableauPath = `tableau/${id}`;
    if (page === 'dashboard') kept.dashboardId = id;
    for (const name of KEPT) localStorage.setItem(keyOf(name), kept[name]);
  }

  private goToMainMenu(): void {
    this.goTo('');
  }

  /**
   * Asks for no more than the id and title that the menu needs, newest change first, and without a
   * total count.
   */
  private async fetchMostRecentDashboards(): Promise<void> {
    const edition = this.coreConfig.getAppType();
    const latest = this.broker.getAll<Dashboard>({
      collectionName: 'dashboards',
      fields: ['_id', 'title'],
      include: [],
      limit: LATEST,
      noCount: true,
      filters: this.dashboards.getDashboardFilters(edition === 'quelm', edition === 'zuvexa'),
      sorts: [{ colId: '_lmt', sort: 'desc' }],
    });
    // Takes the first answer and ends the subscription. If the request fails, this line throws
    // before the signal is set, and the menu keeps the dashboards it had.
    this.recentDashboards.set(await firstValueFrom(latest));
  }
}

/**
 * Reads back what open() has stored. Blank and absent values both become undefined, and the order
 * of the names follows KEPT.
 */
function remembered(): Shown {
  const [page, title, path, dashboardId] = KEPT.map((name) => localStorage.getItem(keyOf(name)) || undefined);
  // The path tableau/7 gives the id 7. For the pages without an id, the blank dashboardId gives
  // undefined.
  const id = page === 'tableau' ? path?.split('/').pop() : dashboardId;
  // A tableau page or dashboard needs its id to be opened. When that is missing, or the page is
  // unknown or was never stored, the user gets the list.
  const isWhole =
    ['users', 'locations', 'salesai'].includes(page ?? '') || ((page === 'tableau' || page === 'dashboard') && Boolean(id));
  return isWhole ? { page: page as Shown['page'], id, title } : { page: 'mydashboards', title };
}

/**
 * The theme is looked up at the moment of the call, so the caller has to ask again after a switch.
 * Both forms of the logo need a file for each theme, such as insights_dark.svg.
 */
function logoOf(): SideMenuLogo {
  const theme = isDarkTheme() ? 'dark' : 'light';
  return { logoDefault: `assets/logo/insights_${theme}.svg`, logoHorizontal: `assets/logo/insights_horizontal_${theme}.svg` };
}
