/*
 * Fills a home tile with the user's boards, sorted by title, and opens the board that is selected.
 * The base class brings the list and the template; this class gives the list its settings in
 * `init`.
 */
import { Component, inject } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import type { MissionDescription } from '@models/mission-description.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';

/** A tile with the boards on which the user works with others. */
@Component({ selector: 'app-kanbans-grid', imports: [AppGridComponent], schemas: WIDGET_SCHEMAS, template: WIDGET_TEMPLATE })
export class KanbansGridComponent extends HomeGridWidgetBase {
  private readonly missions = inject(MissionsService);

  /**
   * An empty list hides the tile on mobile, while on the web it stays and shows the empty state.
   */
  override async init(): Promise<void> {
    this.list.set({
      heading: 'PROJECTS',
      collectionName: 'missiondescriptions',
      filters: this.missions.getKanbanFilters(),
      sorts: [{ colId: 'title', sort: 'asc' }],
      hideIfEmpty: !this.isWeb,
      emptyState: 'kanban',
      emptyStateDescription: 'PROJECTSEMPTY',
    });
  }

  /**
   * Goes through the shared flow, which decides between page and modal.
   */
  protected override onSelected(board: MissionDescription): unknown {
    return this.utils.showKanban(board);
  }
}
