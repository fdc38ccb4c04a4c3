/*
 * Combines a list's own filters and sorts with what people chose, and gathers users to propose.
 * Merging builds new groups and does not write to those passed in; special rules apply to missions
 * for administrators and to plans. Proposing users reads the session and asks the users service,
 * and needs both a network and a selected location.
 */
import { Injectable, inject } from '@angular/core';
import { ConfigService } from '@core/services/config.service';
import { NetworkService } from '@core/services/network.service';
import { UsersService } from '@core/services/users.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { dateFilterToRange, dateRangeToFilter } from '@helpers/date-filters';
import { compactList } from '@helpers/objects';
import { type FilterField, type Filters, ModelRegistry } from '@models';
import type { FieldFilter } from '@models/sorts-and-filters';
import { User } from '@models/user.model';
import { firstValueFrom } from 'rxjs';
import { cleanupAutocompleteValues, convertEntitySearchToFilterField, mergeQueryBuilderFilters } from './advanced-filters';
import { type SortModel, columnOf } from './broker-options';

const MAX_ADDITIONAL_USERS = 5;

/** Brings what people choose in the filters of lists into the form of the broker, and proposes users for pickers. */
@Injectable({ providedIn: 'root' })
export class DataHelperService {
  private readonly authentication = inject(AuthenticationService);
  private readonly config = inject(ConfigService);
  private readonly network = inject(NetworkService);
  private readonly session = inject(SessionService);
  private readonly users = inject(UsersService);

  /**
   * These plain functions are offered as members so that a caller with the injected service needs
   * no further import.
   */
  readonly cleanupAutocompleteValues = cleanupAutocompleteValues;
  readonly convertEntitySearchToFilterField = convertEntitySearchToFilterField;
  readonly mergeQueryBuilderFilters = mergeQueryBuilderFilters;
  readonly getFilterFromDateRange = dateRangeToFilter;
  readonly getDateRangeFromFilter = dateFilterToRange;

  /** Adds what people chose to every group of a list's own filters. */
  mergeAdvancedFilters(
    filters: Filters | null | undefined,
    advanced: FieldFilter[] | null | undefined,
    collectionName: string,
  ): Filters {
    const isOfCampaign = advanced?.some(({ fieldfiltername }) => fieldfiltername === 'descriptionRef');
    // Owners that are null are removed for administrators only outside the demo, and not when
    // people filter by `descriptionRef`.
    const seesAll = collectionName === 'missions' && this.authentication.isAdmin() && !this.config.isDemo && !isOfCampaign;
    const groups = seesAll ? withoutNobody(filters ?? []) : (filters ?? []);
    if (!advanced?.length) return groups;
    // An empty list of groups is replaced by one empty group, as mapping over no groups would lose
    // the chosen conditions. With two groups, the conditions are added to both.
    return (groups.length ? groups : [[]]).map((group, index) => {
      const conditions = advanced.flatMap((filter) => convertEntitySearchToFilterField(filter, index));
      return [...group, ...(collectionName === 'plans' ? conditions.map(activeUnlessEnded) : conditions)];
    });
  }

  /** Sorts by what people chose first, then by the list's own order. */
  mergeAdvancedSorts(sorts: SortModel | null | undefined, advanced: SortModel | null | undefined): SortModel {
    // A column that people chose drops out of the list's own order: own sorts on `title` and
    // `_lmt` with a chosen `title` give the chosen `title`, then `_lmt`.
    const chosen = new Set((advanced ?? []).map(columnOf));
    return [...(advanced ?? []), ...(sorts ?? []).filter((sort) => !chosen.has(columnOf(sort)))];
  }

  hasTags(collectionName: string): boolean {
    return !ModelRegistry.hasNoTags(ModelRegistry.fixCollectionName(collectionName));
  }

  /** The user, followed by some colleagues of the selected location. */
  async getAdditionalUsers({ userTags }: { userTags?: string[] | null } = {}): Promise<Partial<User>[]> {
    const locationId = this.session.selectedLocation?._id;
    if (!locationId || this.network.isOffline()) return [];
    // Both questions run at the same time, and a failure of either one rejects the whole call.
    // Without tags the second is skipped.
    const [ofLocation, tagged] = await Promise.all([
      firstValueFrom(this.users.getUsersByLocation(locationId)),
      userTags?.length ? firstValueFrom(this.users.getGeofilterUsers(locationId, userTags)) : [],
    ]);
    const { user } = this.session;
    // The order of steps matters. Duplicates go first so that they take no place among the five,
    // and the user is removed after the cut, so a user within the first five leaves four
    // colleagues. The comparison has `b` before `a`, which sorts names backwards.
    const colleagues = uniqueUsers(compactList([...ofLocation, ...tagged]))
      .slice(0, MAX_ADDITIONAL_USERS)
      .filter(({ _id }) => _id !== user?._id)
      .sort((a, b) => User.getDisplayName(b).localeCompare(User.getDisplayName(a)));
    // Copies just the simple fields, so other members of the session's user do not reach the
    // pickers.
    const self = user && Object.fromEntries(User.getSimpleFields().map((field) => [field, user[field]]));
    return uniqueUsers(compactList<Partial<User>>([self, ...colleagues]));
  }
}

/** For administrators, a list of the missions of certain owners leaves out those that nobody has taken. */
const withoutNobody = (filters: Filters): Filters =>
  filters.map((group) =>
    group.map((condition) =>
      condition.field === 'ownerRef' && Array.isArray(condition.value)
        ? { ...condition, value: condition.value.filter(Boolean) }
        : condition,
    ),
  );

/** A plan without a value for `isActive` is active. */
const activeUnlessEnded = (condition: FilterField): FilterField =>
  condition.field === 'isActive' && [condition.value].flat()[0] === true
    ? { ...condition, operator: { _id: 'neq' }, value: false }
    : condition;

/** Each user once. */
function uniqueUsers<T extends { _id?: string }>(users: T[]): T[] {
  const ids = new Set<string | undefined>();
  // `Set.add` returns the set, which is truthy, so the first user with an id passes and later ones
  // do not. Users without an `_id` share `undefined`, and one of them is kept.
  return users.filter(({ _id }) => !ids.has(_id) && ids.add(_id));
}
