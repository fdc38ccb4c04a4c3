/*
 * Checks what a start does with the user's record, against a fake backend that records its calls.
 * Each test hands the backend's answer to `refresh`, which prepares the session, replaces calls
 * that would reach real services, and runs the update. The expectations then read the session, the
 * request that was sent, or the count of logouts. Backend, calls and count are shared by the
 * tests, so they are reset after each one.
 */
import { TestBed } from '@angular/core/testing';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { PushService } from '@core/services/push.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import type { SessionUser } from '@core/session/session-state';
import { UserRefresh } from './user-refresh';

const backend = new FakeBackend();
let logouts = 0;
/**
 * Undefined when no such request was made, which is how the logout test sees that nothing was
 * sent.
 */
const sent = () => backend.calls.find(({ name }) => name.startsWith('PATCH user/'))?.body as object | undefined;

async function refresh(answer: unknown, change: Partial<SessionUser> = {}, roles: string[] = []): Promise<void> {
  backend.start();
  const session = TestBed.inject(SessionService);
  backend.answers[`GET user/${session.userId}`] = answer;
  backend.answers[`PATCH user/${session.userId}`] = {};
  session.user = { _id: session.userId!, oneSignalId: ['of-last-week'], ...change };
  session.roles = roles;
  const authentication = TestBed.inject(AuthenticationService);
  authentication.logout = () => Promise.resolve(void logouts++);
  TestBed.inject(LogService).error = () => undefined;
  TestBed.inject(PushService).registerOneSignal = (user) => Promise.resolve(user);
  TestBed.inject(PushService)['playerId'] = 'this-device';
  TestBed.inject(CoreConfigConstants).staffDomain = 'staff.example';
  await TestBed.inject(UserRefresh).updateUserData();
}

afterEach(() => {
  backend.stop();
  TestBed.inject(CoreConfigConstants).staffDomain = '';
  backend.calls.length = 0;
  logouts = 0;
});

it('Takes over the record and tells the backend about the device', async () => {
  await refresh({ _id: 'me', firstName: 'Ida', oneSignalId: ['another'], pendingBadges: { activity: 2, unknown: 1 } });
  const { user, inAppBadges } = TestBed.inject(SessionService);
  expect(user).toMatchObject({ firstName: 'Ida', oneSignalId: ['another', 'this-device'] });
  expect(inAppBadges).toEqual({ activity: 2 });
  expect(sent()).toMatchObject({ target: 'web', isLowEndDevice: false, _acl: {} });
  expect(sent()).not.toHaveProperty('firstName');
});

it('Changes to the language that the user has chosen on another device', async () => {
  await refresh({ _id: 'me', language: 'fr' });
  expect(sent()).toMatchObject({ language: 'fr' });
  // The update does not wait for the texts of the new language, so the change may come after
  // `refresh` has resolved.
  await vi.waitFor(() => expect(TestBed.inject(TranslateService).getCurrentLanguage()).toBe('fr'));
});

it('Reads the record once more when the user has changed it meanwhile', async () => {
  const records = [
    { _id: 'me', language: 'fr' },
    { _id: 'me', language: 'es' },
  ];
  await refresh(() => {
    // With two records left, the new promise makes the reader see a change and ask again; at the
    // second read one is left, nothing changes, and `es` counts.
    if (records.length > 1) TestBed.inject(AuthenticationService).ownChange = Promise.resolve();
    return records.shift();
  });
  expect(sent()).toMatchObject({ language: 'es' });
});

it('Leaves the groups of staff alone who look after a tenant', async () => {
  await refresh({ _id: 'me', username: 'eve@staff.example' }, {}, ['admin']);
  expect(sent()).not.toHaveProperty('_acl');
});

it('Does not bring the device back into the record during a logout', async () => {
  // Set on the prototype, because `refresh` gets the service only later.
  const isLoggingOut = vi.spyOn(AuthenticationService.prototype, 'isLoggingOut').mockReturnValue(true);
  await refresh({ _id: 'me' });
  isLoggingOut.mockRestore();
  expect(sent()).toBeUndefined();
});

/**
 * Answers undefined like an unknown user does, but the connection changes during the read, so the
 * missing record must not lead to a logout.
 */
const loseNetworkForAMoment = () => {
  backend.offline();
  backend.offline(false);
};

it.each([
  ['is no longer known', undefined, 1],
  ['gets no answer', refusal(500), 0],
  ['has no network for a moment', loseNetworkForAMoment, 0],
])('Signs out only who is no longer known: who %s', async (_, answer, expected) => {
  await refresh(answer);
  expect(logouts).toBe(expected);
});
