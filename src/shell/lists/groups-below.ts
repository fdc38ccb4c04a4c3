import { Injectable, inject } from '@angular/core';
import { cleanupAutocompleteValues } from '@core/data/advanced-filters';
import { GroupsService } from '@core/services/groups.service';
import type { FieldFilter, SortsAndFilters } from '@models/sorts-and-filters';
import { firstValueFrom } from 'rxjs';

type Narrowed = SortsAndFilters | null | undefined;

/** Whether a filter names groups. With "all of these groups", a record must be in each of them, so none may be added. */
const isByGroup = ({ fieldfiltername, collectionName, operator }: FieldFilter): boolean =>
  fieldfiltername === 'group' &&
  collectionName === 'groups' &&
  (typeof operator === 'string' ? operator : operator?._id) !== 'all';
const idsIn = (filter: FieldFilter): string[] =>
  cleanupAutocompleteValues({ ...filter, values: [filter.values].flat() }).filter((id) => typeof id === 'string');

/** A filter by a region also means its stores, each of which has a group of its own. */
@Injectable({ providedIn: 'root' })
export class GroupsBelow {
  private readonly groups = inject(GroupsService);
  private readonly below = new Map<string, readonly string[]>();

  /** Finds the groups below those in the filters, for `widen`; undefined when the filters name none. */
  find(narrowed: Narrowed): Promise<unknown> | undefined {
    const filters = [...(narrowed?.filters ?? []), ...(narrowed?.advancedFilters ?? []).flat()];
    const ids = new Set(filters.flatMap((filter) => (filter && isByGroup(filter) ? idsIn(filter) : [])));
    const asking = [...ids].map(async (id) => this.below.set(id, await firstValueFrom(this.groups.getAncestry([id]))));
    // Without an answer, only the chosen groups count.
    return asking.length ? Promise.allSettled(asking) : undefined;
  }

  widen(narrowed: Narrowed): Narrowed {
    if (!this.below.size || !narrowed) return narrowed;
    const withBelow = <Filter extends FieldFilter | null | undefined>(filter: Filter): Filter => {
      if (!filter || !isByGroup(filter)) return filter;
      const ids = idsIn(filter);
      const further = ids.flatMap((id) => this.below.get(id) ?? []).filter((id) => !ids.includes(id));
      return further.length ? { ...filter, values: [...new Set([...ids, ...further])] } : filter;
    };
    return {
      ...narrowed,
      filters: narrowed.filters?.map(withBelow),
      advancedFilters: narrowed.advancedFilters?.map((segment) => segment?.map(withBelow)),
    };
  }
}
