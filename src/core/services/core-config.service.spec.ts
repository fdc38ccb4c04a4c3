/*
 * Checks which source decides the edition: the session's tenant counts only on a generic page or
 * app, otherwise the variant configuration comes before the build's own value.
 */
import { TestBed } from '@angular/core/testing';
import { SessionService } from '@core/session/session.service';
import { CoreConfigService } from './core-config.service';

describe('CoreConfigService', () => {
  it('takes the edition from the tenant only where the page or the app is the generic one', () => {
    const coreConfig = TestBed.inject(CoreConfigService);
    const session = TestBed.inject(SessionService);
    session.tenant = { _id: 'cafe', name: 'Café', appType: 'quelm' };
    expect(coreConfig.getAppType()).toBe('zuvexa');
    vi.spyOn(coreConfig, 'hasUrl').mockReturnValue(true);
    expect(coreConfig.getAppType()).toBe('quelm');
    session.tenant = null;
    Object.assign(globalThis, { ZUVEXATENANTCONFIG: { appType: 'tolvarin', appName: 'Tolvarin' } });
    expect([coreConfig.getAppType(), coreConfig.getAppDisplayName()]).toEqual(['tolvarin', 'Tolvarin']);
    // The global object outlives this test, so a variant left there would reach later tests in the
    // same environment.
    Object.assign(globalThis, { ZUVEXATENANTCONFIG: undefined });
  });
});
