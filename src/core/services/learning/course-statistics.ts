/*
 * Joins courses, plans and learners with the figures shown about them: lessons finished and
 * passed, points, averages and overdue courses. The methods that return a `Transform` take a page
 * that was already read, fetch what it lacks by the ids in it and give back a page with the
 * figures filled in; the others start from ids, a plan or a course. Counting over many records is
 * written as aggregation stages, while matching by id and the final sorting happen here. Offline,
 * the course lists and `getCourseLessons` fall back on what the device keeps, and `lastLessons` is
 * the one thing remembered between calls.
 */
import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { NoConnection, orWithoutNetwork } from '@core/data/failures';
import type { PagedResult, SortModel } from '@core/data/broker-options';
import { CacheService } from '@core/data/offline/cache.service';
import { NetworkService } from '@core/services/network.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { SessionService } from '@core/session/session.service';
import { courseProgressState, lessonAvailableFrom } from '@helpers/availability';
import type { Badge } from '@models/badge.model';
import type { Course } from '@models/course.model';
import type { CourseCategories } from '@models/course-categories.model';
import { is, oneOf } from '@models/filters';
import type { Lesson } from '@models/lesson.model';
import type { Plan } from '@models/plan.model';
import { User } from '@models/user.model';
import { type Observable, forkJoin, from, map, of, switchMap } from 'rxjs';
import { compareByAssignment, compareCoursesByDate, lessonsOf } from './course-order';
import { CoursesService, isKept } from './courses.service';
import { type CourseLessons, type LessonResultRow, courseLessons } from './lesson-entries';
import { type LessonDescription, LessonDescriptionsService } from './lesson-descriptions.service';
import { BATTLE_TYPES, activeFilter, notBattleFilter } from './plan-filters';
import { PlansService, withStats } from './plans.service';

/**
 * One row for each plan in which the learner has results. A plan without results has no row at
 * all, so a caller must not expect one row for each id it asked for.
 */
export interface PlanLessonsStat {
  /** The id of the plan. */
  _id: string;
  /**
   * The badge values of the grouped results, pushed as they are. Where a result holds a list of
   * badges, this becomes a list of lists.
   */
  earnedBadges: unknown[];
  /** How many lessons were taken, and how many passed. */
  finished: number;
  validated: number;
  /**
   * The mean over the lessons, where a repeated lesson enters with its longest duration. Results
   * without a duration do not pull the mean down, because `$avg` ignores them.
   */
  averageDuration: number;
  earnedPoints: number;
}

/**
 * One row for each course whose plan has at least one lesson. `getCourseStats` unwinds the
 * lessons, and that drops courses that have none.
 */
export interface CourseStat {
  _id: string;
  lessonsCount: number;
  availablePoints: number;
  duration: number;
  earnedPoints: number;
}

/**
 * One row for each learner, however many of his courses are late. `_id` is the id of the learner,
 * not of a course.
 */
export interface LateLearner {
  _id: string;
  latePlans: number;
  /**
   * Holds just the simple fields of a user, without `_acl`, as the last stage of
   * `getUsersLateCourses` selects them.
   */
  user: Partial<User>;
  lastCourseId: string;
}

/** How far a learner is in a course, and how he has rated it. */
interface Learner {
  /**
   * Stays unset for a learner who has no course in the plan, like the other members here except
   * `courseStatus`.
   */
  courseRef?: string;
  courseStatus?: string;
  courseLessons?: string;
  courseRating?: number;
  courseOpinion?: string;
}

type Page<T> = PagedResult<T>;
/**
 * A step between reading a page and showing it. It may drop rows, and then it sets `count` anew.
 */
type Transform<T> = (page: Page<T>) => Observable<Page<T>>;

/**
 * The cast lets stages be written as plain objects. The compiler therefore does not check their
 * operators or field names.
 */
const stages = (...list: object[]): PipelineStage[] => list as PipelineStage[];
/**
 * Turns a boolean into 1 or 0 so that `$sum` and `$max` can work with it. A missing field gives 0.
 */
const flag = (field: string): object => ({ $cond: [`$${field}`, 1, 0] });
/** Leaves out results of lessons that were removed from their plan since. */
const STILL_IN_PLAN = [
  { $lookup: { from: 'plans', localField: 'planRef', foreignField: '_id', as: 'plan' } },
  { $unwind: '$plan' },
  { $match: { $expr: { $in: ['$descriptionRef', { $ifNull: ['$plan.missiondescriptionsRef', []] }] } } },
];

