/** The page of a course on the desktop. In its address `id` names a course of the user, and `planId` a course that he does not have. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, signal, viewChild } from '@angular/core';
import { CoursesService } from '@core/services/learning/courses.service';
import { PlansService } from '@core/services/learning/plans.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import { translateStoredText } from '@helpers/text';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/menus/zux-breadcrumbs';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import type { Course } from '@models/course.model';
import type { Plan } from '@models/plan.model';
import { BasePage, type PageTab } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { firstValueFrom } from 'rxjs';
import { LearningUtilsService } from '../learning-utils.service';
import { CourseDetailWebComponent } from './course-detail.web';

/**
 * The state that the page hands to the detail component. `fetchCourseOrPlan` fills exactly one of
 * the two fields, so readers take `course?.plan ?? plan` to get the plan in either case.
 */
interface Shown {
  course?: Course;
  plan?: Plan;
}

@Component({
  selector: 'course-page',
  host: { class: 'page split-left quelm' },
  imports: [CourseDetailWebComponent, FullscreenButtonComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-header>
      <zux-navbar class="main" [centerTitle]="false">
        <app-fullscreen-button slot="start" [isExpanded]="pageExpanded()" (click)="onToggleFullscreen()" />
        <zux-breadcrumbs
          homeName="COURSES"
          [showHome]="true"
          [truncate]="false"
          [items]="currentPath()"
          (homeSelected)="goToCourses()"
          (itemSelected)="onBreadCrumbSelect($event)"
        />
        @if (innerTab()?.value === 'questions') {
          <zux-button slot="end" color="app-color" (click)="detail()?.questions()?.create()">
            {{ 'ASKAQUESTION' | translate }}
          </zux-button>
        }
        @if (permissions.canAssignCourse && !learning.isPlaying() && shown()) {
          <zux-icon-button slot="end" icon="assign" text="ASSIGNCOURSES" (click)="detail()?.onShowAssignCourse()" />
        }
        @if (!learning.isPlaying() && detail()?.isBookmarkVisible()) {
          <zux-icon-button
            slot="end"
            icon="bookmark"
            [text]="shown()?.course ? 'LEAVECOURSE' : 'TAKECOURSE'"
            [color]="shown()?.course ? 'app-color' : 'ink'"
            (click)="onToggleSelfAssignCourse()"
          />
        }
      </zux-navbar>
    </zux-header>
    @for (one of [shown()]; track one) {
      @if (one) {
        <course-detail-page [course]="one.course" [plan]="one.plan" (innerTabSelected)="onInnerTabSelected($event)" />
      } @else {
        <zux-loader size="large" class="absolute" />
      }
    }
  `,
  styles: ':host { display: flex; flex-direction: column }',
})
export class CoursePageComponent extends BasePage implements OnInit {
  /**
   * Undefined while loading and after a failure, and the template then shows the loader.
   */
  protected readonly shown = signal<Shown | undefined>(undefined);
  protected readonly innerTab = signal<PageTab | undefined>(undefined);
  /**
   * Undefined as long as the loader is shown, which is why the header buttons call it with `?.`.
   */
  protected readonly detail = viewChild(CourseDetailWebComponent);
  private readonly fromCategory = signal(false);
  /** The course did not open. The page is kept, and its address is the same when somebody comes back for it. */
  private hasFailed = false;
  private readonly courses = inject(CoursesService);
  private readonly plans = inject(PlansService);
  protected readonly learning = inject(LearningUtilsService);

  private readonly category = computed(() => (this.shown()?.course?.plan ?? this.shown()?.plan)?.coursecategory);
  /**
   * Reading `translate.version()` makes the path depend on the language, so titles are translated
   * again when it changes. Missing names are dropped: a category "Sales" and a plan "Till" give
   * two items, but without `fromCategory` only "Till" is left, at index 0.
   */
  protected readonly currentPath = computed(() => {
    this.translate.version();
    const plan = this.shown()?.course?.plan ?? this.shown()?.plan;
    const names = [this.fromCategory() ? this.category()?.title : undefined, plan?.title];
    return names.flatMap((name) => (name ? translateStoredText(name) : []));
  });

  override ngOnInit(): void {
    super.ngOnInit();
    // A finished lesson is passed on as a change of courses, so lists that listen to
    // `coursesUpdated$` refresh as well.
    this.addSubscription<unknown>(this.learning.lessonFinish$, () => this.utils.coursesUpdated$.emit(true));
    this.followAddress(['id', 'planId', 'fromCategory'], (said) => void this.init(said));
  }

  /**
   * Second half of the failure handling in `init`: a load that failed is tried again with the
   * current address when the page is seen once more.
   */
  protected override onSeen(isOnScreen: boolean): void {
    if (isOnScreen && this.hasFailed) void this.init(this.getQueryParams());
  }

  /**
   * Runs for each address that `followAddress` reports. It clears the old course first, then
   * loads, and publishes the result only if the address still names the same course.
   */
  async init({ id, planId, fromCategory }: { id?: string; planId?: string; fromCategory?: string }): Promise<void> {
    this.shown.set(undefined);
    this.hasFailed = false;
    this.learning.userInTrainingFlow$.emit(false);
    let failure: unknown;
    // The error is kept and the result becomes undefined, so a failed request and a course that
    // does not exist take the same path below.
    const found = await this.fetchCourseOrPlan(id, planId).catch((error: unknown) => void (failure = error));
    const { id: current, planId: currentPlan } = this.getQueryParams();
    // The user has opened another course meanwhile.
    if (current !== id || currentPlan !== planId) return;
    if (!found) {
      this.hasFailed = true;
      // Out of sight, the page must not navigate away from what the user is looking at.
      // `hasFailed` stays set, and `onSeen` tries again.
      if (!this.isOnScreen()) return;
      this.goToCourses();
      // Only a real error is reported; a course that was simply not found leads back to the list
      // without a message.
      if (failure) await this.utils.showGenericError(failure);
      return;
    }
    this.fromCategory.set(fromCategory === 'true');
    this.shown.set(found);
  }

  /**
   * `id` takes precedence: if it is given, `planId` is not tried, even when the course is missing.
   * A course without its plan counts as not found, because the page needs the plan.
   */
  private async fetchCourseOrPlan(id?: string, planId?: string): Promise<Shown | undefined> {
    const course = id ? await firstValueFrom(this.courses.getById(id)) : null;
    if (course?.plan) return { course };
    const plan = !id && planId ? await firstValueFrom(this.plans.getById(planId)) : null;
    return plan?._id ? { plan } : undefined;
  }

  protected goToCourses(): void {
    this.goTo('courses');
  }

  protected onBreadCrumbSelect({ detail: { index } }: { detail: { index: number } }): void {
    const category = this.category();
    // Index 0 is the category only if the user came from one; otherwise it is the plan's own
    // title, and a click on it does nothing.
    if (index === 0 && this.fromCategory() && category?._id) this.goTo('coursecategory', { id: category._id });
  }

  protected onInnerTabSelected(tab: PageTab | undefined): void {
    this.innerTab.set(tab);
  }

  protected onToggleSelfAssignCourse(): void {
    void this.detail()?.onToggleSelfAssignCourse();
  }

  /** Leaving in the middle of a lesson would lose the answers, so the learner is asked. */
  override async canDeactivate(): Promise<boolean> {
    // The lesson is asked first. If the learner stays, the check of the base class does not run.
    return (await this.learning.leaveLesson()) && super.canDeactivate();
  }
}
