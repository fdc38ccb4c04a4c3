/*
 * Registers the account part of the shell: its flows, two hooks for the frame, a page and a route.
 * Each `flowsOf` call pairs a dynamic import with the names of the methods offered from that
 * class, so this file refers to the flows without importing their code up front. The results are
 * spread into one object, where a name listed twice would silently take the later entry.
 */
import { settings } from '@core/platform/settings';
import { loadAhead } from '@helpers/load-ahead';
import { AdmittedGuard, AuthGuard } from '@core/session/auth.guard';
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(() => import('./device.flows').then((m) => m.DeviceFlows), 'toggleDarkTheme', 'toggleLowPowerMode', 'isUserUpdated'),
  ...flowsOf(() => import('./admin-console.flows').then((m) => m.AdminConsoleFlows), 'showConfiguration'),
  ...flowsOf(() => import('./server-picker.flows').then((m) => m.ServerPickerFlows), 'changeEnvironment'),
  ...flowsOf(() => import('./password.flows').then((m) => m.PasswordFlows), 'changePassword'),
  ...flowsOf(
    () => import('./settings.flows').then((m) => m.SettingsFlows),
    'showUserSettings',
    'showProfileEdit',
    'changeLanguage',
  ),
  ...flowsOf(
    () => import('./impersonation.flows').then((m) => m.ImpersonationFlows),
    'impersonate', 'impersonateEnd', 'watchImpersonation', 'impersonateTenantAdmin', 'impersonateTenantAdminSub', 'showTenantSelection',
  ),
  ...flowsOf(
    () => import('./live-update.flows').then((m) => m.LiveUpdateFlows),
    'liveUpdate', 'afterLiveUpdate', 'performManualUpdate',
  ),
  ...flowsOf(() => import('../dialogs/mail.flows').then((m) => m.MailFlows), 'sendFileByEmail'),
  ...flowsOf(
    () => import('../menus/create-menu.flows').then((m) => m.CreateMenuFlows),
    'onCreateCommon',
    'getCreateCommonButtons',
  ),
  ...flowsOf(() => import('./app-transition.service').then((m) => m.AppTransitionService), 'showTransitionDialog'),
  ...flowsOf(() => import('./about.flows').then((m) => m.AboutFlows), 'showAbout', 'showUserProfile'),
  ...flowsOf(() => import('./environment.flows').then((m) => m.EnvironmentFlows), 'setEnvironment'),
  ...flowsOf(() => import('./terms.flows').then((m) => m.TermsFlows), 'showTermsAndConditions'),
};

/** What people do with their account and their device. */
export const accountFeature: Feature = {
  flows,
  frame: {
    // The import sits in a function, so it starts when `loadAhead` calls it and not when this file
    // is evaluated. `watchBuilds` runs once the module has arrived.
    connect: () => loadAhead(() => import('./new-build').then((m) => m.watchBuilds())),
    // Most deployments have no earlier app, and then never load this code.
    greet: async (utils) => settings.formerAppIds.length > 0 && utils.showTransitionDialog(),
  },
  pages: [{ path: 'profile', loadComponent: () => import('./profile.page').then((m) => m.AppProfilePageComponent) }],
  routes: [
    {
      path: 'zendeskLogin',
      canActivate: [AuthGuard, AdmittedGuard],
      data: { doNotReuse: true, state: 'zendeskLogin' },
      // Both guards in `canActivate` have to pass before the router activates this page.
      loadComponent: () => import('./zendesk-login.page').then((m) => m.ZendeskLoginPageComponent),
    },
  ],
};

/**
 * Adds the names listed above to the shared `Flows` type. It has to be an interface, since
 * declarations of an interface merge across files and type aliases do not. As it is derived from
 * `typeof flows`, a new name in a `flowsOf` call needs no second entry here.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
