/** What the client is made of, for `main.ts`. */
import type { ApplicationConfig } from '@angular/core';
import { RouteReuseStrategy, provideRouter, withHashLocation } from '@angular/router';
import { provideCore } from '@core/core.providers';
import { AppRouteReuseStrategy } from '@shell/routing/kept-pages';
import { routesOf } from '@shell/routing/routes';
import { FEATURES } from '@shell/utils/feature';
import { features } from './features';

export const appConfig: ApplicationConfig = {
  providers: [
    provideCore(),
    provideRouter(routesOf(features), withHashLocation()),
    { provide: RouteReuseStrategy, useExisting: AppRouteReuseStrategy },
    { provide: FEATURES, useValue: features },
  ],
};
