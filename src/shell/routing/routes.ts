/** The table of routes, put together from those of the features. Addresses are "/#/menu/feeds". */
import { inject } from '@angular/core';
import { type CanDeactivateFn, type RedirectFunction, type Route, Router, type Routes } from '@angular/router';
import { SessionService } from '@core/session/session.service';
import type { Feature } from '../utils/feature';

/** The frame around every page of a signed-in user. */
export const FRAME = 'menu';

/** A page that the user may have to finish first. */
export interface GuardedPage {
  /** False keeps the user on the page. */
  canDeactivate?(): boolean | Promise<boolean>;
}

/** Asks the page before it is left; nothing holds back somebody whose session has ended. */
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
 * For addresses that no route knows: pages that lack the frame lead into it, "/activity" is "/menu/activity". What has it is a
 * page of the other layout.
 */
export const intoFrame: RedirectFunction = ({ url, queryParams }) => {
  const pages = url.map(({ path }) => path);
  return inject(Router).createUrlTree(['/', FRAME, ...(pages[0] === FRAME ? ['notfound'] : pages)], { queryParams });
};
