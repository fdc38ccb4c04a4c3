/** What signed-in people ask about accounts: the own password, public links, who is in which group. */
import type { EntityBase } from '@contract/wire';
import { HEADERS } from '@contract/wire';
import type { Call, ProcedureTable } from '../backend';
import { forbidden, invalid, notFound } from '../http/errors';
import { checkMayAssign, mayFillIn } from '../features/missions/mission-rights';
import { matches } from '../records/matches';
import type { LocalAccounts } from './accounts';
import { checkPassword } from './password-rules';
import { Patience } from './patience';
import { LINK_SECONDS } from './public-address';

export function accountProcedures(accounts: LocalAccounts) {
  // Lives outside the handlers, so what it holds about a user id spans requests.
  const patience = new Patience();

  return {
    passwordChange: async (params, { caller, reply, backend }) => {
      // Runs before the waiting and the comparison, so an unfit new password is refused without
      // testing the old one.
      checkPassword(params.newPassword);
      await patience.wait(caller.userId);
      if (!(await accounts.credentials.isPassword(caller.userId, params.oldPassword))) throw invalid('INCORRECTPASSWORD');
      patience.succeeded(caller.userId);
      await accounts.credentials.setPassword(caller.userId, params.newPassword);
      const user = backend.database.collection('user').get(caller.userId);
      // Tokens from before the change stop working, so the caller gets a new one here. It is made
      // for the tenant he is in, which may differ from the one in his own record.
      if (user) void reply.header(HEADERS.renewedToken, await accounts.signInAt(user, caller.tenantId, caller.tenantName));
      return true;
    },

    getMissionExternalToken: (params, call) => linkToken(accounts, call, 'missions', params.missionId, params.editable),
    getLocationExternalToken: (params, call) => linkToken(accounts, call, 'locations', params.locationId),
    getTenantExternalToken: (params, call) => linkToken(accounts, call, 'tenants', params.tenantId),

    getAllDescendantUserIds: (params, { caller }) =>
      accounts.memberships.usersOf(caller.tenantId, params.groups, params.flag === true),
    getUsersFromRoles: (params, { caller }) => accounts.memberships.usersWithRoles(caller.tenantId, [params.roleName]),
    /** Review environments belong to a cloud; this backend stands alone. */
    getEnvironments: () => [],
  } satisfies ProcedureTable;
}

async function linkToken(
  accounts: LocalAccounts,
  { caller, backend }: Call,
  collectionName: keyof typeof LINK_SECONDS,
  id: string,
  editable?: boolean,
) {
  // The search runs with the caller's rights, so a record that it does not yield counts as
  // missing.
  const [record]: EntityBase[] = matches(backend.database, caller, collectionName, { where: { _id: id } });
  if (!record) throw notFound();
  if (caller.link) throw forbidden();
  // Whoever may not fill in the mission himself must pass the check for assigning it, which
  // refuses by throwing.
  if (editable && !mayFillIn(caller, record)) checkMayAssign(backend.database, caller, record);
  // Without `editable` the spread adds nothing. An editable link of admin to mission "one" becomes
  // { collectionName: 'missions', id: 'one', editable: true, makerRef: 'admin' }.
  const link = { collectionName, id, ...(editable && { editable, makerRef: caller.userId }) };
  return { token: await accounts.linkToken(caller, link, LINK_SECONDS[collectionName]) };
}
