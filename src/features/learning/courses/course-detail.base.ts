/** A course with its lessons and the learner's progress. Users who don't have the course see what it contains, and can choose it. */
import { Directive, type OnInit, computed, inject, input, model, output, signal } from '@angular/core';
import { CourseStatistics } from '@core/services/learning/course-statistics';
import { CoursesService } from '@core/services/learning/courses.service';
import { LessonDescriptionsService } from '@core/services/learning/lesson-descriptions.service';
import { type CourseLessonEntry, entriesOf } from '@core/services/learning/lesson-entries';
import { type UserRank, UserRanks } from '@core/services/learning/user-ranks';
import { hasElement } from '@design-system/element-registry';
import type { ButtonConfig } from '@helpers/actions';
import { Latest } from '@helpers/async';
import { courseAvailableFromDate, lessonAvailableFrom, lessonAvailableUntil } from '@helpers/availability';
import { dayOf, formatDate } from '@helpers/dates';
import { showCourseRatingDialog } from '@design-system/learning/course-rating';
import type { Course } from '@models/course.model';
import type { MissionDescription } from '@models/mission-description.model';
import type { Plan } from '@models/plan.model';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage, type PageTab, type TabChange } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { type FinishedLesson, LearningUtilsService } from '../learning-utils.service';

interface Loading {
  nextLesson?: CourseLessonEntry | null;
  recommendedLesson?: Partial<MissionDescription> | null;
  isFromFinishLesson?: boolean;
  syncTranslations?: boolean;
}

const OFFLINE = 'NOTSENTOFFLINE';

/** The heading above a lesson: its section, if it has one. */
export const courseSectionsHeader = ({ section }: CourseLessonEntry): string => section ?? '';

const isDone = ({ validated }: CourseLessonEntry): boolean => validated === true;

@Directive()
export abstract class CourseDetailPageBase extends BasePage implements OnInit {
  readonly course = model<Course | null>();
  readonly plan = model<Plan | null>();
  readonly readonly = model(false);
  readonly recommendedLesson = input<MissionDescription | null>();
  readonly modalHost = input<Element | null>();
  readonly innerTabSelected = output<PageTab | undefined>();

  protected readonly isWeb = this.coreConfig.isWeb();
  protected readonly statistics = inject(CourseStatistics);
  protected readonly courses = inject(CoursesService);
  protected readonly learning = inject(LearningUtilsService);
  private readonly descriptions = inject(LessonDescriptionsService);
  private readonly ranks = inject(UserRanks);
  private readonly ranking = new Latest();

  readonly actualPlan = computed(() => this.course()?.plan ?? this.plan() ?? undefined);
  protected readonly lessons = signal<CourseLessonEntry[]>([]);
  protected readonly hasLoaded = signal(false);
  /** The translation key of a message that is shown instead of the lessons. */
  protected readonly problem = signal<string | undefined>(undefined);
  protected readonly courseProgress = signal(0);
  readonly isBookmarked = signal(false);
  protected readonly podiumUsers = signal<UserRank[]>([]);
  protected readonly usersRank = signal<UserRank[] | undefined>(undefined);
  /** The translation key of the message in an empty ranking. */
  protected readonly whyNoRanks = signal('NOBODYRANKED');
  private readonly canRate = signal(false);
  /** The course that the user has just rated. Offline the rating is sent later, so the course itself does not have it yet. */
  private readonly ratedCourse = signal<string | undefined>(undefined);
  private readonly isRatingOpen = computed(() => {
    const course = this.course();
    return course?.plan?.isRatingEnabled === true && !course.rating && this.ratedCourse() !== course._id;
  });
  /** True while the course is being assigned, so that a second press on the button does nothing. */
  private isEnrolling = false;

  private readonly startDate = computed(() => this.course()?.assignmentDate ?? new Date());
  private readonly dueDate = computed(() => lessonAvailableUntil(this.actualPlan(), this.startDate()));
  protected readonly planDueDate = computed(() => {
    const due = this.dueDate();
    return due ? formatDate(due, 'L') : undefined;
  });
  protected readonly isOverdue = computed(() => {
    const due = this.dueDate();
    return due !== null && due < new Date() && !this.courseFinished();
  });
  /** The day on which the course opens, if that is in the future. */
  protected readonly opensOn = computed(() => {
    const [plan, start] = [this.actualPlan(), this.course()?.assignmentDate];
    if (!lessonAvailableFrom(plan, start)) return undefined;
    const isChosen = plan?.timeConstraintMode === 'calendar';
    return formatDate(isChosen ? dayOf(plan.availableFrom) : courseAvailableFromDate(plan, start), 'L');
  });
  protected readonly isUserAssignedToCourse = computed(() => this.course()?.ownerRef === this.session.userId);
  protected readonly courseFinished = computed(
    () => this.lessons().length > 0 && this.lessons().every(({ validated }) => validated === true),
  );
  /** Learners can only add and remove courses that they choose themselves, not those that others have assigned. */
  readonly isBookmarkVisible = computed(() => {
    const course = this.course();
    if (!this.actualPlan()?.isDiscoverable || this.readonly()) return false;
    return !course || (this.isUserAssignedToCourse() && course.creatorRef === course.ownerRef);
  });

