import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { GetAllOptions, PagedResult } from '@core/data/broker-options';
import { TranslateService } from '@core/services/translate.service';
import { UsersService } from '@core/services/users.service';
import { courseAvailableFromDate, lessonAvailableUntil } from '@helpers/availability';
import { type DateInput, dateDifference } from '@helpers/dates';
import type { Plan } from '@models/plan.model';
import { is, oneOf } from '@models/filters';
import { type Observable, firstValueFrom, map, of, switchMap } from 'rxjs';
import { type LessonDescription, LessonDescriptionsService } from './lesson-descriptions.service';
import { notBattleFilter } from './plan-filters';

/** The figures of a plan's lessons. */
export interface PlanStatsRow {
  _id: Partial<Plan> & { _id: string };
  count: number;
  /** In minutes. */
  duration: number;
  availablePoints: number;
}

export interface TimeDifference {
  unit: string;
  number: number;
}

const DETAILS = [
  ...['title', 'background', 'color', 'archived', 'timeConstraintMode'],
  ...['availableFor', 'availableAfter', 'availableFrom', 'availableTo'],
];
/** For each unit, the key of its name after a number, and without one. */
const UNITS: ['year' | 'month' | 'week' | 'day' | 'hour', string, string][] = [
  ['year', 'YEAR(S)', 'YEARS'],
  ['month', 'MONTH(S)', 'MONTHS'],
  ['week', 'WEEK(S)', 'WEEKS'],
  ['day', 'DAY(S)', 'ZUVEXADAYS'],
  ['hour', 'HOUR(S)', 'HOURS'],
];

/** Plans: courses as they are offered to learners, with their lessons and figures. */
@Injectable({ providedIn: 'root' })
export class PlansService {
  private readonly authentication = inject(AuthenticationService);
  private readonly broker = inject(BrokerService);
  private readonly translate = inject(TranslateService);
  private readonly users = inject(UsersService);
  private readonly lessons = inject(LessonDescriptionsService);

  static getPlanDueDate = (plan?: Plan | null, start?: DateInput | null): Date | null => lessonAvailableUntil(plan, start);

  /** When a plan opens for a learner. Null for a plan that opens some days after the assignment and never ends. */
  static getPlanStartDate(plan?: Plan | null, start?: DateInput | null): Date | null {
    const isOpenEnded = plan?.timeConstraintMode === 'timeperiod' && typeof plan.availableFor !== 'number';
    return isOpenEnded ? null : courseAvailableFromDate(plan, start);
  }

  getById(id: string, fields?: string[]): Observable<Plan | null> {
    return this.broker.getById<Plan>('plans', id, fields);
  }

  /** The names of all competencies that courses teach, as suggestions. */
  async getCompetencies(): Promise<string[]> {
    const filters = [[is('competency.title', 'exists', true)]];
    const { data } = await firstValueFrom(
      this.broker.getAll<Plan>({
        collectionName: 'plans',
        filters,
        fields: ['competency'],
        include: [],
        limit: -1,
        orNone: true,
      }),
    );
    return [...new Set(data.flatMap(({ competency }) => competency?.title || []))].sort((a, b) => a.localeCompare(b));
  }

  create(plan: Partial<Plan>): Observable<Plan> {
    return this.broker.upsert('plans', plan, undefined, false, true) as Observable<Plan>;
  }

  /** Changes some members only, as the others may have changed since the plan was read. */
  patchPlan(_id: string, changes: object): Promise<Plan> {
    return firstValueFrom(this.broker.patch('plans', { ...changes, _id })) as Promise<Plan>;
  }

  /** Deletes plans with their lessons and results. The courses of their learners stay. */
  async delete(plans: readonly Pick<Plan, '_id'>[]): Promise<void> {
    const remove = async ({ _id }: Pick<Plan, '_id'>): Promise<void> => {
      await this.lessons.deleteFromPlan(_id, {});
      await firstValueFrom(this.broker.deleteAll('lessons', { where: { planRef: _id } }));
      await firstValueFrom(this.broker.delete('plans', _id));
    };
    await Promise.all(plans.map(remove));
  }

  archive(plans: readonly Pick<Plan, '_id'>[]): Promise<void> {
    return this.changeArchive(plans, true);
  }

