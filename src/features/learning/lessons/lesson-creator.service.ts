/** Sends what somebody has answered in a lesson. */
import { Injectable, inject } from '@angular/core';
import type { AttemptOutcome } from '@contract/learning.procedures';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { ProceduresService } from '@core/data/procedures.service';
import type { LessonDescription } from '@core/services/learning/lesson-descriptions.service';
import { finishLesson } from '@forms/rules/lesson-outcome';
import type { Course } from '@models/course.model';
import { type Observable, defer } from 'rxjs';

export interface PlayedLesson {
  /** Of the attempt, the same over all tries. */
  _id: string;
  lessonDescription: LessonDescription;
  /** The answers; they are marked on the way. */
  lessonData: Record<string, unknown>;
  /** In seconds. */
  actualDuration: number;
  course: Partial<Course>;
}

@Injectable({ providedIn: 'root' })
export class LessonCreatorService {
  private readonly procedures = inject(ProceduresService);

  finish({ _id, lessonDescription, lessonData, actualDuration, course }: PlayedLesson): Observable<AttemptOutcome> {
    return defer(() => {
      const outcome = finishLesson(lessonDescription, lessonData);
      return this.procedures.call('lessonFinish', {
        ...{ ...outcome, _id: finalIdOf(_id), descriptionRef: lessonDescription._id, courseRef: course._id ?? '' },
        ...{ lessonData, actualDuration, finishedDate: new Date() },
      });
    });
  }
}
