import type { EntityBase } from './wire';

/** What a signed-in user may ask about accounts; the backend decides who may. */
export interface AccountProcedures {
  impersonate: { params: { username: string }; data: { token: string; user: EntityBase } };
  impersonateTenantAdmin: { params: { tenantId: string }; data: { token: string; tenant: EntityBase } };
  assignRole: { params: { roleId: string; users: EntityBase[] }; data: boolean };
  addUsersToGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  removeUsersFromGroups: { params: { groupIds: string[]; userIds: string[] }; data: boolean };
  getAllDescendantUserIds: { params: { flag: boolean; groups: string[] }; data: string[] };
  getUsersFromRoles: { params: { roleName: string }; data: string[] };
  archive: { params: { userId: string }; data: boolean };
  unarchive: { params: { userId: string }; data: boolean };
  archiveMany: { params: { userIds: string[] }; data: boolean };
  unarchiveMany: { params: { userIds: string[] }; data: boolean };
  forceLogout: { params: { userIds: string[] }; data: boolean };
  passwordResetAdmin: { params: { userId: string; password: string }; data: boolean };
  passwordChange: { params: { oldPassword: string; newPassword: string }; data: boolean };
  getMissionExternalToken: { params: { missionId: string }; data: { token: string } };
  getLocationExternalToken: { params: { locationId: string }; data: { token: string } };
  getTenantExternalToken: { params: { tenantId: string }; data: { token: string } };
  createPublicApiToken: { params: Record<string, unknown>; data: { credentials: { username: string; password: string } } };
  getSamlConfig: { params: { tenantId: string }; data: Record<string, unknown> | null };
  updateSamlConfig: { params: { settings: Record<string, unknown>; tenantId: string }; data: boolean };
  getEnvironments: { params: Record<string, never>; data: { _id: string; name: string; url: string; serverId: string }[] };
}
