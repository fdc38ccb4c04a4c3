/*
 * Registers the pages of the incentives and tells the shell how to open a record of that
 * collection. Pages and flows are behind dynamic imports, so their code loads on demand. The
 * methods named in `flows` are the ones that the record openers call on `utils`, and the module
 * declaration at the end gives those calls their types.
 */
import { runtime } from '@core/platform/runtime';
import type { Incentive } from '@models/incentive.model';
import { type Feature, pageOf } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./incentive.flows').then((m) => m.IncentiveFlows),
  'showIncentiveDetail', 'showIncentiveById', 'showIncentiveSubmissions',
);

/** Incentives: rewards for sales. */
export const incentivesFeature: Feature = {
  flows,
  pages: [
    {
      path: 'incentives',
      loadComponent: pageOf(
        () => import('./incentives-manager.page').then((m) => m.IncentivesManagerPageComponent),
        () => import('./incentives.page').then((m) => m.IncentivesPageComponent),
      ),
    },
    {
      path: 'incentive',
      canMatch: [() => runtime.layout !== 'mobile'],
      // The mobile layout does not match this route, as the detail is a modal there.
      loadComponent: () => import('./incentive-detail.web').then((m) => m.IncentiveDetailWebPageComponent),
    },
  ],
  recordOpeners: {
    incentives: {
      open: (utils, incentive: Incentive) => utils.showIncentiveDetail(incentive),
      openById: (utils, id) => utils.showIncentiveById(id),
    },
  },
};

declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
