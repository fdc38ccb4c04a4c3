/** People invite others: the backend makes the accounts and mails each a link to choose a password. */
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Call, Caller, Database } from '../backend';
import { forbidden, invalid } from '../http/errors';
import { isMailAddress } from '../outbox/mail-address';
import { mailWords } from '../outbox/mail-words';
import { textsIn } from '../query/values';
import { mayBelongTo } from '../records/references';
import { SIGN_IN_NAMES, checkPlaces, nameOf } from './user-guard';
import { checkShape } from '../http/shapes';
import { newId } from '../database/ids';
import type { LocalAccounts } from './accounts';
import { linkAddress } from '../http/hosts';
import { checkInvitingInto, groupsWith } from './group-members';
import { isSignInElsewhere, passwordLink } from './mailed-links.module';

/** The roles that lead people, and may invite some, beside administrators. */
const INVITING_ROLES = ['manager', 'storemanager', 'quelm_manager', 'quelm_admin'];
const MAX_USERS = 200;
const LINK_DAYS = 14;

export const invitationsModule = (accounts: LocalAccounts): BackendModule => ({
  name: 'invitations',
  start({ serve }) {
    serve(serviceRoutes.inviteUsers, (body, call) => invite(accounts, body, call));
    serve(serviceRoutes.permissionUserIds, (body, { caller }) => {
      checkShape(body, { permissionIds: 'texts' });
      return accounts.memberships.usersWithRoles(caller.tenantId, body.permissionIds);
    });
  },
});

type Invitation = Parameters<typeof checkShape>[0] & Record<string, unknown>;

async function invite(accounts: LocalAccounts, body: Invitation, call: Call): Promise<{ user: EntityBase }[]> {
  const { caller, backend } = call;
  // Callers may send a password for the invited, which is ignored: nobody but its owner should know one.
  checkShape(body, { users: 'records', groups: 'texts', sendPassword: 'flag?', appName: 'text?', refuseFormer: 'flag?' });
  const { users, groups } = body as {
    users: { email?: unknown; locationRef?: unknown }[];
    groups: string[];
  };
  if (!caller.isAdmin && !caller.roles.some((role) => INVITING_ROLES.includes(role))) throw forbidden();
  checkInvitingInto(backend.database, caller, groups);
  const own = backend.database.collection('user').get(caller.userId)?.locationRef;
  const mayWorkThere = ({ locationRef: id }: { locationRef?: unknown }): boolean =>
    typeof id !== 'string' || id === own || mayBelongTo(backend.database, caller, 'locations', id);
  if (!users.every(mayWorkThere)) throw forbidden('This store belongs to others');
  if (users.length > MAX_USERS) throw invalid(`Not more than ${MAX_USERS} people at once`);
  const emails = users.map(({ email }) => (typeof email === 'string' ? email.trim().toLowerCase() : ''));
  if (!emails.every(isMailAddress) || new Set(emails).size !== emails.length) {
    throw invalid('Every invited person needs an e-mail address');
  }
  if (emails.some((email) => accounts.userNamed(email))) throw invalid('EXISTINGUSER');
  if (body['refuseFormer'] === true && haveLeft(backend.database, caller, emails)) throw invalid('USERHASLEFT');
  checkPlaces(backend.database, caller.tenantId, users.length);

  const by = { userId: caller.userId, operation: 'invite' };
  const invited = users.map(({ locationRef = storeIn(backend.database, caller, groups, own) }, at): EntityBase => ({
    _id: newId(),
    username: emails[at],
    email: emails[at],
    invited: true,
    _tenantRef: caller.tenantId,
    ...(typeof locationRef === 'string' && { locationRef }),
    _acl: { groups: { r: [], w: [] }, creator: caller.userId },
  }));
  const ids = invited.map((user) => user._id);
  const joined = groupsWith(backend.database, caller, new Map(ids.map((id) => [id, groups])));
  await backend.database.putTogether({ user: invited, groups: joined }, by);
  if (body['sendPassword'] !== false) await sendMails(accounts, call, body, invited);
  return ids.flatMap((id) => {
    const user = backend.database.collection('user').get(id);
    return user ? [{ user }] : [];
  });
}

/** Whether the archive has an account with one of the addresses: an administrator can bring it back, with all that belongs to it. */
const haveLeft = (database: Database, { tenantId }: Caller, emails: readonly string[]): boolean =>
  database
    .collection('user_archive')
    .all(tenantId)
    .some((user) => SIGN_IN_NAMES.some((field) => emails.includes(nameOf(user, field))));

/** The store of the groups, as people are invited by the group of their store. Other groups leave them in the store of whoever invites them. */
function storeIn(database: Database, { tenantId }: Caller, groups: readonly string[], own: unknown): unknown {
  const stores = database.collection('locations').all(tenantId);
  const found = groups.map((id) => stores.filter(({ group }) => textsIn(group).includes(id)).map(({ _id }) => _id));
  const [only, ...others] = new Set(found.flatMap((ids) => (ids.length === 1 ? ids : [])));
  if (only && !others.length) return only;
  const all = found.flat();
  return !all.length || all.includes(String(own)) ? own : undefined;
}

async function sendMails(accounts: LocalAccounts, { request, backend, caller }: Call, body: Invitation, people: EntityBase[]) {
  const address = linkAddress(request, backend.settings);
  const apps = [body['appleStoreUrl'], body['playStoreUrl']].filter(
    (link) => typeof link === 'string' && link !== '',
  ) as string[];
  // The language of the invited is not known yet: they read that of whoever invites them.
  const { language, say } = mailWords(backend, backend.database.collection('user').get(caller.userId)!);
  const title = say('INVITATION', { app: typeof body['appName'] === 'string' ? body['appName'] : say('THEAPPLICATION') });
  for (const person of people) {
    const { _id, email, _tenantRef: tenantId } = person;
    const link = await passwordLink(accounts, _id, address, LINK_DAYS * 24 * 60, language);
    const way = isSignInElsewhere(accounts, person) ? 'INVITATIONSIGNONBODY' : 'INVITATIONBODY';
    await backend.outbox.send({
      kind: 'mail',
      to: [String(email)],
      subject: title,
      content: {
        title,
        body: say(way, { days: LINK_DAYS, name: email, address }),
        actionURL: link,
        actionText: say('CHOOSEPASSWORD'),
      },
      links: [link, address, ...apps],
      tenantId,
    });
  }
}
