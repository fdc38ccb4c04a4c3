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

/** Of a course that was only rated without a network, no more than the rating is on the device. */
export const isKept = ({ plan }: Course): boolean => Boolean(plan);

/** A course is what one learner has of a plan. The backend alone makes and removes them. */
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

  /** What somebody has of a plan, the signed-in user unless another one is given; null when it is nothing. */
  getByPlanId(planId: string, userId = this.session.userId): Observable<Course | null> {
    const own = [is('planRef', 'eq', planId), is('ownerRef', 'eq', userId)];
    return this.getAll({ filters: [own], limit: 1 }).pipe(map(({ data }) => data[0] ?? null));
  }

  /** One course for each plan and user; who has it already keeps it. */
  create(plans: readonly WithId[], userIds: readonly string[], creatorRef?: string | null): Promise<Course[]> {
    const asked = { planIds: idsOf(plans), userIds: [...userIds], ...(creatorRef && { creatorRef }) };
    return firstValueFrom(this.procedures.call('courseCreate', asked)) as Promise<Course[]>;
  }

  /** Their results stay. */
  delete(plan: WithId, users: WithId | readonly WithId[]): Observable<unknown> {
    return this.procedures.call('courseDelete', { planId: idsOf(plan)[0], userIds: idsOf(users) });
  }

  /** Of those who are in none of the plan's groups any more. */
  deleteByGroupIds(planId: string, groupIds: readonly string[]): Promise<unknown> {
    return firstValueFrom(this.procedures.call('courseDelete', { planId, groupIds: [...groupIds] }));
  }

  /** What the learner thinks of it. */
  rate(_id: string, rating: number, ratingComment: string): Observable<unknown> {
    return this.broker.patch('courses', { _id, rating, ratingComment });
  }

  autoCreateCourse(users: WithId | readonly WithId[]): Observable<number> {
    return this.procedures.call('courseAutoCreate', { userIds: idsOf(users) });
  }

  /** What learners' courses keep of their attempts at a package. */
  deleteScormRegistrations(scormCloudId: string): Observable<unknown> {
    const where = { 'scormRegistrations.courseId': scormCloudId };
    const ofPackage = { courseId: { $in: [scormCloudId] } };
    return this.broker.updateAll('courses', { where }, { $pull: { scormRegistrations: ofPackage } });
  }

  /** The copy on the device; nothing for a course that is not kept there. */
  async getCourseFromCache(id: string): Promise<Course | undefined> {
    const course = await this.cache.getByIdFromDatabaseCollection<Course>(LocalDatabaseKeys.courses, id);
    return course && isKept(course) ? course : undefined;
  }
}
