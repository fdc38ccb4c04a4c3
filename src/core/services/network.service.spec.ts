/*
 * Pins down when the app counts as offline and what then happens to requests in flight. The first
 * tests drive the service through browser events, localStorage and the native bridge, and read the
 * result from `isOffline()`, `hasComeBack()` and `connectionChange$`. The nested group runs on a
 * fake clock with a mocked `fetch`, and passes requests through `follow`. There `answers` and
 * `instead` decide what the short question gets, and `asked` records its URLs. Both mocks have to
 * be in place before a test injects the service.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { nativeBridge } from '@core/platform/native-bridge';
import { NEVER, type Observable, defer, of, throwError } from 'rxjs';
import { NetworkService } from './network.service';

describe('NetworkService', () => {
  it('is offline by the switch of the user or without a connection, and tells each change once', () => {
    const network = TestBed.inject(NetworkService);
    const told: boolean[] = [];
    const shown = computed(() => (network.isOffline() ? 'offline' : 'online'));
    // Two values are pushed per event: the one told, and whether the computed signal already
    // agrees. A listener that reads `isOffline()` must not see the old state.
    network.connectionChange$.subscribe((isOffline) => told.push(isOffline, shown() === 'offline'));
    const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    dispatchEvent(new Event('offline'));
    dispatchEvent(new Event('offline'));
    online.mockReturnValue(true);
    dispatchEvent(new Event('online'));
    // With `false` as second argument the switch is set and stored, but nobody is told, so `told`
    // gets no pair for this step.
    network.forceOffline(true, false);
    expect([network.isOffline(), localStorage.getItem('_isForcedOffline')]).toEqual([true, 'true']);
    network.forceOffline(false);
    expect(told).toEqual([true, true, false, false, false, false]);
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
    // A request begun before the return may have been dropped, and so may one begun 1 second after
    // it. One begun 20 seconds later has to have another reason.
    expect([asked, back + second, back + 20 * second].map((time) => network.hasComeBack(time))).toEqual([true, true, false]);
  });

  it('follows the switch in another tab', () => {
    const network = TestBed.inject(NetworkService);
    const told = vi.fn();
    network.connectionChange$.subscribe(told);
    localStorage.setItem('_isForcedOffline', 'true');
    // Browsers send `storage` events only to other tabs, so the test dispatches its own after
    // writing the value.
    dispatchEvent(new StorageEvent('storage', { key: '_isForcedOffline', storageArea: localStorage }));
    expect(told).toHaveBeenCalledExactlyOnceWith(true);
    // localStorage outlives the injector of a test, so the switch is turned off again for the
    // tests that follow.
    network.forceOffline(false);
  });

  it('takes a connection as slow as 2g for none', () => {
    const type = vi.spyOn(nativeBridge().network, 'type', 'get').mockReturnValue('2g');
    expect(TestBed.inject(NetworkService).isOffline()).toBe(true);
    type.mockRestore();
  });

  describe('where nobody answers', () => {
    const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
    /** Whether the backend answers the short question. */
    let answers: boolean;
    let asked: string[];
    /** What the short question gets in place of an answer that does not come. */
    let instead: (() => Promise<Response>) | undefined;
    /** Lets the questions arrive that are on their way. */
    let arrive: () => void;

    beforeEach(() => {
      vi.useFakeTimers();
      [answers, asked, instead] = [false, [], undefined];
      // `instead` wins over `answers`. With neither, the promise stays open until `arrive()`,
      // which knows only the newest question.
      vi.spyOn(window, 'fetch').mockImplementation((url) => {
        asked.push(String(url));
        if (instead) return instead();
        return answers ? Promise.resolve(new Response()) : new Promise((resolve) => (arrive = () => resolve(new Response())));
      });
    });

    afterEach(() => {
      vi.useRealTimers();
      vi.restoreAllMocks();
    });

    // Subscribes at once and fills the returned object later, so tests look at the same object
    // again after a `wait`. An undefined `status` means no failure so far.
    function follow(network: NetworkService, request: Observable<unknown>) {
      const outcome = { answer: undefined as unknown, status: undefined as unknown };
      const error = ({ status }: { status: number }) => (outcome.status = status);
      network.follow(request).subscribe({ next: (answer) => (outcome.answer = answer), error });
      return outcome;
    }

    it('is offline until the first answer, and gives up what waits', async () => {
      const network = TestBed.inject(NetworkService);
      const told: boolean[] = [];
      network.connectionChange$.subscribe((isOffline) => told.push(isOffline));
      const waiting = follow(network, NEVER);
      await wait(9);
      expect([network.isOffline(), asked.length]).toEqual([false, 1]);
      await wait(1);
      expect([network.isOffline(), waiting.status]).toEqual([true, 0]);
      // While offline, even a request that could answer immediately is given up with status 0.
      const later = follow(network, of('an answer that would never come'));
      await wait(0);
      expect(later).toEqual({ answer: undefined, status: 0 });
      answers = true;
      await wait(5);
      expect([told, follow(network, of('here')).answer]).toEqual([[true, false], 'here']);
    });

    const page = { headers: { 'content-type': 'text/html; charset=utf-8' } };
    it.each<[string, () => Promise<Response>]>([
      ['refuses', () => Promise.reject(new TypeError('Failed to fetch'))],
      ['has only a gateway', () => Promise.resolve(new Response('', { status: 502 }))],
      ['wants a login first', () => Promise.resolve(new Response('<form>', page))],
    ])('is offline at once where the network %s, and before any request fails', async (_, refuse) => {
      instead = refuse;
      const network = TestBed.inject(NetworkService);
      // Rejects answers that are not ok, such as the 502. The login page has status 200 and passes
      // as an answer, yet `follow` must still turn it into an error, as only the error handler
      // fills `states`.
      const request = defer(() => refuse().then((answer) => (answer.ok ? answer : Promise.reject<Response>(answer))));
      const states: boolean[] = [];
      network.follow(request).subscribe({ error: () => states.push(network.isOffline()) });
      await wait(0);
      expect(states).toEqual([true]);
      [instead, answers] = [undefined, true];
      await wait(1);
      expect(network.isOffline()).toBe(false);
    });

    it('stays online when only one service of the backend is down', async () => {
      // The mock records the URL before it calls this, so the first question sees a length of 1
      // and gets 503. The next gets 404, which is enough to stay online.
      instead = () => Promise.resolve(new Response('', { status: asked.length > 1 ? 404 : 503 }));
      const network = TestBed.inject(NetworkService);
      const failed = follow(
        network,
        throwError(() => ({ status: 503 })),
      );
      await wait(1);
      expect([failed.status, network.isOffline()]).toEqual([503, false]);
    });

    it('hands on a single failure, and what looks like somebody else’s page, when the backend is there', async () => {
      answers = true;
      const network = TestBed.inject(NetworkService);
      const [failed, shown] = [
        follow(
          network,
          throwError(() => ({ status: 504 })),
        ),
        follow(network, of(new Response('', page))),
      ];
      // Both results are held back until the short question is answered. Then they are handed on
      // unchanged.
      expect([failed.status, shown.answer]).toEqual([undefined, undefined]);
      await wait(0);
      expect([failed.status, shown.answer, network.isOffline()]).toEqual([504, expect.any(Response), false]);
    });

    it('stays online while only a long report keeps people waiting, and asks nothing when nobody waits', async () => {
      answers = true;
      const network = TestBed.inject(NetworkService);
      const report = network.follow(NEVER).subscribe();
      await wait(60);
      expect(network.isOffline()).toBe(false);
      report.unsubscribe();
      // Counted after the unsubscribe: with nobody waiting, another 60 seconds may not add a
      // question.
      const { length } = asked;
      await wait(60);
      expect(asked).toHaveLength(length);
    });

    it('gives a slow network longer after each silence that was none', async () => {
      const network = TestBed.inject(NetworkService);
      const untilOffline = async (): Promise<number> => {
        answers = false;
        const waiting = network.follow(NEVER).subscribe({ error: () => undefined });
        let seconds = 0;
        for (; !network.isOffline(); seconds++) await wait(1);
        // The late answer shows that the silence was mere slowness, which doubles the patience:
        // 10, 20, then 40 seconds.
        arrive();
        // Gives the service time to be online again. Otherwise the next loop would end at 0
        // seconds.
        await wait(1);
        waiting.unsubscribe();
        return seconds;
      };
      expect([await untilOffline(), await untilOffline(), await untilOffline()]).toEqual([10, 20, 40]);
    });
  });
});
