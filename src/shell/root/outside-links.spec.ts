/*
 * Checks what the client does with clicked links, messages to the window and links that open the
 * app. The methods that would show or open something are replaced by ones that add a line to
 * `seen`, such as `frame …` or `route …`, so a test compares one list of effects in their order.
 * The handlers are called directly instead of through `start`, which keeps its listeners on the
 * document out of the tests. An empty list means that the input was ignored or left to the
 * browser.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { nativeBridge } from '@core/platform/native-bridge';
import { CoreConfigConstants } from '@core/services/core-config.service';
import { settings } from '@core/platform/settings';
import { type DeviceLink, PlatformService } from '@core/services/platform.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { knowFrame } from '@helpers/own-frames';
import { DialogService } from '@core/ui/dialog.service';
import { UtilsService } from '../utils/utils.service';
import { OutsideLinks } from './outside-links';

describe('Addresses from outside', () => {
  let seen: string[];
  let links: OutsideLinks;

  beforeEach(() => {
    seen = [];
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideRouter([]),
        { provide: CoreConfigConstants, useValue: { ...settings, appType: 'tolvarin' } },
      ],
    });
    // Has to run before `OutsideLinks` is injected, because that class puts the session's current
    // token among the used ones when it is created.
    TestBed.inject(SessionService).clear();
    TestBed.inject(DialogService).frame = async (url, _title, isOutside) =>
      void seen.push(`${isOutside ? 'outside' : 'frame'} ${url}`);
    Object.assign(TestBed.inject(UtilsService), {
      onProcessDeepLink: async (query: string) => void seen.push(`record ${query}`),
    });
    // `push` returns the new length, which is at least 1, so the navigation counts as successful.
    vi.spyOn(TestBed.inject(Router), 'navigate').mockImplementation(async ([...path]) =>
      Boolean(seen.push(`route ${path.join('/')}`)),
    );
    vi.spyOn(nativeBridge().browser, 'open').mockImplementation((url) => {
      seen.push(`system ${url}`);
      return { close: () => undefined, on: () => undefined };
    });
    links = TestBed.inject(OutsideLinks);
  });
  // Restores the spies only. The methods that were assigned directly disappear with the services,
  // which are created anew for each test.
  afterEach(() => vi.restoreAllMocks());

  it.each([
    ['<a href="https://example.com/">a page</a>', ['frame https://example.com/']],
    ['<a href="https://example.com/" target="_system">a page</a>', ['outside https://example.com/']],
    ['<a href="https://apps.apple.com/app/1">an app</a>', ['outside https://apps.apple.com/app/1']],
    ['<a href="#/menu/feeds">a page of the client</a>', []],
    ['<a href="mailto:ida@example.com">a person</a>', []],
    ['<a name="place">no link</a>', []],
  ])('%s', async (markup, expected) => {
    // An event that leaves a shadow root names the host as its target. The link is found only
    // through the first entry of `composedPath()`, which the root has to be open for.
    const host = document.createElement('div');
    const root = host.attachShadow({ mode: 'open' });
    root.innerHTML = markup;
    document.body.append(host);
    const keep = (event: Event): void => {
      links.onHandleLinkClick(event);
      // A link that the client does not handle would leave the page of the tests.
      expect(event.defaultPrevented).toBe(expected.length > 0);
      event.preventDefault();
    };
    // The listener removes itself after one click, so the cases don't handle each other's links.
    document.addEventListener('click', keep, { once: true });
    root.querySelector('a')?.click();
    // The dialog arrives through a promise, so its line is added after the click has returned. An
    // empty expectation is met at once.
    await vi.waitFor(() => expect(seen).toEqual(expected));
    host.remove();
  });

  const own = location.origin;
  // A list counts only with exactly one entry, and a string only if it is JSON: `webpackOk` fails
  // to parse and becomes an empty message.
  it.each<[string, unknown, string[]]>([
    ['a record of the client', [{ value: `${own}/?mode=mission&id=m1` }], ['record mode=mission&id=m1']],
    ['the same from the host page', JSON.stringify({ value: `${own}?mode=mission&id=m1` }), ['record mode=mission&id=m1']],
    [
      'a page elsewhere',
      [{ value: 'https://example.com/?mode=mission&id=m1' }],
      ['system https://example.com/?mode=mission&id=m1'],
    ],
    ['a script', [{ value: 'javascript:alert(1)' }], []],
    ['a token', JSON.stringify({ token: 'fresh' }), ['route login/fresh']],
    ['an address that only names the help desk', JSON.stringify({ return_to: 'https://evil.example/?help.example' }), []],
    ['what is meant for others', 'webpackOk', []],
    ['two records', [{ value: own }, { value: own }], []],
  ])('read %s', (_, data, expected) => {
    // The event has no `source`, which is accepted as the host page as long as the origin matches.
    links.listenToMessages({ data, origin: own } as MessageEvent);
    expect(seen).toEqual(expected);
  });

  it('open what a frame of the client names, and nothing from any other', () => {
    const frames = ['own', 'foreign'].map(() => document.body.appendChild(document.createElement('iframe')));
    // Only the first frame is made known; the second differs from it in nothing else.
    knowFrame(frames[0]);
    const data = [{ value: `${own}/?mode=location&id=s1` }];
    for (const { contentWindow: source } of [...frames].reverse()) {
      // Both frames report the origin `null`, so only the window in `source` can tell them apart.
      links.listenToMessages({ data, origin: 'null', source } as MessageEvent);
    }
    links.listenToMessages({ data, origin: 'https://evil.example', source: null } as MessageEvent);
    // The right origin is not enough here: the source is neither this window, its parent nor a
    // known frame.
    links.listenToMessages({ data, origin: own, source: frames[1].contentWindow } as MessageEvent);
    // Frames lose their `contentWindow` when they are removed, so this has to follow the last
    // message.
    for (const frame of frames) frame.remove();
    expect(seen).toEqual(['record mode=location&id=s1']);
  });

  it('take a token once, and from the own page only', () => {
    const data = JSON.stringify({ token: 'once' });
    // The refused message comes first to show that it doesn't use up the token: the next one still
    // signs in, and the third does nothing.
    links.listenToMessages({ data, origin: 'https://evil.example' } as MessageEvent);
    links.listenToMessages({ data, origin: own } as MessageEvent);
    links.listenToMessages({ data, origin: own } as MessageEvent);
    expect(seen).toEqual(['route login/once']);
  });

  // In the last case the query is decoded to JSON, `target_url` is read from it, and the part
  // after its question mark, `mode=plan&id=p1`, is opened.
  it.each<[string, DeviceLink, string]>([
    ['of the app itself', { '+url': 'tolvarin://?mode=mission&id=m1' }, 'mode=mission&id=m1'],
    ['made elsewhere', { '+non_branch_link': 'https://shop.example/open?mode=feed&id=f1' }, 'mode=feed&id=f1'],
    [
      'within that of another app',
      { '+url': `tolvarin://?al_applink_data=${encodeURIComponent('{"target_url":"https://a.example/?mode=plan&id=p1"}')}` },
      'mode=plan&id=p1',
    ],
  ])('open the app: a link %s', (_, link, query) => {
    // Has to precede the link, whose delay would otherwise run on the real clock.
    vi.useFakeTimers();
    links.listenToDeeplinks();
    TestBed.inject(PlatformService).handler(link);
    // 1900 ms is just short of the 2000 ms of `DEVICE_DELAY`, and the 200 ms that follow pass it.
    // Without a token nothing is awaited before the timer is set, so advancing the clock
    // synchronously is enough.
    vi.advanceTimersByTime(1900);
    expect(seen).toEqual([]);
    vi.advanceTimersByTime(200);
    expect(seen).toEqual([`record ${query}`]);
    vi.useRealTimers();
  });

  it('bring their token to the login when the session has ended unnoticed', async () => {
    vi.spyOn(TestBed.inject(AuthenticationService), 'giveWay').mockResolvedValue(true);
    links.listenToDeeplinks();
    TestBed.inject(PlatformService).handler({ token: 'new' });
    // The token skips the delay for devices. Polling gives up after one second by default, so a
    // link that waited the full 2000 ms would fail here.
    await expect.poll(() => seen).toEqual(['route login/new']);
  });
});
