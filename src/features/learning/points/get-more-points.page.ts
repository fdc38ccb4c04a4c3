/** The quizzes with which the learner can still win points, those with most points first. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal } from '@angular/core';
import type { CourseLessonEntry } from '@core/services/learning/lesson-entries';
import type { Course } from '@models/course.model';
import { LessonStatistics, type RemainingPointsLesson } from '@core/services/learning/lesson-statistics';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/people/zux-welcome-banner';
import '@design-system/widgets/slides/zux-lottie';
import '@design-system/widgets/zux-ion-content';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage, type PullEvent } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { type FinishedLesson, LearningUtilsService } from '../learning-utils.service';

/** A lesson as the list shows it, and as it is played. */
type Row = RemainingPointsLesson & CourseLessonEntry;

@Component({
  selector: 'get-more-points-page',
  host: { class: 'page' },
  imports: [AppGridComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [closeIcon]="closeIcon() || (isWeb ? 'close' : 'left')" (closed)="closeModal()">
      {{ 'ADDPOINTS' | translate }}
    </app-page-header>
    <zux-ion-content class="page-body">
      <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      <zux-welcome-banner class="more-points" [mainText]="'GETMOREPOINTSBANNER'" [subText]="'GETMOREPOINTSBANNERSUBTEXT'" />
      @if (!isWeb) {
        <zux-lottie type="medal" autoplay />
      }
      @if (availableLessons()) {
        <app-grid [settings]="settings()" (selected)="$event && onLessonSelect($event)" />
      } @else if (hasFailed()) {
        <zux-failure (retry)="fetchLessonsWithRemainingPoints()" />
      } @else {
        <zux-loader />
      }
    </zux-ion-content>
  `,
  styles: `
    zux-lottie {
      height: 9rem;
    }
  `,
})
export class GetMorePointsPageComponent extends BasePage implements OnInit {
  protected readonly isWeb = this.coreConfig.isWeb();
  private readonly lessons = inject(LessonStatistics);
  private readonly learningUtils = inject(LearningUtilsService);
  protected readonly availableLessons = signal<Row[] | undefined>(undefined);
  protected readonly hasFailed = signal(false);

  protected readonly settings = computed<GridSettings>(() => ({
    items: this.availableLessons() ?? [],
    isLocal: true,
    entityType: 'lessons',
    displayType: 'card-list',
    emptyState: 'courses',
    emptyStateDescription: 'NOMOREPOINTS',
    hideToolbar: true,
    hideTotal: true,
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription(this.learningUtils.lessonFinish$, (finished) => void this.onLessonFinished(finished));
    void this.fetchLessonsWithRemainingPoints();
  }

  protected override onBack({ isOld }: Back): void {
    if (isOld) void this.fetchLessonsWithRemainingPoints();
  }

  protected onPull({ target }: PullEvent): void {
    const refresh = () => this.fetchLessonsWithRemainingPoints();
    void this.onPullToRefresh({ refresh }, target);
  }

  protected async fetchLessonsWithRemainingPoints(): Promise<void> {
    this.hasFailed.set(false);
    try {
      const rows = await firstValueFrom(this.lessons.getLessonsWithRemainingPoints(this.session.userId ?? ''));
      this.availableLessons.set(
        rows.map((row) => ({ ...row.description, ...row, _id: row.descriptionRef ?? row._id, status: 'finished' }) as Row),
      );
    } catch (error) {
      this.hasFailed.set(true);
      this.log.error('The lessons with points did not come.', error);
      if (this.availableLessons()) await this.utils.showGenericError(error);
    }
  }

  /** On the phone the next lesson is opened here, because there is no page of the course that would do it. */
  private async onLessonFinished({ nextLesson }: FinishedLesson): Promise<void> {
    void this.fetchLessonsWithRemainingPoints();
    const course = nextLesson?.course;
    if (!this.isWeb && course?._id) await this.learningUtils.showLessonFormOrDetail(nextLesson, course as Course, false);
  }

  async onLessonSelect(row: Row): Promise<void> {
    const { course } = row;
    if (!course?.assignmentDate) return;
    // In the list, no lesson has the mark of a finished one: all have points left.
    const played = { ...row, validated: row.wasPassed };
    if (!this.isWeb) return void (await this.learningUtils.showLessonDetail(played, [], course.assignmentDate));
    this.session.selectedLesson = { ...row };
    await this.utils.showCourseDetail({ course });
    await this.closeModal();
  }
}