/** How far people are in their courses. It needs the same few queries for a list of any length. */
@Injectable({ providedIn: 'root' })
export class CourseStatistics {
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly network = inject(NetworkService);
  /**
   * The lessons last read, by the id of the course, or of the plan where there is no course. They are used when the network
   * goes while somebody is in a course that is not kept on the device.
   */
  private readonly lastLessons = new Map<string, { descriptions: LessonDescription[]; results: LessonResultRow[] }>();
  private readonly cache = inject(CacheService);
  private readonly plans = inject(PlansService);
  private readonly courses = inject(CoursesService);
  private readonly descriptions = inject(LessonDescriptionsService);

  // Lists of courses

  /** For the lists of a learner's courses. The tabs "ongoing" and "completed" get only their courses, all others get all. */
  getCourseTransformAsync(tab: string, sortBySelfAssigned = false): Transform<Course> {
    // The figures must be there before the filter runs, since `isAllDone` compares the
    // `finishedLessonsCount` that `getSortedCoursesWithStats` sets.
    return ({ data }) =>
      this.getSortedCoursesWithStats(data, sortBySelfAssigned).pipe(
        map((courses) => {
          const isWanted = (course: Course): boolean =>
            tab === 'ongoing' ? !isAllDone(course) : tab === 'completed' ? isAllDone(course) : true;
          // Both tests must hold, so a course whose plan was archived or switched off disappears
          // from each tab, finished or not.
          const rows = courses.filter((course) => isWanted(course) && isOpenToLearners(course));
          // Without a network an empty list may only mean that no course is kept on the device.
          if (!rows.length && this.network.isOffline()) throw new NoConnection('courses');
          // The count is that of the remaining rows. The count of the page that came in is not
          // used.
          return { data: rows, count: rows.length };
        }),
      );
  }

  /**
   * Changes the given courses and the order of the given array; it makes no copies. When no course
   * refers to a plan, the list comes back as it was, unsorted and without the added members.
   */
  getSortedCoursesWithStats(courses: Course[], sortBySelfAssigned = false): Observable<Course[]> {
    // Courses without a plan are skipped and each plan is asked for once: references a, a, none
    // and b give the ids a and b.
    const planIds = [...new Set(courses.flatMap(({ planRef }) => planRef ?? []))];
    if (!planIds.length) return of(courses);
    const isOffline = this.network.isOffline();
    // `forkJoin` answers when both parts are complete. Offline the figures are an empty list, so
    // the courses still get their other members and their order.
    return forkJoin([isOffline ? of([]) : this.plans.getStats(planIds), from(this.getKeptIds())]).pipe(
      map(([plans, kept]) => {
        for (const course of courses) {
          const { plan, missiondescriptionsRef } = course;
          course.isSelfAssigned = course.creatorRef === course.ownerRef;
          course.finishedLessonsCount = missiondescriptionsRef?.finished?.length ?? 0;
          // Kept ids come from the device and not from the course itself, so the mark is right for
          // courses that were just read from the backend as well.
          course.isSavedOffline = kept.has(course._id);
          if (plan) course.plan = withStats(plan, plans);
        }
        // Two sorts in this order give one combined order. Sorting is stable, so courses that
        // `compareByAssignment` holds equal stay in the order of `compareCoursesByDate`. Swapping
        // the two would make the date the main order.
        courses.sort(compareCoursesByDate);
        return sortBySelfAssigned ? courses.sort(compareByAssignment) : courses;
      }),
    );
  }

