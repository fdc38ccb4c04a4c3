/** Shows the courses of a user in a list. */
import { Injectable, inject } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { Course } from '@models/course.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { courseTitles } from '../courses/course-lists';

@Injectable({ providedIn: 'root' })
export class LearnerFlows {
  private readonly statistics = inject(CourseStatistics);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  /** `isEditable`: whether the courses can be opened from the list. */
  async showUserCourses({ _id, firstName }: { _id: string; firstName?: string | null }, isEditable = false): Promise<unknown> {
    const items = await this.utils.loadOrTell(() => firstValueFrom(this.statistics.getCoursesWithLessonsFinishedCount([_id])));
    if (!items) return undefined;
    const tab = (value: string, isDone: boolean) => ({
      title: this.translate.get(value.toUpperCase()),
      value,
      filterItemsFn: ({ finished }: { finished: boolean }) => finished === isDone,
    });
    const name = firstName || this.translate.get('ZUVEXAUSER', { smart_count: 1 });
    return this.utils.showEntityGrid({
      items,
      showSearch: false,
      multiple: false,
      readonly: !isEditable,
      hideSave: true,
      title: _id === this.session.userId ? 'MYCOURSES' : this.translate.get('COURSESOF', { name }),
      displayType: 'card-course-row',
      entityType: 'courses',
      emptyState: 'courses',
      closeOnSelection: false,
      itemHandler: (course: Course) => this.utils.showCourseDetail({ course, readonly: !isEditable }),
      tabs: [tab('ongoing', false), tab('completed', true)],
      headerFn: (course: Course) => this.translate.get(courseTitles(course)),
      extraClass: isEditable ? 'show-bookmark' : 'show-bookmark item-disabled',
      ...modalAnimations('Y'),
    });
  }
}
