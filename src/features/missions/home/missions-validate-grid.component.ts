/*
 * Sets up a list of missions awaiting a verdict, which needs no position and so is filled at once.
 * Choosing a mission does not just open it but starts a round through the list it was chosen from.
 */
import { Component } from '@angular/core';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { judgeInTurn } from '@shell/pages/judge-in-turn';
import { MissionWidget } from './mission-widget';

/** Missions that others have finished and the user has to approve or reject. */
@Component({
  selector: 'app-missions-validate-grid',
  imports: [AppGridComponent],
  schemas: WIDGET_SCHEMAS,
  template: WIDGET_TEMPLATE,
})
export class MissionsValidateGridComponent extends MissionWidget {
  override async init(): Promise<void> {
    const { missions } = this;
    this.list.set({
      heading: 'TOVALIDATE',
      collectionName: 'missions',
      progressCss: 'success',
      filters: missions.getMissionToValidateFilters(null, true, false, true),
      customFilter: missions.getMissionToValidateCustomFilter(),
      sorts: missions.getMissionFinishedSorts(),
      advancedFiltersFields: missions.getMissionToValidateAdvancedFiltersFields(),
      emptyState: 'mission',
      emptyStateDescription: 'MISSIONEMPTY',
    });
  }

  protected override onSelected(mission: Mission): unknown {
    // Can be undefined, in which case the selection is still tracked but nothing opens.
    const grid = this.grid();
    // The mission may have been chosen in the full list, which is open in a dialog.
    const list = grid?.modal?.componentInstance?.grid?.() ?? grid;
    this.eventTracking.trackMissionSelectEvent('missionOpenValidate', mission);
    // The callback uses `super` to open the details directly. Calling this class's own method
    // would track the event again and start a round within the round.
    return list && judgeInTurn(this.utils, mission, list, async (next) => super.onSelected(next));
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'requests']);
  }
}
