/** People invite others: the backend makes the accounts and mails the passwords. */
import { serviceRoutes } from '@contract/routes';
import type { EntityBase } from '@contract/wire';
import type { BackendModule, Call } from '../backend';
import { forbidden, invalid, notFound } from '../errors';
import { isMailAddress } from '../outbox/mail-address';
import { checkShape } from '../shapes';
import type { LocalAccounts } from './accounts';
import { clientAddress } from './addresses';
import { changeMembers } from './administration.procedures';
import { checkPassword } from './password-rules';

/** Beside administrators, those who lead people. */
const INVITING_ROLES = ['manager', 'storemanager', 'quelm_manager', 'quelm_admin'];
const MAX_USERS = 200;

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
  checkShape(body, { users: 'records', groups: 'texts', password: 'text?', sendPassword: 'flag?', appName: 'text?' });
  const { users, groups, password } = body as {
    users: { email?: unknown; locationRef?: unknown }[];
    groups: string[];
    password?: string;
  };
  if (!caller.isAdmin && !caller.roles.some((role) => INVITING_ROLES.includes(role))) throw forbidden();
  if (!caller.isAdmin && !groups.every((id) => caller.groups.includes(id)))
    throw forbidden('You invite people into your own groups');
  const known = groups.map((id) => backend.database.collection('groups').get(id));
  if (!known.every((group) => group?._tenantRef === caller.tenantId)) throw notFound('There is no such group');
  if (users.length > MAX_USERS) throw invalid(`Not more than ${MAX_USERS} people at once`);
  if (password) checkPassword(password);
  const emails = users.map(({ email }) => (typeof email === 'string' ? email.trim().toLowerCase() : ''));
  if (!emails.every(isMailAddress) || new Set(emails).size !== emails.length) {
    throw invalid('Every invited person needs an e-mail address');
  }
  if (emails.some((email) => accounts.userNamed(email))) throw invalid('EXISTINGUSER');

  const by = { userId: caller.userId, operation: 'invite' };
  const created = await backend.database.collection('user').put(
    users.map(({ locationRef }, at) => ({
      ...{ username: emails[at], email: emails[at], invited: true, _tenantRef: caller.tenantId },
      ...(typeof locationRef === 'string' && { locationRef }),
      _acl: { groups: { r: [], w: [] }, creator: caller.userId },
    })),
    by,
  );
  const ids = created.map((user) => user._id);
  await changeMembers(backend.database, caller, groups, (members) => [...new Set([...members, ...ids])]);
  if (password) await Promise.all(ids.map((id) => accounts.credentials.setPassword(id, password)));
  if (body['sendPassword'] !== false) await sendMails(call, body, emails, password);
  return ids.flatMap((id) => {
    const user = backend.database.collection('user').get(id);
    return user ? [{ user }] : [];
  });
}

async function sendMails({ request, backend }: Call, body: Invitation, emails: string[], password?: string): Promise<void> {
  const address = clientAddress(request, backend.settings);
  const links = [address, body['appleStoreUrl'], body['playStoreUrl']].filter(
    (link) => typeof link === 'string' && link !== '',
  ) as string[];
  const first = password ? `Your first password is ${password}.` : 'Ask for a password on the sign-in page.';
  for (const email of emails) {
    await backend.outbox.send({
      kind: 'mail',
      to: [email],
      subject: `You are invited to ${typeof body['appName'] === 'string' ? body['appName'] : 'the application'}`,
      content: `Sign in as ${email} at ${address}. ${first}`,
      links,
    });
  }
}
