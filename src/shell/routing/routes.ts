/** The routes of the client, from the tables of its features. Addresses look like "/#/menu/feeds". */
import { inject } from '@angular/core';
import { type CanDeactivateFn, type RedirectFunction, type Route, Router, type Routes } from '@angular/router';
import { SessionService } from '@core/session/session.service';
import type { Feature } from '../utils/feature';

/** The path of the frame around every page of a signed-in user. */
export const FRAME = 'menu';

/** A page that can stop the user from leaving it, for example because of unsaved changes. */
export interface GuardedPage {
  /** Answers false to stay on the page. */
  canDeactivate?(): boolean | Promise<boolean>;
}

/** Asks the page whether it may be left. After the end of a session every page may be left. */
const mayLeave: CanDeactivateFn<GuardedPage | null> = (page) =>
  !inject(SessionService).token || (page?.canDeactivate?.() ?? true);

export function routesOf(features: readonly Feature[]): Routes {
  const pages = features
    .flatMap((feature) => feature.pages ?? [])
    .map((page): Route => (page.redirectTo === undefined ? { ...page, canDeactivate: [mayLeave] } : page));
  const withPages = (route: Route): Route =>
    route.path === FRAME ? { ...route, children: [...(route.children ?? []), ...pages] } : route;
  return features.flatMap((feature) => feature.routes ?? []).map(withPages);
}

/**
 * For unknown addresses: leads "/activity" to "/menu/activity". An address that is below "menu" already belongs to the other
 * layout, and leads to "not found".
 */
export const intoFrame: RedirectFunction = ({ url, queryParams }) => {
  const pages = url.map(({ path }) => path);
  return inject(Router).createUrlTree(['/', FRAME, ...(pages[0] === FRAME ? ['notfound'] : pages)], { queryParams });
};
