/** Courses and lessons that are recommended to the learner, above his own courses. Hidden if there are none. */
import { Component, computed, inject, viewChild } from '@angular/core';
import type { PagedResult } from '@core/data/broker-options';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { is } from '@models/filters';
import type { PlanRecommendation } from '@models/plan-recommendation.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';

@Component({
  selector: 'app-learning-recommendations-grid',
  imports: [AppGridComponent],
  template: '<app-grid [settings]="settings()" (selected)="onSelect($event)" />',
})
export class AppLearningRecommendationsGridComponent {
  /**
   * The grid stands in the template without a condition, so it exists after the first rendering.
   * Reading it earlier throws.
   */
  private readonly grid = viewChild.required(AppGridComponent);
  private readonly utils = inject(UtilsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);

  /**
   * Computed because the heading is translated text: a change of `translate.version()` builds the
   * settings again.
   */
  protected readonly settings = computed<GridSettings>(() => {
    this.translate.version();
    return {
      collectionName: 'plans_recommendations',
      displayType: 'card-recommendation',
      direction: 'horizontal',
      entityType: 'plansorlessons',
      emptyState: 'courses',
      heading: this.translate.get('AIRECOMMANDATION'),
      forceHeading: true,
      hideToolbar: true,
      hideIfEmpty: true,
      hideTotal: true,
      showSearch: false,
      isOnlineOnly: true,
      sorts: [{ colId: 'order', sort: 'asc' }],
      filters: [[is('userRef', 'eq', this.session.userId)]],
      // Recommended courses may have been deleted since.
      mapTransform: ({ data }: PagedResult<PlanRecommendation>) => {
        // The count is taken from the filtered rows so that both agree: five recommendations of
        // which one has lost its plan give four rows and a count of 4.
        const shown = data.filter(({ plan }) => plan);
        return { data: shown, count: shown.length };
      },
    };
  });

  /**
   * Called by the trainings page together with the refresh of its other lists.
   */
  refresh(): Promise<unknown> {
    return this.grid().refresh();
  }

  /**
   * Opens the plan of the row. If the recommendation names a lesson, only its id is passed along,
   * in the shape of a lesson; otherwise null says that the whole course is meant.
   */
  protected async onSelect(row?: PlanRecommendation | null): Promise<void> {
    if (!row?.plan) return;
    const recommendedLesson = row.lessonRef ? { _id: row.lessonRef } : null;
    await this.utils.showPlan(row.plan._id, { recommendedLesson });
  }
}
