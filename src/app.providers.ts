/** The providers of the client, for `main.ts`. */
import { type ApplicationConfig, EnvironmentInjector, ErrorHandler, inject, runInInjectionContext } from '@angular/core';
import { type Route, RouteReuseStrategy, type Routes, provideRouter, withHashLocation, withPreloading } from '@angular/router';
import { provideCore } from '@core/core.providers';
import { TranslateService } from '@core/services/translate.service';
import { loadAllIcons } from '@design-system/foundation/components/icon-paths';
import { once } from '@helpers/async';
import { formDialogFeature } from '@shell/dialogs/form-dialog.feature';
import { loginFeature } from '@shell/login/login.feature';
import { deepLinksFeature } from '@shell/routing/deep-links.feature';
import { UncaughtErrors } from '@shell/root/uncaught-errors';
import { AppRouteReuseStrategy } from '@shell/routing/kept-pages';
import { FrameAhead } from '@shell/routing/frame-ahead';
import { intoFrame, routesOf } from '@shell/routing/routes';
import { ALL_FEATURES, FEATURES, type Feature } from '@shell/utils/feature';
import { UtilsService } from '@shell/utils/utils.service';
import { viewerFeature } from '@shell/viewer/viewer.feature';
import { customersFeature } from '@features/queue/customer/customers.feature';

/** Features that work without a session. They load with the start, so there are only a few. */
const startFeatures: readonly Feature[] = [loginFeature, deepLinksFeature, formDialogFeature, viewerFeature, customersFeature];

const loadFeatures = once(async (): Promise<Routes> => {
  const [utils, translate] = [inject(UtilsService), inject(TranslateService)];
  // The frame is full of icons.
  const [{ features }] = await Promise.all([import('./features'), loadAllIcons(), translate.loadRest()]);
  utils.addFeatures(features);
  return [...routesOf(features), { path: '**', redirectTo: intoFrame }];
});

/** All other features load with the first page behind the login. */
const behindLogin: Route = { path: '', loadChildren: loadFeatures };

export const appConfig: ApplicationConfig = {
  providers: [
    provideCore(),
    provideRouter(
      [{ path: '', pathMatch: 'full', redirectTo: 'login' }, ...routesOf(startFeatures), behindLogin],
      withHashLocation(),
      withPreloading(FrameAhead),
    ),
    { provide: ErrorHandler, useClass: UncaughtErrors },
    { provide: RouteReuseStrategy, useExisting: AppRouteReuseStrategy },
    {
      provide: ALL_FEATURES,
      useFactory: () => {
        const injector = inject(EnvironmentInjector);
        return () => runInInjectionContext(injector, loadFeatures);
      },
    },
    { provide: FEATURES, useFactory: () => [...startFeatures] },
  ],
};
