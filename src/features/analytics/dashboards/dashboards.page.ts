/** All dashboards that the user may see. On the phone, one opens on a page of its own; at the desktop, in the place of the list. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, output, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { EntityAction } from '@helpers/actions';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import { DashboardService } from '@kpis/dashboard.service';
import { Dashboard } from '@models/dashboard.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { firstValueFrom } from 'rxjs';
import type { InsightPlace } from './analytics-menu';

/**
 * The grid takes this one list as both its first fields and its visible fields, so a column added
 * here changes both settings. An entry should also be among the `fields` handed to the grid, which
 * is why `viewsCount` is appended there.
 */
const COLUMNS = ['title', 'publishedUsers', 'creator', 'viewsCount', '_lmt', '_ect'];

@Component({
  selector: 'app-dashboards-page',
  imports: [AppGridComponent, FullscreenButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [class.main]="isWeb" [centerTitle]="false">
        @if (isWeb) {
          <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        } @else {
          <zux-icon-button slot="start" icon="left" text="CLOSE" (click)="goBack()" />
        }
        {{ (place() === 'ALL' ? 'MYDASHBOARDS' : place()) | translate }}
        @if (canCreate) {
          <zux-button slot="end" color="app-color" [disabled]="isLoading()" (click)="onCreate()">
            <zux-icon slot="start" name="plus" size="small" />
            {{ 'NEWDASHBOARD' | translate }}
          </zux-button>
        }
      </zux-navbar>
    </zux-header>
    <zux-ion-content class="page-body">
      <app-grid [settings]="list()" (selected)="open($event)" />
      @if (isLoading()) {
        <zux-loader size="large" class="absolute" />
      }
    </zux-ion-content>
  `,
  styles: ':host { display: flex; flex-direction: column; height: 100%; background: var(--page) }',
})
export class DashboardsPageComponent extends BasePage {
  /**
   * Selects the filter set and the page title. `ALL` is titled with the key MYDASHBOARDS, while
   * the other values serve as translation keys themselves, so a new place needs a translation as
   * well as an entry in the filter map of `list`.
   */
  readonly place = input<InsightPlace>('ALL');
  /**
   * Emits on the web only; elsewhere `open` navigates instead and the parent hears nothing.
   */
  readonly opened = output<Dashboard>();

  /**
   * Field initialisers run from top to bottom: `canCreate` reads this value and `rowActions` reads
   * `canCreate`, so the three must keep this order.
   */
  protected readonly isWeb = this.coreConfig.isWeb();
  /** Charts can be added only on the web. */
  protected readonly canCreate = this.isWeb && this.permissions.canCreateDashboard;
  private readonly grid = viewChild(AppGridComponent);
  private readonly dashboards = inject(DashboardService);

  /**
   * Decided once, when the component is constructed. Without `canCreate` the list is empty, so the
   * views action disappears along with sharing and copying.
   */
  private readonly rowActions = this.canCreate
    ? ([
        {
          icon: 'share',
          // A function, so the translation is looked up when the label is asked for and not while
          // the page is being constructed.
          text: () => this.translate.get('SHARE'),
          isVisible: (row) => this.mayShare(row),
          handler: (row) => this.onShare(row),
        },
        {
          icon: 'duplicate',
          text: () => this.translate.get('ZUVEXACOPY'),
          forceInMoreMenu: () => true,
          handler: (row) => this.onCopy(row),
        },
        {
          icon: 'eye',
          text: () => this.translate.get('VIEWS'),
          forceInMoreMenu: () => true,
          handler: (row) => this.utils.showEntityActionPage(row, 'view', this.translate.get('VIEWS')),
        },
      ] satisfies EntityAction<Dashboard>[])
    : [];

  /**
   * Reads `place()`, so a change of place yields a new settings object for the grid.
   */
  protected readonly list = computed((): GridSettings => {
    const edition = this.coreConfig.getAppType();
    // Each entry is a function and only the chosen one is called: `CREATEDBYME` runs
    // `getMyDashboardFilters` and leaves the other two alone. For `ALL`, the edition 'quelm'
    // passes true, false; 'zuvexa' passes false, true; any other edition passes false twice.
    const filters = {
      ALL: () => this.dashboards.getDashboardFilters(edition === 'quelm', edition === 'zuvexa'),
      CREATEDBYME: () => this.dashboards.getMyDashboardFilters(),
      SHAREDWITHME: () => this.dashboards.getSharedDashboardFilters(),
    }[this.place()]();
    // Narrower than `mayShare`: owners and editors who are neither admin nor creator may share a
    // dashboard, but this rule does not let them edit or delete it.
    const mayChange = ({ creatorRef }: Dashboard): boolean => this.isAdmin || creatorRef === this.session.userId;
    return {
      collectionName: 'dashboards',
      entityType: 'dashboards',
      mainColumnHeader: 'DASHBOARDTITLE',
      showSearch: true,
      fields: [...Dashboard.getSimpleFields(), 'viewsCount'],
      firstFields: COLUMNS,
      visibleFields: COLUMNS,
      sorts: this.sorts,
      displayType: 'card-list',
      displayTypes: ['card-list', 'card-grid'],
      showFilters: this.isWeb,
      filters,
      secondaryActions: this.rowActions,
      editable: this.canCreate,
      showCreate: false,
      forceSelect: true,
      allowEditFn: mayChange,
      allowDeleteFn: mayChange,
      customViewsId: 'dashboards-grid',
      ...(this.canCreate && { emptyStateActions: [{ text: 'NEWDASHBOARD', handler: () => this.onCreate() }] }),
      afterUpsertFn: (saved: Dashboard) => this.utils.dashboardUpsert$.emit(saved),
      afterDeleteFn: (dashboard: Dashboard) => this.utils.dashboardDeleted$.emit(dashboard),
    };
  });

  /**
   * Shared by the grid's selection and the creation wizard. Either may deliver null, which leaves
   * the page as it is.
   */
  protected open(dashboard: Dashboard | null): void {
    if (!dashboard) return;
    if (this.isWeb) this.opened.emit(dashboard);
    else this.goTo(`dashboard/${dashboard._id}`);
  }

  protected async onCreate(): Promise<void> {
    await this.busy(async () => {
      const { DashboardWizard } = await import('./wizard');
      // A wizard that ends without a dashboard gives null or undefined; both reach `open` as null,
      // so nothing opens.
      this.open((await this.injector.get(DashboardWizard).showDashboardWizard()) ?? null);
    });
  }

  /**
   * A dashboard with `originalRef` can't be shared from here, even by an admin. Otherwise, with
   * creator u1, owner u2 and editors [u3], any of those three may share, and u4 only as an admin.
   * The default for `editorsRef` keeps the spread working when the field is undefined.
   */
  private mayShare({ creatorRef, ownerRef, editorsRef = [], originalRef }: Dashboard): boolean {
    return !originalRef && (this.isAdmin || [creatorRef, ownerRef, ...editorsRef].includes(this.session.userId ?? ''));
  }

  private async onShare({ _id }: Dashboard): Promise<void> {
    await this.busy(async () => {
      // The row supplies only the ID; what gets published is the dashboard read here.
      // `firstValueFrom` takes the first emission and then unsubscribes, and it rejects if the
      // stream completes without one.
      const whole = await firstValueFrom(this.broker.getById<Dashboard>('dashboards', _id));
      const { DashboardSharing } = await import('./sharing');
      if (whole) await this.injector.get(DashboardSharing).publishDashboard(whole);
    });
  }

  /** Copies a dashboard. It is read first, since lists have dashboards without their charts. */
  private async onCopy({ _id }: Dashboard): Promise<void> {
    await this.busy(async () => {
      const whole = await firstValueFrom(this.broker.getById<Dashboard>('dashboards', _id));
      // An empty result ends the copy quietly, before the actions module is loaded.
      if (whole) await (await this.actions()).copy(whole);
    });
  }

  /**
   * The class is itself the injection token, so the import must finish before the injector can be
   * asked for it. Loading it on demand keeps the module out of this page's static imports.
   */
  private async actions() {
    const { DashboardActions } = await import('./dashboard-actions');
    return this.injector.get(DashboardActions);
  }
}
