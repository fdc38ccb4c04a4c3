/** The charts of a course, which an outside service draws. Each view loads when it is first opened; if one fails, the others still work. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, inject, input, signal } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { TranslateService } from '@core/services/translate.service';
import '@design-system/widgets/tabs/zux-tabs';
import type { TabChange } from '@shell/pages/base.page';
import { OutsideViewComponent } from '@kpis/outside-view.component';

/**
 * The names of the views. Those that begin with "/" have a folder of their own; the folder of the others depends on whether this is a demo.
 */
const VIEWS = {
  users: 'course_details',
  lessons: 'LessonAnalytics',
  questions: 'QuestionAnalytics',
  zuvexaconfidence: '/Confidence/Confidence',
};
type View = keyof typeof VIEWS;

@Component({
  selector: 'app-course-analytics',
  imports: [OutsideViewComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-outside-view class="bar" [path]="header()" />
    <zux-tabs [tabs]="tabs()" (tabSelected)="onTableauTabSelected($event)" />
    <app-outside-view class="details" [path]="path()" />
  `,
  styles: `
    .bar {
      height: 20rem;
      overflow: hidden;
    }
    zux-tabs {
      display: block;
      margin: var(--spacing-16) 0;
    }
    .details {
      height: 40rem;
    }
  `,
})
export class CourseAnalyticsComponent {
  readonly planId = input.required<string>();
  readonly hasConfidence = input(false);
  private readonly translate = inject(TranslateService);
  private readonly folder = `courses_manager${inject(ConfigService).isDemo ? '_demo' : ''}`;
  private readonly selected = signal<View>('users');

  protected readonly tabs = computed(() =>
    (Object.keys(VIEWS) as View[])
      .filter((value) => value !== 'zuvexaconfidence' || this.hasConfidence())
      .map((value) => ({ value, title: this.translate.get(value.toUpperCase(), { smart_count: 2 }) })),
  );
  protected readonly header = computed(() => this.addressOf('course_kpi_bar'));
  protected readonly path = computed(() => this.addressOf(VIEWS[this.selected()]));

  protected onTableauTabSelected({ detail }: TabChange): void {
    const tab = this.tabs()[detail.nextIndex];
    if (tab) this.selected.set(tab.value);
  }

  private addressOf(view: string): string {
    const path = view.startsWith('/') ? view.slice(1) : `${this.folder}/${view}`;
    return `${path}?&plan_id=${encodeURIComponent(this.planId())}`;
  }
}
