import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

const flows = {
  ...flowsOf(() => import('./form-dialog.flows').then((m) => m.FormDialogFlows), 'showFormDynamic'),
  ...flowsOf(() => import('./kept-forms').then((m) => m.KeptForms), 'tellKeptForms'),
  ...flowsOf(() => import('./code.flows').then((m) => m.CodeFlows), 'showQRCode', 'showEntityQRCode'),
};

/** The form in a dialog. The login asks by it, too, so it comes with the start. */
export const formDialogFeature: Feature = {
  flows,
  frame: { greet: (utils) => utils.tellKeptForms() },
  modules: { '@app': () => import('./form-dialog.flows').then((m) => m.loadFormDialog()) },
};

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
