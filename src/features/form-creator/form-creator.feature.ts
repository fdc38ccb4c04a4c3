/*
 * Gathers flow names in one object, with a dynamic import for each group, so the code behind them
 * is not imported statically here. The feature hands out that object, and its scan code passes the
 * scanned id to one of these flows.
 */
import type { Feature } from '@shell/utils/feature';
import { type FlowsIn, flowsOf } from '@shell/utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./form-creator.flows').then((m) => m.FormCreatorFlows),
    'showFormCreator', 'showFormCreatorPipe', 'showFormCreatorTemplate', 'showFormCreatorCustomModel',
    'showFormCreatorLivePreview', 'showFormCreatorTodo', 'createSubtitleFiles', 'showCourseTranslator',
  ),
  ...flowsOf(() => import('./dataset-appearance.flows').then((m) => m.DatasetAppearanceFlows), 'showCustomModelAppearance'),
  ...flowsOf(() => import('./dataset-field.flows').then((m) => m.DatasetFieldFlows), 'showCustomModelField'),
  ...flowsOf(() => import('./live-form.flows').then((m) => m.LiveFormFlows), 'onShowFormCreatorLive'),
};

/** Head office designs forms. */
export const formCreatorFeature: Feature = {
  flows,
  scanCodes: { formcreator: (utils, { id }) => utils.onShowFormCreatorLive(id) },
};

/**
 * Derives the shared interface from `flows`, so a name added above is typed without a second list.
 */
declare module '@shell/utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
