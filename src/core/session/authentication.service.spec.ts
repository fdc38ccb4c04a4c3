/*
 * Runs the real `AuthenticationService` and `SessionService` against a fake backend whose answers
 * are keyed by method and path. `start` has to come first in each test, as it creates the backend,
 * the service and the session that the tests share. Most tests then log in, trigger one change,
 * and compare the fields of the session, the calls that the backend has recorded, or both. Several
 * answers are functions that alter the session while a request is under way, which is how the
 * races with other tabs and users are played through.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
// Loaded in advance: a logout loads this code itself, but waits only for a short time.
import '@core/services/push.service';
import { firstValueFrom as first } from 'rxjs';
import { AuthenticationService } from './authentication.service';
import './permissions';
import { SessionService } from './session.service';

/**
 * Only the middle part carries data, as base64 of JSON. The service compares its `_id` with the
 * user of the session to see whether somebody else is signing in.
 */
const tokenOf = (payload: object) => `head.${btoa(JSON.stringify(payload))}.signature`;
/**
 * The badges `unknown` and `other` are there to be dropped: only `activity` and `courses.ongoing`
 * may reach the menu.
 */
const ann = {
  token: tokenOf({ _id: 'ann', _tenantRef: 'shop', _tenantName: 'shop' }),
  user: { _id: 'ann', pendingBadges: { activity: 2, unknown: 9, courses: { ongoing: 1, other: 3 } } },
  tenant: { _id: 'shop', name: 'shop' },
};
/**
 * `loadSession` copies these fields onto the session as they are, then narrows some. Of the three
 * apps one is expected to remain, since `paused` is not active and `foreign` belongs to another
 * tenant.
 */
const loaded = {
  user: ann.user,
  userId: 'ann',
  tenant: ann.tenant,
  groups: ['paris'],
  roles: ['team', 'scandit'],
  currencies: [],
  locations: [],
  locationtypes: [],
  customApps: [
    { _id: 'own', _tenantRef: 'shop', isActive: true },
    { _id: 'paused', _tenantRef: 'shop' },
    { _id: 'foreign', _tenantRef: 'other', isActive: true },
  ],
};
/**
 * A function as an answer receives the request, so the PATCH returns the user with the sent
 * changes. The GET of the user deliberately differs from the login, with `activity` 1 instead of
 * 2, which shows whether a reread profile overwrites the numbers in the menu.
 */
const answers = {
  'POST auth/login': ann,
  'GET auth/session': { data: loaded },
  'GET auth/lists': {
    groups: [{ _id: 'paris', title: 'Paris' }],
    roles: [{ _id: 'seller', title: 'Seller', roleType: 'STORE' }],
  },
  'PATCH user/ann': ({ body }: { body: object }) => ({ ...ann.user, ...body }),
  'GET user/ann': { ...ann.user, language: 'fr', pendingBadges: { activity: 1 } },
};