  /** All courses of some people, with the number of lessons that the courses say are finished. */
  getCoursesWithLessonsFinishedCount(userIds: readonly string[]): Observable<(Course & { finished: boolean })[]> {
    // Without people there is nothing to ask, and the query is not sent.
    if (!userIds.length) return of([]);
    // The plan is joined in the query because the stages filter on it. `$unwind` drops courses
    // whose plan no longer exists. The tests use `$ne`, so a plan that has no `isActive` or
    // `archived` member passes them.
    return this.broker
      .aggregateQuery<Course & { finished: boolean }>({
        collectionName: 'courses',
        filters: [[oneOf('ownerRef', userIds)]],
        aggregateOptions: stages(
          { $lookup: { from: 'plans', localField: 'planRef', foreignField: '_id', as: 'plan' } },
          { $unwind: '$plan' },
          { $match: { 'plan.type': { $nin: BATTLE_TYPES } } },
          { $match: { 'plan.isActive': { $ne: false } } },
          { $match: { 'plan.archived': { $ne: true } } },
          { $addFields: { plan: '$plan' } },
        ),
        includeCount: false,
      })
      .pipe(
        map((courses) => {
          courses.sort(compareCoursesByDate);
          for (const course of courses) {
            const { ongoing = [], finished = [] } = course.missiondescriptionsRef ?? {};
            course.isSelfAssigned = course.creatorRef === course.ownerRef;
            course.finishedLessonsCount = finished.length;
            // Done when as many lessons are finished as the plan has, or when the course lists no
            // lessons at all. If `lessonsOf` gives 5, then 5 finished is done, 3 finished with 2
            // ongoing is not, and two empty lists are done.
            course.finished = finished.length === lessonsOf(course) || (!ongoing.length && !finished.length);
          }
          return courses.sort(compareByAssignment);
        }),
      );
  }

  // One course

  getCourseLessons(course?: Course | null): Observable<CourseLessons> {
    const plan = course?.plan;
    // Without a loaded plan there is nothing to list, so the answer is an empty result and not an
    // error.
    if (!plan) return of({ lessons: [], finishedLessonsCount: 0, availablePoints: 0 });
    return this.descriptions.getOfPlan(plan._id).pipe(
      switchMap(({ data }) => {
        const id = course._id || plan._id;
        // The remembered lessons step in when two things come together: the device is offline and
        // the read found no lessons. Lessons that were found go first.
        const known = !data.length && this.network.isOffline() ? this.lastLessons.get(id) : undefined;
        const descriptions = known?.descriptions ?? data;
        const ids = descriptions.map(({ _id }) => _id);
        // If the course names no owner, the default of the parameter applies and the results of
        // the current user are read. Without a course id, results from other courses count too.
        return this.getLessonStat(ids, course.ownerRef, course._id).pipe(
          map((read) => {
            // What was reached since then is on the device. The best result of each lesson counts.
            const results = known ? [...read, ...known.results].sort(byResult) : read;
            // Remembered lessons are not stored back. Otherwise the merged results would be merged
            // again at the next call, and the list would grow each time.
            if (!known) this.lastLessons.set(id, { descriptions, results });
            // `courseLessons` takes the first result that fits a lesson, so the order of `results`
            // decides which attempt is shown.
            return courseLessons({ ...course, plan }, descriptions, results);
          }),
        );
      }),
    );
  }

  /** The results of a learner in some lessons, the latest first. */
  getLessonStat(
    descriptionIds: readonly string[],
    ownerId = this.session.userId,
    courseId?: string | null,
    cacheId?: string,
  ): Observable<LessonResultRow[]> {
    // A plan without lessons ends here, without a query.
    if (!descriptionIds.length) return of([]);
    const filters = [
      [
        ...[is('type', 'inq', ['lesson']), oneOf('descriptionRef', descriptionIds), is('ownerRef', 'inq', [ownerId])],
        ...(courseId ? [is('courseRef', 'eq', courseId)] : []),
      ],
    ];
    if (this.network.isOffline()) {
      const kept = this.broker.getAll<Lesson>({ collectionName: 'lessons', filters, include: [], limit: -1, orNone: true });
      // The id of the result is replaced by the id of the lesson, just as the `$project` stage
      // does online. `courseLessons` matches on it, so without this step no result would find its
      // lesson.
      return kept.pipe(map(({ data }) => data.map((lesson) => ({ ...lesson, _id: lesson.descriptionRef ?? '' }))));
    }
    // `_id` in these rows is the id of the lesson. Several attempts at one lesson therefore share
    // an `_id`, which must not be used as a unique key.
    return this.broker.aggregateQuery<LessonResultRow>({
      collectionName: 'lessons',
      filters,
      aggregateOptions: stages(
        { $sort: { _lmt: -1 } },
        { $project: { _id: '$descriptionRef', status: 1, validated: 1, score: 1, planRef: 1, points: 1 } },
      ),
      includeCount: false,
      cacheId,
    });
  }

