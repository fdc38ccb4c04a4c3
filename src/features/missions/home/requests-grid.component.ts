/*
 * Describes a list of requests whose heading, colour and row filters depend on the inputs `mode`,
 * `includeRaised` and `canCreate`. `init` sets `createText` and then `list`; after rows have
 * loaded, `onDataLoaded` reads both to decide whether the empty state gets a button that starts a
 * request. That button and `onCreate` lead to the same dialog.
 */
import { Component, input } from '@angular/core';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { Row } from '@shell/lists/grid-inputs';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { firstValueFrom } from 'rxjs';
import { MissionWidget } from './mission-widget';

/** Open requests: those of the user's store, those that the user has made, or those that his groups answer. */
@Component({ selector: 'app-requests-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class RequestsGridComponent extends MissionWidget {
  readonly mode = input<'managerMode' | 'storeManagerMode'>();
  /** True only shows requests that the user has made, false only those of others. All if left out. */
  readonly includeRaised = input<boolean>();
  readonly canCreate = input(false);

  private get isManager(): boolean {
    return this.mode() === 'managerMode';
  }

  override async init(): Promise<void> {
    const { missions } = this;
    const [canCreate, isRaised] = [this.canCreate(), this.includeRaised()];
    // Both the input and the permission are needed. The resulting `createText` also serves
    // `onDataLoaded` as the sign that a request may be started.
    const canStart = canCreate && this.permissions.canCreateService;
    this.createText.set(canStart ? 'NEWREQUEST' : undefined);
    this.list.set({
      heading: this.isManager ? (isRaised ? 'REQUESTRAISEDS' : 'REQUESTRECEIVEDS') : 'REQUESTS',
      collectionName: 'missions',
      filters: missions.getRequestFilters(null, isRaised),
      sorts: this.sorts,
      advancedFiltersFields: missions.getRequestAdvancedFiltersFields(),
      secondaryActions: this.rowActions('assign', 'schedule', 'unbook', 'delete'),
      progressCss: this.isManager && canCreate ? 'dark' : 'royal',
      hideIfEmpty: !canCreate,
      emptyState: 'request',
      ...(canCreate && { emptyStateDescription: 'REQUESTEMPTY' }),
    });
  }

  /** The user can only make a request if there is a form for one. */
  protected override onDataLoaded(rows: Row[]): void {
    // The last check prevents another query once the button has been set.
    if (rows.length || !this.createText() || this.list()?.emptyStateHandler) return;
    const offered = {
      collectionName: 'missiondescriptions',
      filters: this.missions.getServiceFilters(),
      limit: 1,
      fields: ['_id'],
    };
    // One id is enough to know that a form exists. `update` keeps the rest of the description and
    // adds the button. If the reading fails, the empty state stays without a button and the user
    // sees no error.
    firstValueFrom(this.broker.getAll({ ...offered, include: [], noCount: true })).then(
      ([form]) =>
        form &&
        this.list.update((list) => ({ ...list, emptyStateButtonText: 'STARTNOW', emptyStateHandler: () => this.onCreate() })),
      (error: unknown) => this.log.error('Whether requests are offered is not known.', error),
    );
  }

  override onCreate(): unknown {
    return this.utils.showServiceCreate();
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'requests']);
    if (this.isWidget()) this.eventTracking.trackEvent('widgetRequestsTab');
  }

  protected override onFrameExpanded(isExpanded: boolean): void {
    this.trackFrame('widgetRequests', isExpanded);
  }
}
