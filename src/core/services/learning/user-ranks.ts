import { Injectable, inject } from '@angular/core';
import type { PipelineStage } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { SessionService } from '@core/session/session.service';
import { is } from '@models/filters';
import type { Plan } from '@models/plan.model';
import type { User } from '@models/user.model';
import { type Observable, map } from 'rxjs';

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

const SHOWN = ['_id', 'username', 'firstName', 'lastName', 'imageData'];

/** Ranks learners by their points. The backend adds these up, as there may be thousands of learners. */
@Injectable({ providedIn: 'root' })
export class UserRanks {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly procedures = inject(ProceduresService);

  /**
   * The ranking of a plan's learners, or of all; `scope` limits it to the user's own country, region or store. Of all learners, those with
   * the most points are in it, and those around the user.
   */
  getUsersRank(scope?: string | null, plan?: Pick<Plan, '_id'> | null): Observable<UserRank[]> {
    if (plan) return this.ofPlan(plan._id).pipe(map(inOrder));
    const [tags, groups] = this.namedBy(scope);
    return this.procedures.call('getLearnerRanks', { tags, groups: [...groups] }) as Observable<UserRank[]>;
  }

  /** Whether a tag or a group of the user names his country, region or store. */
  hasScope(scope: string): boolean {
    return scope === 'global' || this.namedBy(scope).some(({ length }) => length > 0);
  }

  /** The user's tags that name the scope; when there are none, his groups that do. */
  private namedBy(scope?: string | null): [tags: string[], groups: string[]] {
    const key = scope && scope.toUpperCase() !== 'GLOBAL' ? scope.toLowerCase() : '';
    const isMeant = (name: unknown): boolean => !!key && typeof name === 'string' && name.toLowerCase().includes(key);
    const { user, groups, allGroups } = this.session;
    const tags = (user?.tags ?? []).filter(isMeant);
    const own = allGroups.filter(({ _id, title }) => groups.includes(_id) && isMeant(title));
    return [tags, tags.length ? [] : own.map(({ _id }) => _id)];
  }

  private ofPlan(planId: string): Observable<RankedRow[]> {
    return this.broker.aggregateQuery<RankedRow>({
      collectionName: 'courses',
      filters: [[is('planRef', 'eq', planId)]],
      aggregateOptions: [{ $group: { _id: '$ownerRef', points: { $sum: '$earnedPoints' } } }, ...withPerson()] as PipelineStage[],
      includeCount: false,
    });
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
