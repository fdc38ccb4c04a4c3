/*
 * Opens grid dialogs in which people or stores are chosen, or people are merely shown. The two
 * user selections share the settings built by `ofUsers`, and the two store selections share
 * `ofLocations`. The store methods first look for an id that is already known and open a dialog
 * only without one.
 */
import { Injectable, inject } from '@angular/core';
import { UsersService } from '@core/services/users.service';
import { SessionService } from '@core/session/session.service';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { Location } from '@models/location.model';
import { User } from '@models/user.model';
import type { Row } from '../lists/grid-inputs';
import { UtilsService } from '../utils/utils.service';
import type { EntityGridDialogOptions, GridModalOptions } from './grid-dialog.options';
import { oneOf } from '@models/filters';

/**
 * What callers may set for a choice of people. The collection, the sorting and the fields are left
 * out, since `ofUsers` fixes them.
 */
type PickerOptions = Pick<
  EntityGridDialogOptions,
  | 'saveText'
  | 'filters'
  | 'initialSelection'
  | 'subQuery'
  | 'title'
  | 'maxSelectionNumber'
  | 'customDataLoader'
  | 'gridExtraOptions'
>;

export interface UsersPickerOptions extends PickerOptions {
  required?: boolean;
  multiple?: boolean;
  /** With one store, people of that store are offered; with several, everybody. */
  locations?: { _id: string }[];
}

/**
 * Without `userIds` no dialog opens. `userHandler` is handed on to the profile that a tap opens,
 * and `preventDefaultHandler` turns that tap off.
 */
export interface UsersListOptions extends EntityGridDialogOptions, Pick<GridModalOptions, 'cssClass' | 'modalContext'> {
  userIds?: string[];
  userHandler?: unknown;
  preventDefaultHandler?: boolean;
}

const LAST_SEEN_FIRST = [{ colId: 'lastSeen', sort: 'desc' }];

/** Dialogs to choose people and stores. */
@Injectable({ providedIn: 'root' })
export class PickerFlows {
  private readonly utils = inject(UtilsService);
  private readonly users = inject(UsersService);
  private readonly session = inject(SessionService);

  showUserSelection(options: PickerOptions = {}, half?: boolean, host?: Element): Promise<DismissDetail<User> | null> {
    return this.utils.showEntityGrid({
      ...this.ofUsers(options),
      title: options.title || 'SELECTUSER',
      multiple: false,
      required: true,
      half,
      host,
    });
  }

  showUsersSelection(
    { locations, multiple = true, required = true, ...options }: UsersPickerOptions = {},
    half?: boolean,
    host?: Element,
  ): Promise<DismissDetail<User | User[]> | null> {
    // `store` is set for exactly one location. With none or several it stays undefined, the spread
    // below adds nothing, and the `customFilter` from `ofUsers` remains in force.
    const [store] = locations?.length === 1 ? locations : [];
    return this.utils.showEntityGrid({
      ...this.ofUsers(options),
      title: options.title || 'SELECTUSERS',
      multiple,
      required,
      half,
      host,
      ...(store && { customFilter: { locationRef: store._id } }),
    });
  }

  /** Shows people without choosing; a tap opens their profile. */
  async showUsersReadonly(options: UsersListOptions): Promise<DismissDetail<Row> | null> {
    const { userIds, userHandler, preventDefaultHandler, ...given } = options;
    if (!userIds) return null;
    // The order matters: what stands before `given` is a default that the caller can replace,
    // including the filter by ids, and what follows it is fixed. An empty list of ids still opens
    // the dialog, under the title for a single user.
    return this.utils.showEntityGrid({
      saveText: 'ZUVEXAOK',
      readonly: true,
      filters: [[oneOf('_id', userIds)]],
      ...given,
      collectionName: 'user',
      sorts: LAST_SEEN_FIRST,
      title: given.title || (userIds.length ? 'USERS' : 'ZUVEXAUSER'),
      itemHandler: preventDefaultHandler
        ? undefined
        : (user: User) => this.utils.showEntityDetail('user', user, undefined, userHandler),
    });
  }

  /** The id of the given store, of the user's own, or of the one that the user picks. */
  async getLocationRef(
    locationRef?: string | null,
    half = true,
    host?: Element,
    showMapToggle = true,
  ): Promise<string | undefined> {
    // An empty string counts as no store, like null, so the search goes on to the user's own store
    // and then to the dialog.
    const known = locationRef || (this.session.user?.['locationRef'] as string | undefined);
    if (known) return known;
    const picked = await this.utils.showEntityGrid({
      ...ofLocations,
      title: 'SELECTALOCATION',
      multiple: false,
      keepSelection: true,
      half,
      host,
      showMapToggle,
    });
    // Undefined when the dialog closes without a choice, so callers have to expect a missing id.
    return (picked?.data as Location | undefined)?._id;
  }

  /**
   * The ids of the given stores, or of those that the user picks. Unlike `getLocationRef`, it does
   * not fall back on the user's own store. Closing the dialog without a choice gives an empty
   * list.
   */
  async getLocationsRefs(locationsRefs?: string[] | null, half = false): Promise<string[]> {
    if (locationsRefs?.length) return locationsRefs;
    const picked = await this.utils.showEntityGrid({
      ...ofLocations,
      title: 'SELECTLOCATIONS',
      multiple: true,
      keepSelection: true,
      half,
    });
    return ((picked?.data ?? []) as Required<Pick<Location, '_id'>>[]).map(({ _id }) => _id);
  }

  /**
   * The options come first, so the settings below win over them. Only `gridExtraOptions` is merged
   * the other way round: a caller who passes `bestMatchFirst: false` gets false.
   */
  private ofUsers(options: PickerOptions): EntityGridDialogOptions {
    return {
      ...options,
      collectionName: 'user',
      sorts: LAST_SEEN_FIRST,
      fields: User.getSimpleFields(),
      showSearch: true,
      readonly: false,
      keepSelection: true,
      hideAdvancedFilters: true,
      customFilter: this.users.getCustomFilterNoAdmin(false),
      gridExtraOptions: { bestMatchFirst: true, ...options.gridExtraOptions },
    };
  }
}

/**
 * Declared after the class, which works because the methods read it only when they are called,
 * after the module has been evaluated.
 */
const ofLocations = { collectionName: 'locations', showSearch: true, saveText: 'CONTINUE', required: true };
