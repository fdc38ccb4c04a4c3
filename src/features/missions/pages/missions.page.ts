/*
 * Lists the user's missions in up to four tabs and opens the chosen one, on the web in a panel
 * beside the list and elsewhere through `showMissionDetail`. `getLists` builds the tabs from the
 * user's permissions. A chosen row reaches `open` directly, or by way of `judgeInTurn` in the tab
 * of missions to judge. On the web, `open` sets the mission, the way back to its row and the
 * resolver of its promise together, and `onCloseMission` uses all three to clear the panel, return
 * the focus and let the waiting caller go on.
 */
import type { TabChange } from '@shell/pages/base.page';
import { Component, ElementRef, afterNextRender, inject, signal, viewChild } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { rememberPlace } from '@helpers/page-focus';
import type { Mission } from '@models/mission.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { judgeInTurn } from '@shell/pages/judge-in-turn';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { verdictsOnAll } from '@shell/pages/mission-verdicts';
import { LIST_IMPORTS, LIST_SCHEMAS, LIST_TEMPLATE, type ListTab, TabbedListPage } from '@shell/pages/tabbed-list.page';
import { MissionQuickviewComponent } from './mission-quickview.component';

/** Columns that would be empty or the same in all rows of a list. */
const OPEN = ['description', 'type', 'tags', 'finishedDate', 'validated', 'score.value'];
const HIDDEN_COLUMNS: Partial<Record<string, string[]>> = {
  mymissions: OPEN,
  tovalidate: ['description', 'status', 'type', 'validated', 'tags'],
  actionplans: OPEN,
  history: ['description', 'status', 'duedate', 'tags'],
};

/** Columns that small screens show, too. */
const FIRST_COLUMNS = ['title', 'status', 'location', 'finishedDate', 'score.value', 'duedate'];

/** All missions of the user: those to do, those to judge, and finished ones. The chosen mission opens beside the list. */
@Component({
  selector: 'missions-page',
  imports: [LIST_IMPORTS, MissionQuickviewComponent, StoredTextPipe],
  schemas: LIST_SCHEMAS,
  template: `
    ${LIST_TEMPLATE}
    @if (selectedMission(); as mission) {
      <quickview-mission-page
        class="beside"
        role="region"
        tabindex="-1"
        [attr.aria-label]="[mission.title | storedText, mission.location?.title ?? mission.address].join(' ')"
        [item]="mission"
        [hideQuickView]="onCloseMission"
      />
    }
  `,
  styles: `
    .beside {
      --page-edge: 0px;
      outline: none;
      position: absolute;
      z-index: 11;
      inset-block: 0;
      inset-inline-end: 0;
      width: min(40rem, 100%);
      /* Leaves room for the small chat window in the corner. */
      padding-bottom: var(--page-end, 0px);
      background: var(--surface);
      box-shadow: 0 0 1.5rem rgb(26 26 46 / 0.18);
      animation: from-side calc(var(--motion) * 250ms) ease-out;
    }
    .beside ::ng-deep > * {
      --page-end: 0px;
    }
    @keyframes from-side {
      from {
        transform: translateX(100%);
      }
    }
  `,
  host: { '(keydown.escape)': 'onCloseMission()' },
})
export class MissionsPageComponent extends TabbedListPage {
  protected readonly title = 'MISSIONS';
  /** The mission that is open beside the list. The user can choose another one meanwhile. */
  protected readonly selectedMission = signal<Mission | null>(null);
  /**
   * Undefined while no mission is selected, because the template then has no panel. It is read as
   * an element, since the code needs it to check and set the focus.
   */
  private readonly panel = viewChild(MissionQuickviewComponent, { read: ElementRef<HTMLElement> });
  /** Finds the row from which the mission was opened. */
  private opener?: () => HTMLElement | null;
  /** Resolves the promise that `open` has returned. */
  private closed?: () => void;
  private readonly missions = inject(MissionsService);
  private readonly actions = inject(MissionRowActions);

