/** The table of routes, put together from those of all features. Addresses are "/#/menu/feeds". */
import type { Route, Routes } from '@angular/router';
import type { Feature } from '../utils/feature';

/** The frame around every page of a signed-in user. */
export const FRAME = 'menu';

/** The client opens with the login, which sends an existing session on. */
export function routesOf(features: readonly Feature[]): Routes {
  const pages = features.flatMap((feature) => feature.pages ?? []);
  const routes = features.flatMap((feature) => feature.routes ?? []);
  const withPages = (route: Route): Route =>
    route.path === FRAME ? { ...route, children: [...(route.children ?? []), ...pages] } : route;
  return [{ path: '', pathMatch: 'full', redirectTo: 'login' }, ...routes.map(withPages)];
}
