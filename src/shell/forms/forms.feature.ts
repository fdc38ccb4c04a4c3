/** Answers requests of form fields, wherever their form is shown. */
import type { FormField } from '@models';
import type { FormDynamicDialogOptions } from '../dialogs/form-dialog-options';
import type { UsersPickerOptions } from '../dialogs/picker.flows';
import type { Feature } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';
import type { NewChoice } from './field.flows';

// prettier-ignore
const flows = {
  ...flowsOf(
    () => import('./field.flows').then((m) => m.FieldFlows),
    'computeField', 'createForField', 'previewLink', 'openBoxSession', 'readPlan', 'pickMentioned',
    'locateByNetwork', 'countSmsSegments',
  ),
  ...flowsOf(
    () => import('../dialogs/sharing.flows').then((m) => m.SharingFlows),
    'showManagePermissions', 'onManagePermissions',
  ),
};

/**
 * Each key names a request, and its handler turns the request's payload into a call on `utils`,
 * whose answer goes back unchanged. Handlers that unpack a field, such as `link`, need an object
 * and would throw on undefined. A flow's name must also be a method of the class that its import
 * in `flows` loads.
 */
export const formsFeature: Feature = {
  flows,
  hostRequests: {
    'field-computation': (utils, request: { field: FormField }) => utils.computeField(request),
    'field-autocomplete-add': (utils, request: NewChoice) => utils.createForField(request),
    'email-dialog': (utils, { item }: { item: { _downloadURL?: string; _filename?: string } }) => utils.sendFileByEmail(item),
    'link-preview': (utils, { link }: { link: string }) => utils.previewLink(link),
    'box-session': (utils, { id }: { id: string }) => utils.openBoxSession(id),
    // The request is passed on whole, so it may even be undefined: `pickMentioned` then takes {}
    // and sets no filter. An empty `otherIds` still makes a filter, unlike an absent one. The
    // answer is null when nobody was picked.
    mention: (utils, request: { otherIds?: string[] }) => utils.pickMentioned(request),
    'sms-segments-count': (utils, request: { value?: string | null; data?: object }) => utils.countSmsSegments(request),
    'ip-location': (utils) => utils.locateByNetwork(),
    'course-of-plan': (utils, { planRef }: { planRef: string }) => utils.readPlan(planRef),
    'show-entity-by-id': (utils, { entityType, entityId }: { entityType: string; entityId: string }) =>
      utils.showEntityDetailById(entityType, entityId),
    'show-document-wiki': (utils, { wikiRef }: { wikiRef: string }) => utils.showEntityDetailById('wikis', wikiRef),
    'form-dialog': (utils, request: FormDynamicDialogOptions) => utils.showFormDynamic(request),
    'user-selection': (utils, request: UsersPickerOptions) => utils.showUsersSelection(request),
  },
};

declare module '../utils/flows' {
  // Merges the flows listed above into the shared `Flows` interface. As the types come from
  // `typeof flows`, a name added there is typed here without another edit. It has to be an
  // interface, since type aliases do not merge.
  interface Flows extends FlowsIn<typeof flows> {}
}
