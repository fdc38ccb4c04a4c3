/** Filters and sort orders that the lists of courses and plans share. */
import type { FilterField, Filters } from '@models';
import { is } from '@models/filters';
import type { SortModel } from '@core/data/broker-options';

/** The `type` of battles, which are stored as plans and courses. Other lists leave them out. */
export const BATTLE_TYPES = ['battle'];

export const notBattleFilter = (): FilterField => is('type', 'nin', BATTLE_TYPES);
export const activeFilter = (): FilterField => is('isActive', 'neq', false);
export const discoverableFilter = (): FilterField => is('isDiscoverable', 'eq', true);
export const featuredFilter = (): FilterField => is('isFeatured', 'eq', true);
/** Fits every plan. Archived plans are in a collection of their own. */
export const archiveFilter = (): FilterField => is('_id', 'exists', true);

/** The courses of one learner. */
export const courseFilters = (userId: string): Filters => [[is('ownerRef', 'eq', userId), notBattleFilter()]];

/** The plans that a learner may choose from, in one category or in all. */
export const catalogueFilters = (categoryId?: string): Filters => [
  [
    ...[notBattleFilter(), activeFilter(), discoverableFilter()],
    ...(categoryId ? [is('coursecategoryRef', 'eq', { _id: categoryId })] : []),
  ],
];

export const NEWEST_FIRST: SortModel = [{ colId: '_ect', sort: 'desc' }];
export const categorySorts = (): SortModel => [{ colId: 'title', sort: 'asc' }];

/** Learners can't filter the catalogue by whether a plan is active. */
export const CATALOGUE_FIELDS = [{ name: 'isActive', filterable: false }];
