/*
 * Supplies the home page with a horizontal list of the user's ongoing courses. The base class
 * provides the template and the list signal, `init` fills that signal with the settings, and a tap
 * on a card comes back through `onSelected`. Changed or rated courses refresh the list.
 */
import { Component, inject } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import { courseFilters } from '@core/services/learning/plan-filters';
import { lessonAvailableFrom } from '@helpers/availability';
import type { Course } from '@models/course.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { HomeGridWidgetBase, WIDGET_SCHEMAS, WIDGET_TEMPLATE } from '@shell/pages/home-grid-widget';
import { merge } from 'rxjs';

/** The courses that the user has to do, overdue ones first. */
@Component({
  selector: 'app-courses-grid',
  imports: [AppGridComponent],
  schemas: WIDGET_SCHEMAS,
  template: WIDGET_TEMPLATE,
  styles: ':host { --slide: auto }',
})
export class CoursesGridComponent extends HomeGridWidgetBase {
  protected override readonly defaultDisplayType = 'card-sticky';
  private readonly statistics = inject(CourseStatistics);

  override ngOnInit(): void {
    super.ngOnInit();
    const { utils } = this;
    this.addSubscription<unknown>(merge(utils.coursesUpdated$, utils.courseRated$), () => this.refresh());
  }

  /**
   * Replaces the settings as a whole. An empty list disappears on the phone, while on the web it
   * stays and shows the empty state.
   */
  override async init(): Promise<void> {
    this.list.set({
      heading: 'COURSES',
      collectionName: 'courses',
      entityType: 'courses',
      direction: 'horizontal',
      displayTypeInModal: 'card-course-row',
      pageSize: 1000,
      framedPageSize: 1000,
      filters: courseFilters(this.session.userId ?? ''),
      mapTransformAsync: true,
      hideIfEmpty: !this.isWeb,
      isOnlineOnly: true,
      mapTransform: this.statistics.getCourseTransformAsync('ongoing', true),
      emptyState: 'courses',
      emptyStateDescription: 'EMPTY_TEXT_COURSES_YET',
    });
  }

  /**
   * A value from `lessonAvailableFrom` means that the course cannot be opened yet, so the tap does
   * nothing.
   */
  protected override onSelected(course: Course): unknown {
    return lessonAvailableFrom(course.plan, course.assignmentDate) ? undefined : this.utils.showCourseDetail({ course });
  }
}
