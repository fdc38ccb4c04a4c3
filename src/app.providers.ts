/** What the client is made of, for `main.ts`. */
import { type ApplicationConfig, ErrorHandler, inject } from '@angular/core';
import { type Route, RouteReuseStrategy, type Routes, provideRouter, withHashLocation, withPreloading } from '@angular/router';
import { provideCore } from '@core/core.providers';
import { LateErrorHandler } from '@core/services/late-error-handler';
import { TranslateService } from '@core/services/translate.service';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import { formDialogFeature } from '@shell/dialogs/form-dialog.feature';
import { loginFeature } from '@shell/login/login.feature';
import { deepLinksFeature } from '@shell/routing/deep-links.feature';
import { AppRouteReuseStrategy } from '@shell/routing/kept-pages';
import { FrameAhead } from '@shell/routing/frame-ahead';
import { intoFrame, routesOf } from '@shell/routing/routes';
import { FEATURES, type Feature } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';

/** What works without a session. It comes with the start, so it is little. */
const startFeatures: readonly Feature[] = [loginFeature, deepLinksFeature, formDialogFeature];

/** All else loads with the first page behind the login. */
const behindLogin: Route = { path: '', loadChildren: loadFeatures };

async function loadFeatures(): Promise<Routes> {
  const [utils, translate] = [inject(UtilsService), inject(TranslateService)];
  // The frame is full of icons.
  const [{ features }] = await Promise.all([import('./features'), loadAllIcons(), translate.loadRest()]);
  utils.addFeatures(features);
  return [...routesOf(features), { path: '**', redirectTo: intoFrame }];
}

export const appConfig: ApplicationConfig = {
  providers: [
    provideCore(),
    provideRouter(
      [{ path: '', pathMatch: 'full', redirectTo: 'login' }, ...routesOf(startFeatures), behindLogin],
      withHashLocation(),
      withPreloading(FrameAhead),
    ),
    { provide: ErrorHandler, useClass: LateErrorHandler },
    { provide: RouteReuseStrategy, useExisting: AppRouteReuseStrategy },
    { provide: FEATURES, useFactory: () => [...startFeatures] },
  ],
};
