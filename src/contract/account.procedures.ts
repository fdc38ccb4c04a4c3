import type { EntityBase } from './wire';

/** What a signed-in user may ask about accounts; the backend decides who may. */
export interface AccountProcedures {
  /** A token with which an administrator acts as another user. */
  impersonate: { params: { username: string }; data: { token: string; user: EntityBase } };
  /** The administrator's own token again. */
  impersonateEnd: { params: Record<string, never>; data: { token: string; user: EntityBase } };
  impersonateTenantAdmin: { params: { tenantId: string }; data: { token: string; tenant: EntityBase } };
  /** Answers the role with its users. */
  assignRole: { params: { roleId: string; users: EntityBase[] }; data: EntityBase };
  addUsersToGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  removeUsersFromGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  /** The users of the groups and of all groups below them; `flag` adds archived ones. */
  getAllDescendantUserIds: { params: { flag?: boolean; groups: string[] }; data: string[] };
  getUsersFromRoles: { params: { roleName: string }; data: string[] };
  archive: { params: { userId: string }; data: boolean };
  unarchive: { params: { userId: string }; data: boolean };
  archiveMany: { params: { userIds: string[] }; data: boolean };
  unarchiveMany: { params: { userIds: string[] }; data: boolean };
  forceLogout: { params: { userIds: string[] }; data: boolean };
  passwordResetAdmin: { params: { userId: string; password: string }; data: boolean };
  /** Ends the user's other sessions; this one goes on with the renewed token of the answer. */
  passwordChange: { params: { oldPassword: string; newPassword: string }; data: boolean };
  /** With `editable`, whoever has the link may fill the mission in once. */
  getMissionExternalToken: { params: { missionId: string; editable?: boolean }; data: { token: string } };
  getLocationExternalToken: { params: { locationId: string }; data: { token: string } };
  getTenantExternalToken: { params: { tenantId: string }; data: { token: string } };
  /** `tenant` is the tenant's record; the password is shown this once. */
  createPublicApiToken: { params: { tenant: EntityBase }; data: { credentials: { username: string; password: string } } };
  getSamlConfig: { params: { tenantId: string }; data: Record<string, unknown> };
  updateSamlConfig: { params: { settings: Record<string, unknown>; tenantId: string }; data: boolean };
  /** Review environments for the server picker. */
  getEnvironments: {
    params: Record<string, never>;
    data: { reviewAppId: string; branch: string; name: string; webUrl: string }[];
  };
}