  getCourseStats(courseIds?: readonly string[] | null, cacheId?: string): Observable<CourseStat[]> {
    // No list means no restriction to certain courses; an empty list means none. The two must not
    // be confused, or a caller with nothing to show would read the figures of all courses.
    if (courseIds && !courseIds.length) return of([]);
    // The lessons of the plan are counted and grouped before the results are joined. With the
    // results joined first, unwinding would repeat them for each lesson: 10 earned points in a
    // plan of 4 lessons would add up to 40.
    return this.broker.aggregateQuery<CourseStat>({
      collectionName: 'courses',
      filters: [courseIds ? [oneOf('_id', courseIds)] : []],
      aggregateOptions: stages(
        { $lookup: { from: 'missiondescription', localField: 'planRef', foreignField: 'plansRef', as: 'missiondescription' } },
        { $unwind: '$missiondescription' },
        {
          $group: {
            _id: '$_id',
            lessonsCount: { $sum: 1 },
            duration: { $sum: '$duration' },
            availablePoints: { $sum: '$missiondescription.points' },
            planRef: { $first: '$planRef' },
          },
        },
        { $lookup: { from: 'lessons', localField: '_id', foreignField: 'courseRef', as: 'lessons' } },
        { $project: { _id: 1, lessonsCount: 1, availablePoints: 1, duration: 1, earnedPoints: { $sum: '$lessons.points' } } },
      ),
      includeCount: false,
      cacheId,
    });
  }

  /** A plan, how many of its lessons the user has passed, and the course of his latest result. */
  getPlanCourseStat(planId: string): Observable<{ plan: Plan | null; courseRef: string | null }> {
    // Results that were not passed are filtered out before sorting, so the first row is the passed
    // one with the highest `_ect`. If nothing was passed, the count is 0 and `courseRef` is null.
    const results = this.broker.aggregateQuery<Lesson>({
      collectionName: 'lessons',
      filters: [[is('ownerRef', 'eq', this.session.userId), is('planRef', 'eq', planId)]],
      aggregateOptions: stages(
        ...STILL_IN_PLAN,
        { $project: { courseRef: 1, descriptionRef: 1, _ect: 1, validated: flag('validated') } },
        { $match: { validated: 1 } },
        { $sort: { _ect: -1 } },
      ),
      includeCount: false,
    });
    // A plan that is not found stays null and does not become an object that holds just a count.
    return forkJoin([this.plans.getById(planId), results]).pipe(
      map(([plan, rows]) => ({
        plan: plan && { ...plan, finishedCount: rows.length },
        courseRef: rows[0]?.courseRef ?? null,
      })),
    );
  }

  /** Adds to each learner of a plan how far he is. */
  getCourseUsersStats(planId: string): Transform<User & Learner> {
    // The users of the page are changed in place, and its count is handed on because no row is
    // left out.
    return ({ data, count }) => {
      if (!data.length) return of({ count: 0, data: [] });
      const ids = data.map(({ _id }) => _id);
      const fields = ['_id', 'ownerRef', 'missiondescriptionsRef', 'rating', 'ratingComment'];
      const ofThese = [is('planRef', 'eq', planId), oneOf('ownerRef', ids)];
      return this.courses.getAll({ fields, include: [], filters: [ofThese], limit: -1 }).pipe(
        map((courses) => {
          // Looking up by owner avoids a search through the courses for each user. `ownerRef`
          // therefore has to stay among the requested fields.
          const courseOf = new Map(courses.data.map((course) => [course.ownerRef, course]));
          for (const user of data) {
            const course = courseOf.get(user._id);
            // Set before the check below, so that learners without a course get a status as well.
            user.courseStatus = courseProgressState(course?.missiondescriptionsRef);
            if (!course) continue;
            const { ongoing = [], finished = [] } = course.missiondescriptionsRef ?? {};
            Object.assign(user, { courseRef: course._id, courseRating: course.rating, courseOpinion: course.ratingComment });
            // Finished lessons out of those the course lists: 3 finished and 5 ongoing give "3 /
            // 8".
            user.courseLessons = `${finished.length} / ${ongoing.length + finished.length}`;
          }
          return { count, data };
        }),
      );
    };
  }

