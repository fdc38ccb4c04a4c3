/*
 * Fills the inherited `list` with a description of the poll rows, whose filters, sorts, subquery
 * and transform all come from `missions`; the grid component displays what it says. A click on a
 * row goes through the base class and is then tracked as a poll selection.
 */
import { Component } from '@angular/core';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { MissionWidget } from './mission-widget';

/** Polls that the user can answer, or has begun. */
@Component({ selector: 'app-polls-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class PollsGridComponent extends MissionWidget {
  override async init(): Promise<void> {
    const { missions } = this;
    // On the web an empty list stays visible with its empty state; elsewhere `hideIfEmpty` is
    // true.
    this.list.set({
      heading: 'POLLS',
      collectionName: 'missions',
      filters: missions.getPollFilters(),
      sorts: missions.getPollSorts(),
      subQuery: missions.getPollSubquery(),
      mapTransform: missions.getPollTransform(),
      mapTransformAsync: true,
      advancedFiltersFields: missions.getPollAdvancedFiltersFields(),
      secondaryActions: this.rowActions('unbook'),
      mainColumnHeader: 'POLL',
      hideIfEmpty: !this.isWeb,
      progressCss: 'energized',
      emptyState: 'poll',
    });
  }

  protected override onSelected(poll: Mission): unknown {
    // The result is passed on without being awaited, so the event is tracked even while the page
    // is still opening.
    const opening = super.onSelected(poll);
    this.eventTracking.trackMissionSelectEvent('poll', poll);
    return opening;
  }

  protected override onHeadingClicked(): void {
    this.clearInAppBadge(['available', 'polls']);
  }
}
