/*
 * Describes the list of user accounts for the console: its columns, its buttons and the hooks that
 * run around saving. Groups and role of an existing person are kept out of the saved record and go
 * through calls of their own. For that, beforeUpsertFn puts the actual memberships into the
 * record, beforeSaveFn takes them out again, and afterUpsertFn sends the difference between the
 * entered and the former state. Changes to many people at once take a separate path, in batches.
 */
import { inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoursesService } from '@core/services/learning/courses.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import type { ColumnDefinition, FormField } from '@models/form-field';
import { PARTS_OF_PERSON, PERSON_COLUMN } from '@models/shared/person-column';
import type { AdminList, AdminSettings } from '@shell/lists/admin-entry';
import type { AppGridComponent } from '@shell/lists/app-grid.component';
import type { Edit } from '@shell/lists/grid-inputs';
import { firstValueFrom } from 'rxjs';
import { AskCallTell } from '../ask-call-tell';
import { accountActions } from './account-actions';
import { archiveActions } from './archive';
import { joiningStore } from './joining-store';
import { STEP } from './step';

type Person = EntityBase & { aclRoleRef?: string };

/** The ids of groups, which come as ids or as records. */
const idsOf = (list: unknown): string[] =>
  ([list ?? []].flat() as (string | { _id: string })[]).map((entry) => (typeof entry === 'string' ? entry : entry._id));
/**
 * The read list of the access rules stands for the groups of a person. A missing person, access
 * list or group list gives an empty array.
 */
const readersOf = (person: Partial<EntityBase> | undefined): string[] => idsOf(person?._acl?.groups?.r);

/**
 * The given column definition is spread last, so a caller can override even the hiding of the
 * column.
 */
const further = (name: string, columnDefinition: ColumnDefinition = {}): FormField => ({
  name,
  type: FormFieldType.text,
  visible: false,
  readonly: true,
  filterable: false,
  isWorkedOut: true,
  columnDefinition: { hide: true, ...columnDefinition },
});
const COLUMNS = [
  PERSON_COLUMN,
  further('groups', { name: '_acl.groups.r', forceName: true, width: 350, cellRenderer: 'groupRenderer' }),
  // With which phone somebody works.
  ...['device', 'platform', 'version', 'mobileVersion'].map((name) => further(name)),
];

/**
 * Must run in an injection context, because the services are fetched here; the hooks run later and
 * use them through the closure. The grid comes as a function, so onCreate looks it up only when it
 * is called.
 */
