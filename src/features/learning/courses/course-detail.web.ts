import type { TabChange } from '@shell/pages/base.page';
import { CUSTOM_ELEMENTS_SCHEMA, Component, ElementRef, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import '@design-system/learning/zux-course-detail';
import '@design-system/learning/zux-course-summary';
import '@design-system/widgets/info/zux-podium';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/tabs/zux-tabs';
import type { ZuxTabs } from '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { FinishedLesson } from '../learning-utils.service';
import { CourseDetailPageBase } from './course-detail.base';
import { CourseQuestionsComponent } from './course-questions.component';

/** A course on the desktop: the lessons at the left, the open lesson beside them. */
@Component({
  selector: 'course-detail-page',
  imports: [AppGridComponent, CourseQuestionsComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './course-detail.web.html',
  styleUrl: './course-detail.web.css',
})
export class CourseDetailWebComponent extends CourseDetailPageBase {
  readonly questions = viewChild(CourseQuestionsComponent);
  private readonly lessonList = viewChild<AppGridComponent>('lessonList');
  private readonly rightHost = viewChild<ElementRef<HTMLElement>>('rightHost');

  private readonly tabBar = viewChild<ElementRef<ZuxTabs>>('tabBar');

  /** Changing the tab would close the open lesson, so the learner is asked before. */
  protected override onTab(event: TabChange): void {
    void this.learning.leaveLesson().then((mayLeave) => {
      if (mayLeave) super.onTab(event);
      else this.tabBar()?.nativeElement.setTab(this.selectedTabIndex());
    });
  }

  /** The tab with the lessons opens the next lesson at once. */
  protected override showContent(): void {
    super.showContent();
    if (this.selectedTab()?.value !== 'lessons') return;
    const next = this.nextOpenLesson();
    // The element in which it opens has to be drawn before.
    if (next) setTimeout(() => void this.onLessonSelect(next));
  }

  /** The list marks the next lesson instead of the finished one. */
  override async onLessonFinished(finished: FinishedLesson): Promise<void> {
    void this.lessonList()?.gridEl.setLessonStates(finished.nextLesson ?? undefined);
    await super.onLessonFinished(finished);
  }

  protected override lessonHost(): Element | null | undefined {
    return this.rightHost()?.nativeElement;
  }

  protected override async openEnrolled({ _id: id }: Course): Promise<void> {
    this.goTo('course', { id, activeTab: 'lessons' });
  }

  protected override openLeft({ _id: planId }: Plan): void {
    this.goTo('course', { planId });
  }
}
