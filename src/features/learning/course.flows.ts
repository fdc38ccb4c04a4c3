/** Opens courses, plans and the catalogue from any page. */
import { Injectable, inject } from '@angular/core';
import { CoreConfigService } from '@core/services/core-config.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { PlansService } from '@core/services/learning/plans.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { modalAnimationName } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Course } from '@models/course.model';
import type { CourseCategories } from '@models/course-categories.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { Plan } from '@models/plan.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';

export interface CourseToShow {
  course?: Course | null;
  /** What the page shows to users who don't have the course. */
  plan?: Plan | null;
  /** Opened from the catalogue: closing the page leads back there. */
  fromCategory?: boolean;
  readonly?: boolean;
  host?: Element | null;
  /** This lesson opens at once. */
  recommendedLesson?: Pick<MissionDescription, '_id'> | null;
}

/** The event of the element that asks for a rating. */
export interface CourseRatingRequest {
  courseId: string;
  courseRating?: { rating: number; comment: string };
}

export interface ListedBadge {
  _id: string;
  title?: string;
  description?: string;
  icon?: string;
  color?: string;
  earned?: boolean;
}

const sideways = () => ({
  enterAnimation: 'slideXEnterAnimation',
  leaveAnimation: modalAnimationName('Leave', 'X', true),
});

@Injectable({ providedIn: 'root' })
export class CourseFlows {
  private readonly dialog = inject(DialogService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly courses = inject(CoursesService);
  private readonly plans = inject(PlansService);
  private readonly session = inject(SessionService);
  private readonly utils = inject(UtilsService);
  private readonly translate = inject(TranslateService);

  /** On the desktop a course has an address of its own, unless it is shown in a `host`. */
  async showCourseDetail({ course, plan, ...options }: CourseToShow): Promise<DismissDetail | null> {
    if (course && !course.ownerRef) return null;
    const { fromCategory = false, readonly = false, host, recommendedLesson } = options;
    if (this.coreConfig.isWeb() && !host) {
      // The address cannot name a lesson, so the session passes it on.
      if (recommendedLesson) this.session.selectedLesson = { _id: recommendedLesson._id, descriptionRef: recommendedLesson._id };
      const queryParams = {
        ...(fromCategory && { fromCategory: 'true' }),
        ...(course && { id: course._id }),
        ...(plan && { planId: plan._id }),
      };
      this.utils.goTo$.emit({ path: 'course', queryParams });
      return null;
    }
    const { CourseDetailMobileComponent: component } = await import('./courses/course-detail.mobile');
    const closeIcon = host ? 'close' : 'left';
    return this.dialog.modal({
      component,
      data: { course, plan, readonly, recommendedLesson, closeIcon, modalHost: host },
      ...sideways(),
      host: host ?? undefined,
    });
  }

  /** Opens the user's own course if he has this plan, otherwise the plan as it is offered. */
  async showPlan(planId: string, options: Omit<CourseToShow, 'course' | 'plan'> = {}): Promise<DismissDetail | null> {
    try {
      const course = await firstValueFrom(this.courses.getByPlanId(planId));
      const plan = course ? null : await firstValueFrom(this.plans.getById(planId));
      return course || plan ? await this.showCourseDetail({ course, plan, ...options }) : null;
    } catch (error) {
      await this.utils.showGenericError(error);
      return null;
    }
  }

  /** Opens a course from a link, a notification or the inbox. Null if it does not exist or the user may not see it. */
  async showCourseById(id: string): Promise<unknown> {
    const course = await firstValueFrom(this.courses.getById(id));
    return course?._id ? ((await this.showCourseDetail({ course })) ?? true) : null;
  }

  /** With `hasQuestion`, whoever works on the course without taking it gets to its editor, which has the questions. */
  async showPlanById(id: string, hasQuestion = false): Promise<unknown> {
    const course = await firstValueFrom(this.courses.getByPlanId(id));
    if (course) return (await this.showCourseDetail({ course })) ?? true;
    const plan = await firstValueFrom(this.plans.getById(id));
    const isAtWork = [plan?.ownerRef, ...(plan?.editorsRef ?? [])].includes(this.session.userId ?? '');
    if (hasQuestion && isAtWork && this.coreConfig.isWeb()) {
      this.utils.goTo$.emit({ path: 'courseeditor', queryParams: { planId: id, activeTab: 'questions' } });
      return true;
    }
    return plan?._id ? ((await this.showCourseDetail({ plan })) ?? true) : null;
  }

  /** A user who opens the link to a plan gets the course, as if the author of the plan had assigned it. */
  async selfAssignPlanAndOrShowCourse(kind: string, id: string): Promise<unknown> {
    if (kind === 'course') return this.showCourseById(id);
    if (kind !== 'plan') return null;
    if (!(await firstValueFrom(this.courses.getByPlanId(id)))) {
      const plan = await firstValueFrom(this.plans.getById(id));
      if (!plan?._id) return null;
      await this.courses.create([plan], [this.session.userId ?? ''], plan._acl?.creator);
      this.utils.coursesUpdated$.emit(true);
    }
    return this.showPlanById(id);
  }

  /** True if the rating was stored. Without a rating the learner has closed the question. */
  async rateCourse({ courseId, courseRating }: CourseRatingRequest): Promise<boolean> {
    if (courseRating) await firstValueFrom(this.courses.rate(courseId, courseRating.rating, courseRating.comment));
    this.utils.courseRated$.emit(Boolean(courseRating));
    return Boolean(courseRating);
  }

  /** Shows the badges that the user has earned, and with `hasLocked` also the others. */
  showUserBadges(badges: readonly ListedBadge[], earnedCount: number, hasLocked = true): Promise<unknown> {
    const tab = (title: string, notif: number, isEarned: boolean) => ({
      title: this.translate.get(title),
      value: title,
      notif,
      filterItemsFn: (badge: ListedBadge) => Boolean(badge.earned) === isEarned,
    });
    return this.utils.showEntityGrid({
      items: [...badges],
      title: 'BADGES',
      entityType: 'badges',
      emptyState: 'badges',
      hideSave: true,
      closeOnSelection: false,
      itemHandler: (badge: ListedBadge) => this.showBadgeDetail(badge),
      tabs: [tab('EARNED', earnedCount, true), ...(hasLocked ? [tab('TOEARN', badges.length - earnedCount, false)] : [])],
    });
  }

  /** Shows one badge large. */
  showBadgeDetail({ title, description, icon }: ListedBadge): Promise<unknown> {
    return this.dialog.alert(title, description, icon ?? 'medal', 'app-color');
  }

  /** Shows the courses that learners can choose in a category, or in all of them. */
  async showCourseCategoryDetail(courseCategory?: CourseCategories | null): Promise<DismissDetail | null> {
    const { CourseCategoryDetailPageComponent: component } = await import('./courses/course-category.page');
    return this.dialog.modal({ component, data: { courseCategory, closeIcon: 'left' }, ...sideways() });
  }
}
