import { Injectable, inject } from '@angular/core';
import type { EntityBase, Where } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { orWithoutNetwork } from '@core/data/failures';
import type { Course } from '@models/course.model';
import type { PointTransaction } from '@models/point-transaction.model';
import { User } from '@models/user.model';
import { type Observable, forkJoin, map, of, switchMap } from 'rxjs';

/** The courses of a learner, with the fields that show his progress. */
export interface CoursesStat {
  _id: string;
  courses: Pick<Course, '_id' | 'planRef' | 'missiondescriptionsRef'>[];
}

/** Finds the people of the tenant. */
@Injectable({ providedIn: 'root' })
export class UsersService {
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);

  /** For lists in which people are chosen: leaves out administrators, unless `withAdmins` is set. */
  getCustomFilterNoAdmin(withAdmins = false): Where {
    return withAdmins ? {} : { role: { neq: 'ADMIN' } };
  }

  getUsersByIds(userIds: string[]): Observable<User[]> {
    return this.find<User>('user', userIds, { _id: { inq: userIds } });
  }

  /** The ids of those users who are archived; none without a network, as this only adds to what is shown. */
  getArchivedUsers(userIds: string[]): Observable<string[]> {
    return this.find('user_archive', userIds, { _id: { inq: userIds } }, ['_id']).pipe(
      orWithoutNetwork([]),
      map((users) => users.map(({ _id }) => _id)),
    );
  }

  getCoursesStats(userIds: string[]): Observable<CoursesStat[]> {
    const fields = ['_id', 'ownerRef', 'planRef', 'missiondescriptionsRef'];
    return this.find<Course>('courses', userIds, { ownerRef: { inq: userIds } }, fields).pipe(
      map((courses) =>
        userIds.map((userId) => ({
          _id: userId,
          courses: courses
            .filter(({ ownerRef }) => ownerRef === userId)
            .map(({ _id, planRef, missiondescriptionsRef }) => ({ _id, planRef, missiondescriptionsRef })),
        })),
      ),
    );
  }

  /** The first facts of a profile. The points are counted as in the ranking, from courses and battles. */
  getMainInfoData(userId: string): Observable<Partial<User> & { earnedPoints: number; hasLeft?: boolean }> {
    const fields = User.getProfileFields();
    const findFormer = this.find<User>('user_archive', [userId], { _id: userId }, fields).pipe(
      map(([former]) => former && { ...former, hasLeft: true }),
    );
    return forkJoin([
      this.broker.getById<User>('user', userId, fields).pipe(
        switchMap((user) => (user?._id ? of(user) : findFormer)),
        orWithoutNetwork(null),
      ),
      this.find<Course>('courses', [userId], { ownerRef: userId }, ['earnedPoints']),
      // Points that are at stake in open battles still count.
      this.find<PointTransaction>('pointtransactions', [userId], { userRef: userId, status: 'done' }, ['amount']),
    ]).pipe(
      map(([user, courses, transactions]) => ({
        ...user,
        earnedPoints:
          courses.reduce((sum, { earnedPoints }) => sum + (earnedPoints ?? 0), 0) +
          transactions.reduce((sum, { amount }) => sum + (amount || 0), 0),
      })),
    );
  }

  /** Lets the groups read the user's record. */
  setAcl(user: EntityBase, groups: string[]): void {
    this.broker.setAcl(user, groups, false, 'user');
  }

  /** The address at which the help centre signs the user in. `return_to` is the page of the help centre to open. */
  getZendeskUrlFromParams(params: { return_to?: string; [name: string]: unknown }): Observable<string> {
    return this.procedures.call('getZendeskUrlFromParams', params);
  }

  /** Who works in a store. */
  getUsersByLocation(locationId: string): Observable<User[]> {
    return this.broker.getAll<User>({
      collectionName: 'user',
      customFilter: { locationRef: locationId },
      limit: -1,
      noCount: true,
    });
  }

  /**
   * The people who are responsible for a store, by the store itself or by its type. With `userTags` only those with one of
   * these tags.
   */
  getGeofilterUsers(locationId: string, userTags?: string[] | null): Observable<User[]> {
    return this.broker.getById('locations', locationId, ['typeRef']).pipe(
      orWithoutNetwork(null),
      switchMap((location) => {
        const ofType = location?.['typeRef'] ? [{ locationtypesRef: location['typeRef'] }] : [];
        const where = { or: [{ locationsRef: locationId }, ...ofType] };
        return this.broker.getAll<User>({
          collectionName: 'user',
          customFilter: userTags?.length ? { tags: { inq: userTags } } : null,
          subQuery: { collectionName: 'geofilters', where, field: '_id', values: 'userRef' },
          limit: -1,
          noCount: true,
        });
      }),
    );
  }

  /** Reads records of these users; without any user it asks nothing. */
  private find<T = EntityBase>(
    collectionName: string,
    userIds: string[],
    customFilter: Where,
    fields?: string[],
  ): Observable<T[]> {
    if (!userIds.length) return of([]);
    return this.broker.getAll<T>({ collectionName, customFilter, fields, limit: -1, noCount: true });
  }
}
