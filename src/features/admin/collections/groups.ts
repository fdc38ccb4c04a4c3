/*
 * Sets up the groups as a tree in the admin console, where they can be moved, created inside each
 * other, and given people and parents. Changes go through a question and a service call first, and
 * the lists are touched only after that has succeeded. The dialogs for people and parents share
 * their options and a pair of filters that follows what is added or removed. After a change of
 * people one row is read again, while a change of parents refreshes the tree, because the group
 * then has another place.
 */
import { inject } from '@angular/core';
import type { EntityBase, EntityQuery } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import { formatNumber } from '@helpers/format';
import { userDisplayName } from '@helpers/text';
import { is, oneOf } from '@models/filters';
import { User } from '@models/user.model';
import type { EntityGridDialogOptions } from '@shell/dialogs/grid-dialog.options';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { TreeMove } from '@shell/lists/grid-inputs';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';
import { type Group, changedLevels, liesBelow, nameOf, parentsAfter } from '../group-tree';
import { SecurityService } from '../security.service';

type Query = Partial<EntityQuery>;

/** Collections whose records are made for groups. */
const ADDRESSED = ['feeds', 'questions', 'missiondescriptions', 'plans', 'folders', 'files', 'custommodels'];

function settings(grid: () => AppGridComponent): AdminSettings {
  const accounts = inject(AuthenticationService);
  const broker = inject(BrokerService);
  const dialog = inject(DialogService);
  const security = inject(SecurityService);
  const translate = inject(TranslateService);
  const utils = inject(UtilsService);
  const act = inject(AskCallTell);

  /** Reads a group again after its people or parents have changed. */
  const refreshGroup = async (id: string): Promise<void> => {
    // Replaces just this row and leaves the rest of the tree alone. If no group is found, the row
    // stays as it is.
    const group = await firstValueFrom(broker.getById('groups', id));
    if (group) grid().update(group);
  };

  const moveGroup = async (move: TreeMove): Promise<void> => {
    const group = move.node.data as Group;
    // There is no target when the group is dropped on no other row. The user is then asked about
    // moving it without a new parent.
    const target = move.overNode?.data as Group | undefined;
    // Without a new list of parents there is nothing to change, and the move ends with no question
    // or message.
    const groups = parentsAfter(move);
    if (!groups) return;
    // Checked before the question, so that no group can become its own ancestor through this move.
    // `void` drops the answer of the alert, as this function returns nothing.
    if (liesBelow(move)) return void (await dialog.alert('TREEMOVING', 'GROUPBELOWITSELF', 'rejected', 'danger'));
    const question = target
      ? { message: 'TREEMOVINGCONFIRM', params: { from: nameOf(group), to: nameOf(target) } }
      : { message: 'TREEMOVINGNOPARENTCONFIRM', params: { from: nameOf(group) } };
    const isMoved = await act.askAndCall({ header: 'TREEMOVING', ...question }, () => security.setGroupGroups(group, groups));
    // Reads again only the levels that the move has changed, one after another, and only once the
    // service has accepted it.
    if (isMoved) for (const route of changedLevels(move)) await move.api.refreshServerSideStore({ route });
  };

  // Passes this group as the only parent of the new one.
  const createBelow = async ({ _id }: Group): Promise<void> => {
    await grid().onCreate(undefined, { groups: [_id] });
  };

  const lists: EntityGridDialogOptions = {
    showAdd: true,
    allowDelete: true,
    editable: true,
    disableEdit: true,
    showGlobalActions: true,
    hideRefreshButton: true,
    preventRemoveOnDelete: true,
    deleteText: 'REMOVE',
    hideSave: true,
    showSearch: true,
    showCreate: false,
  };

  /** The filters of a list that shows exactly some records, and of the choice of further ones. Both follow what is added and removed. */
  const exactly = (given: readonly string[] = []) => {
    // A set, so that adding a record twice or removing one that is not there does no harm to the
    // filters.
    const ids = new Set(given);
    // `own` and `others` are the very arrays that are handed out below as filters. They have to
    // stay the same objects for later changes to show up in them.
    const [own, others] = [[oneOf('_id', [...ids])], [is('_id', 'nin', [...ids])]];
    const follow = (records: readonly { _id: string }[], isIn: boolean): void => {
      // With a and b given, adding c makes the list show a, b and c, and offers everything but
      // these three.
      for (const { _id } of records) ids[isIn ? 'add' : 'delete'](_id);
      // Only the element is exchanged. Assigning a new array would leave the returned filters with
      // the old ids.
      own[0] = oneOf('_id', [...ids]);
      others[0] = is('_id', 'nin', [...ids]);
    };
    return { filters: [own], addFilters: [others], follow };
  };

  const showMembers = async (row: Group): Promise<unknown> => {
    // Reads the group again, because its row may be older than its list of people. If that fails,
    // the user is told and the row is used instead.
    const group = (await act.call(() => broker.getById<Group>('groups', row._id))) ?? row;
    // `follow` is kept for the two functions below; the rest holds the two filters, which are
    // spread into the options.
    const { follow, ...filters } = exactly(group.users?.list);
    return utils.showEntityGrid({
      ...lists,
      title: `${nameOf(group)} - ${translate.get('EDITUSERS')}`,
      collectionName: 'user',
      mainColumnHeader: 'USERS',
      ...filters,
      cssClass: 'quickview no-top',
      extraClass: 'quickview',
      deleteFn: async (user: User, list: AppGridComponent) => {
        const params = { username: userDisplayName(user) };
        const isGone = await act.askAndCall({ header: 'REMOVE', message: 'REMOVEUSERFROMGROUP', params }, () =>
          accounts.removeUsersFromGroups([group._id], [user._id]),
        );
        if (!isGone) return;
        // The filters change before the row goes, so that a reload of this list does not ask for
        // the removed person again.
        follow([user], false);
        list.remove(user);
        await refreshGroup(group._id);
      },
      // Gets the query of what was chosen, not the records. They are read first, since the
      // question needs their number and the service needs their ids. Answers true only when the
      // people were added.
      addFn: async ({ where, subQuery }: Query, list: AppGridComponent) => {
        const query = { where, subQuery, fields: User.getSimpleFields() };
        const found = await act.call(() => broker.getAllQuery<User>('user', query, null, true));
        // Covers a failed read, already reported by `call`, as well as a choice without records.
        if (!found?.length) return false;
        const message = found.length > 1 ? 'ADDUSERSTOGROUP' : 'ADDUSERTOGROUP';
        const isIn = await act.askAndCall({ header: 'ZUVEXAADD', message, params: { count: found.length } }, () =>
          accounts.addUsersToGroups(
            [group._id],
            found.map(({ _id }) => _id),
          ),
        );
        if (!isIn) return false;
        // The same order as on removal: first the filters, then the rows, and at last the group in
        // the tree behind the dialog.
        follow(found, true);
        for (const user of found) list.insert(user);
        await refreshGroup(group._id);
        return true;
      },
    });
  };

  // Works like the list of people, but the rows are the parents of this group. Removing one only
  // loosens the tie between the two groups.
  const showParents = async (row: Group): Promise<unknown> => {
    const group = (await act.call(() => broker.getById<Group>('groups', row._id))) ?? row;
    const { follow, filters } = exactly(group.groups);
    // Updating one row would not be enough: with other parents the group belongs elsewhere in the
    // tree.
    const changed = async (): Promise<void> => {
      await grid().refresh();
    };
    return utils.showEntityGrid({
      ...lists,
      title: `${nameOf(group)} - ${translate.get('EDITGROUPS')}`,
      collectionName: 'groups',
      mainColumnHeader: 'GROUPS',
      filters,
      deleteFn: async (parent: Group, list: AppGridComponent) => {
        const params = { group: nameOf(parent) };
        const isGone = await act.askAndCall({ header: 'REMOVE', message: 'REMOVEGROUPFROMGROUP', params }, () =>
          security.removeGroupGroups(group, [parent]),
        );
        if (!isGone) return;
        follow([parent], false);
        list.remove(parent);
        await changed();
      },
      addFn: async ({ where, subQuery }: Query, list: AppGridComponent) => {
        // No fields are named here, unlike for people, and the records found are passed whole to
        // the service and to the list.
        const found = await act.call(() => broker.getAllQuery<EntityBase>('groups', { where, subQuery }, null, true));
        if (!found?.length) return false;
        const message = found.length > 1 ? 'ADDGROUPSTOGROUP' : 'ADDGROUPTOGROUP';
        const isIn = await act.askAndCall({ header: 'ZUVEXAADD', message, params: { group: found.length } }, () =>
          security.addGroupGroups(group, found),
        );
        if (!isIn) return false;
        follow(found, true);
        for (const parent of found) list.insert(parent);
        await changed();
        return true;
      },
    });
  };

  /** Counts records that are only for these groups: after they are deleted, nobody else reads them. */
  const askBeforeDelete = async (ids: string[]): Promise<string> => {
    // Looks for one of these groups in the record and for no second entry in its list. When a is
    // deleted, a record for [a] is counted, and one for [a, b] is not.
    const alone = [[oneOf('group', ids), is('group.1', 'exists', false)]];
    // All counts start together. If one of them fails, the whole question fails with it instead of
    // showing an incomplete list.
    const counted = ADDRESSED.map((collectionName) => firstValueFrom(broker.getCount({ collectionName, filters: alone })));
    // `Promise.all` keeps the order, so `at` also finds the name of the collection. A count of 0
    // gives an empty list, which `flatMap` drops: counts of 3, 0 and 2 leave two entries.
    const found = (await Promise.all(counted)).flatMap(({ count }, at) =>
      count ? `${translate.get(`COLLECTION${ADDRESSED[at].toUpperCase()}`)} (${formatNumber(count)})` : [],
    );
    // Answers a finished text when something was found, and otherwise the key of the general
    // question.
    return found.length ? translate.get('DELETEGROUPCONFIRM', { found: found.join(', ') }) : 'DELETEALLCONFIRM';
  };

  return {
    deleteConfirm: askBeforeDelete,
    treeParentFieldName: 'groups',
    editsInFormOnly: true,
    sorts: [{ colId: 'title', sort: 'asc' }],
    // Groups that belong to courses and roles are not shown here.
    filters: [[is('groups.0', 'exists', false), ...ofPeople]],
    // The levels below the top use the same filter for people, but without the rule that a group
    // has no parent, which would leave them empty.
    treeGetSubFilters: () => [[...ofPeople]],
    treeRowDragEnd: moveGroup,
    /** When there is only one group at the top, it stands for the whole company, and new groups belong to it. */
    beforeCreateFn: (group: Partial<Group>) => {
      const top = grid().data as Group[];
      // The given values come last and win over this default. With a single top group t, a new
      // group without parents gets [t], while one created inside g keeps [g]. With none or several
      // at the top nothing is added.
      return { ...(top.length === 1 && { groups: [top[0]._id] }), ...group };
    },
    secondaryActions: [
      { text: 'NEWGROUPINSIDE', icon: 'plus', handler: createBelow },
      { text: 'EDITUSERS', icon: 'users', handler: showMembers },
      { text: 'EDITGROUPS', icon: 'groups', handler: showParents },
    ],
    /** A group with other parents has another place in the tree, which is read again. */
    afterUpsertFn: async (saved: Group, isCreate, { source }) => {
      const before = (source as Group).groups ?? [];
      // The lists are compared as text, so another order of the same parents also counts as a
      // change. Newly created groups do not cause a refresh here.
      if (!isCreate && before.join() !== (saved.groups ?? []).join()) await grid().refresh();
    },
  };
}

/**
 * Leaves out roles and groups of the type "plan". It stands below `settings` but is read only when
 * that function runs, after the module has been loaded.
 */
const ofPeople = [is('isRole', 'neq', true), is('type', 'nin', ['plan'])];

export const groups: AdminList = {
  value: 'groups',
  title: 'GROUPS',
  icon: 'group',
  position: 20,
  createText: 'NEWGROUP',
  settings,
};
