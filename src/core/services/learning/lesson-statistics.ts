import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { orWithoutNetwork } from '@core/data/failures';
import type { PagedResult } from '@core/data/broker-options';
import { dateRangeFromPreset } from '@helpers/date-filters';
import { lessonAvailableFrom, lessonAvailableUntil } from '@helpers/availability';
import type { Course } from '@models/course.model';
import { type FilterField, is, oneOf } from '@models/filters';
import type { Lesson } from '@models/lesson.model';
import type { Plan } from '@models/plan.model';
import { BehaviorSubject, type Observable, firstValueFrom, forkJoin, map, of, take } from 'rxjs';
import { CourseStatistics } from './course-statistics';
import type { LessonDescription } from './lesson-descriptions.service';
import { answers, distinctBadges, learners, lessonCounts, outcomes, quizzes, remainingPoints } from './lesson-queries';
import { courseFilters } from './plan-filters';
import { PlansService } from './plans.service';

/** The results of all who took a lesson. */
export interface LessonOutcomeStat {
  /** The id of the lesson. */
  _id: string;
  finished: number;
  validated: number;
  rejected: number;
  count: number;
  /** In seconds. */
  averageDuration: number;
}

/** How a question was answered, and by whom. */
export interface LessonFieldStat {
  valid: number;
  unvalid: number;
  /** The share of right answers. */
  total: number;
  validOwnerRef: string[];
  validLocationRef: string[];
  validMissionRef: string[];
  unvalidOwnerRef: string[];
  unvalidLocationRef: string[];
  unvalidMissionRef: string[];
}

export interface RemainingPointsLesson extends Pick<Lesson, '_id' | 'descriptionRef' | 'planRef' | 'courseRef' | 'score'> {
  description: LessonDescription;
  plan: Plan;
  course: Course;
  /** The points earned so far. */
  points: number;
  wasPassed?: boolean;
  remainingPoints: number;
}

export interface UserPlanStat extends Partial<Plan> {
  _id: string;
  /** The number of lessons. */
  count: number;
  finished?: number;
  /** In per cent. */
  progress?: number;
}

export interface UserCourseLessonsStat {
  _id: string;
  all: number;
  finished: number;
  dueDate: Date | null;
  updateDate: string | Date | null;
}

export type DescribedLesson = LessonDescription & { successRate?: number; averageDuration?: number };
type LessonsStatRow = Omit<UserCourseLessonsStat, 'dueDate'> & { assignmentDate?: string; plan?: Plan };

const SHOWN_WITH_POINTS = 6;

const during = (period: string, previous: boolean, field: string): FilterField[] => {
  const [start, end] = dateRangeFromPreset(period, null, undefined, false, previous);
  return [is(field, 'gte', start), is(field, 'lte', end)];
};

/** Results of lessons: for authors by lesson and by question, for learners what they have reached and what is left. */
@Injectable({ providedIn: 'root' })
export class LessonStatistics {
  private readonly broker = inject(BrokerService);
  private readonly plans = inject(PlansService);
  private readonly courses = inject(CourseStatistics);

  /** The statistics of the learner who was asked for last. */
  readonly userCourseLessonsStats$ = new BehaviorSubject<UserCourseLessonsStat[]>([]);

  // For authors

  getLessonsStats(descriptionIds: readonly string[]): Observable<LessonOutcomeStat[]> {
    if (!descriptionIds.length) return of([]);
    const asked = [is('type', 'inq', ['lesson']), oneOf('descriptionRef', descriptionIds)];
    return this.ask('lessons', asked, outcomes());
  }

  /** Empty for a lesson that nobody has taken. */
  getLessonStats(descriptionId: string): Observable<Partial<Omit<LessonOutcomeStat, '_id'>>> {
    return this.getLessonsStats([descriptionId]).pipe(
      map(([row]) => {
        const { _id: _, ...stat } = row ?? ({} as Partial<LessonOutcomeStat>);
        return stat;
      }),
    );
  }

  /** Adds to the lessons of a list the share of learners who passed, and how long they took. */
  getLessonTransformAsync() {
    return (page: PagedResult<DescribedLesson>): Observable<PagedResult<DescribedLesson>> =>
      this.getLessonsStats(page.data.map(({ _id }) => _id)).pipe(
        map((stats) => {
          const statOf = new Map(stats.map((stat) => [stat._id, stat]));
          for (const lesson of page.data) {
            const stat = statOf.get(lesson._id);
            if (!stat) continue;
            lesson.successRate = stat.finished ? stat.validated / stat.finished : 0;
            lesson.averageDuration = Math.round(stat.averageDuration);
          }
          return page;
        }),
        orWithoutNetwork(page),
      );
  }

  /** The results by the names of the questions; empty for a lesson that nobody has taken. */
  getLessonFieldsStat(descriptionId: string, fieldNames: readonly string[]): Observable<Record<string, LessonFieldStat>> {
    const asked = [is('missiondescriptionRef', 'inq', [descriptionId])];
    return this.ask<Record<string, unknown>>('lessondatas', asked, answers(fieldNames)).pipe(
      map(([row]) => (row ? Object.fromEntries(fieldNames.map((name) => [name, fieldStatOf(row, name)])) : {})),
    );
  }

  // For learners

  /** Quizzes of open courses that can be repeated for more points, those with most to win first. */
  getLessonsWithRemainingPoints(userId: string): Observable<RemainingPointsLesson[]> {
    const own = [is('type', 'inq', ['lesson']), is('ownerRef', 'inq', [userId])];
    return this.ask<RemainingPointsLesson>('lessons', own, remainingPoints()).pipe(
      map((rows) =>
        rows.filter(({ plan, course }) => !lessonAvailableFrom(plan, course.assignmentDate)).slice(0, SHOWN_WITH_POINTS),
      ),
    );
  }

