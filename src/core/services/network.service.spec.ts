import { TestBed } from '@angular/core/testing';
import { nativeBridge } from '@core/platform/native-bridge';
import { NetworkService } from './network.service';

describe('NetworkService', () => {
  it('is offline by the switch of the user or without a connection, and tells each change once', () => {
    const network = TestBed.inject(NetworkService);
    const told: boolean[] = [];
    network.connectionChange$.subscribe((isOffline) => told.push(isOffline));
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    dispatchEvent(new Event('offline'));
    dispatchEvent(new Event('offline'));
    online.mockReturnValue(true);
    dispatchEvent(new Event('online'));
    network.forceOffline(true, false);
    expect([network.isOffline(), localStorage.getItem('_isForcedOffline')]).toEqual([true, 'true']);
    network.forceOffline(false);
    expect(told).toEqual([true, false, false]);
    online.mockRestore();
  });

  it('knows what may have been dropped because the network came back, however late that is heard', () => {
    const network = TestBed.inject(NetworkService);
    const [asked, second] = [performance.now(), 1000];
    expect(network.hasComeBack(asked)).toBe(false);
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    dispatchEvent(new Event('offline'));
    expect(network.hasComeBack(asked)).toBe(false);
    online.mockRestore();
    dispatchEvent(new Event('online'));
    const back = performance.now();
    expect([asked, back + second, back + 20 * second].map((time) => network.hasComeBack(time))).toEqual([true, true, false]);
  });

  it('follows the switch in another tab', () => {
    const network = TestBed.inject(NetworkService);
    const told = vi.fn();
    network.connectionChange$.subscribe(told);
    localStorage.setItem('_isForcedOffline', 'true');
    dispatchEvent(new StorageEvent('storage', { key: '_isForcedOffline', storageArea: localStorage }));
    expect(told).toHaveBeenCalledExactlyOnceWith(true);
    network.forceOffline(false);
  });

  it('takes a connection as slow as 2g for none', () => {
    const type = vi.spyOn(nativeBridge().network, 'type', 'get').mockReturnValue('2g');
    expect(TestBed.inject(NetworkService).isOffline()).toBe(true);
    type.mockRestore();
  });
});