  protected readonly lessonSettings = computed<GridSettings>(() => ({
    items: this.lessons(),
    isLocal: true,
    entityType: 'lessons',
    displayType: 'card-list',
    hasVerticalLine: true,
    headerFn: courseSectionsHeader,
    hideToolbar: true,
    hideTotal: true,
    emptyState: 'none',
    extraClass: this.isShut() ? 'item-disabled course-detail' : 'course-detail',
  }));
  protected readonly rankSettings = computed<GridSettings>(() => ({
    items: this.usersRank() ?? [],
    isLocal: true,
    entityType: 'userranks',
    displayType: 'card-list',
    emptyState: 'none',
    hideToolbar: true,
    hideTotal: true,
  }));

  protected onSelectRank(rank?: UserRank | null): void {
    if (rank) void this.utils.showUserDetail({ ...rank.user });
  }

  /** The button at the end of the page, for the next thing to do. */
  protected readonly footer = computed<ButtonConfig[]>(() => {
    this.translate.version();
    const button = (text: string, handler: () => unknown): ButtonConfig[] => [
      { text: this.translate.get(text), color: 'app-color', handler },
    ];
    const [course, plan] = [this.course(), this.actualPlan()];
    if (!plan || this.problem() || this.readonly()) return [];
    if (!course) return plan.isDiscoverable ? button('START', () => this.selfAssignCourse()) : [];
    if (this.isRatingOpen() && this.courseFinished() && this.canRate()) {
      return button('RATEYOURCOURSE', () => showCourseRatingDialog(course._id));
    }
    if (this.opensOn() || this.courseFinished()) return [];
    if (this.isWeb) return button(this.hasBegun() ? 'CONTINUE' : 'START', () => this.showTab('lessons'));
    const next = this.nextOpenLesson();
    return next ? [{ text: this.goOnText(next), color: 'app-color', handler: () => this.onLessonSelect(next) }] : [];
  });

  private hasBegun = (): boolean => this.lessons().some(isDone);

  /** The text of the button for the next lesson, with its duration. */
  private goOnText({ description }: CourseLessonEntry): string {
    const hasBegun = this.hasBegun();
    if (!description.duration) return this.translate.get(hasBegun ? 'CONTINUE' : 'START');
    const duration = this.translate.get('SOMANYMINUTES', { smart_count: description.duration });
    return this.translate.get(hasBegun ? 'CONTINUECOURSE' : 'STARTCOURSE', { duration });
  }

  private isShut(): boolean {
    return this.readonly() || !this.course() || this.opensOn() !== undefined;
  }

  override ngOnInit(): void {
    super.ngOnInit();
    this.init();
    void hasElement('zux-rating').then((isThere) => this.canRate.set(isThere));
    this.addSubscription(this.learning.lessonFinish$, (finished) => this.onLessonFinished(finished));
    this.addSubscription(this.learning.lessonsSent$, (courseIds) => {
      if (courseIds.includes(this.course()?._id ?? '')) void this.fetchCourseStatsAndLessons({ syncTranslations: false });
    });
    this.addSubscription(this.utils.courseRated$, (isRated) => {
      if (isRated && this.isOnScreen()) this.ratedCourse.set(this.course()?._id);
      void this.fetchCourseStatsAndLessons({ syncTranslations: false });
    });
  }

  /** While a lesson is open, the page around it is not refreshed. */
  protected override onBack({ isOld }: Back): void {
    if (isOld && !this.learning.isPlaying()) void this.fetchCourseStatsAndLessons({ syncTranslations: false });
  }

  init(): void {
    const { session } = this;
    const course = this.course();
    if (course?.plan) session.selectedPlan = { ...course.plan };
    if (course && course.ownerRef !== session.userId) this.readonly.set(true);
    this.isBookmarked.set(Boolean(course));
    this.initTabs();
    void this.fetchCourseStatsAndLessons({ recommendedLesson: this.recommendedLesson() });
  }

