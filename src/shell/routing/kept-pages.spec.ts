/*
 * Drives AppRouteReuseStrategy through real navigations and tells kept pages from new ones by two
 * traces. Each page shows how often it was visited before, and a shared list records the names of
 * destroyed pages. A test calls start() first, which empties the list, sets up the routes and
 * returns the function that opens an address and reads the page.
 */
import { Component, type OnDestroy, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideHttpClient } from '@angular/common/http';
import { ActivatedRoute, RouteReuseStrategy, Router, RouterOutlet, provideRouter } from '@angular/router';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { AppRouteReuseStrategy } from './kept-pages';

let destroyed: string[] = [];

@Component({ template: '{{ name }} {{ visits() }}' })
class KeptPage implements OnDestroy {
  /**
   * A page made anew shows 0, while a higher number proves that the same instance has come back.
   */
  readonly visits = signal(0);
  readonly name: string = '';

  ngOnDestroy(): void {
    destroyed.push(this.name);
  }
}
@Component({ template: '{{ name }} {{ id }} {{ visits() }}' })
class CampaignPage extends KeptPage {
  override readonly name = 'campaign';
  protected id = '';

  constructor() {
    super();
    // "campaign/1" and "campaign/2" share one instance, so the id has to follow the parameters.
    // Read once, it would stay at the first campaign.
    inject(ActivatedRoute).params.subscribe(({ id }) => (this.id = id as string));
  }
}
@Component({ template: '{{ name }} {{ visits() }}' })
class NewsPage extends KeptPage {
  override readonly name = 'news';
}
@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class Outlet {}

describe('Pages that were left', () => {
  const authentication = () => TestBed.inject(AuthenticationService);

  const start = async () => {
    destroyed = [];
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideRouter([
          { path: 'news', component: NewsPage },
          { path: 'campaign/:id', component: CampaignPage },
          { path: 'login', component: KeptPage, data: { doNotReuse: true } },
        ]),
        { provide: RouteReuseStrategy, useExisting: AppRouteReuseStrategy },
      ],
    });
    // The strategy keeps a page only while the user is logged in, so the token is set before the
    // first navigation.
    TestBed.inject(SessionService).token = 'token';
    const fixture = TestBed.createComponent(Outlet);
    const open = async (url: string): Promise<string> => {
      await TestBed.inject(Router).navigateByUrl(url);
      await fixture.whenStable();
      // The outlet element is the first child, and the router inserts the page after it as its
      // sibling.
      const page = fixture.debugElement.children[1];
      const shown = (page.nativeElement as HTMLElement).textContent;
      // Counted after the text was read, so the text holds the number of earlier visits.
      (page.componentInstance as KeptPage).visits.update((visits) => visits + 1);
      return shown;
    };
    return open;
  };
  afterEach(() => TestBed.inject(SessionService).clear());

  it('return as they were, with the parameters of the new address', async () => {
    const open = await start();
    const shown = [];
    for (const url of ['/news', '/campaign/1', '/campaign/2', '/news', '/login', '/campaign/3', '/login'])
      shown.push(await open(url));
    // The campaign page is opened as 1, 2 and 3 and shows 0, 1 and 2, even with the login page in
    // between.
    expect(shown).toEqual(['news 0', 'campaign 1 0', 'campaign 2 1', 'news 1', ' 0', 'campaign 3 2', ' 0']);
    // The login page is the one destroyed, since its route has doNotReuse.
    expect(destroyed).toEqual(['']);
  });

  it.each([
    ['a logout', () => authentication().logout$.next('')],
    ['a login', () => authentication().login$.next()],
  ])('end with %s', async (_, happen) => {
    const open = await start();
    await open('/campaign/1');
    await open('/news');
    happen();
    // Only the campaign page was in the store. The news page is on the screen, and goes when it is
    // left without a token.
    expect(destroyed).toEqual(['campaign']);
    TestBed.inject(SessionService).clearToken();
    await open('/login');
    expect(destroyed).toEqual(['campaign', 'news']);
    expect(await open('/campaign/1')).toBe('campaign 1 0');
  });

  it('are made anew for another store, the open one only when it is asked to or shows another record', async () => {
    const open = await start();
    const { session, router, kept } = {
      session: TestBed.inject(SessionService),
      router: TestBed.inject(Router),
      kept: TestBed.inject(AppRouteReuseStrategy),
    };
    const shown = [await open('/news'), await open('/campaign/1')];
    session.user = { _id: 'ada', locationRef: 'lyon' };
    // The same address leaves the outdated campaign page alone. Another id replaces it, and the
    // stored news page is destroyed when its route opens again.
    shown.push(await open('/campaign/1'), await open('/campaign/2'), await open('/news'));
    session.user = { _id: 'ada', locationRef: 'nantes' };
    await kept.renew(router);
    // The first call has made the page for the present store, so this one finds nothing outdated
    // and destroys nothing.
    await kept.renew(router);
    shown.push(await open('/news'));
    expect(shown).toEqual(['news 0', 'campaign 1 0', 'campaign 1 1', 'campaign 2 0', 'news 0', 'news 0']);
    expect(destroyed).toEqual(['campaign', 'news', 'news']);
  });
});