  // Plans

  /** The results of one learner, by plan. A lesson that was repeated counts once. */
  getPlansLessonsStats(planIds?: readonly string[] | null, userId = this.session.userId): Observable<PlanLessonsStat[]> {
    if (planIds && !planIds.length) return of([]);
    // Grouping happens twice: first the attempts at a lesson, then the lessons of a plan. Say
    // lesson A was failed in 10 minutes and then passed in 14, with the same badges, and lesson B
    // was failed in 6. `$max` makes A passed with 14, so the plan gets 2 finished, 1 validated and
    // an average duration of 10.
    return this.broker.aggregateQuery<PlanLessonsStat>({
      collectionName: 'lessons',
      filters: [
        [...[is('type', 'inq', ['lesson']), is('ownerRef', 'inq', [userId])], ...(planIds ? [oneOf('planRef', planIds)] : [])],
      ],
      aggregateOptions: stages(
        ...STILL_IN_PLAN,
        { $project: { planRef: 1, descriptionRef: 1, validated: flag('validated'), actualDuration: 1, points: 1, badges: 1 } },
        {
          $group: {
            _id: { planRef: '$planRef', descriptionRef: '$descriptionRef', lessonBadges: '$badges' },
            validated: { $max: '$validated' },
            actualDuration: { $max: '$actualDuration' },
            earnedPoints: { $sum: '$points' },
          },
        },
        {
          $group: {
            _id: '$_id.planRef',
            earnedBadges: { $push: '$_id.lessonBadges' },
            finished: { $sum: 1 },
            validated: { $sum: '$validated' },
            averageDuration: { $avg: '$actualDuration' },
            earnedPoints: { $sum: '$earnedPoints' },
          },
        },
      ),
      includeCount: false,
    });
  }

  /** How many lessons the learners of each plan have passed, on average. */
  getAllUsersPlansLessonsStats(
    planIds?: readonly string[] | null,
  ): Observable<{ _id: string; averageCompletedLesson: number }[]> {
    if (planIds && !planIds.length) return of([]);
    // Passed results are counted for each learner of a plan, and then the mean is taken. Learners
    // who passed nothing are gone before that: counts of 4 and 2 and a third learner with none
    // give 3, not 2.
    return this.broker.aggregateQuery<{ _id: string; averageCompletedLesson: number }>({
      collectionName: 'lessons',
      filters: [[is('type', 'inq', ['lesson']), ...(planIds ? [oneOf('planRef', planIds)] : [])]],
      aggregateOptions: stages(
        ...STILL_IN_PLAN,
        { $project: { planRef: 1, ownerRef: 1, validated: flag('validated') } },
        { $match: { validated: 1 } },
        { $group: { _id: { planRef: '$planRef', ownerRef: '$ownerRef' }, count: { $sum: 1 } } },
        { $project: { planRef: '$_id.planRef', count: 1 } },
        { $group: { _id: '$planRef', averageCompletedLesson: { $avg: '$count' } } },
      ),
      includeCount: false,
    });
  }

  /** Adds the figures of plans. Unless `skipAssignments` is set, plans that have not opened for the user yet are left out. */
  getPlanTransformAsync(
    readCourses = false,
    skipAssignments = true,
    excludeDocumentsAndVideos = false,
    sorts?: SortModel,
    predicate?: (plan: Plan) => boolean,
    keepsUnopened = false,
  ): Transform<Plan> {
    return (page) => {
      const ids = page.data.map(({ _id }) => _id);
      // An empty page goes back unchanged, without the three reads below.
      if (!ids.length) return of(page);
      const own = [oneOf('planRef', ids), is('ownerRef', 'eq', this.session.userId)];
      const fields = ['_id', 'planRef', 'assignmentDate', 'creatorRef', 'ownerRef'];
      // The three reads run side by side. A part that is not needed is replaced by an empty list,
      // because `forkJoin` gives a result only when each part has delivered one.
      return forkJoin([
        this.plans.getStats(ids, false, excludeDocumentsAndVideos).pipe(orWithoutNetwork([])),
        // The backend goes through the results of all learners for this, so only authors ask.
        this.authentication.getPermissions().canCreateCourse
          ? this.getAllUsersPlansLessonsStats(ids).pipe(orWithoutNetwork([]))
          : of([]),
        readCourses || !skipAssignments
          ? this.courses.getAll({ fields, include: [], filters: [own], limit: -1 }).pipe(map(({ data }) => data))
          : of([]),
      ]).pipe(
        map(([stats, averages, courses]) => {
          const averageOf = new Map(averages.map(({ _id, averageCompletedLesson }) => [_id, averageCompletedLesson]));
          // `finishedCount` comes after the spread of `withStats` and so replaces whatever that
          // holds. The average is added just for plans that have one; for the others the member is
          // left as it was.
          let plans: Plan[] = getSortedPlans(page.data, sorts).map((plan) => ({
            ...withStats(plan, stats),
            finishedCount: 0,
            ...(averageOf.has(plan._id) && { averageCompletedLesson: averageOf.get(plan._id) ?? 0 }),
          }));
          // `assigned` answers with a list of one plan or none, and `flatMap` turns the empty one
          // into a plan that is missing from the page.
          if (!skipAssignments) plans = plans.flatMap((plan) => assigned(plan, courses, keepsUnopened));
          // The predicate runs last, so it can test the added figures and the assignment too.
          const data = predicate ? plans.filter(predicate) : plans;
          return { data, count: data.length };
        }),
      );
    };
  }

