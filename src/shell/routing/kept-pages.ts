/**
 * Keeps a page that is left, so that it is unchanged when its route opens again. A login or a logout destroys all kept
 * pages. One page is kept for each pattern of the routes: all campaigns share "campaign/:id", so pages have to follow the
 * parameters of their route.
 */
import { Injectable, inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type DetachedRouteHandle,
  type RouteReuseStrategy,
  destroyDetachedRouteHandle,
} from '@angular/router';
import { AuthenticationService } from '@core/session/authentication.service';
import { merge } from 'rxjs';

@Injectable({ providedIn: 'root' })
export class AppRouteReuseStrategy implements RouteReuseStrategy {
  private readonly storedRouteHandles = new Map<string, DetachedRouteHandle>();
  private readonly authentication = inject(AuthenticationService);

  constructor() {
    const { logout$, login$ } = this.authentication;
    merge(logout$, login$).subscribe(() => this.onLogout());
  }

  shouldDetach(route: ActivatedRouteSnapshot): boolean {
    // After a logout the page is not kept.
    const isWanted = Boolean(this.getPath(route)) && this.authentication.isLoggedIn();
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
    return this.storedRouteHandles.has(this.getPath(route));
  }

  retrieve(route: ActivatedRouteSnapshot): DetachedRouteHandle | null {
    return this.storedRouteHandles.get(this.getPath(route)) ?? null;
  }

  shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    // The root route has no configuration, and is always reused.
    if (!future.routeConfig && !current.routeConfig) return true;
    const path = this.getPath(future);
    return Boolean(path) && path === this.getPath(current);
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
