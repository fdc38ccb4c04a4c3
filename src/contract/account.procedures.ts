import type { EntityBase } from './wire';

/** By which an administrator who acts as somebody else shows that it is still he. */
export interface InPerson {
  /** The answer of `impersonate`. Only the page has it in which he acts as the other. */
  wayBack?: string;
  ownPassword?: string;
}

/** The procedures about users, roles and access tokens. The backend decides who may call which. */
export interface AccountProcedures {
  /** Answers a token with which an administrator acts as another user. */
  impersonate: { params: { username: string } & InPerson; data: { token: string; user: EntityBase; wayBack: string } };
  /** Ends the acting as another user: answers the administrator's own token again. */
  impersonateEnd: { params: InPerson; data: { token: string; user: EntityBase } };
  impersonateTenantAdmin: { params: { tenantId: string } & InPerson; data: { token: string; tenant: EntityBase } };
  /** Answers the role with its users. */
  assignRole: { params: { roleId: string; users: EntityBase[] }; data: EntityBase };
  addUsersToGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  removeUsersFromGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  /** Answers the ids of the users who are in the groups or in any group below them; `flag` adds archived users. */
  getAllDescendantUserIds: { params: { flag?: boolean; groups: string[] }; data: string[] };
  getUsersFromRoles: { params: { roleName: string }; data: string[] };
  archive: { params: { userId: string }; data: boolean };
  unarchive: { params: { userId: string }; data: boolean };
  archiveMany: { params: { userIds: string[] }; data: boolean };
  unarchiveMany: { params: { userIds: string[] }; data: boolean };
  forceLogout: { params: { userIds: string[] }; data: boolean };
  passwordResetAdmin: { params: { userId: string; password: string }; data: boolean };
  /** Ends the user's other sessions. This session goes on with the renewed token that the answer carries. */
  passwordChange: { params: { oldPassword: string; newPassword: string }; data: boolean };
  /** With `editable`, people with the link may fill in the mission once. */
  getMissionExternalToken: { params: { missionId: string; editable?: boolean }; data: { token: string } };
  getLocationExternalToken: { params: { locationId: string }; data: { token: string } };
  getTenantExternalToken: { params: { tenantId: string }; data: { token: string } };
  /** `tenant` is the tenant's record. The password is shown this one time only. */
  createPublicApiToken: { params: { tenant: EntityBase }; data: { credentials: { username: string; password: string } } };
  getSamlConfig: { params: { tenantId: string }; data: Record<string, unknown> };
  updateSamlConfig: { params: { settings: Record<string, unknown>; tenantId: string }; data: boolean };
  /** The review environments that the login's server picker offers. */
  getEnvironments: {
    params: Record<string, never>;
    data: { reviewAppId: string; branch: string; name: string; webUrl: string }[];
  };
}