  getCourseCategoryTransformAsync(withCounts = false): Transform<CourseCategories> {
    return (page) => {
      if (!withCounts) return of(page);
      // One read of the plans serves all categories, and the counting is done here. A category
      // that no plan refers to gets 0.
      return this.broker
        .getAll<Plan>({
          collectionName: 'plans',
          fields: ['_id', 'coursecategoryRef'],
          include: [],
          filters: [[notBattleFilter(), activeFilter()]],
          limit: -1,
        })
        .pipe(
          map(({ data }) => ({
            ...page,
            data: page.data.map((category) => ({
              ...category,
              count: data.filter(({ coursecategoryRef }) => coursecategoryRef === category._id).length,
            })),
          })),
        );
    };
  }

  getCourseCategoriesCount(): Observable<number> {
    return this.broker.getCount({ collectionName: 'coursecategories' }).pipe(map(({ count }) => count));
  }

  getBadges(): Observable<Badge[]> {
    return this.broker.getAll<Badge>({ collectionName: 'badges', limit: -1 }).pipe(map(({ data }) => data));
  }

  // Reminders

  /**
   * People who should have finished a course by now: some users, or the learners of some plans. With `tags`, those of plans that have one of
   * them, and whoever works in a store that the user can see.
   */
  getUsersLateCourses(
    userIds: readonly string[] = [],
    planIds: readonly string[] = [],
    tags?: readonly string[],
  ): Observable<LateLearner[]> {
    // Users go before plans: when both lists are given, the plans are ignored. With neither, the
    // courses are not narrowed down.
    const subQuery = userIds.length
      ? { collectionName: 'user', where: { _id: { inq: [...userIds] } }, field: 'ownerRef', values: '_id' }
      : planIds.length
        ? { collectionName: 'plans', where: { _id: { inq: [...planIds] } }, field: 'planRef', values: '_id' }
        : undefined;
    const shown = User.getSimpleFields().filter((field) => field !== '_acl');
    // A course is late when `$cmp` gives 1, so one that is due at this very moment is not. It also
    // needs an ongoing lesson; a missing list counts as 0 lessons. The current time is sent as
    // text and converted, since `$cmp` orders values of different types by their type and not by
    // time. `$lookup` yields arrays, which is why the user is taken with `$arrayElemAt`.
    return this.broker.aggregateQuery<LateLearner>({
      collectionName: 'courses',
      subQuery,
      aggregateOptions: stages(
        // Courses without an end are never late.
        { $match: { dueDate: { $exists: true, $ne: null } } },
        {
          $addFields: {
            ongoingLessons: { $size: { $ifNull: ['$missiondescriptionsRef.ongoing', []] } },
            nowDate: { $dateFromString: { dateString: new Date().toISOString() } },
          },
        },
        { $project: { _id: 1, planRef: 1, ownerRef: 1, ongoingLessons: 1, isLate: { $cmp: ['$nowDate', '$dueDate'] } } },
        { $match: { $and: [{ ongoingLessons: { $gt: 0 } }, { isLate: { $gt: 0 } }] } },
        { $lookup: { from: 'plans', localField: 'planRef', foreignField: '_id', as: 'plan' } },
        { $match: { 'plan.isActive': { $ne: false } } },
        { $lookup: { from: 'user', localField: 'ownerRef', foreignField: '_id', as: 'users' } },
        // Archived people are not found.
        { $match: { 'users._id': { $exists: true } } },
        ...(tags
          ? [
              { $lookup: { from: 'locations', localField: 'users.locationRef', foreignField: '_id', as: 'stores' } },
              { $match: { $or: [{ 'plan.tags': { $in: tags } }, { 'stores._id': { $exists: true } }] } },
            ]
          : []),
        {
          $group: {
            _id: '$ownerRef',
            latePlans: { $sum: 1 },
            lastCourseId: { $last: '$_id' },
            user: { $first: { $arrayElemAt: ['$users', 0] } },
          },
        },
        { $project: { latePlans: 1, lastCourseId: 1, ...Object.fromEntries(shown.map((field) => [`user.${field}`, 1])) } },
      ),
      includeCount: false,
    });
  }