describe('AuthenticationService', () => {
  let backend: FakeBackend;
  let authentication: AuthenticationService;
  let session: SessionService;

  // Answers in `more` replace the common ones with the same key. `afterLogout` is replaced before
  // any logout can run, because the real one changes the address and reloads the page in which the
  // tests run.
  const start = (more: Record<string, unknown> = {}) => {
    backend = new FakeBackend().start({ ...answers, ...more });
    authentication = TestBed.inject(AuthenticationService);
    TestBed.inject(LogService).error = () => undefined;
    authentication.afterLogout = vi.fn(() => Promise.resolve());
    session = TestBed.inject(SessionService);
    session.clear();
  };
  const login = () => first(authentication.login('ann', 'secret'));
  afterEach(() => backend.stop());

  it('signs in, and loads what the session needs to know', async () => {
    start();
    const known: unknown[] = [];
    // The values are taken at the moment of the signal, which proves that the session is filled
    // before `login$` fires. Listeners may rely on that order.
    authentication.login$.subscribe(() => known.push([session.token, session.userId, session.tenant?.name]));
    await login();
    expect(known).toEqual([[ann.token, 'ann', 'shop']]);
    // The answer is the session object itself, filled in place, and no copy.
    expect(await first(authentication.getCurrentSession())).toBe(session);
    // Roles follow the groups in `allGroups`, so `seller` comes after `paris`.
    expect(session.allGroups.map(({ _id }) => _id)).toEqual(['paris', 'seller']);
    expect(session.customApps.map(({ _id }) => _id)).toEqual(['own']);
    expect(session.inAppBadges).toEqual({ activity: 2, courses: { ongoing: 1 } });
    expect([session.hasScandit, authentication.hasAccessToTolvarin(), authentication.hasAccessToQuelm()]).toEqual([
      true,
      true,
      false,
    ]);
  });

  // Only the first failure contains an error object of the backend. A `ProgressEvent` and a string
  // of HTML have no `error` of their own, so the message falls back to the name of the failure in
  // capitals.
  it.each([
    ['the backend says why', refusal(401, 'InvalidCredentials'), 'InvalidCredentials'],
    ['there is no connection', new HttpErrorResponse({ error: new ProgressEvent('error') }), 'HTTPERRORRESPONSE'],
    ['something else answers', new HttpErrorResponse({ status: 502, error: '<html>' }), 'HTTPERRORRESPONSE'],
  ])('tells why nobody is signed in when %s', async (_, answer, message) => {
    start({ 'POST auth/login': answer });
    await expect(login()).rejects.toMatchObject({ message });
    expect(authentication.isLoggedIn()).toBe(false);
  });

  // The session and the lists are requested side by side, but the session is copied first. When
  // the lists then fail, the roles of the user are already in place, while `allGroups` stays as
  // empty as it was made at the start of the read.
  it('answers null when the session does not load, and keeps what was known', async () => {
    start({ 'GET auth/lists': refusal(500) });
    await login();
    expect(await first(authentication.getCurrentSession())).toBeNull();
    expect([session.roles, session.allGroups]).toEqual([loaded.roles, []]);
  });

  // Only status 401 counts as a refusal. Status 0 says nothing about the token, so the login
  // counts as done and the token stays.
  it.each([
    ['forgets a token that the backend refuses', refusal(401, 'LOGOUT'), false],
    ['keeps one that nobody could check, since it may work only once', new HttpErrorResponse({ status: 0 }), true],
  ])('%s', async (_, answer, isKept) => {
    start({ 'GET auth/session': answer });
    expect([await authentication.loginWithToken(ann.token), authentication.isLoggedIn()]).toEqual([isKept, isKept]);
  });

  it('signs out once, however often it is asked, and leaves nothing of the user', async () => {
    start();
    await login();
    authentication.admit();
    localStorage.setItem('sync.dates', '{}');
    const users: unknown[] = [];
    authentication.logout$.subscribe(() => users.push(session.userId));
    // If the client is closed here, it must not take its copy for complete.
    const clear = vi.spyOn(TestBed.inject(BrokerService), 'clearDatabase');
    // Notes what is in the storage at the moment the database is emptied. The expected null shows
    // that `sync.dates` is removed before that step and not only after it.
    clear.mockImplementation(async () => void users.push(localStorage.getItem('sync.dates')));
    // The second call gets the promise of the first, so there is one signal, one saved profile and
    // one `afterLogout`.
    await Promise.all([authentication.logout(), authentication.logout()]);
    expect(users).toEqual(['ann', null]);
    const saved = backend.calls.filter(({ name }) => name === 'PATCH user/ann').map(({ body }) => Object.keys(body as object));
    // The update names its fields, so nothing of the profile that may have changed elsewhere is
    // sent along.
    expect(saved).toEqual([['_id', '$pullAll']]);
    expect(authentication.afterLogout).toHaveBeenCalledOnce();
    expect([session.token, session.user, authentication.isAdmitted()]).toEqual(['', null, false]);
    expect(localStorage.getItem('sync.dates')).toBeNull();
  });

  it('has signed out also whoever closes the page before the logout is through', async () => {
    start();
    await login();
    authentication.admit();
    // Not awaited: up to its first pause the logout has only marked the user as leaving, and the
    // token is still there.
    const logout = authentication.logout();
    expect(session.token).toBe(ann.token);
    // A second instance stands for the page being opened again. Its constructor finds the mark
    // with the same tenant and user, and drops the token.
    TestBed.runInInjectionContext(() => new AuthenticationService());
    expect(session.token).toBe('');
    await logout;
    // A login resets the mark, so the next instance leaves the new token alone.
    await login();
    TestBed.runInInjectionContext(() => new AuthenticationService());
    expect(session.token).toBe(ann.token);
  });

  it('loads the page anew also when the end of the logout does not load', async () => {
    start();
    await login();
    // The rejection must not escape from `logout`, which falls back to a plain reload. That is
    // mocked here to keep the test page in place.
    authentication.afterLogout = () => Promise.reject(new Error('gone'));
    const reload = vi.spyOn(TestBed.inject(CoreConfigService), 'reload').mockResolvedValue();
    await authentication.logout();
    expect(reload).toHaveBeenCalledOnce();
  });

  it('admits a user for one tenant and one login', async () => {
    start();
    await login();
    authentication.admit();
    expect(authentication.isAdmitted()).toBe(true);
    // Admission is stored as tenant and user together: `shop/ann` no longer matches once the
    // session says `other/ann`.
    session.tenant = { _id: 'other', name: 'other' };
    expect(authentication.isAdmitted()).toBe(false);
    // The login brings back `shop/ann`, but it has also reset the admission, so the checks have to
    // be passed again.
    await login();
    expect(authentication.isAdmitted()).toBe(false);
  });

  it('forgets the former user when somebody else signs in', async () => {
    // The token decodes to `bob` while the session still holds `ann`. That difference makes the
    // login forget the former user before it stores the new one.
    start({ 'POST auth/login': () => ({ ...ann, token: tokenOf({ _id: 'bob' }), user: { _id: 'bob' } }) });
    session.updateToken(ann.token, ann.user, 'ann', ann.tenant);
    session.recentItems = [{ _id: 'seen by ann' }];
    await login();
    expect([session.userId, session.recentItems]).toEqual(['bob', []]);
  });

  it('takes no answer for whoever was in before', async () => {
    const bob = { _id: 'bob' };
    start({
      'GET auth/session': () => {
        // Bob signs in while Ann's answer is on its way. `loadSession` remembers the token with
        // which it began, sees that it no longer fits, and returns null before it copies anything.
        session.updateToken(tokenOf(bob), bob, 'bob');
        return { data: loaded };
      },
    });
    await login();
    expect(await first(authentication.getCurrentSession())).toBeNull();
    expect([session.userId, session.user, session.groups]).toEqual(['bob', bob, []]);
  });

  it('keeps in who signs in while another tab still ends the last session, or fails to sign in', async () => {
    // Plays the other tab, and returns a refusal so that it can also serve as the answer to a
    // login: somebody gets in elsewhere while the attempt in this tab fails.
    const signInElsewhere = () => {
      session.updateToken(ann.token, ann.user, 'ann', ann.tenant);
      authentication.admit();
      return refusal(401, 'InvalidCredentials');
    };
    start({ 'POST auth/login': signInElsewhere });
    // The signal makes this tab wait for unsaved work before it leaves. The sign-in on the next
    // line falls into that gap and must survive, so leaving may not clear the session.
    session.signedOutElsewhere$.next();
    signInElsewhere();
    await vi.waitFor(() => expect(authentication.afterLogout).toHaveBeenCalled());
    expect(authentication.isAdmitted()).toBe(true);
    // A failed login normally drops the token. Here the user is admitted by the time the refusal
    // arrives, and `signNobodyIn` leaves the session as it is.
    await expect(login()).rejects.toMatchObject({ message: 'InvalidCredentials' });
    expect([session.token, authentication.isAdmitted()]).toEqual([ann.token, true]);
  });

  it('saves only the wanted fields of the profile, takes over what the backend has, and keeps the numbers in the menu', async () => {
    start();
    await login();
    await first(authentication.getCurrentSession());
    // After the PATCH the user is read back from the backend and replaces `session.user`. The
    // badges in the menu are a separate field, which keeps its 2 although the record now says 1.
    await first(authentication.updateProfile({ ...ann.user, language: 'fr' }, false, ['_id', 'language']));
    expect(backend.calls.find(({ name }) => name.startsWith('PATCH'))?.body).toEqual({ _id: 'ann', language: 'fr' });
    expect([session.user?.language, session.inAppBadges]).toEqual(['fr', { activity: 2, courses: { ongoing: 1 } }]);
  });

  it('changes a part of the profile without a network, and keeps the rest', async () => {
    start();
    session.updateToken(ann.token, { ...ann.user, firstName: 'Ann' }, 'ann', ann.tenant);
    backend.offline();
    // The passed record has no `firstName`. It survives because, offline, the sent fields are laid
    // over the user in the session.
    await first(authentication.updateProfile({ ...ann.user, language: 'fr' }, false, ['_id', 'language']));
    expect(session.user).toMatchObject({ firstName: 'Ann', language: 'fr' });
  });

  it('reads an old session anew, and once when several ask for it', async () => {
    start();
    await login();
    await first(authentication.getCurrentSession());
    expect(await authentication.renewSession()).toBe(false);
    // Makes the session 4,000,000 ms old, beyond the limit of 3,600,000, so that the next call
    // really reads.
    authentication['loadedAt'] -= 4_000_000;
    backend.answers['GET auth/session'] = refusal(500);
    expect(await authentication.renewSession()).toBe(false);
    backend.answers['GET auth/session'] = { data: loaded };
    // Clients that ask again at once would keep a busy backend busy.
    expect(await authentication.renewSession()).toBe(false);
    // After the refusal the session counted as 180,000 to 360,000 ms short of the limit, depending
    // on chance. Going back 400,000 passes it in either case.
    authentication['loadedAt'] -= 400_000;
    // The first call sets `loadedAt` before it waits for the backend, so the second finds a fresh
    // session and answers false without a request.
    expect(await Promise.all([authentication.renewSession(), authentication.renewSession()])).toEqual([true, false]);
  });

  it('reads the session as soon as there is a network after a start without one', async () => {
    start();
    await login();
    // Emptied so that the two entries expected at the end, `paris` and `seller`, can only come
    // from the read below.
    session.allGroups = [];
    backend.offline();
    // Nothing is kept in advance here, so `getCurrentSession` has to make its own requests once
    // the network is back.
    authentication.readSessionAhead();
    backend.offline(false);
    await first(authentication.getCurrentSession());
    expect(session.allGroups).toHaveLength(2);
  });

  it('asks once for the users of some permissions', async () => {
    start({ 'POST aclPermission/getAllPermissionUserIds': ['ann'] });
    const users = await first(authentication.getUsersFromPermissions(['b', 'a']));
    // The same permissions in another order give the identical array, and the backend is not asked
    // again. Only the second argument, `true`, forces a new request.
    expect(await first(authentication.getUsersFromPermissions(['a', 'b']))).toBe(users);
    expect(backend.calls).toHaveLength(1);
    await first(authentication.getUsersFromPermissions(['a', 'b'], true));
    expect(backend.calls).toHaveLength(2);
  });

  it('gives a new password only to servers that it knows', async () => {
    start({
      'POST auth/passwordResetConfirm': { data: true },
      'POST auth/resolveEnvironment': { data: 'https://pr12.example/' },
    });
    const confirm = (host: string) => first(authentication.passwordResetConfirm('secret', 'password', host));
    expect(await confirm(location.host)).toBe(true);
    for (const host of ['evil.example', 'pr12.evil.example']) {
      await expect(confirm(host)).rejects.toMatchObject({ error: { error: { message: 'UNKNOWNSERVER' } } });
    }
    // Three attempts leave one confirmation, for the page's own host, and one lookup. Neither of
    // the two refused hosts led to a second confirmation.
    expect(backend.names()).toEqual(['POST auth/passwordResetConfirm', 'POST auth/resolveEnvironment']);
  });

  it('leads public links to the address of the page', () => {
    start();
    TestBed.inject(CoreConfigService).isLocalhost = () => false;
    expect(authentication.getExternalUrlPrefix()).toBe(`${location.origin}/#/missionviewer?`);
  });

  it('writes the query of public links', () => {
    start();
    TestBed.inject(ConfigService).setServer('https://own.example/');
    // `external` is written even when it is false, while an option that is not given, such as
    // `editable`, is left out. `env` holds the host of the server without its scheme.
    expect(authentication.getExternalUrlSuffix({ mode: 'pdf', external: false })).toBe('mode=pdf&env=own.example&external=false');
    expect(authentication.getExternalUrlSuffix({ mode: 'mission', entityId: 'a b', editable: true, external: true })).toBe(
      'mode=mission&env=own.example&id=a%20b&editable=true&external=true',
    );
    TestBed.inject(ConfigService).setServer(location.origin);
  });
});