  /** How far somebody is in each plan. `progress` is missing for plans that he has not begun. */
  getUserPlansStat(userId: string): Observable<UserPlanStat[]> {
    return forkJoin([this.plans.getStats(null, true), this.courses.getPlansLessonsStats(null, userId)]).pipe(
      map(([plans, taken]) => {
        const finishedOf = new Map(taken.map(({ _id, finished }) => [_id, finished]));
        return plans.map(({ _id: plan, count }) => {
          const finished = Math.min(count, finishedOf.get(plan._id) ?? 0);
          return { ...plan, count, ...(finishedOf.has(plan._id) && { finished, progress: (100 * finished) / count }) };
        });
      }),
    );
  }

  /** The number of people in a store who have finished lessons, or who have unfinished ones. */
  getLessonsUserNumber(finished: boolean, locationId: string, period = 'last7days', previous = false): Observable<number> {
    const subQuery = { collectionName: 'user', where: { locationRef: locationId }, field: 'ownerRef', values: '_id' };
    const filters = [
      [is('status', finished ? 'eq' : 'neq', 'finished'), is('type', 'eq', 'lesson'), ...during(period, previous, '_ect')],
    ];
    const options = { collectionName: 'lessons', filters, subQuery, aggregateOptions: learners(), includeCount: false } as const;
    return this.safeAggregateQueryCount(this.broker.aggregateQuery<{ count: number }>(options));
  }

  /** The number of lessons that a user has taken, each counted once however often he took it. */
  getUserLessonsNumber(userId: string, period = 'last7days'): Observable<number> {
    return this.countFinished(userId, [{ $count: 'count' }], period);
  }

  getUserBadgesNumber(userId: string, period = 'last7days', previous = false): Observable<number> {
    return this.countFinished(userId, distinctBadges(), period, previous);
  }

  /** How many quizzes somebody has finished, passed or not. */
  getUserSuccessQuizzNumber(userId: string, period = 'last7days', previous = false): Observable<number> {
    return this.countFinished(userId, quizzes(), period, previous);
  }

  /** Reads the courses of somebody anew for `getUserCourseLessonsStats`. */
  async reloadUserCourseLessonsStats(userId: string): Promise<void> {
    const rows = await firstValueFrom(this.ask<LessonsStatRow>('courses', courseFilters(userId)[0], lessonCounts()));
    this.userCourseLessonsStats$.next(
      rows.map(({ _id, all, finished, updateDate, assignmentDate, plan }) => ({
        _id,
        all,
        finished,
        updateDate,
        dueDate: lessonAvailableUntil(plan, assignmentDate),
      })),
    );
  }

  /** The courses that are due in a period, or that have changed in it. */
  getUserCourseLessonsStats(
    period = 'last7days',
    dateField: 'dueDate' | 'updateDate' = 'dueDate',
    previous = false,
  ): Observable<Pick<UserCourseLessonsStat, 'all' | 'finished'>[]> {
    const [start, end] = dateRangeFromPreset(period, null, undefined, false, previous).map((date) => Date.parse(date));
    const isWithin = (date: Date | string | null): boolean => {
      const time = date ? new Date(date).getTime() : NaN;
      return time >= start && time <= end;
    };
    return this.userCourseLessonsStats$.pipe(
      take(1),
      map((rows) => rows.filter((row) => isWithin(row[dateField])).map(({ all, finished }) => ({ all, finished }))),
    );
  }

  /** The number from a pipeline that ends in `$count`. Such a pipeline has no row when it counts nothing. */
  safeAggregateQueryCount(rows$: Observable<{ count: number }[]>): Observable<number> {
    return rows$.pipe(map(([row]) => row?.count ?? 0));
  }

  private countFinished(userId: string, stages: PipelineStage[], period: string, previous = false): Observable<number> {
    const own = [is('status', 'eq', 'finished'), is('type', 'eq', 'lesson'), is('ownerRef', 'eq', userId)];
    // A lesson has one record, which was made with the first attempt.
    own.push(...during(period, previous, 'finishedDate'));
    return this.safeAggregateQueryCount(this.ask('lessons', own, stages));
  }

  private ask<Row>(collectionName: string, filters: FilterField[], aggregateOptions: PipelineStage[]): Observable<Row[]> {
    return this.broker.aggregateQuery<Row>({ collectionName, filters: [filters], aggregateOptions, includeCount: false });
  }
}

function fieldStatOf(row: Record<string, unknown>, name: string): LessonFieldStat {
  const count = (verdict: string): number => Number(row[`${name}_${verdict}`]) || 0;
  const behind = (verdict: string, ref: string): string[] =>
    ((row[`${name}_${verdict}_${ref}`] ?? []) as (string | null)[]).flatMap((id) => id || []);
  const [valid, unvalid] = [count('valid'), count('unvalid')];
  return {
    valid,
    unvalid,
    total: valid && valid / (valid + unvalid),
    validOwnerRef: behind('valid', 'ownerRef'),
    unvalidOwnerRef: behind('unvalid', 'ownerRef'),
    validLocationRef: behind('valid', 'locationRef'),
    unvalidLocationRef: behind('unvalid', 'locationRef'),
    validMissionRef: behind('valid', 'missionRef'),
    unvalidMissionRef: behind('unvalid', 'missionRef'),
  };
}