function settings(grid: () => AppGridComponent): AdminSettings {
  const accounts = inject(AuthenticationService);
  const broker = inject(BrokerService);
  const session = inject(SessionService);
  const courses = inject(CoursesService);
  const act = inject(AskCallTell);
  const isRole = (id: string): boolean => session.allRoles.some(({ _id }) => _id === id);

  // Reports a failure and then resolves, so that one refused call doesn't keep the following ones
  // in afterUpsertFn from running.
  const attempt = async (work: Promise<unknown>): Promise<void> => {
    await work.catch(act.tellError);
  };

  const [own, archive] = [accountActions(grid), archiveActions(grid)];

  return {
    secondaryActions: [...own.secondaryActions, ...archive.secondaryActions],
    globalActions: [...own.globalActions, ...archive.globalActions],
    sorts: [{ colId: 'firstName', sort: 'asc' }],
    advancedFiltersFields: COLUMNS,
    hiddenFields: PARTS_OF_PERSON,
    firstFields: [PERSON_COLUMN.name, 'aclRoleRef', 'location', 'username'],
    taggable: true,
    editsInFormOnly: true,

    slidesTransform: joiningStore(broker),

    /** Where there is only one group, a new person is in it. */
    onCreate: async () => {
      const where = { isRole: { neq: true }, type: { nin: ['plan'] } };
      // Two records are enough to tell a single group from several. With none, with two, or when
      // the query fails, the form opens without a preset group.
      const asked = broker.getAllQuery<EntityBase>('groups', { where, fields: ['_id'], limit: 2 }, null, true);
      const r = (await firstValueFrom(asked).catch(() => [])).map(({ _id }) => _id);
      await grid().onCreate(undefined, r.length === 1 ? { _acl: { groups: { r } } } : {});
    },

    /**
     * Shows the groups that somebody is a member of. His access list does not tell: it also names groups above these, and former ones. The
     * role has a field of its own.
     */
    beforeUpsertFn: async (person: Person): Promise<Person> => {
      const where = { 'users.list': person._id };
      const own = await firstValueFrom(broker.getAllQuery<EntityBase>('groups', { where, fields: ['_id'] }, null, true));
      // Roles are left out here because they can be among the groups that list a person as a user.
      const r = own.map(({ _id }) => _id).filter((id) => !isRole(id));
      const { _acl } = person;
      // The defaults stand before the spreads, so a stored creator or write list wins, while the
      // read list is always replaced by the queried one.
      return { ...person, _acl: { creator: null, ..._acl, groups: { w: [], ..._acl?.groups, r } } };
    },

    /** When somebody exists already, his groups and his role are changed by calls of their own, below. */
    beforeSaveFn: ({ _acl, aclRoleRef, ...entered }: Person, source?: Person) => {
      const isNew = !source?._ect;
      // An empty role of an existing person stays in the record, since afterUpsertFn only assigns
      // roles that are set; without this, clearing the role would be lost.
      return { ...entered, ...(isNew && _acl && { _acl }), ...((isNew || !aclRoleRef) && { aclRoleRef }) };
    },

    /** When a change is refused, the user is told, and the list shows what is stored. */
    afterUpsertFn: async (saved: Person, isCreate: boolean, { entered, source }: Edit) => {
      const before = isCreate ? undefined : (source as Person);
      const [groups, former] = [readersOf(entered as Person), readersOf(before)];
      // With former groups a and b, and b and c entered, a is left and c is joined; b causes no
      // call. A new person has no former groups, so every entered one counts as joined.
      const left = former.filter((id) => !groups.includes(id));
      const joined = groups.filter((id) => !former.includes(id));
      const { aclRoleRef } = entered as Person;
      if (left.length) await attempt(firstValueFrom(accounts.removeUsersFromGroups(left, [saved._id])));
      if (joined.length) await attempt(firstValueFrom(accounts.addUsersToGroups(joined, [saved._id])));
      if (aclRoleRef && aclRoleRef !== before?.aclRoleRef)
        await attempt(firstValueFrom(accounts.assignRole(aclRoleRef, [{ _id: saved._id }])));
      // New people get the courses that are for everybody with their role.
      if (isCreate) await attempt(firstValueFrom(courses.autoCreateCourse(saved)));
      // Read again because the saved record was returned before the calls above changed groups and
      // role.
      return firstValueFrom(broker.getById('user', saved._id));
    },

    beforeUpsertAllFn: async ({ aclRoleRef, _acl, ...others }: Person, ids) => {
      const groups = readersOf({ _acl });
      // Role and access list are dropped from the result in either case, so the general update
      // never writes them.
      if (!aclRoleRef && !groups.length) return others;
      await act.follow('UPDATING', async (progress) => {
        // Groups are only added here, never removed. A rejected call ends the loop, and later
        // batches are not sent. With 5 ids and a STEP of 2, the progress is 40, 80 and 100.
        for (let done = 0; done < ids.length; done += STEP) {
          const some = ids.slice(done, done + STEP);
          if (aclRoleRef)
            await firstValueFrom(
              accounts.assignRole(
                aclRoleRef,
                some.map((_id) => ({ _id })),
              ),
            );
          if (groups.length) await firstValueFrom(accounts.addUsersToGroups(groups, some));
          progress.emit(Math.min(100, (100 * (done + some.length)) / ids.length));
        }
      });
      return others;
    },
  };
}

/**
 * Position 10 is below FOR_ADMINISTRATORS, so others see this entry, too. As neither create nor
 * edit is set, mayDo allows both to everybody.
 */
export const users: AdminList = {
  value: 'user',
  title: 'USERS',
  icon: 'user',
  position: 10,
  createText: 'NEWUSER',
  hasArchive: true,
  settings,
};