  /**
   * A failed read of the device counts as nothing kept, so a course list still appears, just
   * without offline marks. Courses of which only a rating is stored are left out.
   */
  private async getKeptIds(): Promise<Set<string>> {
    const kept = await this.cache.getDatabaseCollection<Course>(LocalDatabaseKeys.courses).catch(() => []);
    return new Set(kept.filter(isKept).map(({ _id }) => _id));
  }
}

/**
 * Passed results go first, then those with more points: a pass with 5 points stands before a
 * failure with 8, but behind a pass with 8. Missing points count as 0.
 */
const byResult = (one: LessonResultRow, other: LessonResultRow): number =>
  Number(other.validated === true) - Number(one.validated === true) || (other.points ?? 0) - (one.points ?? 0);

/** A plan without lessons counts as done. */
const isAllDone = (course: Course): boolean => course.finishedLessonsCount === lessonsOf(course);

/** The plan belongs to the same company and is neither archived nor switched off. */
const isOpenToLearners = ({ plan, _tenantRef }: Course): boolean =>
  !!plan && plan._tenantRef === _tenantRef && plan.archived !== true && plan.isActive !== false;

/** The plan with the user's assignment; an empty list when it has not opened for him yet. */
function assigned(plan: Plan, courses: readonly Course[], keepsUnopened: boolean): Plan[] {
  const course = courses.find(({ planRef }) => planRef === plan._id);
  // Somebody without a course for the plan sees it unchanged, whether it has opened or not.
  if (!course) return [plan];
  const { assignmentDate, ownerRef, creatorRef } = course;
  // A truthy answer of `lessonAvailableFrom` is taken to mean that the plan is still closed.
  if (!keepsUnopened && lessonAvailableFrom(plan, assignmentDate)) return [];
  // Stricter than the mark on courses above: the plan must also be discoverable to count as
  // self-assigned here.
  return [{ ...plan, assignmentDate, isSelfAssigned: ownerRef === creatorRef && (plan.isDiscoverable ?? false) }];
}

/** The plans sorted as the list asks for. */
export function getSortedPlans(plans: readonly Plan[], sorts: SortModel = []): Plan[] {
  // Text entries carry no column and are dropped; an entry that is itself a list is unfolded into
  // its sorts.
  const orders = sorts.flatMap((sort) => (typeof sort === 'string' ? [] : sort));
  const compare = (one: unknown, other: unknown): number => {
    // The cast is for the compiler alone. Numbers stay numbers, so 9 stands before 10, whereas
    // texts are compared by character code, with "Z" before "a". A missing value becomes an empty
    // text and stands before other texts.
    const [a, b] = [one, other].map((value) => (value ?? '') as string);
    return a < b ? -1 : a > b ? 1 : 0;
  };
  // Sorts a copy, so the page keeps its own order. The first column that differs decides, and
  // later ones only break ties. Without sorts each comparison gives 0, and the stable sort leaves
  // the plans as they came.
  return [...plans].sort((one, other) => {
    for (const { colId, sort } of orders) {
      const order = compare(one[colId as keyof Plan], other[colId as keyof Plan]);
      if (order) return sort === 'desc' ? -order : order;
    }
    return 0;
  });
}