  unarchive(plans: readonly Pick<Plan, '_id'>[]): Promise<void> {
    return this.changeArchive(plans, false);
  }

  /** Archives plans or restores them. The backend does the same with their courses. */
  private changeArchive(plans: readonly Pick<Plan, '_id'>[], isArchived: boolean): Promise<void> {
    const ids = plans.map(({ _id }) => _id);
    return isArchived ? this.broker.archiveMany('plans', ids) : this.broker.unarchiveMany('plans_archive', ids);
  }

  readonly getAllLessons = (planId: string): Observable<PagedResult<LessonDescription>> => this.lessons.getOfPlan(planId);

  /** The figures of each plan's lessons; plans without lessons have no row. `withoutContents` leaves out documents and videos. */
  getPlansStats(ids?: readonly string[] | null, isDetailed = false, withoutContents = false): Observable<PlanStatsRow[]> {
    if (ids && !ids.length) return of([]);
    const contents = { $nin: ['document', 'video'] };
    // Only for authors: in a large company, everybody else would get the ids of thousands of learners at each start.
    const learners = this.authentication.getPermissions().canCreateCourse ? ['users'] : [];
    const grouped = Object.fromEntries(['_id', ...learners, ...(isDetailed ? DETAILS : [])].map((name) => [name, `$${name}`]));
    const stages = [
      { $lookup: { from: 'missiondescription', localField: '_id', foreignField: 'plansRef', as: 'missiondescriptions' } },
      { $unwind: '$missiondescriptions' },
      ...(withoutContents ? [{ $match: { 'missiondescriptions.lessonType': contents } }] : []),
      {
        $group: {
          _id: grouped,
          count: { $sum: 1 },
          duration: { $sum: '$missiondescriptions.duration' },
          availablePoints: { $sum: '$missiondescriptions.points' },
        },
      },
    ];
    return this.broker.aggregateQuery<PlanStatsRow>({
      collectionName: 'plans',
      filters: [[...(ids ? [oneOf('_id', ids)] : []), notBattleFilter()]],
      aggregateOptions: stages as PipelineStage[],
      includeCount: false,
    });
  }

  readonly getStats = this.getPlansStats.bind(this);

  getAllWithStats(options: Pick<GetAllOptions, 'fields' | 'search' | 'filters'>): Observable<Plan[]> {
    const groups = Array.isArray(options.filters) && options.filters.length ? options.filters : [[]];
    const filters = groups.map((group) => [...group, notBattleFilter()]);
    return this.broker
      .getAll<Plan>({ ...options, collectionName: 'plans', filters, include: [], limit: -1 })
      .pipe(
        switchMap(({ data }) =>
          this.getPlansStats(data.map(({ _id }) => _id)).pipe(map((rows) => data.map((plan) => withStats(plan, rows)))),
        ),
      );
  }

  /** How long until a course ends, or since when it is over; null when that is less than an hour. */
  getTimeDifferenceObject(plan?: Plan | null, start?: DateInput | null, isTranslated = true): TimeDifference | null {
    const due = lessonAvailableUntil(plan, start);
    if (!due) return null;
    for (const [unit, name, key] of UNITS) {
      const number = Math.abs(Math.trunc(dateDifference(new Date(), due, unit)));
      if (number >= 1) return { unit: isTranslated ? this.translate.get(name).toLowerCase() : key, number };
    }
    return null;
  }

  /** Adds to each plan of a page its number of learners, without archived users. */
  getTransformAsync() {
    return (page: PagedResult<Plan>): Observable<PagedResult<Plan>> => {
      const ids = [...new Set(page.data.flatMap(({ users }) => users?.list ?? []))];
      return (ids.length ? this.users.getArchivedUsers(ids) : of([])).pipe(
        map((archived) => {
          const gone = new Set(archived);
          for (const plan of page.data) plan.usersCount = (plan.users?.list ?? []).filter((id) => !gone.has(id)).length;
          return page;
        }),
      );
    };
  }
}

export function withStats(plan: Plan, rows: readonly PlanStatsRow[]): Plan {
  const row = rows.find(({ _id }) => _id._id === plan._id);
  if (!row) return plan;
  const { duration, availablePoints, _id } = row;
  return { ...plan, duration: duration ?? 0, availablePoints: availablePoints ?? 0, users: _id.users ?? plan.users };
}
