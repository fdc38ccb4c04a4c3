/*
 * Opens a small subclass of BasePage through the real router and checks how it reacts to
 * addresses, tabs, events and the network. `start` sets up the routes and returns `open`, which
 * navigates, waits and hands over the page on the screen. Calls that would clear a badge are
 * collected in `cleared` and scrolling is counted in `scrolled`; both start afresh with each
 * `start`. Timeouts are faked, so the delays of the page pass only when a case advances the clock.
 */
import { provideHttpClient } from '@angular/common/http';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter } from '@angular/router';
import { NetworkService } from '@core/services/network.service';
import { UtilsService } from '../utils/utils.service';
import { BasePage } from './base.page';

/**
 * Outside the class because the router creates the pages, and several of them may count here.
 */
let scrolled = 0;

@Component({ template: '<div>{{ selectedTab()?.value }}</div>' })
class TestPage extends BasePage {
  override ngOnInit(): void {
    super.ngOnInit();
    this.tabs.set(['ongoing', 'history'].map((value) => ({ title: value, value })));
    // Looks for the tab among `tabs`, which must therefore be set first.
    this.initSelectedTab();
  }

  keep(read: () => unknown): void {
    this.keepRead([], read);
  }

  /**
   * Work under a `deed` that is still running is dropped; another deed runs beside it.
   */
  press(work: () => Promise<unknown>, deed?: string): Promise<unknown> {
    return this.actOnce(work, deed);
  }

  protected override onScrollToTop(): void {
    scrolled++;
  }
}
@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class Outlet {}

describe('BasePage', () => {
  let cleared: string[];

  const start = async () => {
    cleared = [];
    scrolled = 0;
    const routes = ['courses', 'chats', 'campaign/:id'].map((path) => ({ path: `menu/${path}`, component: TestPage }));
    TestBed.configureTestingModule({ providers: [provideHttpClient(), provideRouter(routes)] });
    const utils = TestBed.inject(UtilsService);
    // Replaced before any page is opened, as a page clears its first badge as soon as the
    // navigation ends.
    Object.assign(utils, { clearInAppBadge: async (path: string[]) => void cleared.push(path.join('/')) });
    const shown: object[] = [];
    utils.navigationEnded$.subscribe((page) => shown.push(page));
    const fixture = TestBed.createComponent(Outlet);
    const open = async (url: string): Promise<TestPage> => {
      await TestBed.inject(Router).navigateByUrl(url);
      await fixture.whenStable();
      // The router puts the page beside its outlet, so the outlet is the first child and the page
      // the second.
      const page = fixture.debugElement.children[1].componentInstance as TestPage;
      expect(shown.at(-1)).toBe(page);
      return page;
    };
    return { open, utils };
  };

  // Only timeouts are faked. Promises go on by themselves, which the awaited navigation relies on.
  beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
  afterEach(() => vi.useRealTimers());

  it('follows the address with its tab, and counts as seen what it shows', async () => {
    const { open } = await start();
    const page = await open('/menu/courses?activeTab=history');
    expect([page.selectedTab()?.value, page.selectedTabIndex()]).toEqual(['history', 1]);
    vi.advanceTimersByTime(1500);
    // The page counts as seen at once, its tab only after 1500 ms. `splice(0)` also empties the
    // list for the next step.
    expect(cleared.splice(0)).toEqual(['courses', 'courses/history']);
    await open('/menu/courses?activeTab=ongoing');
    vi.advanceTimersByTime(1500);
    expect(cleared.splice(0)).toEqual(['courses', 'courses/ongoing']);

    await open('/menu/campaign/1?activeTab=unknown');
    // The same route with another id keeps the page. The unknown tab selected nothing, so the
    // first one is still open.
    const campaign = await open('/menu/campaign/2');
    expect(campaign.selectedTab()?.value).toBe('ongoing');
    expect(cleared).toEqual(['campaign/1', 'campaign/2']);
    // Lets the waiting timeouts run out, so that they cannot write into the list of the next step.
    vi.advanceTimersByTime(1500);

    cleared = [];
    await open('/menu/chats');
    vi.advanceTimersByTime(1500);
    // Neither the page nor its tab is cleared for chats.
    expect(cleared).toEqual([]);
  });

  it('does once what is pressed twice, and again after it has failed', async () => {
    const { open, utils } = await start();
    const page = await open('/menu/courses');
    Object.assign(utils, { showGenericError: async () => undefined });
    const done: string[] = [];
    const save = (name: string) => async () => {
      done.push(name);
      await Promise.resolve();
      throw new Error('no answer');
    };
    // The second "one" is dropped because the first is still running, while "other" has a deed of
    // its own.
    await Promise.all([page.press(save('one')), page.press(save('one')), page.press(save('other'), 'other')]);
    // Runs although the earlier work failed, so a failure must release the deed.
    await page.press(save('again'));
    expect(done).toEqual(['one', 'other', 'again']);
  });

  it('shows the top of the tab that was chosen, and hears nothing more once it has gone', async () => {
    const { open, utils } = await start();
    const page = await open('/menu/courses');
    vi.advanceTimersByTime(1500);
    cleared = [];
    page.onTabSelected({ detail: { prevIndex: 0, nextIndex: 1 } });
    expect(page.selectedTab()?.value).toBe('history');
    vi.advanceTimersByTime(300);
    utils.scrollToTop$.emit();
    dispatchEvent(new Event('statusTap'));
    // Three scrolls: one 300 ms after the change of tab, one for the event of the application and
    // one for the tap on the status bar.
    expect([scrolled, cleared]).toEqual([3, ['courses/history']]);

    await open('/menu/chats');
    scrolled = 0;
    utils.scrollToTop$.emit();
    // The single scroll is that of the new page; the one that was left no longer listens.
    expect([scrolled, page.isDestroyed]).toEqual([1, true]);
  });

  it('shows the tab to which somebody is led, and reads its lists anew, also when it was open there', async () => {
    const { open, utils } = await start();
    const url = '/menu/courses?activeTab=history';
    const page = await open(url);
    const readAgain = vi.fn();
    utils.readAgain$.subscribe(readAgain);
    // Changes the tab but not the address, so the navigation below leads to the address that is
    // already open and the router skips it.
    page.setActiveTab('ongoing');
    // The frame also follows this event and opens the page.
    utils.goTo$.emit({ path: 'courses', queryParams: { activeTab: 'history' } });
    await TestBed.inject(Router).navigateByUrl(url);
    expect([page.selectedTab()?.value, readAgain.mock.calls.length]).toEqual(['history', 1]);
    // Going back is no request to show the page, so its lists are not read again.
    page.setActiveTab('ongoing');
    // The request was used up by the first navigation, so this skipped one changes nothing.
    await TestBed.inject(Router).navigateByUrl(url);
    expect([page.selectedTab()?.value, readAgain.mock.calls.length]).toEqual(['ongoing', 1]);
  });

  it('reads with the next network what it could not read', async () => {
    const page = await (await start()).open('/menu/courses');
    const { connectionChange$ } = TestBed.inject(NetworkService);
    const read = vi.fn().mockRejectedValueOnce(new Error('There is no network'));
    page.keep(read);
    // The first read fails at once. Going offline triggers nothing, the first return of the
    // network reads again, and the second finds nothing left to do: two calls.
    for (const isOffline of [true, false, false]) {
      // Gives the failed read time to be noticed before the network changes.
      await Promise.resolve();
      connectionChange$.next(isOffline);
    }
    expect(read).toHaveBeenCalledTimes(2);
  });
});
