import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { is } from '@models/filters';
import type { LessonData } from '@models/lesson-data.model';
import { type Observable, map } from 'rxjs';
import { CourseStatistics } from './course-statistics';
import { type CourseLessonEntry, isWritten } from './lesson-entries';

/** What learners answered in lessons, and which lesson comes next. */
@Injectable({ providedIn: 'root' })
export class LessonsService {
  private readonly broker = inject(BrokerService);
  private readonly statistics = inject(CourseStatistics);

  /** The attempts of a learner, the latest first. */
  getLessonDatas(descriptionId: string, userId: string | null): Observable<LessonData[]> {
    return this.broker
      .getAll<LessonData>({
        collectionName: 'lessondatas',
        include: [],
        limit: -1,
        skip: 0,
        sorts: [{ colId: '_ect', sort: 'desc' }],
        filters: [[is('missiondescriptionRef', 'eq', descriptionId), is('ownerRef', 'eq', userId)]],
      })
      .pipe(map(({ data }) => data));
  }

  /** The next lesson that the learner has not passed; null after the last one. In a journey it may still be closed. */
  getNextLessonInPlan({ _id, plan, course, description }: CourseLessonEntry): Observable<CourseLessonEntry | null> {
    return this.statistics.getCourseLessons({ ...course, _id: course?._id ?? '', plan }).pipe(
      map(({ lessons }) => {
        const isNext = (lesson: CourseLessonEntry): boolean =>
          lesson._id !== _id &&
          (lesson.order ?? 0) > (description.order ?? 0) &&
          lesson.validated !== true &&
          isWritten(lesson.description);
        return lessons.find(isNext) ?? null;
      }),
    );
  }
}
