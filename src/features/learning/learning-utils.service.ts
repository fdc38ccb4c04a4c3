/** What the pages of learning tell each other, and how lessons open from any of them. */
import { Injectable, inject } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { CoreConfigService } from '@core/services/core-config.service';
import { DialogService } from '@core/ui/dialog.service';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { EventEmitter } from '@angular/core';

/** Somebody closed the result of a lesson. */
export interface FinishedLesson {
  nextLesson: CourseLessonEntry | null;
  /** Of the lesson that was played: other open courses have nothing to do with it. */
  courseRef?: string | null;
}

const AFTER_OPENING = 800;

@Injectable({ providedIn: 'root' })
export class LearningUtilsService {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);

  readonly lessonFinish$ = new EventEmitter<FinishedLesson>();
  readonly courseUpdated$ = new EventEmitter<Course>();
  readonly currentUserUpdated$ = new EventEmitter<true>();
  readonly planUpdated$ = new EventEmitter<Plan>();
  /** Whether somebody is busy with a lesson, on the web. */
  readonly userInTrainingFlow$ = new EventEmitter<boolean>();

  /** What was read or watched once opens at once; everything else begins with its front page. */
  async showLessonFormOrDetail(
    lesson: CourseLessonEntry | null | undefined,
    course: Course | null | undefined,
    readonly: boolean,
    _host?: Element | null,
  ): Promise<void> {
    if (!lesson || !course || lesson.locked || readonly) return;
    if (this.coreConfig.isWeb()) {
      this.userInTrainingFlow$.emit(true);
      setTimeout(() => this.courseUpdated$.emit(course), AFTER_OPENING);
    }
    await this.dialog.alert('NOTYETTITLE', 'NOTYETTEXT');
    this.userInTrainingFlow$.emit(false);
  }
}
