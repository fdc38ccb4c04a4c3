/** A planner drags missions without a date from the list on the left into somebody's week. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, signal, viewChild } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { MissionsService } from '@core/services/missions/missions.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/tabs/zux-tabs';
import { getSlotAt } from '@grid/modes/calendar';
import type { CalendarSlot } from '@grid/modes/zux-grid-calendar';
import { endOfUnit } from '@helpers/dates';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import type { Many } from '@shell/lists/list-choice';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { MissionRowActions } from '@shell/pages/mission-row-actions';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';

/**
 * What `onDrop` reads from the event of the left grid: the mission that was dragged, and the point
 * where it was let go. `getSlotAt` needs that point to find the slot beneath it.
 */
interface Drop {
  item: Mission;
  x: number;
  y: number;
}

/**
 * The filter of both lists. They differ only in whether `duedate` must exist, so a mission that
 * receives a date stops matching the left list and starts matching the right one. Missions whose
 * status is null count as open, just as the booked ones do.
 */
const open = (isPlanned: boolean): Filters => [
  [is('type', 'inq', ['mission', 'todo']), is('status', 'inq', [null, 'booked']), is('duedate', 'exists', isPlanned)],
];
/**
 * The left grid's hit test while dragging and the id of the right grid must name the same element,
 * so both take it from here.
 */
const CALENDAR = 'calendarGrid';

/**
 * Two grids share the page: the unplanned missions on the left, which exist only in the calendar
 * tab, and the planned ones. A mission gets its date in one of two ways. Dropping it, or tapping a
 * date while missions are selected, leads to a slot and then to `schedule`. The button in the
 * header and the action of the list tab have no slot, so they hand the missions to
 * `utils.scheduleMissions`.
 */
