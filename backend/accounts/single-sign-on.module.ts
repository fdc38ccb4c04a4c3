/**
 * Single sign-on through a small identity provider of our own: the client leaves for its page, people prove who they
 * are there, and the page brings them back with a token.
 */
import { accountRoutes, developmentRoutes } from '@contract/routes';
import { jwtVerify, SignJWT } from 'jose';
import { randomBytes } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BackendModule } from '../backend';
import { forbidden, invalid, notFound, Refusal } from '../http/errors';
import { checkShape } from '../http/shapes';
import type { LocalAccounts } from './accounts';
import { isOwnHost } from '../http/hosts';
import { Patience } from './patience';
import { loginMethods, singleSignOnSettings } from './single-sign-on';
import { tenantNamed } from './tenant-look.module';

/**
 * Read once when the module loads, so a missing page stops the import and an edited one shows only
 * after a restart.
 */
const PAGE = readFileSync(join(import.meta.dirname, 'identity-provider.html'), 'utf8');

/** What the sign-in page gets at its start, and sends back at its end. */
interface State extends Record<string, unknown> {
  tenantId: string;
  address: string;
}

export const singleSignOnModule = (accounts: LocalAccounts): BackendModule => ({
  name: 'single-sign-on',
  start({ serve, database }) {
    // Shared by all sign-ins through this provider, but counted apart from the attempts at the
    // password login, which has its own instance.
    const patience = new Patience();
    /** The key is new at every start, so a sign-in that was begun before a restart has to be begun again. */
    const key = randomBytes(32);

    serve(accountRoutes.singleSignOn, async (_, { params, query, request, reply, backend }) => {
      const tenant = tenantNamed(database, params['tenant'] ?? '');
      // With single sign-on disabled, `loginMethods` gives an empty list, so every method ends
      // here with the same answer as an unknown tenant.
      if (!tenant || !loginMethods(database, tenant._id).includes(params['method'] ?? ''))
        throw notFound('There is no such sign-in');
      // An empty `callback` also falls back to the host of this request, hence `||` and not `??`.
      const callback = query['callback'] || request.host;
      // The host must be checked before it is signed: the sign-in below hands out the address from
      // the state without another check.
      if (!isOwnHost(callback, backend.settings)) throw forbidden(`Sign-ins do not lead to ${callback}`);
      const state = await new SignJWT({ tenantId: tenant._id, address: `${request.protocol}://${callback}` } satisfies State)
        .setProtectedHeader({ alg: 'HS256' })
        .setExpirationTime('15m')
        .sign(key);
      return reply.redirect(`/identity-provider?state=${state}`, 303);
    });

    serve(developmentRoutes.identityProvider, (_, { reply }) =>
      reply.headers({ 'cache-control': 'no-store', 'x-frame-options': 'DENY' }).type('text/html; charset=utf-8').send(PAGE),
    );

    serve(developmentRoutes.identityProviderSignIn, async (body, { request }) => {
      checkShape(body, { state: 'text', username: 'name', password: 'name' });
      // Tenant and address come from the signed state, not from the body, so the page cannot swap
      // them.
      const { tenantId, address } = await readState(body.state, key);
      const { issuer, idpLinkPropertyName: link } = singleSignOnSettings(database, tenantId);
      const name = body.username.trim().toLowerCase();
      const named = accounts.usersNamed(name).filter((user) => user._tenantRef === tenantId);
      // With `link` set to 'email', somebody who types a user name that is not also his address
      // matches nobody. `people` is then 0, and the attempt is counted among the made-up names.
      const linked = link ? named.filter((user) => String(user[link] ?? '').toLowerCase() === name) : named;
      const user = await patience.signIn({ username: body.username, address: request.ip, people: linked.length }, () =>
        accounts.recognise(linked, body.password),
      );
      if (!user) throw new Refusal(401, 'InvalidCredentials', 'User name or password is wrong');
      // Asked only after the password has proved right, so a wrong one never reveals that the
      // company is blocked.
      if (accounts.tenantOf(user)?.['isBlocked'] === true) {
        throw new Refusal(
          401,
          'InvalidCredentials',
          'Your company cannot use this app at the moment. Please ask your head office.',
        );
      }
      // Without a configured property the answer carries the user name, even if the person typed
      // something else.
      const idpLinkPropertyName = link ?? 'username';
      const nameId = user[idpLinkPropertyName];
      const answer = { issuer, nameId, issuedAt: new Date() };
      // Awaited before the token is made: if storing the answer fails, nobody is signed in.
      await database
        .collection('samlResponse')
        .put([{ _tenantRef: tenantId, idpLinkPropertyName, name_id: nameId, samlResponse: answer }]);
      return { address, token: await accounts.signIn(user) };
    });
  },
});

async function readState(state: string, key: Uint8Array): Promise<State> {
  try {
    return (await jwtVerify<State>(state, key, { algorithms: ['HS256'] })).payload;
  } catch {
    // An expired state, an altered one and one signed before a restart all end here, as
    // `jwtVerify` throws for each.
    throw invalid('This sign-in took too long. Please start it again in the application.');
  }
}
