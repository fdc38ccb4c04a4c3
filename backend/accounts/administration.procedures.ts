/** What administrators do with the accounts of their tenant. */
import type { ParamsOf } from '@contract/procedures';
import type { EntityBase } from '@contract/wire';
import { userDisplayName } from '@helpers/text';
import { randomBytes } from 'node:crypto';
import type { Caller, ProcedureTable } from '../backend';
import type { LocalDatabase } from '../database/database';
import { forbidden, invalid, notFound } from '../http/errors';
import { checkAccounts, isNameTaken } from './user-guard';
import type { LocalAccounts } from './accounts';
import { joinGroups, leaveGroups } from './group-members';
import { checkPassword } from './password-rules';
import { Patience } from './patience';
import { administeredUsers, assignRole } from './roles';
import { refused } from './sign-in.module';
import { methodsIn, singleSignOnSettings } from './single-sign-on';

export function administrationProcedures(accounts: LocalAccounts, database: LocalDatabase) {
  const users = database.collection('user');

  const administered = (caller: Caller, ids: string[], from = users) => administeredUsers(database, caller, ids, from);

  const archive = async (caller: Caller, ids: string[]) => {
    if (ids.includes(caller.userId)) throw invalid('Nobody archives the own account');
    administered(caller, ids);
    await Promise.all(ids.map((id) => accounts.credentials.endSessions(id)));
    await database.move(ids, 'user', 'user_archive', { userId: caller.userId, operation: 'archive' });
    return true;
  };

  const unarchive = async (caller: Caller, ids: string[]) => {
    const archived = administered(caller, ids, database.collection('user_archive'));
    const taken = archived.find((user) => isNameTaken(database, user));
    if (taken) throw invalid(`There is another user called ${String(taken['username'])} by now`);
    // Two of them may have had the same name, one after the other.
    checkAccounts({ database, records: archived, added: archived });
    await database.move(ids, 'user_archive', 'user', { userId: caller.userId, operation: 'unarchive' });
    return true;
  };

  const patience = new Patience();

  /**
   * The administrator himself. While he acts as a colleague he has to prove that it is he: with the way back, which only the page has in
   * which he began, or with his password. Somebody else may sit there by now.
   */
  const inPerson = async (caller: Caller, { wayBack, ownPassword }: ParamsOf<'impersonateEnd'>): Promise<Caller> => {
    const { impersonator } = caller;
    const person = impersonator === undefined ? caller : accounts.callerAtHome(impersonator);
    if (!person?.isAdmin) throw forbidden();
    if (impersonator === undefined || (wayBack && (await accounts.isWayBackOf(impersonator, wayBack)))) return person;
    if (database.collection('tenants').get(person.tenantId)?.['ssoOnly'] === true) throw refused('OnlySsoLoginAllowed');
    if (!ownPassword) throw invalid('INCORRECTPASSWORD');
    await patience.wait(impersonator);
    if (!(await accounts.credentials.isPassword(impersonator, ownPassword))) throw invalid('INCORRECTPASSWORD');
    patience.succeeded(impersonator);
    return person;
  };

  return {
    impersonate: async (params, { caller }) => {
      const administrator = await inPerson(caller, params);
      const user = accounts.userNamed(params.username);
      if (!user) throw notFound('There is no such user');
      if (!administrator.isOperator) administered(administrator, [user._id]);
      const impersonator = administrator.userId;
      const generation = accounts.credentials.generationOf(impersonator);
      const impersonatorName = userDisplayName(users.get(impersonator) as Parameters<typeof userDisplayName>[0]);
      const token = await accounts.signIn(user, { impersonator, impersonatorName, impersonatorGeneration: generation });
      const { tenantId: _tenantRef, tenantName: _tenantName } = administrator;
      const wayBack = await accounts.tokens.sign({ _id: impersonator, _tenantRef, _tenantName, generation, isWayBack: true });
      return { token, user, wayBack };
    },

    /** The signed token names the administrator who acts as this user. He goes on as himself. */
    impersonateEnd: async (params, { caller }) => {
      const user = caller.impersonator && users.get(caller.impersonator);
      if (!user) throw invalid('Nobody acts as this user');
      await inPerson(caller, params);
      return { token: await accounts.signIn(user), user };
    },

    /** Operators enter any tenant; other administrators are in their own already. */
    impersonateTenantAdmin: async (params, { caller }) => {
      const tenant = database.collection('tenants').get(params.tenantId);
      const { userId, isOperator, tenantId } = await inPerson(caller, params);
      const user = users.get(userId);
      if (!user || (!isOperator && params.tenantId !== tenantId)) throw forbidden();
      if (!tenant) throw notFound('There is no such tenant');
      return { token: await accounts.signInAt(user, tenant._id, String(tenant['name'])), tenant };
    },

    passwordResetAdmin: async (params, { caller }) => {
      checkPassword(params.password);
      administered(caller, [params.userId]);
      await accounts.credentials.setPassword(params.userId, params.password);
      return true;
    },

    forceLogout: async (params, { caller }) => {
      administered(caller, params.userIds);
      await Promise.all(params.userIds.map((id) => accounts.credentials.endSessions(id)));
      return true;
    },

    archive: (params, { caller }) => archive(caller, [params.userId]),
    archiveMany: (params, { caller }) => archive(caller, params.userIds),
    unarchive: (params, { caller }) => unarchive(caller, [params.userId]),
    unarchiveMany: (params, { caller }) => unarchive(caller, params.userIds),

    assignRole: async (params, { backend, caller }) => {
      const ids = params.users.map((user) => user._id);
      await assignRole(database, caller, params.roleId, ids);
      return backend.records.get(caller, 'aclRole', params.roleId, { include: ['users'] })!;
    },

    addUsersToGroups: async (params, { caller }) => {
      await joinGroups(database, caller, params.groupIds, params.userIds);
      return true;
    },
    removeUsersFromGroups: async (params, { caller }) => {
      await leaveGroups(database, caller, params.groupIds, params.userIds);
      // A user's access list may name groups to which he does not belong. They leave it, too, unless they stand above his own groups.
      const changed = params.userIds.flatMap((id) => {
        const user = users.get(id);
        const above = accounts.memberships.groupsOf(id);
        const left = params.groupIds.filter((groupId) => !above.includes(groupId));
        return user && readsAny(user._acl, left) ? withoutReaders(user, left) : [];
      });
      await users.put(changed, { userId: caller.userId, operation: 'changeMembers' });
      return true;
    },

    createPublicApiToken: async (params, { caller }) => {
      const tenant = database.collection('tenants').get(String(params.tenant._id));
      if (!caller.isAdmin || (!caller.isOperator && tenant?._id !== caller.tenantId)) throw forbidden();
      if (!tenant) throw notFound('There is no such tenant');
      const username = `api-${String(tenant['name'])}-${randomBytes(3).toString('hex')}`;
      const password = randomBytes(24).toString('base64url');
      const [token] = await database
        .collection('publicAPITokens')
        .put([{ _tenantRef: tenant._id, userRef: caller.userId, username, accessToken: { id: username } }]);
      if (token) await accounts.credentials.setPassword(token._id, password);
      return { credentials: { username, password } };
    },

    getSamlConfig: (params, { caller }) => {
      if (!decidesSignOn(caller, params.tenantId)) throw forbidden();
      return singleSignOnSettings(database, params.tenantId);
    },
    updateSamlConfig: async (params, { caller }) => {
      if (!decidesSignOn(caller, params.tenantId)) throw forbidden();
      const isOnlyWay = database.collection('tenants').get(params.tenantId)?.['ssoOnly'] === true;
      if (isOnlyWay && !methodsIn(params.settings).length) throw invalid('SIGNONISONLYWAY');
      await database.collection('singleSignOn').put([{ ...params.settings, _id: params.tenantId }]);
      return true;
    },
  } satisfies ProcedureTable;
}

const readsAny = (acl: EntityBase['_acl'], groupIds: string[]): boolean =>
  acl?.groups.r.some((id) => groupIds.includes(id)) === true;

function withoutReaders(user: EntityBase, groupIds: string[]): EntityBase {
  const { r = [], w = [] } = user._acl?.groups ?? {};
  const groups = { r: r.filter((id) => !groupIds.includes(id)), w };
  return { ...user, _acl: { groups, creator: user._acl?.creator ?? null } };
}

/** Only administrators may change how people sign in: whoever can choose the service that checks them could sign in as anybody. */
const decidesSignOn = (caller: Caller, tenantId: string) =>
  caller.isOperator || (caller.roles.includes('admin') && caller.tenantId === tenantId);
