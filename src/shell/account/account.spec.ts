import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { FakeBackend } from '@core/data/testing/fake-backend';
import { CoreConfigService } from '@core/services/core-config.service';
import { LogService } from '@core/services/log.service';
import { VersionService } from '@core/services/version.service';
import { SessionService } from '@core/session/session.service';
import { of } from 'rxjs';
import { DeviceFlows } from './device.flows';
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

  it("shows the tenant's terms without what could run in them", async () => {
    const terms = '<h2>Terms</h2><img src="x:" onerror="window.hasRun = true"><script>window.hasRun = true</script>';
    TestBed.inject(SessionService).tenant = { _id: 'shop', name: 'shop', termsOfAcceptance: terms };
    const page = TestBed.createComponent(AppTermsAndConditionsPageComponent);
    await page.whenStable();
    expect((page.nativeElement as HTMLElement).querySelector('.fr-view h2')?.textContent).toBe('Terms');
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect('hasRun' in window).toBe(false);
  });

  it('hands nobody over to a foreign address, and forgets where they wanted to go', async () => {
    localStorage.setItem('return_to', 'https://help.example/article');
    backend.answers = { 'POST businesslogic/getZendeskUrlFromParams': { data: 'https://evil.example/' } };
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl');
    TestBed.createComponent(ZendeskLoginPageComponent).detectChanges();
    await vi.waitFor(() => expect(navigate).toHaveBeenCalledWith('/'));
    expect(backend.calls.find(({ name }) => name.includes('Zendesk'))?.body).toEqual({
      params: { return_to: 'https://help.example/article' },
    });
    expect(localStorage.getItem('return_to')).toBeNull();
  });
});
