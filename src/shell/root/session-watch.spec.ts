/*
 * Checks which events end a session, and which must leave the user alone. Each test starts signed
 * in as `ida`, with logout, alert and reload replaced by mocks whose calls are counted. Refused
 * requests are emitted on `RequestService.unauthorizedEmitter`, and changes from another tab are
 * imitated with a stored token and a `storage` event. Tests of refusals use a fake clock, since
 * the reaction may come later than the refusal.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { COMPANY_SWITCHED_OFF } from '@contract/wire';
import { RequestService } from '@core/data/request.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import { SessionWatch } from './session-watch';

/**
 * Imitates a token of three parts with the user's id as Base64 JSON in the middle. The same id
 * gives the same token, so a renewed one needs something added to it.
 */
const tokenOf = (_id: string) => `head.${btoa(JSON.stringify({ _id }))}.signature`;

describe('The end of a session', () => {
  let session: SessionService;
  let logout: ReturnType<typeof vi.fn>;
  let alert: ReturnType<typeof vi.fn>;
  let reload: ReturnType<typeof vi.fn>;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideHttpClient()] });
    session = TestBed.inject(SessionService);
    session.clear();
    session.updateToken(tokenOf('ida'));
    // The logout fails as it would without a connection, and the first test still expects the
    // reload.
    logout = TestBed.inject(AuthenticationService).logout = vi.fn().mockRejectedValue(new Error('offline'));
    alert = TestBed.inject(DialogService).alert = vi.fn().mockResolvedValue(true);
    reload = TestBed.inject(CoreConfigService).reload = vi.fn().mockResolvedValue(undefined);
    TestBed.inject(SessionWatch).start();
  });
  afterEach(() => {
    vi.useRealTimers();
    session.clear();
  });

  it('is one logout however many calls the server refuses', async () => {
    vi.useFakeTimers();
    const refuse = async () => {
      // Ten refusals 100 ms apart spread over a second, so they don't all fall into one moment;
      // another second then lets late reactions show.
      for (let call = 0; call < 10; call++) {
        RequestService.unauthorizedEmitter.emit({ status: 401 });
        await vi.advanceTimersByTimeAsync(100);
      }
      await vi.advanceTimersByTimeAsync(1000);
    };
    await refuse();
    expect([logout.mock.calls.length, reload.mock.calls.length]).toEqual([1, 1]);
    // Without a token there is no session left to end, so ten more refusals must leave the count
    // at one.
    session.clearToken();
    await refuse();
    expect(logout).toHaveBeenCalledOnce();
  });

  it.each([
    ['This session has ended', 'SESSIONENDED'],
    [COMPANY_SWITCHED_OFF, COMPANY_SWITCHED_OFF],
  ])('says on the login why: %s', async (message, error) => {
    vi.useFakeTimers();
    RequestService.unauthorizedEmitter.emit({ status: 401, error: { error: { name: 'LOGOUT', message } } });
    await vi.advanceTimersByTimeAsync(1000);
    expect(logout).toHaveBeenCalledWith({ error });
  });

  it('does not disturb whoever is choosing a new password', async () => {
    vi.useFakeTimers();
    const before = location.href;
    const authentication = TestBed.inject(AuthenticationService);
    session.userId = 'ida';
    authentication.admit();
    // Changes the address without loading a page or firing `hashchange`.
    history.replaceState(null, '', '#/resetpassword/token/host/en');
    RequestService.unauthorizedEmitter.emit({ status: 401 });
    await vi.advanceTimersByTimeAsync(1000);
    // The address is put back before the checks, so that a failing one doesn't leave it to later
    // tests.
    history.replaceState(null, '', before);
    expect(logout).not.toHaveBeenCalled();
    // The login that follows shows its form.
    expect([session.token, authentication.isAdmitted()]).toEqual(['', false]);
  });

  it.each([
    ['nobody was signed in', ''],
    ['the former session had ended', tokenOf('ida')],
  ])('leaves somebody alone who signs in right after %s', async (_, former) => {
    vi.useFakeTimers();
    session.updateToken(former);
    RequestService.unauthorizedEmitter.emit({ error: 'not logged in' });
    // The new token is set before the clock moves, so anything the refusal has scheduled finds the
    // session of `ben`.
    session.updateToken(tokenOf('ben'));
    await vi.advanceTimersByTimeAsync(2000);
    expect(logout).not.toHaveBeenCalled();
  });

  // The last column says whether the change has to raise the alert and the reload. Stored values
  // are JSON, so `""` is an empty token and differs from `null`.
  it.each([
    ['somebody else signed in', JSON.stringify(tokenOf('ben')), true],
    ['the same user got a new token', JSON.stringify(`${tokenOf('ida')}2`), false],
    ['the session was taken away', 'null', true],
    // The session service reports this case itself.
    ['the user signed out', '""', false],
  ])('comes from another tab when %s', async (_, shared, isAlarming) => {
    localStorage.setItem('session.token', shared);
    dispatchEvent(new StorageEvent('storage', { key: 'session.token' }));
    if (isAlarming) await vi.waitFor(() => expect(reload).toHaveBeenCalledWith(true));
    // Gives an unwanted alert 20 ms to appear, as the quiet cases have nothing to wait for.
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(alert.mock.calls).toEqual(isAlarming ? [['ERROR', 'MULTIPLESESSIONSDETECTED', 'rejected', 'danger']] : []);
    expect(reload).toHaveBeenCalledTimes(Number(isAlarming));
  });
});
