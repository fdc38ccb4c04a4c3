/** The courses that learners can choose themselves: those of one category, or all. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import { translateStoredText } from '@helpers/text';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-ion-content';
import type { CourseCategories } from '@models/course-categories.model';
import type { Plan } from '@models/plan.model';
import { BasePage, type PullEvent } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import { type LiveList, LiveListComponent } from '@shell/pages/live-list.component';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { offeredPlans } from './course-lists';

@Component({
  selector: 'course-category-detail-page',
  host: { class: 'page' },
  imports: [FullscreenButtonComponent, LiveListComponent, PageHeaderComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header [isClosable]="isModal()" [closeIcon]="closeIcon() || 'close'" (closed)="closeModal()">
      @if (isModal()) {
        {{ title() }}
      } @else {
        <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        <zux-breadcrumbs
          homeName="COURSES"
          [showHome]="true"
          [truncate]="false"
          [items]="[title()]"
          (homeSelected)="goToCourses()"
        />
      }
    </app-page-header>
    <zux-ion-content class="page-body">
      @if (!isWeb) {
        <zux-ion-refresher slot="fixed" (ionRefresh)="onPull($event)" />
      }
      @for (list of [list()]; track list) {
        <app-live-list [list]="list" />
      }
    </zux-ion-content>
  `,
})
export class CourseCategoryDetailPageComponent extends BasePage implements OnInit {
  readonly courseCategory = input<CourseCategories | null>();
  readonly modalHost = input<Element | null>();
  protected readonly isWeb = this.coreConfig.isWeb();
  /** The category that the address names: only its id until it is read, and null when there is none. */
  private readonly named = signal<Partial<CourseCategories> | null>(null);
  private readonly statistics = inject(CourseStatistics);
  private readonly grid = viewChild(LiveListComponent);

  private readonly category = computed(() => this.courseCategory() ?? this.named());
  protected readonly title = computed(() => {
    this.translate.version();
    const category = this.category();
    return category ? translateStoredText(category.title ?? '') : this.translate.get('ALL');
  });
  private readonly categoryId = computed(() => this.category()?._id);
  protected readonly list = computed<LiveList>(() => ({
    settings: offeredPlans(this.statistics, this.categoryId()),
    onSelected: (plan: Plan) => this.onDiscoverablePlanSelect(plan),
  }));

  override ngOnInit(): void {
    super.ngOnInit();
    this.addSubscription<unknown>(this.utils.coursesUpdated$, () => this.grid()?.refresh());
    if (this.isModal()) return;
    const read = this.keepRead(['coursecategories'], () => this.read());
    this.followAddress(['id'], ({ id }) => {
      this.named.set(id ? { _id: id } : null);
      void read();
    });
  }

  protected onPull({ target }: PullEvent): void {
    const grid = this.grid();
    if (grid) void this.onPullToRefresh(grid, target);
  }

  protected goToCourses(): void {
    this.goTo('courses');
  }

  private async read(): Promise<void> {
    const id = this.named()?._id;
    if (!id) return;
    const found = await firstValueFrom(this.broker.getById<CourseCategories>('coursecategories', id));
    // The address may have changed meanwhile.
    if (this.named()?._id === id) this.named.set(found?._id ? found : null);
  }

  private async onDiscoverablePlanSelect({ _id }: Plan): Promise<void> {
    await this.utils.showPlan(_id, { fromCategory: true, host: this.modalHost() });
    await this.grid()?.refresh();
  }
}
