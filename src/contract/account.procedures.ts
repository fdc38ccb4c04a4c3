import type { EntityBase } from './wire';
import { takes } from './takes';

/** By which an administrator who acts as somebody else shows that it is still he. */
const IN_PERSON = {
  /** The answer of `impersonate`. Only the page has it in which he acts as the other. */
  wayBack: 'text?',
  ownPassword: 'name?',
} as const;

/** The procedures about users, roles and access tokens. The backend decides who may call which. */
export const accountProcedures = {
  /** Answers a token with which an administrator acts as another user. */
  impersonate: takes({ username: 'text', ...IN_PERSON }).answers<{ token: string; user: EntityBase; wayBack: string }>(),
  /** Ends the acting as another user: answers the administrator's own token again. */
  impersonateEnd: takes(IN_PERSON).answers<{ token: string; user: EntityBase }>(),
  impersonateTenantAdmin: takes({ tenantId: 'text', ...IN_PERSON }).answers<{ token: string; tenant: EntityBase }>(),
  /** Answers the role with its users. */
  assignRole: takes({ roleId: 'text', users: 'records' }).answers<EntityBase>(),
  addUsersToGroups: takes({ groupIds: 'texts', userIds: 'texts' }).answers<boolean>(),
  removeUsersFromGroups: takes({ groupIds: 'texts', userIds: 'texts' }).answers<boolean>(),
  /** Answers the ids of the users who are in the groups or in any group below them; `flag` adds archived users. */
  getAllDescendantUserIds: takes({ flag: 'flag?', groups: 'texts' }).answers<string[]>(),
  getUsersFromRoles: takes({ roleName: 'text' }).answers<string[]>(),
  archive: takes({ userId: 'text' }).answers<boolean>(),
  unarchive: takes({ userId: 'text' }).answers<boolean>(),
  archiveMany: takes({ userIds: 'texts' }).answers<boolean>(),
  unarchiveMany: takes({ userIds: 'texts' }).answers<boolean>(),
  forceLogout: takes({ userIds: 'texts' }).answers<boolean>(),
  passwordResetAdmin: takes({ userId: 'text', password: 'text' }).answers<boolean>(),
  /** Ends the user's other sessions. This session goes on with the renewed token that the answer carries. */
  passwordChange: takes({ oldPassword: 'name', newPassword: 'name' }).answers<boolean>(),
  /** With `editable`, people with the link may fill in the mission once. */
  getMissionExternalToken: takes({ missionId: 'text', editable: 'flag?' }).answers<{ token: string }>(),
  getLocationExternalToken: takes({ locationId: 'text' }).answers<{ token: string }>(),
  getTenantExternalToken: takes({ tenantId: 'text' }).answers<{ token: string }>(),
  /** `tenant` is the tenant's record. The password is shown this one time only. */
  createPublicApiToken: takes({ tenant: 'record' })
    .with<{ tenant: EntityBase }>()
    .answers<{ credentials: { username: string; password: string } }>(),
  getSamlConfig: takes({ tenantId: 'text' }).answers<Record<string, unknown>>(),
  updateSamlConfig: takes({ settings: 'record', tenantId: 'text' }).answers<boolean>(),
  /** The review environments that the login's server picker offers. */
  getEnvironments: takes({}).answers<{ reviewAppId: string; branch: string; name: string; webUrl: string }[]>(),
};
