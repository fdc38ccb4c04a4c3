/*
 * Lists visits that need a verdict, with the latest `_ect` first, and gives the rows two actions:
 * decline and approve. Both are built by `verdict`, which runs the matching method of `utils`
 * inside `busy`. The list is hidden when empty only if it is framed; on a page of its own it shows
 * the empty state.
 */
import { Component } from '@angular/core';
import type { EntityAction } from '@helpers/actions';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { MissionWidget } from './mission-widget';

/** Visits to stores that wait for approval. */
@Component({
  selector: 'app-visits-validate-grid',
  imports: [AppGridComponent],
  schemas: WIDGET_SCHEMAS,
  template: WIDGET_TEMPLATE,
})
export class VisitsValidateGridComponent extends MissionWidget {
  override async init(): Promise<void> {
    const { missions } = this;
    this.list.set({
      heading: 'TOVALIDATEVISIT',
      collectionName: 'missions',
      filters: missions.getVisitToValidateFilters(),
      sorts: [{ colId: '_ect', sort: 'desc' }],
      advancedFiltersFields: missions.getVisitToValidateAdvancedFiltersFields(),
      secondaryActions: [
        this.verdict('DECLINE', 'bg-danger light-to-dark', (visit) => this.utils.rejectMission(visit)),
        this.verdict('APPROVE', 'bg-app-color light-to-dark', (visit) => this.utils.validateMission(visit)),
      ],
      hideIfEmpty: this.isFramed(),
      progressCss: 'success',
      emptyState: 'mission',
      emptyStateDescription: 'MISSIONEMPTY',
    });
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'requests']);
  }

  /**
   * The text is a function, so it is translated when it is asked for and not when the list is
   * described. The `async` wrapper turns an error that the handler throws at once into a rejected
   * promise, so `busy` is given a promise in either case.
   */
  private verdict(text: string, cssClass: string, handler: (visit: Mission) => unknown): EntityAction<Mission> {
    return { text: () => this.translate.get(text), cssClass, handler: (visit) => this.busy(async () => handler(visit)) };
  }
}
