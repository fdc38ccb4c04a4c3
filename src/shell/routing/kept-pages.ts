/**
 * Keeps a page that is left, so that it is unchanged when its route opens again. It is made anew on another day, in another
 * language, and when the user has got another store, role or group. A login or a logout destroys all kept pages. One page is
 * kept for each pattern of the routes: all campaigns share "campaign/:id", so pages have to follow the parameters of their
 * route.
 */
import { Injectable, inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type DetachedRouteHandle,
  type RouteReuseStrategy,
  type Router,
  destroyDetachedRouteHandle,
} from '@angular/router';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { TranslateService } from '@core/services/translate.service';
import { isDeepEqual } from '@helpers/objects';
import { merge } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class AppRouteReuseStrategy implements RouteReuseStrategy {
  private readonly storedRouteHandles = new Map<string, DetachedRouteHandle>();
  /** For whom and when the pages were made, by their paths. */
  private readonly madeFor = new Map<string, string>();
  private readonly authentication = inject(AuthenticationService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  /** Pages that are left for a new one under the same path. */
  private readonly replaced = new WeakSet<ActivatedRouteSnapshot>();
  private isRenewing = false;

  constructor() {
    const { logout$, login$ } = this.authentication;
    merge(logout$, login$).subscribe(() => this.onLogout());
  }

  shouldDetach(route: ActivatedRouteSnapshot): boolean {
    // After a logout the page is not kept.
    const isWanted =
      Boolean(this.getPath(route)) && this.authentication.isLoggedIn() && !this.isOutdated(route) && !this.replaced.has(route);
    return isWanted && !route.data['doNotReuse'] && !onlyChild(route)?.data['doNotReuse'];
  }

  store(route: ActivatedRouteSnapshot, handle: DetachedRouteHandle | null): void {
    const path = this.getPath(route);
    const earlier = this.storedRouteHandles.get(path);
    // The router calls this without a page when it has taken the kept one out again.
    if (!handle) return void this.storedRouteHandles.delete(path);
    if (earlier && earlier !== handle) destroyDetachedRouteHandle(earlier);
    this.storedRouteHandles.set(path, handle);
  }

  shouldAttach(route: ActivatedRouteSnapshot): boolean {
    const path = this.getPath(route);
    const handle = this.storedRouteHandles.get(path);
    if (handle && !this.isOutdated(route)) return true;
    if (handle) destroyDetachedRouteHandle(handle);
    this.storedRouteHandles.delete(path);
    this.madeFor.set(path, this.present);
    return false;
  }

  retrieve(route: ActivatedRouteSnapshot): DetachedRouteHandle | null {
    return this.storedRouteHandles.get(this.getPath(route)) ?? null;
  }

  shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    // The root route has no configuration, and is always reused.
    if (!future.routeConfig && !current.routeConfig) return true;
    const path = this.getPath(future);
    if (!path || path !== this.getPath(current)) return false;
    // For the same address, the router does not ask the page whether it may be left.
    const isOther = this.isRenewing || !isDeepEqual(future.params, current.params);
    if (!isOther || !this.isOutdated(current)) return true;
    this.replaced.add(current);
    return false;
  }

  /** Whether the page was made for another day, language, store, role or group. */
  isOutdated(route: ActivatedRouteSnapshot): boolean {
    const madeFor = this.madeFor.get(this.getPath(route));
    return !route.firstChild && madeFor !== undefined && madeFor !== this.present;
  }

  /** Opens the page on the screen anew when it is outdated. */
  async renew(router: Router): Promise<void> {
    let page = router.routerState.snapshot.root;
    while (page.firstChild) page = page.firstChild;
    if (this.isRenewing || router.currentNavigation() || !this.isOutdated(page)) return;
    this.isRenewing = true;
    await router.navigateByUrl(router.url, { onSameUrlNavigation: 'reload' }).finally(() => (this.isRenewing = false));
  }

  private get present(): string {
    const { user, roles, groups } = this.session;
    const rights = [...roles, ...groups].sort();
    return JSON.stringify([new Date().toDateString(), this.translate.getCurrentLanguage(), user?.locationRef, rights]);
  }

  onLogout(): void {
    for (const handle of this.storedRouteHandles.values()) destroyDetachedRouteHandle(handle);
    this.storedRouteHandles.clear();
  }

  /** The name under which a page is kept: the pattern of its route. */
  getPath(route: ActivatedRouteSnapshot): string {
    return route.routeConfig?.path || onlyChild(route)?.routeConfig?.path || '';
  }
}

const onlyChild = ({ children }: ActivatedRouteSnapshot): ActivatedRouteSnapshot | undefined =>
  children.length === 1 ? children[0] : undefined;