  private initTabs(): void {
    const values = [
      ...(this.isWeb ? ['summary'] : []),
      'lessons',
      ...(this.permissions.canViewLeaderboard ? ['leaderboard'] : []),
      ...(this.actualPlan()?.enableQuestions && this.isUserAssignedToCourse() ? ['questions'] : []),
    ];
    this.tabs.set(values.map((value) => ({ title: this.translate.get(value.toUpperCase()), value })));
    const lessons = this.session.selectedLesson ? this.tabs().find(({ value }) => value === 'lessons') : undefined;
    this.initSelectedTab(lessons);
    this.innerTabSelected.emit(this.selectedTab());
  }

  protected onTab(event: TabChange): void {
    this.onTabSelected(event);
    this.showContent();
  }

  protected showTab(value: string): void {
    this.setActiveTab(value);
    this.showContent();
  }

  /** Loads what the current tab shows. */
  protected showContent(): void {
    const tab = this.selectedTab();
    if (tab?.value === 'leaderboard') void this.fetchUsersRank();
    this.innerTabSelected.emit(tab);
  }

  async fetchCourseStatsAndLessons(options: Loading = {}): Promise<void> {
    const { nextLesson, recommendedLesson, isFromFinishLesson, syncTranslations = true } = options;
    try {
      if (syncTranslations) void this.utils.syncTranslations().catch((error: unknown) => this.log.error('Texts are old.', error));
      await (this.course() ? this.readCourse() : this.readPlan());
      // If another course was opened meanwhile, the lesson that waits to be opened belongs to that one.
      if (this.isDestroyed || this.problem()) return;
      if (this.selectedTab()?.value === 'leaderboard') void this.fetchUsersRank();
      const wanted = nextLesson ?? this.lessons().find(({ _id }) => _id === recommendedLesson?._id) ?? this.takeSelectedLesson();
      if (wanted) await this.showLesson(wanted);
      else if (isFromFinishLesson && this.courseFinished()) await this.showCourseResult();
    } catch (error) {
      this.log.error('The lessons of a course were not read.', error);
      if (!this.lessons().length) this.problem.set(this.network.isOffline() ? OFFLINE : 'UNKNOWN_ERROR');
    } finally {
      this.hasLoaded.set(true);
    }
  }

  /** Opens a lesson. The tab with the list has to be drawn before. */
  private async showLesson(lesson: CourseLessonEntry): Promise<void> {
    this.setActiveTab('lessons');
    this.hasLoaded.set(true);
    await new Promise((resolve) => setTimeout(resolve));
    await this.onLessonSelect(lesson);
  }

  /** Loads course and lessons at the same time, because the user is waiting for the lessons. */
  private async readCourse(): Promise<void> {
    const course = this.course() as Course;
    const [fresh, { lessons, finishedLessonsCount, availablePoints }] = await Promise.all([
      this.network.isOffline() ? course : firstValueFrom(this.courses.getById(course._id)),
      firstValueFrom(this.statistics.getCourseLessons(course)),
    ]);
    // The course was taken from the user while its page was open.
    if (!fresh?._id || !fresh.plan) return this.problem.set('COURSENOTFOUND');
    this.problem.set(lessons.length ? undefined : this.whyEmpty());
    this.lessons.set(lessons);
    const earnedPoints = Math.round(lessons.reduce((sum, { points }) => sum + points, 0));
    this.course.set({ ...fresh, finishedLessonsCount, earnedPoints, plan: { ...fresh.plan, availablePoints } });
    const count = fresh.plan.missiondescriptionsRef?.length ?? 0;
    this.courseProgress.set(count ? (100 * finishedLessonsCount) / count : 0);
  }

  /** Offline the lessons may exist, and only be missing on this device. */
  private whyEmpty(): string {
    return this.network.isOffline() ? OFFLINE : 'COURSEWITHOUTLESSONS';
  }

  private async readPlan(): Promise<void> {
    const plan = this.plan();
    if (!plan) return this.problem.set('COURSENOTFOUND');
    const { data } = await firstValueFrom(this.descriptions.getOfPlan(plan._id));
    this.problem.set(data.length ? undefined : this.whyEmpty());
    this.lessons.set(entriesOf(plan, data));
    this.plan.set({ ...plan, availablePoints: data.reduce((sum, { points }) => sum + (points ?? 0), 0) });
  }

  /** The lesson that another page wants to be opened here. It is opened once. */
  private takeSelectedLesson(): CourseLessonEntry | undefined {
    const { selectedLesson } = this.session;
    this.session.selectedLesson = null;
    return this.lessons().find(({ _id }) => _id === selectedLesson?.['descriptionRef']);
  }

  async onLessonSelect(lesson: CourseLessonEntry): Promise<void> {
    const course = this.course();
    if (!course || this.isShut()) return;
    const badges = lesson.badge ? [lesson.badge] : [];
    await this.learning.showLessonFormOrDetail({ ...lesson, badges }, course, this.readonly(), this.lessonHost());
  }

