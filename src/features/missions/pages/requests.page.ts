/*
 * Shows requests in three tabs, received, raised and finished, and lets users with the permission
 * create one. `getLists` makes the tabs with one helper that holds their common settings, and
 * passes in the filters and the few settings that differ. A chosen request goes to `open`, which
 * shows its detail at the side on the web and without a host elsewhere.
 */
import { Component, inject } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';

/** Columns that would be the same or empty in all rows. */
const SAME_IN_ALL = ['description', 'type', 'tags'];
/**
 * Hidden for open requests only; the tab HISTORY shows these and hides status and due date
 * instead.
 */
const ANSWERED = ['finishedDate', 'validated', 'score.value'];

/** Requests that the user has received, those that he has made, and finished ones. */
@Component({
  selector: 'requests-page',
  imports: [LIST_IMPORTS],
  schemas: LIST_SCHEMAS,
  template: LIST_TEMPLATE,
})
export class RequestsPageComponent extends TabbedListPage {
  protected readonly title = 'REQUESTS';
  /**
   * Decided once, when the page is created. Without the permission there is no action at all.
   */
  protected override readonly create = this.permissions.canCreateService
    ? { text: 'CREATEREQUEST', handler: () => this.utils.showServiceCreate() }
    : undefined;
  private readonly missions = inject(MissionsService);
  private readonly actions = inject(MissionRowActions);

  protected getLists(): ListTab[] {
    const { missions, session } = this;
    // The title serves three purposes: RECEIVED gives the value `received`, the grid state
    // `requests-RECEIVED`, and the choice of hidden columns. `settings` comes last, so a tab can
    // replace the sorting or the text of an empty list.
    const tab = (title: string, filters: Filters, settings: GridSettings = {}): ListTab => ({
      title,
      value: title.toLowerCase(),
      list: {
        settings: {
          collectionName: 'missions',
          ...this.tableOrCards,
          filters,
          sorts: missions.getRequestSorts(),
          gridStateId: `requests-${title}`,
          hiddenFields: [...SAME_IN_ALL, ...(title === 'HISTORY' ? ['status', 'duedate'] : ANSWERED)],
          showSearch: true,
          showFilters: true,
          firstFields: ['title', 'status', 'location', 'duedate', 'finishedDate'],
          editable: false,
          emptyState: 'request',
          emptyStateDescription: 'REQUESTEMPTY',
          advancedFiltersFields: missions.getRequestAdvancedFiltersFields(),
          ...settings,
        },
        // Looked up at each call, so the list gets the actions as they are then.
        rowActions: () => this.actions.get('assign', 'schedule', 'unbook', 'delete') as GridSettings['secondaryActions'],
        // A selection of several requests opens nothing.
        onSelected: (request: Mission | Mission[]) => !Array.isArray(request) && this.open(request),
      },
    });
    // Both groups of the history start with these two conditions.
    const past = [is('type', 'eq', 'service'), is('status', 'eq', 'finished')] as Filters[number];
    // Builds a new array for each field and leaves `past` unchanged. The history gets one group
    // for the creator and one for the owner, each with the id of the current user.
    const own = (field: string) => [...past, is(field, 'eq', session.userId)] as Filters[number];
    return [
      tab('RECEIVED', missions.getRequestFilters(null, false), { emptyStateDescription: 'REQUESTRECEIVEDEMPTY' }),
      tab('RAISED', missions.getRequestFilters(null, true)),
      tab('HISTORY', [own('creatorRef'), own('ownerRef')], {
        sorts: missions.getMissionFinishedSorts(),
        emptyStateDescription: 'REQUESTHISTORYEMPTY',
      }),
    ];
  }

  private open(mission: Mission): Promise<unknown> {
    // The side view needs the page element as its host. Elsewhere the empty object adds nothing,
    // and only the mission is passed.
    const atSide = this.isWeb ? { host: this.menuPageEl, modalClass: this.getWebQuickviewModalClass() } : {};
    return this.utils.showMissionDetail({ mission, ...atSide });
  }
}