@Component({
  selector: 'scheduler-page',
  host: { class: 'page' },
  imports: [AppGridComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="false">
      <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
      {{ 'SCHEDULER' | translate }}
      @if (isCalendar()) {
        <zux-button slot="end" color="app-color" [disabled]="!chosen().length" (click)="onScheduleChosen()">
          {{ 'SCHEDULE' | translate }}
        </zux-button>
      }
      <zux-tabs [tabs]="tabs()" [disabled]="isReading()" (tabSelected)="onTabSelected($event)" />
    </app-page-header>
    <div class="lists">
      @if (isCalendar()) {
        <app-grid
          #source
          class="source"
          [settings]="unplanned"
          (selected)="onMissionSelect($event)"
          (itemDropped)="onDrop($event)"
        />
      }
      <app-grid
        #planned
        [id]="calendarId"
        [settings]="main()"
        (selected)="onMissionSelect($event)"
        (calendarDateSelected)="onCalendarDateSelected($event)"
        (loadingChanged)="isReading.set($event)"
      />
    </div>
    @if (isLoading()) {
      <zux-loader size="large" class="fixed backdrop" />
    }
  `,
  styles: `
    .lists {
      display: flex;
      flex: 1;
      min-height: 0;
    }
    app-grid {
      flex: 1;
      min-width: 0;
      padding: var(--spacing-16) var(--spacing-16) calc(var(--spacing-16) + var(--page-end, 0px));
      overflow: auto;
    }
    .source {
      flex: none;
      width: 350px;
      container-type: inline-size;
      border-inline-end: var(--border-width-01) solid var(--line);
      user-select: none;
      --row-picture: none;
    }
    /* In a low or narrow window, the calendar is below the list. */
    @media (max-width: 60rem) {
      .lists {
        flex-direction: column;
        overflow: auto;
      }
      app-grid {
        flex: none;
        height: 30rem;
      }
      .source {
        width: auto;
        height: 15rem;
        border-inline-end: 0;
        border-block-end: var(--border-width-01) solid var(--line);
      }
    }
  `,
})
export class SchedulerPageComponent extends BasePage {
  protected readonly calendarId = CALENDAR;
  /**
   * Follows the loading of the right grid and disables the tabs meanwhile, so its display type
   * does not change in the middle of a read.
   */
  protected readonly isReading = signal(false);
  /**
   * False as long as no tab is selected. It decides whether the left grid is rendered and which
   * settings the right one gets.
   */
  protected readonly isCalendar = computed(() => this.selectedTab()?.value === 'calendar');
  /** Missions that are selected on the left are all put on the same date. */
  protected readonly chosen = computed(() => {
    // The selection may be something other than a list, and in the list tab there is no left grid
    // at all. Both cases count as nothing chosen, which also keeps the button in the header
    // disabled.
    const selection: unknown = this.source()?.selection;
    return Array.isArray(selection) ? (selection as Mission[]) : [];
  });

  private readonly missions = inject(MissionsService);
  private readonly actions = inject(MissionRowActions);
  private readonly source = viewChild<AppGridComponent>('source');
  private readonly planned = viewChild.required<AppGridComponent>('planned');

  /**
   * A plain object, since nothing in it depends on the tab. It calls `this.actions` while the
   * fields are being initialised, so that field has to stay declared above this one. Missions of
   * equal priority are ordered by `_ect`, the highest first.
   */
  protected readonly unplanned: GridSettings = {
    collectionName: 'missions',
    filters: open(false),
    sorts: [
      { colId: 'priority', sort: 'desc' },
      { colId: '_ect', sort: 'desc' },
    ],
    showSearch: true,
    allowDragging: true,
    draggingHitTestElementId: CALENDAR,
    scrollable: true,
    showActionsAsMore: true,
    emptyState: 'mission',
    emptyStateDescription: 'ALLPLANNED',
    multiple: true,
    keepSelection: true,
    secondaryActions: this.actions.get('schedule', 'assign'),
  };

  /**
   * Built again when the tab changes. In the calendar tab it gives a week that does not scroll by
   * itself and has no selection of several. In the list tab it gives scrolling cards, and the
   * spread adds the multiple selection with its action. Spreading `false` adds nothing.
   */
  protected readonly main = computed<GridSettings>(() => ({
    collectionName: 'missions',
    entityType: 'missions',
    filters: open(true),
    sorts: [{ colId: 'duedate', sort: 'asc' }],
    displayType: this.isCalendar() ? 'calendar' : 'card-list',
    calendarDateField: 'duedate',
    calendarDefaultView: 'week',
    calendarShowResourcesView: true,
    calendarPreventMove: true,
    showSearch: true,
    scrollable: !this.isCalendar(),
    emptyState: 'mission',
    emptyStateDescription: 'MISSIONEMPTY',
    ...(!this.isCalendar() && {
      multiple: true,
      keepSelection: true,
      showGlobalActions: true,
      globalActions: [
        {
          text: () => this.translate.get('SCHEDULE'),
          icon: 'alarm',
          // What `scheduleMissions` returns is selected again in the grid, so that the planner can
          // go on with those missions. An empty result leaves the selection alone.
          handler: async (chosen) => {
            const refused = await this.utils.scheduleMissions(chosen as Many<Mission>);
            if (refused) this.planned().choose(refused);
          },
        },
      ],
    }),
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    // The tabs are set before `initSelectedTab` is called, so that it has something to select
    // from.
    this.tabs.set([
      { title: this.translate.get('CALENDAR'), value: 'calendar' },
      { title: this.translate.get('LIST'), value: 'list' },
    ]);
    this.initSelectedTab();
  }

  /**
   * Opens the detail for a single mission only. With multiple selection the event can carry a
   * list, which `chosen` reads from the grid instead, and undefined is ignored.
   */
  protected onMissionSelect(mission: EntityBase | EntityBase[] | undefined): void {
    if (mission && !Array.isArray(mission))
      void this.utils.showMissionDetail({ mission, modalClass: this.getWebQuickviewModalClass() });
  }

  protected async onScheduleChosen(): Promise<void> {
    await this.utils.scheduleMissions(this.chosen());
  }

  /** Puts the selected missions on the date that the planner taps. */
  protected async onCalendarDateSelected(slot: unknown): Promise<void> {
    // One after the other: a mission is sent when the one before it is done. The list is taken
    // from the signal once, before the first request. With nothing chosen, a tap does nothing.
    for (const mission of this.chosen()) await this.schedule(mission, slot as CalendarSlot);
  }

  protected async onDrop(drop: unknown): Promise<void> {
    const { item, x, y } = drop as Drop;
    // A drop at a point without a slot ends here, and the mission stays in the left list.
    const slot = getSlotAt(this.planned().gridEl, x, y);
    if (slot) await this.schedule(item, slot);
  }

  /** Plans a mission. It leaves the list only when the backend has accepted that. */
  private async schedule(mission: Mission, { date, ownerRef, isWholeDay }: CalendarSlot): Promise<void> {
    // Checked before anything is sent, so a mission that cannot be scheduled costs a message and
    // no request. When several are being planned, the loop goes on with the next one.
    if (!this.missions.isSchedulable(mission)) {
      return void this.dialog.toast({ message: 'NOTSCHEDULABLE', cssClass: 'danger', position: 'top', closable: false });
    }
    // Both requests run within one busy phase. A slot at 14:00 is sent as 14:00, while a slot for
    // a whole day is sent as the end of that day.
    await this.busy(async () => {
      // A mission of a day is not late before its evening.
      await firstValueFrom(this.missions.schedule(mission, (isWholeDay && endOfUnit(date, 'day')) || date));
      // A slot without an `ownerRef` belongs to nobody in particular, so the mission keeps its
      // owner. It also does so when the planner may not assign, though the date is set all the
      // same. The assignment comes second and is not sent if the scheduling fails.
      const isOfAnother = ownerRef && ownerRef !== mission.ownerRef;
      if (isOfAnother && this.permissions.canAssign) await firstValueFrom(this.missions.assign(mission, { _id: ownerRef }));
    });
  }
}
