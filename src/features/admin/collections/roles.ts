/*
 * Sets up the list of roles with its form, its saving and the assignment of people to a role. The
 * flag `opensNothing` links the steps of the form: the hooks that run before it opens must have
 * set the flag when the pages are built, because the hint takes its visibility from it. A change
 * of the permission lists works the flag out again and updates the hint in place. The hint exists
 * only in the form and is taken off the role before saving. After a save, the session's roles are
 * brought up to date as well.
 */
import { inject } from '@angular/core';
import { OPENING, hasOneOf } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import type { SessionRole } from '@core/session/session-state';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import type { AclPermissionList } from '@models/acl-permission-list.model';
import type { FormField } from '@models/form-field';
import { type Pages, type RenderedForm, fieldOfFirstPage } from '@models/shared/form-hooks';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';

type Role = EntityBase & SessionRole & { users?: EntityBase[]; usersRef?: string[]; aclPermissionListsRef?: string[] };

const LISTS = 'aclPermissionListsRef';
const HINT = 'opensNothing';
const HINT_FIELD = {
  name: HINT,
  type: FormFieldType.information,
  readonly: true,
  hideLabel: true,
  description: 'ROLEOPENSNOTHING',
};

function settings(grid: () => AppGridComponent): AdminSettings {
  const accounts = inject(AuthenticationService);
  const broker = inject(BrokerService);
  const session = inject(SessionService);
  const utils = inject(UtilsService);
  const translate = inject(TranslateService);
  const act = inject(AskCallTell);
  let opensNothing = false;

  /** Warns when a role has none of the permissions without which the login turns people away. */
  const look = async (ids: string[] = []): Promise<void> => {
    const where = { _id: { inq: ids } };
    // Without ids there is nothing to read, so `given` stays undefined and no warning appears. A
    // role that has no lists yet is not warned about.
    const read = ids.length
      ? broker.getAllQuery<AclPermissionList & EntityBase>('aclPermissionList', { where }, null, true)
      : undefined;
    // A failed read also gives undefined. The warning thus appears only when the lists were really
    // read, not when their content is unknown.
    const lists = read && (await firstValueFrom(read).catch(() => undefined));
    const given = lists?.flatMap(({ aclPermissionsRef = [] }) => aclPermissionsRef);
    opensNothing = given !== undefined && !hasOneOf(given, OPENING);
  };

  // The form passes null when the last list is taken away, which counts as no lists.
  const onListsChanged = async (ids: string[] | null, _: Role, __: FormField, pages: Pages, form: RenderedForm) => {
    await look(ids ?? []);
    const hint = fieldOfFirstPage(pages, HINT);
    // The hint is changed in place, because the form has to be given the very field object that it
    // shows. A copy would leave the shown field as it was.
    if (hint) form.forceFieldUpdate(Object.assign(hint, { forceHidden: !opensNothing }));
  };

  // Puts the hint directly after the field for the permission lists and passes other fields
  // through. The items are copied, so the page definitions handed in stay as they are.
  const withHint = (item: FormField): FormField[] =>
    item.name === LISTS
      ? [
          { ...item, onChange: onListsChanged as FormField['onChange'] },
          { ...HINT_FIELD, forceHidden: !opensNothing },
        ]
      : [item];

  /** Gives people this role. Somebody who is unticked keeps it until he gets another one. */
  const chooseUsers = async (role: Role): Promise<void> => {
    const picked = await utils.showUsersSelection({
      saveText: 'ASSIGN',
      filters: [[{ field: '_tenantRef', operator: { _id: 'eq' }, value: role._tenantRef }]],
      initialSelection: role.users ?? [],
    });
    // Some people may have got another role since the list was read.
    const known = new Set(role.users?.map(({ _id }) => _id));
    // The selection may be one person or several, and `flat` makes a list of either; a cancelled
    // one gives an empty list. With A and B in the role and B and C picked, only C is sent.
    const users = [picked?.data ?? []].flat().flatMap(({ _id }) => (known.has(_id) ? [] : { _id }));
    if (!users.length) return;
    // People who had another role no longer have it.
    if (await act.call(() => accounts.assignRole(role._id, users))) await grid().refresh();
  };

  return {
    sorts: [{ colId: 'title', sort: 'asc' }],
    editsInFormOnly: true,
    beforeCreateFn: (role: Partial<Role>) => {
      // The flag may still hold the result for the role that was opened before, and would show its
      // warning on an empty form.
      opensNothing = false;
      return role;
    },
    beforeUpsertFn: async (role: Role) => {
      // This has to be awaited: the pages built afterwards read the flag, and would otherwise show
      // the state of the previous role.
      await look(role.aclPermissionListsRef);
      return role;
    },
    slidesTransform: (pages: Pages) => pages.map((page) => ({ ...page, items: page.items.flatMap(withHint) })),
    /** A role needs a title: where people choose a role, they see and search only that. */
    beforeSaveFn: ({ [HINT]: _, ...role }: Role) => ({
      ...role,
      title: role.title?.trim() || translate.get(role.roleType ?? ''),
    }),
    secondaryActions: [{ text: 'EDITUSERS', icon: 'users', isVisible: () => accounts.isAdmin(), handler: chooseUsers }],
    /** The session knows the titles of all roles, for lists and forms. */
    afterUpsertFn: (saved: Role) => {
      // The former entry is dropped before the saved one is added, so a renamed role appears once.
      // A new array is assigned instead of changing the one in the session.
      session.allRoles = [...session.allRoles.filter(({ _id }) => _id !== saved._id), saved];
      return firstValueFrom(broker.getById('aclRole', saved._id));
    },
  };
}

export const roles: AdminList = {
  value: 'aclRole',
  title: 'ACLROLES',
  icon: 'role',
  position: 30,
  createText: 'NEWROLE',
  create: 'administrators',
  edit: 'administrators',
  settings,
};
