import { AdmittedGuard, AuthGuard } from '@core/session/auth.guard';
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = {
  ...flowsOf(
    () => import('./device.flows').then((m) => m.DeviceFlows),
    ...(['toggleDarkTheme', 'toggleLowPowerMode', 'isUserUpdated'] as const),
  ),
  ...flowsOf(() => import('./environment.flows').then((m) => m.EnvironmentFlows), 'setEnvironment'),
  ...flowsOf(() => import('./terms.flows').then((m) => m.TermsFlows), 'showTermsAndConditions'),
};

/** What people do with their account and their device. */
export const accountFeature: Feature = {
  flows,
  routes: [
    {
      path: 'zendeskLogin',
      canActivate: [AuthGuard, AdmittedGuard],
      data: { doNotReuse: true, state: 'zendeskLogin' },
      loadComponent: () => import('./zendesk-login.page').then((m) => m.ZendeskLoginPageComponent),
    },
  ],
};

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
