import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = {
  ...flowsOf(() => import('./form-dialog.flows').then((m) => m.FormDialogFlows), 'showFormDynamic'),
  ...flowsOf(() => import('./kept-forms').then((m) => m.KeptForms), 'tellKeptForms'),
  ...flowsOf(() => import('./code.flows').then((m) => m.CodeFlows), 'showQRCode', 'showEntityQRCode'),
};

/** The dialog with a form. It loads at the start, as the login uses it as well. */
export const formDialogFeature: Feature = {
  flows,
  frame: { greet: (utils) => utils.tellKeptForms() },
  modules: { '@app': () => import('./form-dialog.flows').then((m) => m.loadFormDialog()) },
};

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
