/*
 * Runs the encrypted local database against the real key-value store. The first test writes under
 * different tenant settings and reads everything back without a tenant; the second races a removal
 * against a slow write.
 */
import { TestBed } from '@angular/core/testing';
import { keyValueStore } from '@core/platform/key-value-store';
import { SessionService } from '@core/session/session.service';
import { LocalForageService } from './local-forage.service';
import { LogService } from './log.service';

describe('LocalForageService', () => {
  it('encrypts for tenants that ask for it and reads both forms', async () => {
    const [forage, session] = [TestBed.inject(LocalForageService), TestBed.inject(SessionService)];
    session.tenant = { _id: 'cafe', name: 'Café' };
    await forage.set('spec.plain', [{ title: 'Audit' }]);
    session.tenant = { _id: 'cafe', name: 'Café', encryptLocalDb: true };
    await forage.set('spec.secret', [{ title: 'Audit' }]);
    await forage.set('spec.empty', 0);
    expect(await keyValueStore.get('spec.secret')).toMatch(/^ZUVEXASEC__U2FsdGVkX1/);
    session.tenant = null;
    // With no tenant set, the prefix of the stored text alone decides whether it is decrypted.
    expect(await forage.get('spec.plain')).toEqual([{ title: 'Audit' }]);
    expect(await forage.get('spec.secret')).toEqual([{ title: 'Audit' }]);
    // 0 is falsy, so `set` stores null for it without encrypting.
    expect(await forage.get('spec.empty')).toBeNull();
    const logged = vi.spyOn(TestBed.inject(LogService), 'error').mockReturnValue();
    // The prefix is right but the rest can't be decrypted, so `get` logs once and answers null.
    await keyValueStore.set('spec.secret', 'ZUVEXASEC__U2FsdGVkX1broken');
    expect(await forage.get('spec.secret')).toBeNull();
    expect(logged).toHaveBeenCalledOnce();
  });

  it('does not bring back what is removed while it is encrypted', async () => {
    const forage = TestBed.inject(LocalForageService);
    TestBed.inject(SessionService).tenant = { _id: 'cafe', name: 'Café', encryptLocalDb: true };
    // The removal starts before the encryption has ended; it must still wait for its turn behind
    // the write.
    await Promise.all([forage.set('spec.removed', ['Audit']), forage.remove('spec.removed')]);
    expect(await forage.get('spec.removed')).toBeNull();
  });
});
