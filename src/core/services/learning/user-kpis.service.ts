/** What a profile shows of somebody's work: figures, his latest posts and missions, and what he has learnt. */
import { Injectable, inject } from '@angular/core';
import type { Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { Feed } from '@models/feed.model';
import type { Filters } from '@models';
import { is } from '@models/filters';
import type { Mission } from '@models/mission.model';
import { orWithoutNetwork } from '@core/data/failures';
import { firstValueFrom } from 'rxjs';
import { FeedsService } from '../feeds/feeds.service';
import { type Achievements, AchievementsService } from './achievements.service';

/** The tabs of a profile about work. */
export type WorkTab = 'engage' | 'operate' | 'learn';

/**
 * Which optional members are filled depends on the tab: `posts` come with engage, `missions` with
 * operate, `learnt` and `competencies` with learn.
 */
export interface UserKpis {
  kpis: Partial<Record<UserCounter, number>>;
  posts?: Feed[];
  missions?: Mission[];
  learnt?: Achievements;
  /** How far somebody is in each competency, from 0 to 100. */
  competencies?: Competencies;
}

/**
 * Two parallel lists: `data[i]` belongs to `categories[i]`, so neither may be sorted or filtered
 * alone.
 */
export interface Competencies {
  categories: string[];
  data: number[];
}

export type UserCounter =
  | ('numberOfPosts' | 'numberOfLikes' | 'numberOfComments')
  | ('numberOfFinishedMissions' | 'totalMissionsDuration' | 'numberOfUserPhotos')
  | ('numberOfOngoingCourses' | 'numberOfCompletedCourses' | 'totalLessonsDuration');

/** How many of the latest posts and missions are shown. */
const LATEST = 5;

/** Reads only what the viewer of the profile may read. */
@Injectable({ providedIn: 'root' })
export class UserKpisService {
  private readonly broker = inject(BrokerService);
  private readonly feeds = inject(FeedsService);
  private readonly achievements = inject(AchievementsService);

  getKpis(userId: string, tab: WorkTab): Promise<UserKpis> {
    // The name of the tab is the name of the method that answers it. A new tab therefore needs a
    // private method of the same name, and renaming one means renaming the other.
    return this[tab](userId);
  }

  private async engage(userId: string): Promise<UserKpis> {
    const own = { userRef: userId };
    // The count and the list of posts share these filters, so that the number shown fits the posts
    // below it.
    const filters = this.feeds.getFeedFilters({ ignoreType: true, userId });
    // The results are taken by position, so the order of the names has to follow the order of the
    // requests. One rejected request rejects the whole tab.
    const [numberOfPosts, numberOfLikes, numberOfComments, posts] = await Promise.all([
      firstValueFrom(this.broker.getCount({ collectionName: 'feeds', filters })).then(({ count }) => count),
      this.count('activity', { ...own, action: 'like', entityName: 'feeds' }),
      this.count('feedsComments', own),
      this.latest<Feed>('feeds', filters, '_ect'),
    ]);
    return { kpis: { numberOfPosts, numberOfLikes, numberOfComments }, posts };
  }

  private async operate(userId: string): Promise<UserKpis> {
    // Planned visits are stored as finished on a future day.
    const now = new Date();
    // The same condition is written a second time, as a `where`, for the count below. Both have to
    // change together, and both use the one `now`, so that they agree on what lies in the future.
    const filters = [[is('ownerRef', 'inq', [userId]), is('status', 'inq', ['finished']), is('finishedDate', 'lte', now)]];
    const [numberOfFinishedMissions, totalMissionsDuration, numberOfUserPhotos, missions] = await Promise.all([
      this.count('missions', { ownerRef: userId, status: 'finished', finishedDate: { lte: now } }),
      this.minutes('missiondatas', { userRef: userId, status: 'finished' }, '_duration'),
      this.count('photos', { userRef: userId }),
      this.latest<Mission>('missions', filters, 'finishedDate'),
    ]);
    return { kpis: { numberOfFinishedMissions, totalMissionsDuration, numberOfUserPhotos }, missions };
  }

  private async learn(userId: string): Promise<UserKpis> {
    const [learnt, totalLessonsDuration] = await Promise.all([
      this.achievements.getOf(userId),
      this.minutes('lessons', { ownerRef: userId }, 'actualDuration'),
    ]);
    const numberOfCompletedCourses = learnt.courses.filter(({ finished }) => finished).length;
    // Everything that isn't finished counts as ongoing, even a course without any progress: 7
    // courses with 3 finished leave 4.
    const numberOfOngoingCourses = learnt.courses.length - numberOfCompletedCourses;
    return {
      kpis: { numberOfOngoingCourses, numberOfCompletedCourses, totalLessonsDuration },
      learnt,
      competencies: competenciesOf(learnt.courses),
    };
  }

  private count(collectionName: string, where: Where): Promise<number> {
    // Hands `orWithoutNetwork` a 0 to use in place of the count. `latest` and `minutes` have no
    // such substitute, so their failures reach the caller.
    return firstValueFrom(this.broker.getCountQuery(collectionName, { where }).pipe(orWithoutNetwork(0)));
  }

  private latest<T>(collectionName: string, filters: Filters, by: string): Promise<T[]> {
    const sorts = [{ colId: by, sort: 'desc' }];
    // Sorting in descending order before the limit is what makes these the newest records.
    return firstValueFrom(this.broker.getAll<T>({ collectionName, filters, sorts, limit: LATEST, noCount: true }));
  }

  /** A sum in minutes; the records hold seconds. */
  private async minutes(collectionName: string, $match: Where, field: string): Promise<number> {
    // Grouping by null puts all matching records into a single row. When nothing matches there is
    // no row at all, which is why the result below falls back to 0.
    const aggregateOptions = [{ $match }, { $group: { _id: null, total: { $sum: `$${field}` } } }];
    const options = { collectionName, aggregateOptions, useCollectionEndpoint: true, includeCount: false as const };
    const [row] = await firstValueFrom(this.broker.aggregateQuery<{ total?: number }>(options));
    // Only the total is rounded, not each record, so short records still add up: three of 40
    // seconds make 120, which is 2 minutes.
    return Math.round((row?.total ?? 0) / 60);
  }
}

/** How far somebody is in each competency. Several courses may teach the same one: their average counts. */
export function competenciesOf(courses: Achievements['courses']): Competencies {
  // A map keeps the order in which titles were first added, so its keys and values line up in the
  // result.
  const progress = new Map<string, number[]>();
  for (const { plan, missiondescriptionsRef } of courses) {
    const title = plan?.competency?.title;
    const { ongoing = [], finished = [] } = missiondescriptionsRef ?? {};
    // The share of finished lessons: 3 finished and 1 ongoing give 0.75. Checking for finished
    // ones first also avoids dividing 0 by 0 for a course with neither.
    const part = finished.length ? finished.length / (ongoing.length + finished.length) : 0;
    // Courses without a competency title are left out, but one with a share of 0 is kept and
    // lowers the average.
    if (title) progress.set(title, [...(progress.get(title) ?? []), part]);
  }
  // `parts` is never empty here, since a title enters the map together with its first share.
  const average = (parts: number[]): number => parts.reduce((sum, part) => sum + part, 0) / parts.length;
  // Rounding comes last: shares of 0.75 and 0 average 0.375, which is shown as 38.
  return { categories: [...progress.keys()], data: Array.from(progress.values(), (parts) => Math.round(100 * average(parts))) };
}
