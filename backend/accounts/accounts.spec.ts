/*
 * Drives a running test backend, mostly through its HTTP routes, to check how people sign in, stay
 * signed in, get mailed links, act as others, are invited and open public links. One backend
 * serves the whole suite and nothing here resets it between tests, so users, passwords and mails
 * from one test are still there in the next. Tests that change a shared company therefore put the
 * former record back. Where an answer alone proves too little, tests read the database or the
 * collected mails directly.
 */
import { COMPANY_SWITCHED_OFF } from '@contract/wire';
import { decodeJwt } from 'jose';
import { acl, PASSWORD, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';
import type { LocalAccounts } from './accounts';

describe('accounts', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  const login = (username: string, password: string) => backend.call(null, 'POST', '/auth/login', { username, password });
  const procedure = (who: Parameters<TestBackend['call']>[0], name: string, params: unknown) =>
    backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
  const session = (token: string) => backend.call({ token }, 'GET', '/auth/session');
  // Takes the part after the route name: ".../#/resetpassword/abc/garden.localhost/en" gives
  // "abc". A missing link yields an empty secret instead of throwing, so the test fails at its own
  // expectation.
  const secretOf = (link: string | undefined) => /(?:resetpassword|magicLink)\/([^/]+)/.exec(link ?? '')?.[1] ?? '';

  it('signs in by name or e-mail and tells about the session, never about the password', async () => {
    // The second name has a leading blank and a capital letter; both must be ignored when the
    // address is looked up.
    for (const name of ['seller', ' Seller@example.org']) expect((await login(name, PASSWORD)).status).toBe(200);
    const { body } = await login('seller', PASSWORD);
    expect(decodeJwt(body.token)).toMatchObject({ _id: 'seller', _tenantRef: 'garden', _tenantName: 'garden' });
    const answer = await session(body.token);
    // Arrays are compared in full length and order here, so a further group or role, or another
    // order of the groups, would fail the test.
    expect(answer.body.data).toMatchObject({
      userId: 'seller',
      tenant: { name: 'garden' },
      groups: ['north-1', 'north', 'all'],
      roles: ['store'],
      cookie: expect.stringMatching(/^__cld_token__=.+;domain=garden.localhost$/),
    });
    // Searches both answers as text, so that a secret is found at whatever depth it sits. The
    // quotation marks limit two of the patterns to whole names or values, so a longer name that
    // merely contains "password" does no harm.
    expect(JSON.stringify([body, answer.body])).not.toMatch(/scrypt|"hash"|"password"/);
  });

  it('refuses wrong passwords alike for known and unknown names, and makes guessing slow', async () => {
    // "manager" exists and "nobody" does not. Comparing the whole body makes sure that no extra
    // field or other wording tells them apart.
    for (const name of ['manager', 'nobody']) {
      expect((await login(name, 'wrong')).body).toEqual({ error: { name: 'InvalidCredentials', message: 'InvalidCredentials' } });
    }
    // Twelve attempts for one name start together. Which of them is turned down first is open, so
    // the test asks for at least one 429 and not for a certain position.
    const many = await Promise.all(Array.from({ length: 12 }, () => login('office', 'wrong')));
    expect(many.some(({ status }) => status === 429)).toBe(true);
  });

  it('bring only one back of two who had the same name, one after the other', async () => {
    const gone = (_id: string) => ({ _id, _tenantRef: 'garden', username: 'ann@example.org', _acl: acl([]) });
    await backend.fill({ user_archive: [gone('first'), gone('second')] });
    // Neither archived record clashes with a present user, but they clash with each other. The
    // request for both is refused, the one for "first" then succeeds, and from then on the name is
    // taken for "second".
    const { body } = await procedure('admin', 'unarchiveMany', { userIds: ['first', 'second'] });
    expect(body.error.message).toBe('USERNAMEEXISTS');
    expect((await procedure('admin', 'unarchiveMany', { userIds: ['first'] })).body).toEqual({ data: true });
    expect((await procedure('admin', 'unarchiveMany', { userIds: ['second'] })).status).toBe(400);
  });

  it('ends sessions that are forged, outdated or logged out by an administrator', async () => {
    const { body } = await login('seller', PASSWORD);
    // One more character at the end spoils the signature, although the content of the token is
    // unchanged.
    expect((await session(`${body.token}x`)).body.error.name).toBe('LOGOUT');
    // The manager is in the same company but lacks the right, hence 403. The stranger belongs to
    // another company, for which the seller does not exist, hence 404.
    expect((await procedure('manager', 'forceLogout', { userIds: ['seller'] })).status).toBe(403);
    expect((await procedure('stranger', 'forceLogout', { userIds: ['seller'] })).status).toBe(404);
    expect((await procedure('admin', 'forceLogout', { userIds: ['seller'] })).body).toEqual({ data: true });
    expect((await session(body.token)).status).toBe(401);
  });

  it('tells people of a company that was switched off why their session is over, once they have proved who they are', async () => {
    const { body, headers } = await login('stranger', PASSWORD);
    // Keeps the name and value in front of the first semicolon and drops the attributes, which is
    // the form in which a browser sends a cookie back.
    const knownDevice = String(headers['set-cookie']).split(';')[0]!;
    const tenants = backend.database.collection('tenants');
    const tenant = tenants.get(body.tenant._id)!;
    await tenants.put([{ ...tenant, isBlocked: true }]);
    expect((await session(body.token)).body).toEqual({ error: { name: 'LOGOUT', message: COMPANY_SWITCHED_OFF } });
    // The reason is given for the right password alone. With a wrong one the answer is the usual
    // refusal, so guessing does not reveal that the company is switched off.
    expect((await login('stranger', PASSWORD)).body.error.message).toBe(COMPANY_SWITCHED_OFF);
    expect((await login('stranger', 'wrong')).body.error.message).toBe('InvalidCredentials');
    // Whoever has the same address and password in another company enters that one, also where he was known in the first.
    const users = backend.database.collection('user');
    const seller = users.get('seller')!;
    // Now two users have the same address and the same password, one in the company that is
    // switched off and one in "garden". Signing in must pass over the first and reach the seller.
    await users.put([{ ...seller, email: 'stranger@example.org' }]);
    const payload = { username: 'stranger@example.org', password: PASSWORD };
    // Once as an unknown device and once with the cookie from the stranger's sign-in, which must
    // not tie the choice to the closed company.
    for (const cookie of ['', knownDevice]) {
      const entered = await backend.app.inject({ method: 'POST', url: '/auth/login', headers: { cookie }, payload });
      expect(entered.json().user).toMatchObject({ _id: 'seller' });
    }
    await users.put([seller]);
    // With the company back, the token from the start of the test works again: switching off
    // suspends sessions without ending them for good.
    await tenants.put([tenant]);
    expect((await session(body.token)).status).toBe(200);
  });

  it('renews a token that has run for a while, and refuses one that is too old', async () => {
    // Fakes the date and leaves timers alone, because requests to the backend still need real
    // timers to finish.
    vi.useFakeTimers({ toFake: ['Date'] });
    const { body } = await login('seller', PASSWORD);
    vi.advanceTimersByTime(2 * 24 * 60 * 60 * 1000);
    const renewed = String((await session(body.token)).headers['x-renewed-token']);
    // The first token is now 15 days old and the renewed one 13. The first is refused and the
    // second accepted, so the permitted age lies between the two, counted from the renewal and not
    // from the sign-in.
    vi.advanceTimersByTime(13 * 24 * 60 * 60 * 1000);
    expect([(await session(body.token)).status, (await session(renewed)).status]).toEqual([401, 200]);
    vi.useRealTimers();
  });

  it('opens files, and nothing else, with the media token', async () => {
    const { body } = await login('seller', PASSWORD);
    const { cookie } = (await session(body.token)).body.data;
    // The cookie reads "__cld_token__=<token>;domain=garden.localhost"; the pattern takes what
    // stands between the first equals sign and the semicolon.
    const token = /=(.+);/.exec(cookie)?.[1] ?? '';
    expect(await backend.accounts.callerOfMediaToken(token)).toMatchObject({ userId: 'seller' });
    expect((await session(token)).status).toBe(401);
  });

  it('changes a password with the old one and renews the token', async () => {
    const { body } = await login('manager', PASSWORD);
    const who = { token: body.token };
    // Here the new password is acceptable and the old one wrong; in the next call it is the other
    // way round. Each reason must be enough for a refusal, and neither attempt may change
    // anything, or the third call would fail.
    expect((await procedure(who, 'passwordChange', { oldPassword: 'x', newPassword: 'new password' })).status).toBe(400);
    expect((await procedure(who, 'passwordChange', { oldPassword: PASSWORD, newPassword: 'short' })).status).toBe(400);
    const changed = await procedure(who, 'passwordChange', { oldPassword: PASSWORD, newPassword: 'new password' });
    // The token that asked for the change ends with it. Only the one from the answer's header
    // carries the person on.
    expect((await session(body.token)).status).toBe(401);
    expect((await session(String(changed.headers['x-renewed-token']))).status).toBe(200);
    expect((await login('manager', 'new password')).status).toBe(200);
  });

  it('keeps nobody waiting because colleagues behind the same address have forgotten their passwords, too', async () => {
    const ask = (_: unknown, at: number) =>
      backend.call(null, 'POST', '/auth/passwordReset', { email: `nobody-${at}@example.org` });
    // Twelve requests like the twelve sign-ins for "office" above, but each for another address.
    // All get the plain answer about an unknown user and none a 429, so a dozen different names
    // from one place do not slow each other down.
    const answers = await Promise.all(Array.from({ length: 12 }, ask));
    expect(answers.map(({ body }) => body.error.name)).toEqual(Array(12).fill('UserNotFound'));
  });

  it('mails a link also where somebody in the same network guesses names, and tells him of none', async () => {
    const ask = async (name: string) => {
      const payload = { email: `${name}@example.org` };
      return (await backend.app.inject({ method: 'POST', url: '/auth/passwordReset', remoteAddress: '10.9.0.1', payload }))
        .statusCode;
    };
    // Unknown names use up what this network address may ask for. The test has a remote address of
    // its own, which keeps its count apart from that of other tests.
    for (let at = 0; at < 62; at++) await ask(`guess-${at}`);
    const before = backend.mails.length;
    // An unknown and a known name get the same 429, so the status does not tell which of them
    // exists.
    expect([await ask('guess'), await ask('seller')]).toEqual([429, 429]);
    // The mail may leave after the answer, so the test waits for it. Just one mail is expected, as
    // nobody has the address of "guess".
    await vi.waitFor(() => expect(backend.mails.slice(before).map(({ to }) => to)).toEqual([['seller@example.org']]));
  });

  it('mails a few links in a row to each, and 300 in an hour to strangers in a network: his colleagues still get theirs', async () => {
    // Ten more people than the network may have mails for, so that the limit is reached within one
    // round.
    const people = Array.from({ length: 310 }, (_, at) => `forgetful${at}`);
    await backend.database.collection('user').put(people.map((_id) => ({ _id, email: `${_id}@example.org`, _tenantRef: 'garden' }))); // prettier-ignore
    const ask = async (name: string, headers = {}, remoteAddress = '10.9.0.2') => {
      const payload = { email: `${name}@example.org` };
      const request = { method: 'POST', url: '/auth/passwordReset', remoteAddress, payload, headers } as const;
      return (await backend.app.inject(request)).statusCode;
    };
    const signedIn = await login('office', PASSWORD);
    const before = backend.mails.length;
    for (let at = 0; at < 8; at++) await ask(people[0]!);
    // Eight requests for one person lead to four mails, which is the limit per person.
    expect(backend.mails.length - before).toBe(4);
    for (const name of people) await ask(name);
    // The 300 include the four mails from before. The first person has used up his share, so the
    // others account for 296, and the rest of the 310 get nothing.
    expect(backend.mails.length - before).toBe(300);
    const cookie = String(signedIn.headers['set-cookie']).split(';')[0];
    // The network is used up for strangers, so the first request is refused. The cookie from the
    // earlier sign-in marks a device known for "office", and the same request passes.
    expect([await ask('office'), await ask('office', { cookie })]).toEqual([429, 200]);
    const last = people.at(-1)!;
    // This person comes after the limit in the round above and so has had no mail. Asking again
    // and again from the full network must not eat into his own share of four: from another
    // address he still gets his link.
    for (let at = 0; at < 4; at++) await ask(last);
    expect([await ask(last), await ask(last, {}, '10.9.0.3')]).toEqual([429, 200]);
  });

  it('mails a link for a new password that works once', async () => {
    expect((await backend.call(null, 'POST', '/auth/passwordReset', { email: 'nobody@example.org' })).status).toBe(400);
    await backend.call(null, 'POST', '/auth/passwordReset', { email: 'seller@example.org' });
    const mail = backend.mails.at(-1);
    expect(mail).toMatchObject({ kind: 'mail', to: ['seller@example.org'] });
    // The link names the host and the language after the secret, and starts at the company's own
    // host.
    expect(mail?.links[0]).toMatch(/^http:\/\/garden\.localhost\/#\/resetpassword\/[\w-]+\/garden\.localhost\/en$/);
    const confirm = () =>
      backend.call(null, 'POST', '/auth/passwordResetConfirm', { token: secretOf(mail?.links[0]), password: 'another one' });
    // Array elements are awaited from left to right, so the second call surely comes after the
    // first and finds the secret used up.
    expect([(await confirm()).status, (await confirm()).status]).toEqual([200, 400]);
    expect((await login('seller', 'another one')).status).toBe(200);
  });

  it('signs in once through a magic link', async () => {
    await backend.call(null, 'POST', '/auth/passwordReset', { email: 'seller@example.org', magicLink: true });
    const path = `/auth/magicLink/${secretOf(backend.mails.at(-1)?.links[0])}`;
    const first = await backend.call(null, 'GET', path);
    // The answer is a page that contains the address with the token. The next line makes sure that
    // the token does not also stand in a header, such as a redirect.
    const [, token = ''] = /"http:\/\/garden\.localhost\/#\/login\/(.+)"/.exec(String(first.body)) ?? [];
    expect(JSON.stringify(first.headers)).not.toContain(token);
    expect((await session(token)).body.data.userId).toBe('seller');
    // A used link does not fail with a bare error but leads on to an address that carries the
    // error.
    expect((await backend.call(null, 'GET', path)).headers['location']).toContain('error=');
  });

  it('tells people who share an address apart by their passwords, and mails each a link', async () => {
    const users = ['till1', 'till2'].map((_id) => ({ _id, username: _id, email: 'till@example.org', _tenantRef: 'garden' }));
    await backend.database.collection('user').put(users);
    // Each gets a password that starts with the own id, so that the password is the one thing that
    // tells the two apart at sign-in.
    for (const { _id } of users) await (backend.accounts as LocalAccounts).credentials.setPassword(_id, `${_id} ${PASSWORD}`);
    expect((await login('till@example.org', `till2 ${PASSWORD}`)).body.user._id).toBe('till2');
    await backend.call(null, 'POST', '/auth/passwordReset', { email: 'till@example.org', magicLink: true });
    // One request has to produce two mails. Each text names the user it is for, which is how the
    // two readers of one mailbox know whose link they hold.
    const mails = backend.mails.slice(-2) as { content: { body: string } }[];
    expect(mails.map(({ content }) => /as (\S+),/.exec(content.body)?.[1])).toEqual(['till1', 'till2']);
  });

  it('keeps one way in: a company that signs on elsewhere only has its sign-on', async () => {
    const setSignOn = async (enabled: boolean) =>
      (await procedure('admin', 'updateSamlConfig', { tenantId: 'garden', settings: { enabled } })).status;
    const setOnly = async (ssoOnly: boolean) => (await backend.call('admin', 'PATCH', '/api/tenants/garden', { ssoOnly })).status;
    // While sign-on is the single way in, it cannot be disabled; the restriction has to go first.
    expect([await setOnly(true), await setSignOn(false), await setOnly(false)]).toEqual([200, 400, 200]);
    // The reverse case: without sign-on the restriction cannot be set. The last step enables
    // sign-on again, which the next test relies on.
    expect([await setSignOn(false), await setOnly(true), await setSignOn(true)]).toEqual([200, 400, 200]);
  });

  it('signs in through the identity provider, and leads only to own hosts', async () => {
    const methods = await backend.call(null, 'POST', '/auth/getTenantAdvancedLoginMethods', { tenant: 'garden' });
    const start = `/auth/sso/garden/${methods.body.data[0]}`;
    // A foreign callback is refused at the start, before anybody enters a password. The own host
    // passes also with a port, as the next call shows.
    expect((await backend.call(null, 'GET', `${start}?callback=evil.example`)).status).toBe(403);
    const { headers } = await backend.call(null, 'GET', `${start}?callback=garden.localhost:4200`);
    const state = new URLSearchParams(String(headers['location']).split('?')[1]).get('state');
    const prove = (username: string) => backend.call(null, 'POST', '/identity-provider', { state, username, password: PASSWORD });
    // The password is right, but the person belongs to another company than the one whose sign-on
    // was started. The same state then serves the admin, so a failed attempt does not use it up.
    expect((await prove('stranger')).status).toBe(401);
    const { body } = await prove('admin');
    expect(body.address).toBe('http://garden.localhost:4200');
    expect((await session(body.token)).body.data.userId).toBe('admin');
  });

  it('lets administrators act as others of their tenant', async () => {
    expect((await procedure('seller', 'impersonate', { username: 'admin' })).status).toBe(403);
    expect((await procedure('admin', 'impersonate', { username: 'stranger' })).status).toBe(404);
    const { body } = await procedure('admin', 'impersonate', { username: 'seller' });
    // The token speaks for the seller but keeps the admin's id beside it, which later steps use to
    // lead back to him.
    expect(decodeJwt(body.data.token)).toMatchObject({ _id: 'seller', impersonator: 'admin' });
    expect((await session(body.data.token)).status).toBe(200);
    // `wayBack` was handed out together with the acting token and proves that the caller is the
    // one who started acting.
    const back = await procedure({ token: body.data.token }, 'impersonateEnd', { wayBack: body.data.wayBack });
    expect(decodeJwt(back.body.data.token)).toMatchObject({ _id: 'admin' });
    expect((await procedure('seller', 'impersonateEnd', {})).status).toBe(400);
    await (backend.accounts as LocalAccounts).credentials.endSessions('admin');
    // The token speaks for the seller, yet it ends with the sessions of the admin who stands
    // behind it.
    expect((await session(body.data.token)).status).toBe(401);
    expect((await procedure('admin', 'impersonateTenantAdmin', { tenantId: 'paper' })).status).toBe(403);
    const entered = await procedure('operator', 'impersonateTenantAdmin', { tenantId: 'paper' });
    const users = await backend.call({ token: entered.body.data.token }, 'GET', '/api/user');
    expect(users.body.map((user: { _id: string }) => user._id)).toEqual(['stranger']);
    // The list above has just the people of "paper", but the operator can still open his own
    // record, which belongs to another company.
    const own = await backend.call({ token: entered.body.data.token }, 'GET', '/api/user/operator');
    expect(own.body).toMatchObject({ _id: 'operator' });
    const changes = { firstName: 'Olga', _tenantRef: 'paper' };
    const saved = await backend.call({ token: entered.body.data.token }, 'PATCH', '/api/user/operator', changes);
    // The name is saved, while the attempt to move the own record to the entered company has no
    // effect.
    expect(saved.body).toMatchObject({ firstName: 'Olga', _tenantRef: 'zuvexa' });
    const passwords = { oldPassword: PASSWORD, newPassword: 'new password' };
    const changed = await procedure({ token: entered.body.data.token }, 'passwordChange', passwords);
    // After a password change the renewed token has to stay in the entered company, instead of
    // sending the operator back to his own.
    expect(decodeJwt(String(changed.headers['x-renewed-token']))).toMatchObject({ _tenantRef: 'paper', runsTenant: true });
  });

  it('leaves an administrator who acts as another one the own person, whatever comes next', async () => {
    const asked = async (who: PersonName | { token: string; wayBack?: string }, name: string, params: object) => {
      // For a plain name there is no such property, so the value is undefined and vanishes from
      // the request's JSON.
      const { wayBack } = who as { wayBack?: string };
      return (await procedure(who, name, { ...params, wayBack })).body.data as { token: string; wayBack?: string };
    };
    const asOffice = await asked('admin', 'impersonate', { username: 'office' });
    // Acting as the seller starts from within acting as "office". The expected impersonator is the
    // admin, not "office", so a chain of any such steps still leads back to the real person.
    const asSeller = await asked(asOffice, 'impersonate', { username: 'seller' });
    const ways = [
      asSeller,
      await asked(asSeller, 'impersonateEnd', {}),
      await asked(asOffice, 'impersonateTenantAdmin', { tenantId: 'garden' }),
      await asked(await asked('operator', 'impersonate', { username: 'office' }), 'impersonateTenantAdmin', {
        tenantId: 'paper',
      }),
    ];
    expect(ways.map(({ token }) => decodeJwt(token)).map(({ _id, impersonator }) => [_id, impersonator])).toEqual([
      ['seller', 'admin'],
      ['admin', undefined],
      ['admin', undefined],
      ['operator', undefined],
    ]);
    const { wayBack } = asOffice;
    // The valid way back shows that the admin stands behind the token, and he may not enter other
    // companies. In the list above the operator may do so from the same role.
    expect((await procedure(asOffice, 'impersonateTenantAdmin', { tenantId: 'paper', wayBack })).status).toBe(403);
  });

  it('gives nobody the rights of an administrator who has left a page in which he acts as another one', async () => {
    const acting = (await procedure('admin', 'impersonate', { username: 'seller' })).body.data;
    // A genuine way back, but one that belongs to the operator and not to the admin who acts here.
    const { wayBack } = (await procedure('operator', 'impersonate', { username: 'seller' })).body.data;
    const { iat = 0, exp = 0 } = decodeJwt(acting.token);
    // The difference is in seconds. With zero digits the result may be off by less than half, so
    // the token has to run for about an hour.
    expect((exp - iat) / 3600).toBeCloseTo(1, 0);
    // The way back must not be usable as a session token in its own right.
    expect((await session(acting.wayBack)).status).toBe(401);
    const ways = { impersonateEnd: {}, impersonate: { username: 'office' }, impersonateTenantAdmin: { tenantId: 'garden' } };
    const statuses = async (proof: object) =>
      Promise.all(
        Object.entries(ways).map(async ([name, params]) => (await procedure(acting, name, { ...params, ...proof })).status),
      );
    // Nothing at all, a wrong password and somebody else's way back are each tried on the three
    // routes that lead out of acting. All nine answers have to be 400.
    for (const proof of [{}, { ownPassword: 'guess' }, { wayBack }]) expect(await statuses(proof)).toEqual([400, 400, 400]);
    // The admin's own password replaces the way back when that is lost, for instance with the page
    // that held it.
    const back = await procedure(acting, 'impersonateEnd', { ownPassword: PASSWORD });
    expect(decodeJwt(back.body.data.token)).toMatchObject({ _id: 'admin' });
  });

  it('invites people, who get their role from whoever invited them', async () => {
    await backend.fill({
      aclRole: [{ _id: 'helper', _tenantRef: 'garden', title: 'Helper', roleType: 'STORE', isInInvite: true }],
      locations: [{ _id: 'quay', _tenantRef: 'garden', title: 'Quay', group: ['north'] }],
    });
    // Asks for more than an inviting manager may decide: the role "admin" and a first password.
    // Later lines check that neither takes effect.
    const invite = (groups: string[], email: string) =>
      backend.call('manager', 'POST', '/api/user/invite', {
        users: [{ email, roles: ['admin'] }],
        groups,
        password: 'first password',
        sendPassword: true,
      });
    expect((await invite(['north-1'], 'a@example.org')).status).toBe(403);
    // "manager" is a role, and no group.
    expect((await invite(['manager'], 'new@example.org')).status).toBe(404);
    const { body } = await invite(['north'], 'New@Example.org');
    // The address is stored in small letters and serves as the name. The location comes from the
    // chosen group, as "quay" lies in "north", and the readers include the group above it.
    expect(body[0].user).toMatchObject({
      username: 'new@example.org',
      invited: true,
      locationRef: 'quay',
      _acl: { groups: { r: ['north', 'all'] } },
    });
    expect(body[0].user).not.toHaveProperty('roles');
    // The mail is picked before the second invitation is sent, so it is surely the first one. That
    // second invitation differs in capitals alone and is refused as a duplicate.
    const [mail, again] = [backend.mails.at(-1)!, await invite(['north'], 'NEW@example.org')];
    expect([mail.to, JSON.stringify(mail).includes('first password'), again.status]).toEqual([['new@example.org'], false, 400]);
    await backend.fill({ user_archive: [{ _id: 'left', _tenantRef: 'garden', username: 'lea', email: 'Lea@example.org' }] });
    const returning = (refuseFormer?: boolean) =>
      backend.call('manager', 'POST', '/api/user/invite', {
        users: [{ email: 'lea@example.org' }],
        groups: ['north'],
        refuseFormer,
      });
    // The archived user has the same address apart from the capital. Asked to refuse former
    // people, the backend names the reason; without that wish the invitation goes through.
    expect((await returning(true)).body.error.message).toBe('USERHASLEFT');
    expect((await returning()).status).toBe(200);
    const named = await backend.call('manager', 'PATCH', `/api/user/${body[0].user._id}`, {
      firstName: 'Nora',
      email: 'manager@x.org',
    });
    // The manager may correct the name of somebody he invited, but the new address is dropped
    // without an error.
    expect(named.body).toMatchObject({ firstName: 'Nora', email: 'new@example.org' });
    const assigned = await procedure('manager', 'assignRole', { roleId: 'helper', users: [body[0].user] });
    expect(assigned.body.data.users).toMatchObject([{ firstName: 'Nora', aclRoleRef: 'helper' }]);
    // The seller was not invited by the manager, so the same role that he could give to the
    // newcomer is refused here.
    expect((await procedure('manager', 'assignRole', { roleId: 'helper', users: [{ _id: 'seller' }] })).status).toBe(403);
    expect((await login('new@example.org', 'first password')).status).toBe(401);
    const token = secretOf(mail.links[0]);
    const choose = () => backend.call(null, 'POST', '/auth/passwordResetConfirm', { token, password: 'my very own' });
    expect([(await choose()).status, (await choose()).status]).toEqual([200, 400]);
    expect((await login('new@example.org', 'my very own')).body.user).toMatchObject({ invited: false });
    // From now on nobody but administrators decides about the account.
    expect((await procedure('manager', 'assignRole', { roleId: 'helper', users: [body[0].user] })).status).toBe(403);
  });

  it('has no more people in a company than the operator says, however they come', async () => {
    const tenants = backend.database.collection('tenants');
    const garden = tenants.get('garden')!;
    const people = () => backend.database.collection('user').all('garden').length;
    // Leaves room for exactly one more person, whatever earlier tests have added.
    await tenants.put([{ ...garden, userLimit: people() + 1 }]);
    const make = (...names: string[]) =>
      backend.call(
        'admin',
        'POST',
        '/api/user',
        names.map((username) => ({ username })),
      );
    const { body, status } = await make('first@garden.example', 'second@garden.example');
    expect([status, body.error.message]).toEqual([400, 'USERLIMITREACHED']);
    // Had the refused pair left one person behind, the single free place would be taken. The
    // success shows that the pair was turned down as a whole.
    expect((await make('first@garden.example')).status).toBe(200);
    const users = [{ email: 'third@garden.example' }];
    // Inviting is another way in and has to meet the same limit.
    const invited = await backend.call('admin', 'POST', '/api/user/invite', { users, groups: ['north'] });
    expect([invited.status, invited.body.error?.message]).toEqual([400, 'USERLIMITREACHED']);
    await tenants.put([garden]);
  });

  it('shows people to the groups that they join, and hides them from those that they leave', async () => {
    const groups = () => backend.database.collection('user').get('office')?._acl?.groups.r;
    const change = (update: object) => backend.call('admin', 'PATCH', '/api/groups/north', update);
    await change({ $addToSet: { 'users.list': { $each: ['office', 'stranger'] } } });
    // The stranger was in the same update but belongs to another company, so his readers stay as
    // they were.
    expect(groups()).toEqual(['all', 'north']);
    expect(backend.database.collection('user').get('stranger')?._acl?.groups.r).toEqual(['paper-all']);
    await change({ $pullAll: { 'users.list': ['office', 'stranger'] } });
    expect(groups()).toEqual(['all']);
  });

  it('hides people also from a group that lists them without having them', async () => {
    const users = backend.database.collection('user');
    await backend.fill({ groups: [{ _id: 'south', _tenantRef: 'garden' }] });
    // Builds a contradiction on purpose: the seller's record names "south" as a reader, while that
    // group has no list of users at all.
    const listed = { ...users.get('seller')!, _acl: { groups: { r: ['south', 'north-1'], w: [] }, creator: null } };
    await users.put([listed]);
    const params = { groupIds: ['south'], userIds: ['seller'] };
    await backend.call('admin', 'POST', '/api/businesslogic/removeUsersFromGroups', { params });
    // Removal has to clean the person's record even though the group had nobody to remove, and
    // must leave the other group in place.
    expect(users.get('seller')!._acl!.groups.r).toEqual(['north-1']);
  });

  it('leaves it to administrators to make administrators', async () => {
    // The right is two steps away: the role refers to a permission list, and the list contains
    // "admin". A check of the role alone would miss it.
    await backend.fill({
      aclPermissionList: [{ _id: 'everything', _tenantRef: 'garden', aclPermissionsRef: ['admin'] }],
      aclRole: [{ _id: 'boss', _tenantRef: 'garden', aclPermissionListsRef: ['everything'] }],
    });
    const promote = (who: PersonName) => procedure(who, 'assignRole', { roleId: 'boss', users: [{ _id: 'office' }] });
    expect([(await promote('office')).status, (await promote('admin')).status]).toEqual([403, 200]);
  });

  it('keeps the roles that people have, with their permissions', async () => {
    // Both roles use the list "kept", and no role uses "spare". Only the role "kept" is then given
    // to somebody.
    await backend.fill({
      aclPermissionList: ['kept', 'spare'].map((_id) => ({ _id, _tenantRef: 'garden' })),
      aclRole: ['kept', 'spare'].map((_id) => ({ _id, _tenantRef: 'garden', aclPermissionListsRef: ['kept'] })),
    });
    await procedure('admin', 'assignRole', { roleId: 'kept', users: [{ _id: 'seller' }] });
    const remove = async (path: string) => (await backend.call('admin', 'DELETE', `/api/${path}`)).status;
    // The role is refused because the seller has it, the list because roles refer to it. Their
    // unused counterparts can go, and archiving is no way around the rule.
    expect([await remove('aclRole/kept'), await remove('aclPermissionList/kept')]).toEqual([409, 409]);
    expect([await remove('aclRole/spare'), await remove('aclPermissionList/spare')]).toEqual([200, 200]);
    expect((await backend.call('admin', 'POST', '/api/aclRole/archive', { ids: ['kept'] })).status).toBe(409);
  });

  it('opens one record, and what belongs to it, with a public link', async () => {
    await backend.fill({
      missions: ['one', 'two'].map((_id) => ({ _id, _tenantRef: 'garden', descriptionRef: `form-${_id}` })),
      missiondescriptions: ['one', 'two'].map((name) => ({ _id: `form-${name}`, _tenantRef: 'garden' })),
    });
    const { body } = await procedure('admin', 'getMissionExternalToken', { missionId: 'one' });
    const ask = async (path: string) => {
      const { body: answer } = await backend.call(body.data, 'GET', path);
      // Gives ids for a list and the error's name otherwise, so a refusal shows up in the
      // comparison instead of breaking the mapping.
      return Array.isArray(answer) ? answer.map((record: { _id: string }) => record._id) : answer.error.name;
    };
    expect(await ask('/api/missions')).toEqual(['one']);
    expect(await ask('/api/missiondescriptions')).toEqual(['form-one']);
    // Users do not belong to the mission, so the link sees an empty list of them and not an error.
    expect(await ask('/api/user')).toEqual([]);
    expect((await backend.call(body.data, 'PATCH', '/api/missions/one', { title: 'x' })).status).toBe(403);
    expect((await procedure(body.data, 'forceLogout', { userIds: [] })).status).toBe(403);
  });

  it('shows whoever fills in a mission by a link the products that its questions offer to the store', async () => {
    const own = { _tenantRef: 'garden' };
    const product = (_id: string, catalogRef: string, group: string) => ({
      _id,
      ...own,
      title: _id,
      cost: 1,
      catalogRef,
      _acl: acl([group]),
    });
    const asking = (items: object[]) => ({ slides: [{ items }], ...own });
    // The shop is in "north-1", so it reads "loaf" and "cake" but not "wine". The three
    // questionnaires ask for products of no particular catalogue, for those of "sweets", and for
    // none.
    await backend.fill({
      locations: [{ _id: 'shop', ...own, group: ['north-1'], _acl: acl(['north-1']) }],
      products: [product('loaf', 'bread', 'all'), product('cake', 'sweets', 'north-1'), product('wine', 'sweets', 'elsewhere')],
      missiondescriptions: [
        { _id: 'any', ...asking([{ name: 'a', type: 'catalog' }]) },
        { _id: 'sweets', ...asking([{ name: 'a', type: 'pricecheck', catalog: { _id: 'sweets' } }]) },
        { _id: 'none', ...asking([{ name: 'a', type: 'text' }]) },
      ],
      // Whoever makes a mission may choose further readers, whose products he does not read himself.
      missions: ['any', 'sweets', 'none'].map((_id) => ({ _id, ...own, descriptionRef: _id, locationRef: 'shop', status: 'booked', ownerRef: 'admin', _acl: acl(['elsewhere']) })), // prettier-ignore
    });
    const read = async (missionId: string, editable: boolean) => {
      const { body } = await procedure('admin', 'getMissionExternalToken', { missionId, editable });
      return (await backend.call(body.data, 'GET', '/api/products')).body as { _id: string }[];
    };
    const found = await Promise.all(['any', 'sweets', 'none'].map((id) => read(id, true)));
    // "any" offers both products that the store reads. "sweets" keeps the cake, since the loaf is
    // in another catalogue and the wine has other readers. A plain text question offers nothing.
    expect(found.map((products) => products.map(({ _id }) => _id).sort())).toEqual([['cake', 'loaf'], ['cake'], []]);
    // Visitors see the title and the catalogue; the cost, which the records also have, must be
    // missing.
    expect(Object.keys(found[1]![0]!).filter((name) => !name.startsWith('_'))).toEqual(['title', 'catalogRef']);
    // A link for reading alone offers no products, even for the questionnaire that gave two
    // before.
    expect(await read('any', false)).toEqual([]);
  });

  it('shows visitors of a store what was finished there, for campaigns that are open to them', async () => {
    const own = { _tenantRef: 'garden' };
    // Fits all conditions for being shown. The missions below that must stay hidden each break
    // one: another location, another status, or a campaign that is not open.
    const done = { ...own, status: 'finished', locationRef: 'lyon', descriptionRef: 'open' };
    await backend.fill({
      locations: [{ _id: 'lyon', externalAllowDetail: true, ...own }],
      missiondescriptions: [{ _id: 'open', isExternal: true, editorsRef: ['office'], ...own }, { _id: 'inner', ...own }], // prettier-ignore
      missions: [
        { ...done, _id: 'shown', score: { value: 80 } },
        { ...done, _id: 'elsewhere', locationRef: 'nice' },
        { ...done, _id: 'running', status: 'booked' },
        { ...done, _id: 'kept', descriptionRef: 'inner' },
      ],
      missiondatas: ['shown', 'kept'].map((missionRef) => ({ _id: `answers-${missionRef}`, missionRef, ...own })),
      translations: ['open', 'inner', undefined].map((missionDescriptionRef, at) => ({ _id: `text-${at}`, missionDescriptionRef, ...own })), // prettier-ignore
    });
    const { body } = await procedure('admin', 'getLocationExternalToken', { locationId: 'lyon' });
    const read = async (name: string) =>
      ((await backend.call(body.data, 'GET', `/api/${name}`)).body as { _id: string }[]).map(({ _id }) => _id);
    // "text-1" belongs to the inner campaign and is left out, while "text-2" belongs to none and
    // is shown.
    expect(await Promise.all(['missions', 'missiondatas', 'missiondescriptions', 'translations'].map(read))).toEqual([
      ['shown'],
      ['answers-shown'],
      ['open'],
      ['text-0', 'text-2'],
    ]);
    const fieldsOf = async (name: string) =>
      Object.keys((await backend.call(body.data, 'GET', `/api/${name}`)).body[0]).filter((field) => !field.startsWith('_'));
    expect((await fieldsOf('missions')).includes('score')).toBe(true);
    // Where visitors may not look closer they get no results, however they ask.
    await backend.call('admin', 'PATCH', '/api/locations/lyon', { externalAllowDetail: false });
    // The token is the one from before the change, so the location's setting counts at the time of
    // asking and is not fixed in the link.
    expect(await read('missiondatas')).toEqual([]);
    expect((await fieldsOf('missions')).includes('score')).toBe(false);
    // The record also has editors, whose ids must not reach visitors.
    expect(await fieldsOf('missiondescriptions')).toEqual(['isExternal']);
  });
});
