/*
 * Joins several kinds of open missions into one list by spreading four sets of filters from
 * `missions` into a single array. A click on a row opens the mission's detail page directly, while
 * heading clicks and frame changes clear a badge or are tracked.
 */
import { Component } from '@angular/core';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { MissionWidget } from './mission-widget';

/** Missions and to-dos of store managers. */
@Component({ selector: 'app-todos-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class TodosGridComponent extends MissionWidget {
  override async init(): Promise<void> {
    const { missions } = this;
    // The button of the empty state is spread in only if the user can open `activity`. Otherwise
    // both of its keys are absent, and the empty state has its text alone.
    this.list.set({
      heading: 'MISSIONS',
      collectionName: 'missions',
      sorts: missions.getMissionSorts(),
      progressCss: 'info',
      // Some to-dos are for the manager of a store, whoever that is.
      filters: [
        ...missions.getMissionTodoFilters({ showCreated: true }),
        ...missions.getActionPlanOngoingFilters(),
        ...missions.getMissionStepFilters(),
        ...missions.getMissionFreeFilters(),
      ],
      advancedFiltersFields: missions.getMissionTodoAdvancedFiltersFields(),
      mapTransform: missions.getPendingTransform(),
      mapTransformAsync: true,
      secondaryActions: this.rowActions('assign', 'schedule', 'unbook'),
      emptyState: 'mission',
      emptyStateDescription: 'MISSIONEMPTY',
      ...(this.directory.canOpen('activity') && {
        emptyStateButtonText: 'SEEHISTORY',
        // The web shows the history as a tab of `missions`, other layouts as a tab of `activity`.
        emptyStateHandler: () => this.goTo(this.isWeb ? 'missions' : 'activity', { activeTab: 'history' }),
      }),
    });
  }

  /**
   * Does not call the base class: `showMissionDetail` picks the page by the type and status of the
   * mission.
   */
  protected override onSelected(mission: Mission): unknown {
    return this.utils.showMissionDetail({ mission });
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'todos']);
    if (this.isWidget()) this.eventTracking.trackEvent('widgetMissionsTab');
  }

  protected override onFrameExpanded(isExpanded: boolean): void {
    this.trackFrame('widgetMissions', isExpanded);
  }
}
