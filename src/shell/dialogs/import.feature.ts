/*
 * Names the four import flows, which a dynamic import loads, and adds their types to the `Flows`
 * interface that is shared.
 */
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

// prettier-ignore
const flows = flowsOf(
  () => import('./import.flows').then((m) => m.ImportFlows),
  'showImportFileForm', 'importIntoList', 'afterImport', 'showMappingErrors',
);

/** Imports records from spreadsheets. */
export const importFeature: Feature = { flows };

declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
