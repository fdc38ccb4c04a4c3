/*
 * Checks how a decorated property moves its value between memory, local storage and the local
 * database. Each call of `declare` applies the decorator again, so the new class remembers nothing
 * and learns earlier values from storage alone. The tests on local storage share one key, cleared
 * before each.
 */
import { keyValueStore } from './key-value-store';
import { Persist } from './persist';

/** A class with a kept property, declared anew as after a page load. */
function declare(force = false) {
  class Settings {
    @Persist('test.theme', false, undefined, force) theme: unknown = 'light';
  }
  return Settings;
}
const stored = () => localStorage.getItem('test.theme');

describe('Persist', () => {
  beforeEach(() => localStorage.removeItem('test.theme'));

  it('brings a value back on the next start, over the default of the class', () => {
    const settings = new (declare())();
    // The initial 'light' is assigned before any read, so it is dropped and nothing is stored.
    expect(settings.theme).toBeNull();
    settings.theme = 'dark';
    settings.theme = undefined;
    expect(new (declare())().theme).toBe('dark');
  });

  it('stores the default at once when forced', () => {
    localStorage.setItem('test.theme', '"dark"');
    expect(new (declare(true))().theme).toBe('light');
    expect(stored()).toBe('"light"');
  });

  it('reads a value that is no JSON as null', () => {
    localStorage.setItem('test.theme', '{broken');
    expect(new (declare())().theme).toBeNull();
  });

  it('follows other tabs', () => {
    const settings = new (declare())();
    expect(settings.theme).toBeNull();
    localStorage.setItem('test.theme', '"dark"');
    // Browsers send this event only to other tabs. Without it the property would keep the null
    // cached by the read above.
    dispatchEvent(new StorageEvent('storage', { key: 'test.theme', storageArea: localStorage }));
    expect(settings.theme).toBe('dark');
  });

  it('loads from the local database later, without losing what was written meanwhile', async () => {
    await keyValueStore.set('test.orders', ['old']);
    const load = () =>
      new Promise<[unknown, { orders: unknown }]>((resolve) => {
        class Orders {
          @Persist('test.orders', true, (value) => resolve([value, orders]), true) orders: unknown;
        }
        const orders = new Orders();
        // This write comes before the database answers, so 'new' outlives 'old'. Without `force`
        // it would be dropped as a default.
        if (isWriting) orders.orders = ['new'];
      });
    let isWriting = false;
    expect((await load())[1].orders).toEqual(['old']);
    isWriting = true;
    expect((await load())[0]).toEqual(['new']);
  });
});
