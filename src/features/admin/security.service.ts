/** Changes the groups to which a group belongs. Only this field is written, so that people who join the group meanwhile stay in it. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import type { Observable } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class SecurityService {
  private readonly broker = inject(BrokerService);

  addGroupGroups({ _id }: EntityBase, groups: readonly EntityBase[]): Observable<EntityBase> {
    return this.broker.patch('groups', { _id, $addToSet: { groups: { $each: idsOf(groups) } } });
  }

  removeGroupGroups({ _id }: EntityBase, groups: readonly EntityBase[]): Observable<EntityBase> {
    return this.broker.patch('groups', { _id, $pullAll: { groups: idsOf(groups) } });
  }

  /** The group belongs to exactly these groups afterwards. */
  setGroupGroups({ _id }: EntityBase, groups: readonly string[]): Observable<EntityBase> {
    return this.broker.patch('groups', { _id, groups });
  }
}

const idsOf = (records: readonly EntityBase[]): string[] => records.map(({ _id }) => _id);
