/** Conditions and orders that the lists of courses and plans share. */
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';
import type { SortModel } from '@core/data/broker-options';

/** The `type` of plans and courses that are duels: no other list shows them. */
export const BATTLE_TYPES = ['battle'];

export const notBattleFilter = (): FilterField => is('type', 'nin', BATTLE_TYPES);
export const activeFilter = (): FilterField => is('isActive', 'neq', false);
export const discoverableFilter = (): FilterField => is('isDiscoverable', 'eq', true);
export const featuredFilter = (): FilterField => is('isFeatured', 'eq', true);
/** Holds for the plans there are and, in their own collection, for archived ones. */
export const archiveFilter = (): FilterField => is('_id', 'exists', true);

/** The courses of one learner. */
export const courseFilters = (userId: string): Filters => [[is('ownerRef', 'eq', userId), notBattleFilter()]];

/** What a learner may choose, of one category or of all. */
export const catalogueFilters = (categoryId?: string): Filters => [
  [
    ...[notBattleFilter(), activeFilter(), discoverableFilter()],
    ...(categoryId ? [is('coursecategoryRef', 'eq', { _id: categoryId })] : []),
  ],
];

export const NEWEST_FIRST: SortModel = [{ colId: '_ect', sort: 'desc' }];
export const categorySorts = (): SortModel => [{ colId: 'title', sort: 'asc' }];

/** In the list of all plans a learner looks for the title, not for what is switched off. */
export const CATALOGUE_FIELDS = [{ name: 'isActive', filterable: false }];
