/** What a profile tells of somebody's work: counters, the latest of it, and what was learnt. */
import type { EntityBase, Where } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { Course } from '@models/course.model';
import type { Feed } from '@models/feed.model';
import type { Mission } from '@models/mission.model';
import type { Plan } from '@models/plan.model';
import { type Observable, defer, firstValueFrom } from 'rxjs';

/**
 * Each value is also the name of a method of `KpiReader`, which `readUserKpis` calls by it, so a
 * tab and its method must be renamed together.
 */
export type ProfileTab = 'engage' | 'operate' | 'learn';

/**
 * One tab fills only its own part: three of the counters and the lists that belong to it. The rest
 * stays undefined, which means not asked for, not zero.
 */
export interface UserKpis {
  kpis: Partial<Record<UserCounter, number>>;
  posts?: Feed[];
  missions?: Mission[];
  badges?: EntityBase[];
  courses?: Course[];
  /** How far somebody is in each competency, from 0 to 100. */
  competencies?: { categories: string[]; data: number[] };
}

export type UserCounter =
  | ('numberOfPosts' | 'numberOfLikes' | 'numberOfComments')
  | ('numberOfFinishedMissions' | 'totalMissionsDuration' | 'numberOfUserPhotos')
  | ('numberOfOngoingCourses' | 'numberOfCompletedCourses' | 'totalLessonsDuration');

/** How many of the latest posts and missions are shown. */
const LATEST = 5;

export function readUserKpis(broker: BrokerService, userId: string, tab: ProfileTab): Observable<UserKpis> {
  const reader = new KpiReader(broker, userId);
  // `defer` holds the queries back until somebody subscribes, and each further subscription runs
  // them again.
  return defer(() => reader[tab]());
}

class KpiReader {
  constructor(
    private readonly broker: BrokerService,
    private readonly userId: string,
  ) {}

  async engage(): Promise<UserKpis> {
    const own = { userRef: this.userId };
    // The four queries run side by side, and the names on the left must keep their order. If one
    // fails, the whole tab fails.
    const [numberOfPosts, numberOfLikes, numberOfComments, posts] = await Promise.all([
      this.count('feeds', own),
      this.count('activity', { ...own, action: 'like', entityName: 'feeds' }),
      this.count('feedsComments', own),
      this.list<Feed>('feeds', own, '_ect', LATEST),
    ]);
    return { kpis: { numberOfPosts, numberOfLikes, numberOfComments }, posts };
  }

  async operate(): Promise<UserKpis> {
    // Shared by the counter, the duration and the list, so that all three speak of the same
    // missions.
    const finished = { ownerRef: this.userId, status: 'finished' };
    const [numberOfFinishedMissions, totalMissionsDuration, numberOfUserPhotos, missions] = await Promise.all([
      this.count('missions', finished),
      this.sum('missions', finished, 'actualDuration'),
      this.count('photos', { userRef: this.userId }),
      this.list<Mission>('missions', finished, 'finishedDate', LATEST),
    ]);
    return { kpis: { numberOfFinishedMissions, totalMissionsDuration, numberOfUserPhotos }, missions };
  }

  async learn(): Promise<UserKpis> {
    const own = { ownerRef: this.userId };
    // Badges come from validated lessons only, while the duration adds up all lessons of the user.
    const [courses, lessons, totalLessonsDuration] = await Promise.all([
      this.list<Course>('courses', own, '_lmt'),
      this.list<EntityBase & { badges?: EntityBase[] }>('lessons', { ...own, validated: true }, '_lmt'),
      this.sum('lessons', own, 'actualDuration'),
    ]);
    // This has to wait for the courses, as they name the plans. Courses without a plan add no id.
    const plans = await this.list<Plan>('plans', { _id: { inq: courses.flatMap(({ planRef }) => planRef ?? []) } }, '_lmt');
    // A course is either completed or ongoing: one that hasn't begun has progress 0 and counts as
    // ongoing.
    const completed = courses.filter((course) => progressOf(course) === 1).length;
    return {
      kpis: {
        numberOfOngoingCourses: courses.length - completed,
        numberOfCompletedCourses: completed,
        totalLessonsDuration,
      },
      courses,
      badges: lessons.flatMap(({ badges }) => badges ?? []),
      competencies: competenciesOf(courses, plans),
    };
  }

  private count(collectionName: string, where: Where): Promise<number> {
    // Takes the first answer and unsubscribes; a stream that ends without one rejects.
    return firstValueFrom(this.broker.getCountQuery(collectionName, { where }));
  }

  private list<T>(collectionName: string, customFilter: Where, latestBy: string, limit = -1): Promise<T[]> {
    const sorts = [{ colId: latestBy, sort: 'desc' }];
    return firstValueFrom(this.broker.getAll<T>({ collectionName, customFilter, sorts, limit, noCount: true }));
  }

  private async sum(collectionName: string, $match: Where, field: string): Promise<number> {
    // Grouping by null puts all matching records into a single row. The field needs a leading
    // dollar sign to be read as a path, so `actualDuration` becomes `$actualDuration`.
    const aggregateOptions = [{ $match }, { $group: { _id: null, total: { $sum: `$${field}` } } }];
    const options = { collectionName, aggregateOptions, useCollectionEndpoint: true, includeCount: false as const };
    const [row] = await firstValueFrom(this.broker.aggregateQuery<{ total?: number }>(options));
    // When nothing matches, the grouping gives no row at all, and the sum is 0.
    return row?.total ?? 0;
  }
}

/** The finished part of a course, from 0 to 1. */
function progressOf({ missiondescriptionsRef }: Course): number {
  const { ongoing = [], finished = [] } = missiondescriptionsRef ?? {};
  // With 3 finished and 1 ongoing this gives 3 / 4 = 0.75. The check for finished ones also keeps
  // an empty course from dividing 0 by 0.
  return finished.length ? finished.length / (ongoing.length + finished.length) : 0;
}

/**
 * Courses are grouped by the title of their plan's competency, so plans that share a title form
 * one category. Courses whose plan or title is absent are left out.
 */
function competenciesOf(courses: Course[], plans: Plan[]): { categories: string[]; data: number[] } {
  const progress = new Map<string, number[]>();
  for (const course of courses) {
    const title = plans.find(({ _id }) => _id === course.planRef)?.competency?.title;
    if (title) progress.set(title, [...(progress.get(title) ?? []), progressOf(course)]);
  }
  const average = (parts: number[]): number => parts.reduce((sum, part) => sum + part, 0) / parts.length;
  // Keys and values of a Map come in the same order, so each number belongs to the category at its
  // index. Courses at 0.5 and 1 average 0.75, which gives 75. No list is empty, as a title is
  // stored only together with a value.
  return { categories: [...progress.keys()], data: Array.from(progress.values(), (parts) => Math.round(100 * average(parts))) };
}
