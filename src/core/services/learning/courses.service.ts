import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import type { GetAllOptions, PagedResult } from '@core/data/broker-options';
import { CacheService } from '@core/data/offline/cache.service';
import { ProceduresService } from '@core/data/procedures.service';
import { LocalDatabaseKeys } from '@core/session/local-database-keys';
import { SessionService } from '@core/session/session.service';
import type { Course } from '@models/course.model';
import { is } from '@models/filters';
import { type Observable, firstValueFrom, map } from 'rxjs';

type WithId = string | { _id: string };
const idsOf = (records: WithId | readonly WithId[]): string[] =>
  [records].flat().map((record) => (typeof record === 'string' ? record : record._id));

/** Whether the whole course is on the device. Of one that was only rated offline, the device has nothing but the rating. */
export const isKept = ({ plan }: Course): boolean => Boolean(plan);

/** A course is one learner's place in a plan. Only the backend creates and deletes courses. */
@Injectable({ providedIn: 'root' })
export class CoursesService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly session = inject(SessionService);
  private readonly cache = inject(CacheService);

  getById(id: string): Observable<Course | null> {
    return this.broker.getById<Course>('courses', id);
  }

  getAll(options: Omit<GetAllOptions, 'collectionName' | 'noCount'>): Observable<PagedResult<Course>> {
    return this.broker.getAll<Course>({ ...options, collectionName: 'courses' });
  }

  /** Somebody's course for a plan, by default the user's own; null when he has none. */
  getByPlanId(planId: string, userId = this.session.userId): Observable<Course | null> {
    const own = [is('planRef', 'eq', planId), is('ownerRef', 'eq', userId)];
    return this.getAll({ filters: [own], limit: 1 }).pipe(map(({ data }) => data[0] ?? null));
  }

  /** Creates a course for each plan and user. Those who have one already keep it. */
  create(plans: readonly WithId[], userIds: readonly string[], creatorRef?: string | null): Promise<Course[]> {
    const asked = { planIds: idsOf(plans), userIds: [...userIds], ...(creatorRef && { creatorRef }) };
    return firstValueFrom(this.procedures.call('courseCreate', asked)) as Promise<Course[]>;
  }

  /** Deletes the courses of these users; the results of their lessons stay. */
  delete(plan: WithId, users: WithId | readonly WithId[]): Observable<unknown> {
    return this.procedures.call('courseDelete', { planId: idsOf(plan)[0], userIds: idsOf(users) });
  }

  /** Deletes the courses of users who are no longer in any group of the plan. */
  deleteByGroupIds(planId: string, groupIds: readonly string[]): Promise<unknown> {
    return firstValueFrom(this.procedures.call('courseDelete', { planId, groupIds: [...groupIds] }));
  }

  /** Saves the learner's rating. */
  rate(_id: string, rating: number, ratingComment: string): Observable<unknown> {
    return this.broker.patch('courses', { _id, rating, ratingComment });
  }

  autoCreateCourse(users: WithId | readonly WithId[]): Observable<number> {
    return this.procedures.call('courseAutoCreate', { userIds: idsOf(users) });
  }

  /** Deletes what the courses of learners hold of their attempts at a course package. */
  deleteScormRegistrations(scormCloudId: string): Observable<unknown> {
    const where = { 'scormRegistrations.courseId': scormCloudId };
    const ofPackage = { courseId: { $in: [scormCloudId] } };
    return this.broker.updateAll('courses', { where }, { $pull: { scormRegistrations: ofPackage } });
  }

  /** The course as it is on the device; undefined when it is not kept there. */
  async getCourseFromCache(id: string): Promise<Course | undefined> {
    const course = await this.cache.getByIdFromDatabaseCollection<Course>(LocalDatabaseKeys.courses, id);
    return course && isKept(course) ? course : undefined;
  }
}
