import type { CustomDataRequest } from '@forms/app/custom-data';
import type { FieldRequest } from '@forms/app/field-data.service';
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('../utils/outcome.flows').then((m) => m.OutcomeFlows),
    'showResultDialog', 'showGenericError', 'showGenericArchivingError', 'tellUncaught',
  ),
  ...flowsOf(() => import('./form-dialog.flows').then((m) => m.FormDialogFlows), 'showFormDynamic'),
  ...flowsOf(
    () => import('@forms/app/field-data.service').then((m) => m.FieldDataService),
    'fetchFieldData', 'fetchCustomFieldData',
  ),
  ...flowsOf(() => import('./kept-forms').then((m) => m.KeptForms), 'tellKeptForms'),
  ...flowsOf(() => import('./code.flows').then((m) => m.CodeFlows), 'showQRCode', 'showEntityQRCode'),
};

/** The dialog with a form, and messages about failures. They load at the start, as the login uses them as well. */
export const formDialogFeature: Feature = {
  flows,
  frame: { greet: (utils) => utils.tellKeptForms() },
  hostRequests: {
    'field-fetch-data': (utils, request: FieldRequest) => utils.fetchFieldData(request),
    'field-fetch-custom-data': (utils, request: CustomDataRequest) => utils.fetchCustomFieldData(request),
  },
  modules: { '@app': () => import('./form-dialog.flows').then((m) => m.loadFormDialog()) },
};

/**
 * Adds the types derived from `flows` to the shared `Flows` interface, so the lists above are the
 * single place to edit. It has no effect at runtime.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
