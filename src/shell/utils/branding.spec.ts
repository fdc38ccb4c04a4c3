/*
 * Checks which colours, font and logo win among edition, tenant and custom app. Each test fills
 * the session through `start` and then reads the CSS variables of the root element or the address
 * of the logo. Those variables outlive a test, so they are cleared after each one.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { type AppType, settings } from '@core/platform/settings';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { UtilsService } from './utils.service';

const { style } = document.documentElement;

describe('The look of a tenant', () => {
  const start = (appType: AppType, session: object = {}) => {
    const providers = [provideHttpClient(), { provide: CoreConfigConstants, useValue: { ...settings, appType } }];
    TestBed.configureTestingModule({ providers });
    // Cleared before the assignment, so that only the fields given by the test are set.
    TestBed.inject(SessionService).clear();
    Object.assign(TestBed.inject(SessionService), session);
    return TestBed.inject(UtilsService);
  };
  afterEach(() => {
    TestBed.inject(UtilsService).clearCustomUI();
    TestBed.inject(SessionService).clear();
  });

  // Without `appColor` the app colour comes from the edition. For "quelm" and "zuvexa" that is a
  // theme colour which the same record has just set, so these rows also depend on
  // `applyCustomUITenant` setting the named colours first.
  it.each<[AppType, Record<string, string>, string]>([
    ['tolvarin', {}, '#04CC99'],
    ['tolvarin', { appColor: '#123456' }, '#123456'],
    ['quelm', { dangerLightColor: '#abcdef' }, '#abcdef'],
    ['zuvexa', { royalColor: '#00ff00' }, '#00ff00'],
  ])('of the edition %s with %j has the colour %s', (edition, record, color) => {
    const utils = start(edition);
    utils.applyCustomUITenant(record);
    expect(style.getPropertyValue('--app-color')).toBe(color);
    // The variant is a mix such as "color-mix(in srgb, #123456 10%, transparent)", hence
    // `toContain`.
    expect(style.getPropertyValue('--app-color-10')).toContain(color);
  });

  it('goes when it is taken away', () => {
    // The doubled name is right: "text-color" becomes `textColor`, and `colorField` then appends
    // "Color".
    const utils = start('tolvarin', { tenant: { _id: 't', name: 't', textColorColor: '#111111', fontFamily: 'Georgia' } });
    const shown = () =>
      ['--text-color', '--text-color-20', '--app-color', '--font-family'].map((name) => style.getPropertyValue(name));
    utils.applyCustomUI();
    expect(shown()).toEqual(['#111111', expect.stringContaining('#111111'), '#04CC99', 'Georgia']);
    Object.assign(TestBed.inject(SessionService), { tenant: null });
    utils.applyCustomUI();
    // Colours are removed from the element, whereas the font is set to its default.
    expect(shown()).toEqual(['', '', '', 'Lato']);
  });

  const tenant = { icon: { _downloadURL: 'tenant.png' }, customizeUI: true };
  const app = { appIcon: { _downloadURL: 'app.png' }, customizeUI: true };
  // The rows go down the order of preference: the active app's icon, the tenant's icon when the
  // active app isn't customized or has no icon, and the edition's file when the tenant isn't
  // customized either.
  it.each([
    [{ tenant, customApps: [app] }, 'app.png'],
    [{ tenant, customApps: [app, {}], activeCustomAppIndex: 1 }, 'tenant.png'],
    [{ tenant, customApps: [{ customizeUI: true }] }, 'tenant.png'],
    [{ tenant: { ...tenant, customizeUI: false } }, 'assets/variants/app/assets/logo/default.svg'],
  ])('brings its logo: %j', async (session, logo) => {
    expect(await start('tolvarin', session).getAppLogo()).toBe(logo);
  });
});
