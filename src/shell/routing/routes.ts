/** The table of routes, put together from those of the features. Addresses are "/#/menu/feeds". */
import { inject } from '@angular/core';
import { type RedirectFunction, type Route, Router, type Routes } from '@angular/router';
import type { Feature } from '../utils/feature';

/** The frame around every page of a signed-in user. */
export const FRAME = 'menu';

export function routesOf(features: readonly Feature[]): Routes {
  const pages = features.flatMap((feature) => feature.pages ?? []);
  const withPages = (route: Route): Route =>
    route.path === FRAME ? { ...route, children: [...(route.children ?? []), ...pages] } : route;
  return features.flatMap((feature) => feature.routes ?? []).map(withPages);
}

/** For addresses that no route knows: pages that lack the frame lead into it, "/activity" is "/menu/activity". */
export const intoFrame: RedirectFunction = ({ url, queryParams }) =>
  inject(Router).createUrlTree(['/', FRAME, ...url.map(({ path }) => path)], { queryParams });
