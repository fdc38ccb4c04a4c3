/** Sign-in by password, and what the client learns about the session. */
import { accountRoutes } from '@contract/routes';
import { COMPANY_SWITCHED_OFF, type EntityBase } from '@contract/wire';
import { ownApps } from '@helpers/own-apps';
import { rememberVisit } from '../features/analytics/visits';
import type { BackendModule, Caller, Database, SmallName } from '../backend';
import { Refusal } from '../http/errors';
import { Joiner } from '../records/joiner';
import { matches } from '../records/matches';
import { checkShape } from '../http/shapes';
import { currentUsage, usageOf } from '../work/usage';
import type { LocalAccounts } from './accounts';
import { managersOf } from './managers';
import { Patience } from './patience';

/** The client translates the message: it is also the key of a text there. */
export const refused = (name: 'InvalidCredentials' | 'OnlySsoLoginAllowed') =>
  new Refusal(401, name, name === 'OnlySsoLoginAllowed' ? 'Only SSO login allowed' : name);

/** Why a company's people can't sign in by their passwords, if that is so. */
function whyClosed(tenant: EntityBase | undefined): Refusal | undefined {
  if (tenant?.['isBlocked'] === true) return new Refusal(401, 'InvalidCredentials', COMPANY_SWITCHED_OFF);
  return tenant?.['ssoOnly'] === true ? refused('OnlySsoLoginAllowed') : undefined;
}

export const signInModule = (accounts: LocalAccounts): BackendModule => ({
  name: 'sign-in',
  start({ serve, app, database, settings }) {
    const patience = new Patience();

    serve(accountRoutes.login, async (body, { request, reply }) => {
      checkShape(body, { username: 'name', password: 'name' });
      const isClosed = (user: EntityBase): boolean => whyClosed(accounts.tenantOf(user)) !== undefined;
      // Somebody may have the same address and password in two companies: the one that lets him in comes first.
      const named = accounts.usersNamed(body.username).sort((one, other) => Number(isClosed(one)) - Number(isClosed(other)));
      const { device, own } = await accounts.devices.peopleOf(request, named);
      // The answer must not say which accounts exist, so whoever runs the server reads it here.
      const logFailure = () =>
        app.log.warn({ users: named.map(({ _id }) => _id), from: request.ip }, 'Somebody could not sign in');
      const recognise = (users: EntityBase[], knownDevice?: string): Promise<EntityBase | undefined> =>
        patience
          .signIn({ username: body.username, address: request.ip, people: users.length, knownDevice }, () =>
            // Whoever is known on his device waits for no strangers.
            (knownDevice ? usageOf({ userId: users[0]!._id }) : currentUsage()).run(() =>
              accounts.recognise(users, body.password),
            ),
          )
          .catch((tooMany: unknown) => {
            logFailure();
            throw tooMany;
          });
      // Where people share an e-mail address, those who have signed in on this device are tried apart from the others.
      const others = named.filter((user) => !own.includes(user));
      let user = own.length ? await recognise(own, device) : undefined;
      if (!own.length || (others.length && (!user || isClosed(user)))) user = (await recognise(others)) ?? user;
      const tenant = user && accounts.tenantOf(user);
      if (!user || !tenant) {
        logFailure();
        throw refused('InvalidCredentials');
      }
      const closed = whyClosed(tenant);
      if (closed) throw closed;
      await accounts.devices.remember(request, reply, user._id);
      const caller = accounts.callerOfUser(user._id, tenant._id);
      return { token: await accounts.signIn(user), user: caller ? profileOf(database, caller) : user, tenant };
    });

    serve(accountRoutes.session, async (_, { caller, request }) => {
      // The answer does not wait for this.
      rememberVisit(database, caller).catch(() => undefined);
      const isSecure = request.protocol === 'https' ? ';secure' : '';
      const cookie = `__cld_token__=${await accounts.mediaToken(caller)};domain=${request.hostname}${isSecure}`;
      return { data: { ...sessionOf(database, caller, accounts), cookie }, helpDeskHost: settings.helpDeskHost };
    });
  },
});

function sessionOf(database: Database, caller: Caller, accounts: LocalAccounts) {
  const { userId, tenantId, roles } = caller;
  const all = (name: SmallName) => matches(database, caller, name, {});
  return {
    user: profileOf(database, caller),
    userId,
    tenant: database.collection('tenants').get(tenantId) ?? { _id: tenantId },
    groups: accounts.memberships.groupsOf(userId),
    roles: [...roles],
    currencies: all('currencies'),
    locations: ownLocations(database, caller),
    locationtypes: all('locationtypes'),
    // The bearer of a public link sees a single page, without custom apps.
    customApps: caller.link ? [] : appsOf(database, caller),
    hasSharedCourses: hasSharedCourses(database, caller),
  };
}

/** The user's own record with the store that the user works in. */
function profileOf(database: Database, caller: Caller): EntityBase {
  const user = database.collection('user').get(caller.userId);
  if (!user) return { _id: caller.userId };
  return { ...new Joiner(database, caller).join(user, ['location']), managerGroups: managersOf(database, user) };
}

/** Whether others have shared a course with the user, who may then edit, publish or follow it. */
const hasSharedCourses = (database: Database, { userId, tenantId }: Caller): boolean =>
  database
    .collection('plans')
    .all(tenantId)
    .some(({ editorsRef, publishersRef, viewersRef }) => [editorsRef, publishersRef, viewersRef].flat().includes(userId));

/** The custom apps of the user's role, the last changed first: the client shows that one. Drafts and apps of other roles are left out. */
function appsOf(database: Database, { userId, tenantId }: Caller): EntityBase[] {
  const role = database.collection('user').get(userId)?.['aclRoleRef'];
  const apps = ownApps(database.collection('customapps').all(tenantId), tenantId, role);
  return apps.sort((one, other) => Number(other._lmt) - Number(one._lmt));
}

/** The stores that are assigned to the user. */
function ownLocations(database: Database, caller: Caller): EntityBase[] {
  const user = database.collection('user').get(caller.userId);
  const ids = [user?.['locationRef'], user?.['locationsRef']].flat().filter((id) => typeof id === 'string');
  return ids.length ? matches(database, caller, 'locations', { where: { _id: { inq: ids } } }) : [];
}
