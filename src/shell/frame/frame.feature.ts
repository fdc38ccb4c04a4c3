/*
 * Describes the frame as one feature: its flows, a preparing step and its route. Flow names are
 * tied to import functions, so evaluating this code does not yet load the classes behind them. The
 * router first matches the children in order: an empty address is redirected to the start path,
 * two paths open the same page, and the last child catches addresses without a page. Only then do
 * the guards run, one of which already requests shared data.
 */
import { inject } from '@angular/core';
import { type CanActivateFn, type CanMatchFn, Router, type UrlMatcher } from '@angular/router';
import { AuthenticationService } from '@core/session/authentication.service';
import { AdmittedGuard, AuthGuard } from '@core/session/auth.guard';
import { FeatureDirectory } from '../menus/feature-directory';
import { MenusService } from '../menus/menus.service';
import { FRAME } from '../routing/routes';
import { type Feature, pageOf } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';
import { UtilsService } from '../utils/utils.service';

// prettier-ignore
const flows = {
  ...flowsOf(() => import('./sync/translation.flows').then((m) => m.TranslationFlows), 'syncTranslations'),
  ...flowsOf(() => import('./sync/database.flows').then((m) => m.DatabaseFlows), 'syncDatabase'),
  ...flowsOf(
    () => import('./sync/upload.flows').then((m) => m.UploadFlows),
    'uploadDatabase', 'sendBeforeLeaving', 'getOfflineEntitiesCount',
  ),
  ...flowsOf(
    () => import('./badges.flows').then((m) => m.BadgeFlows),
    'syncInAppBadges', 'updateInAppBadges', 'clearInAppBadge', 'setAppBadge',
  ),
  ...flowsOf(
    () => import('./notifications.flows').then((m) => m.NotificationFlows),
    'processNotification', 'showInAppToast', 'onNotificationRedirection', 'showNotificationDetail',
  ),
  ...flowsOf(() => import('../pages/page-returns').then((m) => m.PageReturns), 'followReturns'),
  ...flowsOf(() => import('./user-refresh').then((m) => m.UserRefresh), 'connectPushes', 'updateUserData'),
  ...flowsOf(() => import('./walkthrough.flows').then((m) => m.WalkthroughFlows), 'showWalkthrough', 'showFirstWalkthrough'),
  ...flowsOf(() => import('./help.flows').then((m) => m.HelpFlows), 'showZendesk', 'showHelp', 'showWhatsNew', 'tellOfSupport'),
  ...flowsOf(() => import('./groups.flows').then((m) => m.GroupFlows), 'onShowGroupEntityPage'),
  ...flowsOf(
    () => import('@core/services/custom-models.service').then((m) => m.CustomModelsService),
    'registerModelsForClient', 'registerModelsAhead',
  ),
  ...flowsOf(() => import('./session-end.flows').then((m) => m.SessionEndFlows), '_afterLogout', 'logOut', 'mayLeave'),
};

/** "/menu", "/menu/" */
const isNoPage: UrlMatcher = (segments) => (segments.some(({ path }) => path) ? null : { consumed: segments });
/** Leads unknown addresses to the page "not found". This route is checked before the pages of the features. */
const toNotFound: CanMatchFn = (_, segments) =>
  !inject(FeatureDirectory).hasPage(segments.join('/')) && inject(Router).parseUrl(`/${FRAME}/notfound`);

/** Requests what all pages need while their code is still loading. It lets everybody pass, as another guard decides who may enter. */
const askAhead: CanActivateFn = () => {
  const utils = inject(UtilsService);
  // The router starts the guards of a route together and does not wait for the earlier ones to
  // answer. This guard can therefore run for a user who is not admitted, and must then request
  // nothing.
  if (!inject(AuthenticationService).isAdmitted()) return true;
  // Neither promise is awaited, so the navigation goes on at once. The empty catch keeps a failed
  // request from becoming an unhandled rejection.
  for (const asked of [utils.syncTranslations(true), utils.registerModelsAhead()]) asked.catch(() => undefined);
  return true;
};

/**
 * For "/menu/nowhere" the last child asks the directory for "nowhere", finds no page and redirects
 * to "/menu/notfound". The same check runs again there, so the directory has to know "notfound",
 * or the redirect would repeat itself.
 */
export const frameFeature: Feature = {
  flows,
  frame: { prepare: (utils) => utils.registerModelsForClient() },
  routes: [
    {
      path: FRAME,
      canActivate: [AuthGuard, AdmittedGuard, askAhead],
      data: { doNotReuse: true },
      loadComponent: pageOf(
        () => import('./menu.web').then((m) => m.MenuWebPageComponent),
        () => import('./menu.mobile').then((m) => m.MenuPageComponent),
      ),
      children: [
        { matcher: isNoPage, redirectTo: () => inject(MenusService).getStartPath() },
        { path: 'more', loadComponent: () => import('./more.page').then((m) => m.MorePageComponent) },
        { path: 'customhome', loadComponent: () => import('./more.page').then((m) => m.MorePageComponent) },
        { path: '**', canMatch: [toNotFound], children: [] },
      ],
    },
  ],
};

/**
 * Declaration merging adds the flows above to the shared interface. Their types are derived from
 * the object, so a flow added there needs no second entry here.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
