/** The front page of a lesson. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import { LessonsService } from '@core/services/learning/lessons.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { lessonTypeName } from '@helpers/lessons';
import '@design-system/foundation/components/zux-loader';
import '@design-system/learning/zux-lesson-detail';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import type { LessonData } from '@models/lesson-data.model';
import '@design-system/foundation/components/zux-icon-button';
import { firstValueFrom } from 'rxjs';
import { LearningPageBase } from './learning-page.base';

/**
 * Shows a lesson before it is played, with the learner's best attempt, and lets him read more
 * about it or start it. Fetching the attempts yields two things for the detail element: the
 * answers of the best attempt, and a copy of the lesson enriched with its points and the number of
 * attempts. A loader is shown until the first fetch has ended, whether it succeeded or not.
 * Further pages are opened through learningUtils, with this page's modal host.
 */
@Component({
  selector: 'lesson-detail-page',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar [centerTitle]="false">
        <zux-icon-button slot="start" [icon]="closeIcon() || (isWeb ? 'close' : 'left')" text="CLOSE" (click)="onClose()" />
        {{ title() | translate }}
      </zux-navbar>
    </zux-header>
    <div class="content">
      @if (isFetching()) {
        <zux-loader size="large" class="absolute" />
      } @else {
        <zux-lesson-detail
          [lesson]="shown()"
          [lessonData]="lessonData()"
          [highscores]="highscores()"
          [isAnimationFinished]="isAnimationFinished()"
          [assignmentDate]="assignmentDate()"
          (learningMore)="onLearnMore()"
          (starting)="onLessonStart()"
        />
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      height: 100%;
      background: var(--surface);
    }
    .content {
      position: relative;
      flex: 1;
      min-height: 0;
    }
  `,
})
export class LessonDetailPageComponent extends LearningPageBase implements OnInit {
  readonly assignmentDate = input<string | Date | null>();
  readonly highscores = input<object[]>([]);

  /**
   * Starts as true and is never set back to it, so a later fetch replaces the data without
   * bringing the loader back.
   */
  protected readonly isFetching = signal(true);
  /** The answers of the best attempt. */
  protected readonly lessonData = signal<LessonData | undefined>(undefined);
  protected readonly shown = signal<(CourseLessonEntry & { attemptsCount?: number }) | undefined>(undefined);
  protected readonly title = computed(() => lessonTypeName(this.lesson()?.description.lessonType));
  private readonly lessons = inject(LessonsService);

  override ngOnInit(): void {
    super.ngOnInit();
    // This page stays open if the lesson was started from the page that explains it. So it closes when the lesson ends.
    this.addSubscription(this.learningUtils.lessonFinish$, () => void this.onClose());
    this.keepRead(['lessondatas'], () => this.fetchLessonData());
  }

  async fetchLessonData(): Promise<void> {
    const lesson = this.lesson();
    if (!lesson) return;
    try {
      const id = lesson.description._id;
      // A lesson without an id causes no request and counts as having no attempts.
      const attempts = id ? await firstValueFrom(this.lessons.getLessonDatas(id, this.session.userId)) : [];
      const points = ({ points: earned = 0 }: LessonData): number => earned;
      // Sorts a copy, so the fetched list keeps its order. Points of 3, none and 7 are ranked 7,
      // 3, 0; of equal attempts the earlier in the list wins, and an empty list leaves `best`
      // undefined.
      const [best] = [...attempts].sort((one, other) => points(other) - points(one));
      this.lessonData.set(best);
      // The higher points count: 5 in the lesson and 7 in the best attempt show 7, but 8 and 7
      // show 8.
      this.shown.set({
        ...lesson,
        attemptsCount: attempts.length,
        points: Math.max(lesson.points ?? 0, best ? points(best) : 0),
      });
    } catch (error) {
      // The lesson can still be started when its attempts cannot be read; the error goes on to the
      // caller.
      this.shown.set(lesson);
      throw error;
    } finally {
      this.isFetching.set(false);
    }
  }

  protected onLearnMore(): void {
    const lesson = this.lesson();
    if (lesson) void this.learningUtils.showLearnMore(lesson, !this.lessonData(), this.modalHost());
  }

  protected onLessonStart(): void {
    const lesson = this.lesson();
    if (lesson) void this.learningUtils.startLesson(lesson, this.modalHost());
  }

  override async onClose(): Promise<void> {
    await super.onClose();
    // Emitted only once the base class has finished closing.
    this.learningUtils.userInTrainingFlow$.emit(false);
  }
}
