/** A mission beside the list in which it was chosen: its tasks, its results, or what has to be done. */
import { Component, computed, inject, input } from '@angular/core';
import { MissionsService } from '@core/services/missions/missions.service';
import type { Mission } from '@models/mission.model';
import { MissionDetailPageComponent } from './mission-detail.page';
import { MissionResultsPageComponent } from './mission-results.page';
import { MissionTodoPageComponent } from './mission-todo.page';

/**
 * Missions with one of these statuses open with their results, whoever looks at them.
 */
const DONE = ['finished', 'archived'];

@Component({
  selector: 'quickview-mission-page',
  imports: [MissionDetailPageComponent, MissionResultsPageComponent, MissionTodoPageComponent],
  template: `
    @for (mission of shown(); track mission._id) {
      @switch (kind()) {
        @case ('todo') {
          <mission-todo-page
            [mission]="mission"
            [isQuickview]="true"
            [isRightPanel]="isRightPanel()"
            (quickviewClosed)="onHideQuickView()"
          />
        }
        @case ('results') {
          <mission-results-page [mission]="mission" [isQuickview]="true" (quickviewClosed)="onHideQuickView()" />
        }
        @default {
          <mission-detail-page [mission]="mission" [isQuickview]="true" (quickviewClosed)="onHideQuickView()" />
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
      height: 100%;
      background: var(--page);
    }
  `,
})
export class MissionQuickviewComponent {
  /**
   * Null and undefined both become an empty list in shown, so the panel then renders no page at
   * all.
   */
  readonly item = input<Mission | null>();
  /**
   * Handed on to the to-do page alone; the other two pages have no such input here.
   */
  readonly isRightPanel = input(true);
  /** Closes the panel that contains this component. */
  readonly hideQuickView = input<() => unknown>();
  private readonly missions = inject(MissionsService);

  /** An array, so that each mission gets a new page. */
  protected readonly shown = computed(() => [this.item() ?? []].flat());
  /**
   * The type is asked first, so a finished to-do still opens as a to-do. After that a 'finished'
   * visit gives 'results', and a 'booked' one gives 'detail' unless it is to be reviewed.
   */
  protected readonly kind = computed(() => {
    const mission = this.item();
    if (mission?.type === 'todo') return 'todo';
    return mission && (DONE.includes(mission.status ?? '') || this.isMissionToReview(mission)) ? 'results' : 'detail';
  });

  /**
   * Lets a mission that is not done yet show its results page, where the answers can be checked
   * and sent.
   */
  isMissionToReview(mission: Mission): boolean {
    return this.missions.isToReview(mission);
  }

  /**
   * The container passes a function instead of listening to an output. Without one, closing does
   * nothing.
   */
  onHideQuickView(): void {
    this.hideQuickView()?.();
  }
}
