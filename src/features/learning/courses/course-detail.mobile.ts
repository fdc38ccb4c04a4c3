import { CUSTOM_ELEMENTS_SCHEMA, Component, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import { pictureOf } from '@design-system/cards/entries/record-parts';
import '@design-system/learning/zux-course-summary';
import '@design-system/widgets/info/zux-podium';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/lists/zux-ion-refresher-content';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { AppGridComponent } from '@shell/grid/app-grid.component';
import { IconButtonComponent } from '@shell/pages/icon-button.component';
import { CourseDetailPageBase } from './course-detail.base';

/** From here on the head covers what scrolls below it. */
const HEAD_COVERS = 240;
const ZOOM = 0.4;

/** Over the whole screen of the phone, under the picture of the course. */
@Component({
  selector: 'course-detail-page',
  host: { class: 'page' },
  imports: [AppGridComponent, IconButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './course-detail.mobile.html',
  styleUrl: './course-detail.mobile.css',
})
export class CourseDetailMobileComponent extends CourseDetailPageBase {
  protected readonly isCovering = signal(false);
  protected readonly pictureScale = signal(1);
  protected readonly pictureOf = pictureOf;

  protected onContentScroll(event: unknown): void {
    this.isCovering.set((event as { detail: { scrollTop: number } }).detail.scrollTop > HEAD_COVERS);
  }

  protected onPull(event: unknown): void {
    const { detail } = event as { detail?: number };
    this.pictureScale.set(1 + ZOOM * (Number(detail) || 0));
  }

  protected async onRefresh(event: unknown): Promise<void> {
    await this.onPullToRefresh(
      { refresh: () => this.fetchCourseStatsAndLessons() },
      (event as { target: { complete(): unknown } }).target,
    );
    this.pictureScale.set(1);
  }

  protected override openEnrolled(course: Course): Promise<unknown> {
    return this.utils.showCourseDetail({ course, host: this.modalHost() });
  }

  protected override openLeft(_plan: Plan): void {}
}
