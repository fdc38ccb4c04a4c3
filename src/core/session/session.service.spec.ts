/*
 * Checks the session service against the browser's real storage: how a token sets the tenant, what
 * is stored, what a clear removes and which changes of other tabs are followed. Tokens are built
 * by hand, and another tab is imitated by writing to the storage and dispatching the event. Each
 * test starts from a full clear, because stored values outlive the service instance.
 */
import { TestBed } from '@angular/core/testing';
import { keyValueStore } from '@core/platform/key-value-store';
import { SessionService } from './session.service';

/** A token as the backend writes it: UTF-8 in the base64 alphabet for addresses. */
function tokenOf(payload: object): string {
  // `btoa` refuses characters above 255, so the text is turned into bytes first: "☕" becomes the
  // three bytes E2 98 95.
  const bytes = new TextEncoder().encode(JSON.stringify(payload));
  const text = btoa(String.fromCharCode(...bytes));
  return `head.${text.replace(/\+/g, '-').replace(/\//g, '_').replace(/=+$/, '')}.signature`;
}
const ann = tokenOf({ _id: 'ann', _tenantRef: 'cafe', _tenantName: 'Café Noël ☕' });
const bob = tokenOf({ _id: 'bob', _tenantRef: 'cafe', _tenantName: 'Café Noël ☕' });

/** Changes the storage as another tab does. */
function storeElsewhere(key: string, value: unknown): void {
  // Read before the write, since the service decodes the old value to tell a logout from a token
  // that was already empty.
  const oldValue = localStorage.getItem(key);
  localStorage.setItem(key, JSON.stringify(value));
  // A browser sends this event only to other tabs, so a plain `setItem` here would go unnoticed.
  dispatchEvent(new StorageEvent('storage', { key, oldValue, storageArea: localStorage }));
}

describe('SessionService', () => {
  let session: SessionService;
  beforeEach(() => {
    session = TestBed.inject(SessionService);
    session.clear();
  });

  it('takes the tenant from the token, unless it is the current one or another is given', () => {
    const tokens: string[] = [];
    session.tokenUpdated$.subscribe((token) => tokens.push(token));
    session.updateToken(ann, { _id: 'ann', firstName: 'Ann' }, 'ann');
    expect(session.tenant).toEqual({ _id: 'cafe', name: 'Café Noël ☕' });
    session.tenant = { _id: 'cafe', name: 'Café', encryptLocalDb: true };
    // The token names "cafe", which is already the current tenant, so the fuller record with
    // `encryptLocalDb` stays.
    session.updateToken(ann);
    expect(session.tenant.encryptLocalDb).toBe(true);
    // A given tenant wins over the token's "cafe", while null for user and id leaves Ann in place.
    session.updateToken(ann, null, null, { _id: 'bar', name: 'Bar' });
    expect([session.tenant.name, session.user?.firstName, session.userId]).toEqual(['Bar', 'Ann', 'ann']);
    expect(tokens).toEqual([ann, ann, ann]);
    expect(session.decodeToken('no token')).toEqual({});
  });

  it('is found again by an offline start', () => {
    session.updateToken(ann, { _id: 'ann' }, 'ann');
    Object.assign(session, { groups: ['paris'], roles: ['store'] });
    const stored = (name: string): unknown => JSON.parse(localStorage.getItem(`session.${name}`) ?? 'null');
    expect(['token', 'userId', 'groups', 'roles'].map(stored)).toEqual([ann, 'ann', ['paris'], ['store']]);
    expect(stored('user')).toEqual({ _id: 'ann' });
    expect(stored('tenant')).toMatchObject({ _id: 'cafe' });
  });

  it('forgets the mission and what pages kept, and only with a full clear the identity', async () => {
    session.updateToken(ann, { _id: 'ann' }, 'ann');
    Object.assign(session, { selectedMission: { _id: 'm' }, openedChannels: ['c'], selectedChat: { _id: 'c' } });
    localStorage.setItem('dashboards.title', 'Sales');
    await keyValueStore.set('chart', {});
    session.clear(false);
    expect([session.token, session.selectedMission, session.openedChannels]).toEqual([ann, null, []]);
    expect(session.selectedChat).toEqual({ _id: 'c' });
    expect(localStorage.getItem('dashboards.title')).toBeNull();
    // `clear` doesn't wait for the removal from the key-value store, so the test polls.
    await vi.waitFor(async () => expect(await keyValueStore.get('chart')).toBeNull());
    session.clear();
    expect([session.token, session.user, session.userId, session.tenant, session.groups]).toEqual(['', null, null, null, []]);
  });

  it('follows the same user in another tab and a logout there, but no other user or company', () => {
    const signedOut = vi.fn();
    session.signedOutElsewhere$.subscribe(signedOut);
    session.updateToken(ann, { _id: 'ann' }, 'ann');
    storeElsewhere('session.user', { _id: 'ann', firstName: 'Anna' });
    expect(session.user?.firstName).toBe('Anna');
    // Same user but tenant "bar" instead of "cafe": both must match for this tab to follow.
    storeElsewhere('session.token', tokenOf({ _id: 'ann', _tenantRef: 'bar' }));
    storeElsewhere('session.token', bob);
    storeElsewhere('session.user', { _id: 'bob' });
    expect([session.token, session.user?._id]).toEqual([ann, 'ann']);
    // Only the signature part differs, so the token still decodes to Ann. The storage holds Bob's
    // token, so Anne stays in this tab's memory and Bob's entries aren't overwritten.
    session.updateToken(`${ann}2`, { _id: 'ann', firstName: 'Anne' });
    expect([session.user?.firstName, localStorage.getItem('session.user')]).toEqual(['Anne', '{"_id":"bob"}']);
    expect(localStorage.getItem('session.token')).toBe(JSON.stringify(bob));
    storeElsewhere('session.token', ann);
    expect(signedOut).not.toHaveBeenCalled();
    // An empty token names no user, which counts as no conflict, so this tab takes it over and
    // reports the logout once.
    storeElsewhere('session.token', '');
    expect(session.token).toBe('');
    expect(signedOut).toHaveBeenCalledOnce();
  });
});
