/*
 * Tests account flows and two pages against a fake backend, with services taken from TestBed and
 * selected methods replaced. Spies stand in for single service methods, while `Object.assign` puts
 * stubs for dialogs and other flows onto the shared `UtilsService` before the tested flow runs.
 * Several outcomes are often compared as one array, so that a single assertion covers them
 * together.
 */
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { ConfigService } from '@core/services/config.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { VersionService } from '@core/services/version.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { forgetUserStorage } from '@core/session/user-storage';
import { of } from 'rxjs';
import { UtilsService } from '../utils/utils.service';
import { DeviceFlows } from './device.flows';
import { EnvironmentFlows } from './environment.flows';
import { ImpersonationFlows } from './impersonation.flows';
import { ServerPickerFlows } from './server-picker.flows';
import { AppTermsAndConditionsPageComponent } from './terms.page';
import { ZendeskLoginPageComponent } from './zendesk-login.page';

describe('The account', () => {
  let backend: FakeBackend;
  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    backend = new FakeBackend().start();
    TestBed.inject(LogService).error = () => undefined;
  });
  afterEach(() => backend.stop());

  // The running client is 2.0.0 in each row. A published 2.1.0 is newer, so the client is out of
  // date; with 1.9.0 published, the client is ahead and counts as a development build. Text that
  // is no version, such as the host name with its line break, must not report an update.
  it.each([
    ['2.0.0', false, 'uptodate'],
    ['2.1.0', false, 'notuptodate'],
    ['1.9.0', true, 'dev'],
    ['2.0.1', true, 'notuptodate'],
    ['localhost\n', false, 'uptodate'],
  ])('knows whether the client is the newest: %j is published, on a device: %s', async (published, isDevice, state) => {
    const coreConfig = TestBed.inject(CoreConfigService);
    vi.spyOn(coreConfig, 'getAppVersion').mockReturnValue('2.0.0');
    vi.spyOn(coreConfig, 'isNativeMobile').mockReturnValue(isDevice);
    vi.spyOn(TestBed.inject(VersionService), 'getLatestVersion').mockReturnValue(of({ data: published }));
    expect(await TestBed.inject(DeviceFlows).isUserUpdated()).toBe(state);
  });

  it('remembers the companies that somebody looked after, the latest first, for this user alone', async () => {
    const [session, flows] = [TestBed.inject(SessionService), TestBed.inject(ImpersonationFlows)];
    const recent = (): string[] => flows.recentTenants.map(({ _id }) => _id);
    vi.spyOn(TestBed.inject(AuthenticationService), 'impersonateTenantAdmin').mockReturnValue(
      of({ token: '', tenant: { _id: '' } }),
    );
    Object.assign(TestBed.inject(UtilsService), { mayLeave: () => Promise.resolve(true) });
    session.userId = 'ana';
    // The second visit to marigold moves it to the front instead of adding it again, so three
    // visits leave two entries: marigold, then paper. Each call is awaited to keep that order.
    for (const _id of ['marigold', 'paper', 'marigold']) await flows.impersonateTenantAdminSub({ _id, title: _id });
    // The steps of a change of company: the session is emptied, then the page loads anew and reads what is stored.
    session.clear(true);
    forgetUserStorage();
    // Browsers send storage events only to other windows, not to the one that wrote, so the test
    // dispatches the event itself.
    dispatchEvent(new StorageEvent('storage', { key: 'recentTenants', storageArea: localStorage }));
    session.userId = 'ben';
    expect(recent()).toEqual([]);
    session.userId = 'ana';
    expect(recent()).toEqual(['marigold', 'paper']);
  });

  it('changes the server like a logout, and only when the user may leave', async () => {
    // The cast names the types by position, so its order has to match that of the array.
    const [session, authentication, config] = [SessionService, AuthenticationService, ConfigService].map((service) =>
      TestBed.inject<unknown>(service),
    ) as [SessionService, AuthenticationService, ConfigService];
    // The first address is kept so that it can be restored at the end.
    const [before, other] = [config.serverUrl, `${location.origin}/other/`];
    Object.assign(session, { token: 'a.e30.b', userId: 'ana' });
    authentication.admit();
    authentication.afterLogout = vi.fn(() => Promise.resolve());
    vi.spyOn(TestBed.inject(CoreConfigService), 'reload').mockResolvedValue();
    const mayLeave = vi.fn(() => Promise.resolve(false));
    // Leads to the real flow, so that the change of server itself is tested and not just the
    // picker's call.
    const setEnvironment = (url: string) => TestBed.inject(EnvironmentFlows).setEnvironment(url);
    // Stands for the list of servers and answers at once with the other address.
    const showEntityGrid = () => Promise.resolve({ data: { url: other } });
    Object.assign(TestBed.inject(UtilsService), { mayLeave, setEnvironment, showEntityGrid });
    const picker = TestBed.inject(ServerPickerFlows);
    await picker.changeEnvironment();
    // In the first round the user may not leave: both the session and the server have to stay as
    // they were.
    expect([session.userId, config.serverUrl]).toEqual(['ana', before]);
    mayLeave.mockResolvedValue(true);
    await picker.changeEnvironment();
    expect([session.userId, config.serverUrl]).toEqual([null, other]);
    // Counts over both rounds, so it also proves that the refused attempt triggered no logout.
    expect(authentication.afterLogout).toHaveBeenCalledOnce();
    config.setServer(before);
  });

  // `configured` holds the arguments expected for the console, or undefined where it must stay
  // closed. Then the first recorded call is undefined as well, and the chooser has to open exactly
  // once instead.
  it.each([
    ['the operator makes the first company', 'zuvexa', ['tenants', true]],
    ['whoever runs a single company chooses among those that he sees', 'shop', undefined],
  ])('lets people act for a company: %s', async (_, name, configured) => {
    TestBed.inject(SessionService).tenant = { _id: name, name };
    backend.answers = { 'GET tenants': [{ _id: name }] };
    const utils = TestBed.inject(UtilsService);
    const [console, chooser] = [vi.fn(() => Promise.resolve()), vi.fn(() => Promise.resolve(null))];
    Object.assign(utils, { showConfiguration: console, showEntityGrid: chooser });
    await TestBed.inject(ImpersonationFlows).impersonateTenantAdmin();
    expect([console.mock.calls[0], chooser.mock.calls.length]).toEqual([configured, configured ? 0 : 1]);
  });

  it("shows the tenant's terms without what could run in them", async () => {
    // The image cannot load its source, so its error handler would run if it were kept. The script
    // tag covers the second way to run code.
    const terms = '<h2>Terms</h2><img src="x:" onerror="window.hasRun = true"><script>window.hasRun = true</script>';
    TestBed.inject(SessionService).tenant = { _id: 'shop', name: 'shop', termsOfAcceptance: terms };
    const page = TestBed.createComponent(AppTermsAndConditionsPageComponent);
    await page.whenStable();
    // Proves that the terms are rendered at all; an empty page would pass the check below too.
    expect((page.nativeElement as HTMLElement).querySelector('.fr-view h2')?.textContent).toBe('Terms');
    // An image reports its error asynchronously. Without this pause, the check could pass before a
    // surviving handler had run.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect('hasRun' in window).toBe(false);
  });

  it('hands nobody over to a foreign address, and forgets where they wanted to go', async () => {
    localStorage.setItem('return_to', 'https://help.example/article');
    // The backend itself answers with a foreign address, so the page has to check the answer and
    // not only what was stored.
    backend.answers = { 'POST businesslogic/getZendeskUrlFromParams': { data: 'https://evil.example/' } };
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl');
    TestBed.createComponent(ZendeskLoginPageComponent).detectChanges();
    await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('/'));
    // The stored address still reaches the backend as a parameter; what the page declines is to
    // follow the answer, and it goes to the start page instead.
    expect(backend.calls.find(({ name }) => name.includes('Zendesk'))?.body).toEqual({
      params: { return_to: 'https://help.example/article' },
    });
    expect(localStorage.getItem('return_to')).toBeNull();
  });
});