  /** The element in which lessons open. */
  protected lessonHost(): Element | null | undefined {
    return this.modalHost();
  }

  /** The first lesson that is unlocked and not done. */
  protected nextOpenLesson(): CourseLessonEntry | undefined {
    return this.lessons().find((lesson) => !lesson.locked && !isDone(lesson));
  }

  async onLessonFinished({ nextLesson, courseRef, wasPassed }: FinishedLesson): Promise<void> {
    const isOwn = !courseRef || courseRef === this.course()?._id;
    const loading = { nextLesson: isOwn ? nextLesson : null, isFromFinishLesson: isOwn && !wasPassed, syncTranslations: false };
    await this.fetchCourseStatsAndLessons(loading);
  }

  /** Shows the result of the whole course. */
  async showCourseResult(): Promise<void> {
    const [course, plan, lessons] = [this.course(), this.actualPlan(), this.lessons()];
    if (!course || !plan) return;
    this.learning.userInTrainingFlow$.emit(false);
    await this.learning.showLessonResult(
      {
        resultType: 'course',
        validated: true,
        lessonTitle: plan.title,
        nbAnswered: course.finishedLessonsCount,
        earnedPoints: course.earnedPoints ?? 0,
        points: plan.availablePoints,
        courseId: course._id,
        lessons,
        isRatingEnabled: this.isRatingOpen(),
      },
      this.lessonHost(),
    );
  }

  async fetchUsersRank(): Promise<void> {
    const plan = this.actualPlan();
    const isLatest = this.ranking.start();
    if (!plan) return;
    // The ranking is not available offline.
    this.whyNoRanks.set(this.network.isOffline() ? OFFLINE : 'NOBODYRANKED');
    try {
      const ranks = await firstValueFrom(this.ranks.getUsersRank('global', plan));
      if (!isLatest()) return;
      this.podiumUsers.set(ranks.slice(0, 3));
      this.usersRank.set(ranks.slice(3));
    } catch (error) {
      this.log.error('The ranking of a course was not read.', error);
      if (!isLatest()) return;
      if (!this.network.isOffline()) this.whyNoRanks.set('UNKNOWN_ERROR');
      this.podiumUsers.set([]);
      this.usersRank.set([]);
    }
  }

  // Assigning, choosing and leaving a course

  async onShowAssignCourse(): Promise<void> {
    const plan = this.actualPlan();
    await this.utils.attempt(async () => {
      if (plan && (await this.utils.assignCourses([plan]))) await this.fetchCourseStatsAndLessons({ syncTranslations: false });
    });
  }

  async selfAssignCourse(): Promise<void> {
    const plan = this.actualPlan();
    if (!plan || this.isEnrolling) return;
    this.isEnrolling = true;
    try {
      await this.courses.create([plan], [this.session.userId ?? '']);
      await this.closeModal({ isBookmarked: this.isBookmarked() });
      const course = await firstValueFrom(this.courses.getByPlanId(plan._id));
      if (!course) return void (await this.dialog.alert('PLANASSIGN', 'REASSIGN', 'rejected', 'danger'));
      await this.openEnrolled(course);
    } catch (failure) {
      await this.utils.showGenericError(failure);
    } finally {
      this.isEnrolling = false;
    }
  }

  protected abstract openEnrolled(course: Course): Promise<unknown>;
  protected abstract openLeft(plan: Plan): unknown;

  async onToggleSelfAssignCourse(): Promise<void> {
    const plan = this.actualPlan();
    if (!plan || this.readonly()) return;
    if (!this.course()) return this.selfAssignCourse();
    const isSure = await this.dialog.confirm({ header: 'REMOVECOURSETITLE', message: 'REMOVECOURSEDESCRIPTION' });
    if (!isSure) return;
    await this.utils.attempt(async () => {
      await firstValueFrom(this.courses.delete(plan, this.session.userId ?? ''));
      this.isBookmarked.set(false);
      await this.closeModal({ isBookmarked: false });
      await this.openLeft(plan);
    });
  }

  /** Tells the lists if the user has chosen or left the course. */
  override async closeModal(data: { isBookmarked?: boolean } = {}, role?: string): Promise<void> {
    const { session } = this;
    session.selectedPlan = session.selectedLesson = null;
    this.quickviewClosed.emit();
    const answer = { isBookmarked: this.isBookmarked(), courseDetailClosed: true, ...data };
    if (this.isModal()) await super.closeModal(answer, role);
    if (data.isBookmarked !== undefined) this.utils.coursesUpdated$.emit(true);
  }
}
