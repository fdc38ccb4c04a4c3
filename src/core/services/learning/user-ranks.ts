import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { type FilterField, is } from '@models/filters';
import type { Plan } from '@models/plan.model';
import type { User } from '@models/user.model';
import { type Observable, catchError, forkJoin, map, of, switchMap } from 'rxjs';

export interface UserRank {
  /** The id of the user. */
  _id: string;
  user: Partial<User> & { _id: string };
  points: number;
  /** Begins at 1; no two people have the same rank. */
  rank: number;
}

interface RankedRow {
  _id: string;
  points: number;
  user?: UserRank['user'];
}

type Sum = [userId: string, points: number];

/** Of two people with the same points, the older account comes first. */
const OLDEST = { _ect: 1, _id: 1 };
const SHOWN = ['_id', 'username', 'firstName', 'lastName', 'imageData'];

/** Ranks learners by their points. The backend adds these up, as there may be thousands of learners. */
@Injectable({ providedIn: 'root' })
export class UserRanks {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);

  /** The ranking of a plan's learners, or of all; `scope` limits it to the user's own country, region or store. */
  getUsersRank(scope?: string | null, plan?: Pick<Plan, '_id'> | null): Observable<UserRank[]> {
    return (plan ? this.ofPlan(plan._id) : this.ofAll(scope)).pipe(map(inOrder));
  }

  /** Whether a tag or a group of the user names his country, region or store. */
  hasScope(scope: string): boolean {
    return scope === 'global' || this.namedBy(scope).some(({ length }) => length > 0);
  }

  /** The user's tags that name the scope; when there are none, his groups that do. */
  private namedBy(scope?: string | null): [tags: string[], groups: string[]] {
    const key = scope && scope.toUpperCase() !== 'GLOBAL' ? scope.toLowerCase() : '';
    const within = (names: readonly unknown[] = []): string[] =>
      key ? names.filter((name): name is string => typeof name === 'string' && name.toLowerCase().includes(key)) : [];
    const tags = within(this.session.user?.tags);
    return [tags, tags.length ? [] : within(this.session.groups)];
  }

  private ofPlan(planId: string): Observable<RankedRow[]> {
    return this.broker.aggregateQuery<RankedRow>({
      collectionName: 'courses',
      filters: [[is('planRef', 'eq', planId)]],
      aggregateOptions: [{ $group: { _id: '$ownerRef', points: { $sum: '$earnedPoints' } } }, ...withPerson()] as PipelineStage[],
      includeCount: false,
    });
  }

  /** People and sums are read separately: joining them for thousands of people would take three times as long. */
  private ofAll(scope?: string | null): Observable<RankedRow[]> {
    const [tags, groups] = this.namedBy(scope);
    const learners$ = this.authentication
      .getUsersFromPermissions(['academy'])
      .pipe(catchError(() => this.authentication.getUsersFromRoles('academy')));
    const people$ = learners$.pipe(
      switchMap((learners) => {
        if (!learners.length) return of([]);
        const narrowed = [
          ...(tags.length ? [is('tags', 'inq', tags)] : []),
          ...(groups.length ? [is('_acl.groups.r', 'inq', groups)] : []),
        ];
        return this.ask<unknown[]>('user', [is('_id', 'inq', learners), ...narrowed], [{ $sort: OLDEST }], SHOWN);
      }),
      map((rows) => rows.map((row) => Object.fromEntries(SHOWN.map((field, at) => [field, row[at]])) as UserRank['user'])),
    );
    const sumsOf = (collectionName: string, owner: string, field: string, filters: FilterField[] = []): Observable<Sum[]> =>
      this.ask(collectionName, filters, [{ $group: { _id: `$${owner}`, points: { $sum: `$${field}` } } }], ['_id', 'points']);
    return forkJoin([
      people$,
      sumsOf('courses', 'ownerRef', 'earnedPoints'),
      // Points that are at stake in open battles still count.
      sumsOf('pointtransactions', 'userRef', 'amount', [is('status', 'eq', 'done')]),
    ]).pipe(
      map(([people, ...sums]) => {
        const points = new Map<string, number>();
        for (const [userId, sum] of sums.flat()) points.set(userId, (points.get(userId) ?? 0) + sum);
        return people.map((user) => ({ _id: user._id, user, points: points.get(user._id) ?? 0 }));
      }),
    );
  }

  /** Answers rows as lists of values. Without the names of the fields, an answer with thousands of rows is a third smaller. */
  private ask<Row>(collectionName: string, filters: FilterField[], stages: object[], fields: string[]): Observable<Row[]> {
    const row = { $concatArrays: [fields.map((field) => `$${field}`)] };
    const aggregateOptions = [...stages, { $group: { _id: null, rows: { $push: row } } }] as PipelineStage[];
    return this.broker
      .aggregateQuery<{ rows: Row[] }>({ collectionName, filters: [filters], aggregateOptions, includeCount: false })
      .pipe(map((groups) => groups?.[0]?.rows ?? []));
  }
}

const withPerson = (): object[] => [
  { $lookup: { from: 'user', localField: '_id', foreignField: '_id', as: 'user' } },
  { $unwind: '$user' },
  { $sort: { 'user._ect': 1, _id: 1 } },
  { $project: { points: 1, ...Object.fromEntries(SHOWN.map((field) => [`user.${field}`, 1])) } },
];

function inOrder(rows: RankedRow[]): UserRank[] {
  return rows
    .sort((one, other) => other.points - one.points)
    .map(({ _id, user, points }, at) => ({ _id, user: { ...user, _id }, points: points || 0, rank: at + 1 }));
}
