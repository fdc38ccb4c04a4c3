/*
 * Calls `canActivate` of both guards directly with hand-made route snapshots and compares what
 * comes back: true, false, or a `UrlTree`, which becomes a string to show where it leads. The real
 * `SessionService` is the shared state: a test first writes a token, roles or a tenant into it,
 * and the guards then judge that through `AuthenticationService`. It is therefore cleared before
 * and after each test.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { type ActivatedRouteSnapshot, Router, provideRouter } from '@angular/router';
import { RequestService } from '@core/data/request.service';
import { NetworkService } from '@core/services/network.service';
import { AdmittedGuard, AuthGuard } from './auth.guard';
import { AuthenticationService } from './authentication.service';
import { SessionService } from './session.service';

describe('The guards of the routes', () => {
  const route = (data: object = {}, queryParams: object = {}) => ({ data, queryParams }) as ActivatedRouteSnapshot;
  // Roles go straight into the session, without a login. The token is set as well, since without
  // one the guard would lead to the login before it looks at roles.
  const openedBy = (roles: string[], data: object) => {
    Object.assign(TestBed.inject(SessionService), { token: 'token', roles });
    return TestBed.inject(AuthGuard).canActivate(route(data), { url: '/menu/missions' });
  };

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter([])] });
    TestBed.inject(SessionService).clear();
    // With `navigated` false, a refused user gets a `UrlTree` to the home page instead of false,
    // and the rows below that expect false would fail.
    TestBed.inject(Router).navigated = true;
  });
  afterEach(() => TestBed.inject(SessionService).clear());

  // An excluded role outweighs a wanted one, so store and team together stay out in the fourth
  // row. The last row opens although both conditions speak against it, because `hasRights` answers
  // for an admin before it reads them.
  it.each([
    [['team'], {}, true],
    [['team'], { roles: ['team', 'store'] }, true],
    [['team'], { roles: ['store'] }, false],
    [['store', 'team'], { roles: ['team'], excludedRoles: ['store'] }, false],
    [['admin', 'store'], { roles: ['team'], excludedRoles: ['store'] }, true],
  ])('opens for %j a route with %j: %s', (roles, data, isOpen) => {
    expect(openedBy(roles, data)).toBe(isOpen);
  });

  it('sends strangers to the login, which leads back', () => {
    const signals: unknown[] = [];
    const subscription = RequestService.unauthorizedEmitter.subscribe((signal: unknown) => signals.push(signal));
    // The query is cut off the url and the leading slash removed, which leaves `menu/missions` as
    // `returnUrl`; `tab` travels beside it as a parameter of its own.
    const login = TestBed.inject(AuthGuard).canActivate(route({}, { tab: 'done' }), { url: '/menu/missions?tab=done' });
    expect(String(login)).toBe('/login?tab=done&returnUrl=menu%2Fmissions');
    const fromHelpCentre = route({ state: 'zendeskLogin' }, { return_to: 'https://help.example' });
    TestBed.inject(AuthGuard).canActivate(fromHelpCentre, { url: '/zendeskLogin' });
    expect(signals).toEqual([
      { error: 'not logged in' },
      { error: 'not logged in', returnUrl: 'zendeskLogin', queryParams: { return_to: 'https://help.example' } },
    ]);
    subscription.unsubscribe();
  });

  it('brings people to the article of the help centre from which they come, also when their session has ended', () => {
    const before = location.href;
    // The parameter stands before the "#", so the route snapshots below do not contain it and the
    // guard has to take it from `location.href`.
    history.replaceState(null, '', '/?return_to=https%3A%2F%2Fhelp.example%2F7#/zendeskLogin');
    const opened = openedBy([], { state: 'zendeskLogin' });
    TestBed.inject(SessionService).clearToken();
    // A lone `error` still counts as bare, so the parameters of the page are merged in before it.
    const ended = route({ state: 'zendeskLogin' }, { error: 'SESSIONENDED' });
    const login = TestBed.inject(AuthGuard).canActivate(ended, { url: '/zendeskLogin?error=SESSIONENDED' });
    history.replaceState(null, '', before);
    const article = 'return_to=https:%2F%2Fhelp.example%2F7';
    expect(String(opened)).toBe(`/zendeskLogin?${article}`);
    expect(String(login)).toBe(`/login?${article}&error=SESSIONENDED&returnUrl=zendeskLogin`);
  });

  it('keeps out who was refused by the login', () => {
    const session = TestBed.inject(SessionService);
    session.updateToken('token', null, 'ann', { _id: 'shop', name: 'shop' });
    const open = () => TestBed.inject(AdmittedGuard).canActivate(route(), { url: '/menu/home' });
    expect(String(open())).toBe('/login?returnUrl=menu%2Fhome');
    TestBed.inject(AuthenticationService).admit();
    expect(open()).toBe(true);
    // No acceptance date is known, which counts as time 0, so the terms are open and an admitted
    // user is led back to the login.
    session.tenant = { ...session.tenant!, hasTermsOfAcceptance: true, termsOfAcceptance: 'New terms' };
    expect(String(open())).toBe('/login?returnUrl=menu%2Fhome');
    const network = TestBed.inject(NetworkService);
    network.forceOffline(true);
    expect(open()).toBe(true);
    network.forceOffline(false);
    // The tenant has no date of a last edit, which counts as 0, so any valid later acceptance is
    // recent enough.
    session.user = { _id: 'ann', termsOfAcceptanceDate: '2026-01-01' };
    expect(open()).toBe(true);
    TestBed.inject(AuthenticationService).refuse();
    // Visitors with a public link pass without admission, even right after `refuse`.
    session.isExternal = true;
    expect(open()).toBe(true);
    session.isExternal = undefined;
  });
});