  protected getLists(): ListTab[] {
    // Permissions are read when the tabs are built, so a tab that depends on them is either in the
    // returned list or left out altogether.
    const { missions, utils, permissions, authentication } = this;
    // The permission alone is not enough: the role check must pass as well before the tab with
    // to-dos is added.
    const hasTodos = permissions.canViewManagerHome && authentication.hasRoles(['todo', 'admin']);
    // Later spreads win. `settings` can override each default above it, and `more` replaces
    // `bulkActions` or `onSelected` as a whole instead of adding to them. The value also names the
    // stored grid state, so `history` gives `missions-history`; changing a value changes that name
    // and the lookup of hidden columns.
    const tab = (title: string, value: string, settings: GridSettings, more: Partial<ListTab['list']> = {}): ListTab => ({
      title,
      value,
      list: {
        settings: {
          collectionName: 'missions',
          ...this.tableOrCards,
          gridStateId: `missions-${value}`,
          hiddenFields: HIDDEN_COLUMNS[value],
          firstFields: FIRST_COLUMNS,
          showSearch: true,
          showFilters: true,
          emptyState: 'mission',
          multiple: true,
          keepSelection: true,
          showGlobalActions: true,
          ...settings,
        },
        bulkActions: [],
        // With `multiple` on, the selection can be an array. Then the result is false and nothing
        // opens; for a single mission it is the promise of `open`.
        onSelected: (mission: Mission | Mission[]) => !Array.isArray(mission) && this.open(mission),
        ...more,
      },
    });
    return [
      tab(
        'MYMISSIONS',
        'mymissions',
        {
          filters: missions.getMissionOngoingFilters(),
          sorts: missions.getMissionSorts(),
          advancedFiltersFields: missions.getMissionTodoAdvancedFiltersFields(),
          mapTransform: missions.getPendingTransform(),
          mapTransformAsync: true,
        },
        {
          bulkActions: [
            {
              text: 'ZUVEXABOOK',
              icon: 'mission',
              // Waits for the booking, and turns a missing result into null.
              work: async (chosen) => (await utils.bookMissions('book', chosen)) ?? null,
            },
            {
              text: 'SCHEDULE',
              icon: 'alarm',
              work: (chosen) => utils.scheduleMissions(chosen),
            },
            {
              text: 'UNBOOK',
              icon: 'unbook',
              work: async (chosen) => (await utils.bookMissions('unbook', chosen)) ?? null,
            },
          ],
          // Being a function, it looks up the actions when the list asks for them, not when the
          // tabs are built.
          rowActions: () => this.actions.get('assign', 'schedule', 'unbook') as GridSettings['secondaryActions'],
        },
      ),
      ...(permissions.canValidate
        ? [
            tab(
              'TOVALIDATE',
              'tovalidate',
              {
                filters: missions.getMissionToValidateFilters(),
                customFilter: missions.getMissionToValidateCustomFilter(),
                sorts: missions.getMissionFinishedSorts(),
                advancedFiltersFields: missions.getMissionToValidateAdvancedFiltersFields(),
              },
              {
                bulkActions: verdictsOnAll(utils, ''),
                // Judging starts from a single mission and gets the list along with it. The
                // callback returns the promise of `open`, so on the web whoever calls it can wait
                // until that mission is closed or replaced.
                onSelected: (mission: Mission | Mission[], list) =>
                  !Array.isArray(mission) && judgeInTurn(utils, mission, list, (next) => this.open(next)),
              },
            ),
          ]
        : []),
      ...(hasTodos
        ? [
            tab(
              'TODOPLURAL',
              'actionplans',
              { filters: missions.getActionPlanOngoingFilters(), sorts: missions.getMissionSorts() },
              {
                rowActions: () => this.actions.get('assign', 'schedule', 'unbook') as GridSettings['secondaryActions'],
              },
            ),
          ]
        : []),
      tab('HISTORY', 'history', {
        filters: missions.getMissionFinishedAllFilters(permissions),
        sorts: missions.getMissionFinishedSorts(),
        advancedFiltersFields: missions.getMissionFinishedAdvancedFiltersFields(),
      }),
    ];
  }

  /**
   * An arrow function, because the template passes it to the panel as an input and it must keep
   * its `this`. The Escape key and a change of tab call it too, even with no mission open. That
   * does no harm: the signal is null already, and resolving a promise twice has no effect.
   */
  protected readonly onCloseMission = (): void => {
    // Asked while the panel is still in the page, because an element that has been removed no
    // longer contains the focus.
    const isInside = this.panel()?.nativeElement.contains(document.activeElement);
    this.selectedMission.set(null);
    // The focus returns to the row only if it was in the panel. A user who has already moved on to
    // another part of the page stays there, and the list does not scroll.
    if (isInside) this.opener?.()?.focus({ preventScroll: true });
    this.closed?.();
  };

  /**
   * A mission from the former tab must not stay open beside the list of another one.
   */
  protected override onTab(event: TabChange): void {
    super.onTab(event);
    this.onCloseMission();
  }

  /** Resolves when the mission is closed, or another one is opened in its place. */
  private open(mission: Mission): Promise<unknown> {
    // Outside the web there is no panel, so its state stays untouched and the promise is that of
    // the detail view.
    if (!this.isWeb) return this.utils.showMissionDetail({ mission });
    // Must come before the new promise, which overwrites the resolver. If mission B is chosen
    // while A is open, the promise for A resolves here; without this line its caller would wait
    // forever.
    this.closed?.();
    // Taken before the focus moves into the panel, while the place in the list can still be found.
    this.opener = rememberPlace();
    this.selectedMission.set(mission);
    // The panel for a first mission exists only after the next render, so the focus has to wait
    // for it. The injector is passed because this runs outside an injection context.
    afterNextRender(() => this.panel()?.nativeElement.focus({ preventScroll: true }), { injector: this.injector });
    return new Promise<void>((resolve) => (this.closed = resolve));
  }
}
