/*
 * Opens the login page through the router with an empty form template, so that the logic of the
 * component runs without its inputs. One test starts with a token already in the session, the
 * other with a token in the address. Both replace the checks and then wait for the address to
 * change, as the page navigates by itself.
 */
import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { AppLoginComponent } from './app-login.component';
import { LoginChecks } from './login-checks';
import { LoginPrompts } from './login-prompts';
import { LoginPageComponent } from './login.page';

@Component({ template: '' })
class EmptyPage {}

it('opens the first page where the wanted one is not for the user', async () => {
  // A guard that returns false cancels the navigation and does not fall through to `**`. The
  // address begins with /menu only if the login then tries another page there.
  const pages = [
    { path: 'others', component: EmptyPage, canActivate: [() => false] },
    { path: '**', component: EmptyPage },
  ];
  const routes = [
    { path: 'login', component: LoginPageComponent },
    { path: 'menu', children: pages },
  ];
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter(routes)] });
  TestBed.overrideTemplate(AppLoginComponent, '');
  TestBed.inject(SessionService).updateToken('token');
  // Undefined means that the user may go on. Set before the page opens, as the page can ask at
  // once.
  TestBed.inject(LoginChecks).run = () => Promise.resolve(undefined);
  await RouterTestingHarness.create('/login?returnUrl=menu/others');
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toMatch(/^\/menu/));
  TestBed.inject(SessionService).clear();
});

// The last column holds the expected calls of `loginWithToken`: one call with 'from-link', or
// none.
it.each([
  ['has ended', refusal(401), [['from-link']]],
  ['goes on', { data: {} }, []],
])('uses the token of a link only where the former session %s', async (_, answer, used) => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'login/:accessToken', component: LoginPageComponent },
        { path: '**', component: EmptyPage },
      ]),
    ],
  });
  TestBed.overrideTemplate(AppLoginComponent, '');
  const backend = new FakeBackend().start({ 'GET auth/session': answer, 'GET auth/lists': { groups: [], roles: [] } });
  const authentication = TestBed.inject(AuthenticationService);
  authentication.admit();
  const loginWithToken = vi.spyOn(authentication, 'loginWithToken').mockResolvedValue(true);
  TestBed.inject(LoginChecks).run = () => Promise.resolve(undefined);
  const tellWhoIsIn = vi.spyOn(TestBed.inject(LoginPrompts), 'tellWhoIsIn').mockResolvedValue();
  await RouterTestingHarness.create('/login/from-link');
  await vi.waitFor(() => expect(TestBed.inject(Router).url).toMatch(/^\/menu/));
  // Exactly one of the two must happen: one use of the token gives 0 questions, no use gives 1.
  await vi.waitFor(() => expect(tellWhoIsIn).toHaveBeenCalledTimes(used.length ? 0 : 1));
  expect(loginWithToken.mock.calls).toEqual(used);
  backend.stop();
});
