/** Lists in dialogs, pickers, and the requests that lists and cards send to the application. */
import type { EntityBase } from '@contract/wire';
import type { GridQueryRequest } from '@grid/state/grid-types';
import type { Feature, RecordOpener } from '../utils/feature';
import { type FlowsIn, flowsOf } from '../utils/flows';

// prettier-ignore
const flows = {
  ...flowsOf(() => import('./list.flows').then((m) => m.ListFlows), 'getGridQuery', 'getByIds', 'getEntity', 'translateText'),
  ...flowsOf(
    () => import('../dialogs/grid-dialog.flows').then((m) => m.GridDialogFlows),
    'showEntityGrid', 'showGridModalFromFrame',
  ),
  ...flowsOf(
    () => import('../dialogs/entity.flows').then((m) => m.EntityFlows),
    'showRecordById', 'showEntityTimeline', 'onUpdateEntity', 'entityDeleteUpdate',
  ),
  ...flowsOf(
    () => import('../dialogs/picker.flows').then((m) => m.PickerFlows),
    'showUserSelection', 'showUsersSelection', 'showUsersReadonly', 'getLocationRef', 'getLocationsRefs',
  ),
  ...flowsOf(() => import('../people/people.flows').then((m) => m.PeopleDetailFlows), 'showUserDetail', 'showEntityActionPage'),
};

/**
 * Opens users in their own detail view, whether the whole record or only its id is at hand. Both
 * ways end in `showUserDetail`; only `open` passes a `userHandler` on.
 */
const userOpener: RecordOpener = {
  open: (utils, user: EntityBase, host, userHandler) => utils.showUserDetail(user, host, userHandler),
  // The id comes after the spread, so it wins over an `_id` in `user`. When `user` is undefined,
  // the spread adds nothing and the view gets just { _id }.
  openById: (utils, _id, user: object | undefined, host) => utils.showUserDetail({ ...user, _id }, host),
};

/**
 * Joins the flows with the requests that call them. 'user' and 'users' share one opener, so either
 * collection name works. `showConfiguration`, `showEntityDetail` and `showEntityDetailById` are
 * not among the flows above, so `utils` must get them elsewhere.
 */
export const gridFeature: Feature = {
  flows,
  recordOpeners: { user: userOpener, users: userOpener },
  hostRequests: {
    'grid-query': (utils, request: GridQueryRequest) => utils.getGridQuery(request),
    'get-by-ids': (utils, request: { collectionName: string; ids: string[] }) => utils.getByIds(request),
    'entity-detail': (utils, request: { collectionName: string; id: string }) => utils.getEntity(request),
    'fill-list': (utils, { collectionName }: { collectionName: string }) => utils.showConfiguration(collectionName),
    'translate-text': (utils, request: { text: string; userLanguage: string }) => utils.translateText(request),
    'user-detail': (utils, { user }: { user: unknown }) => utils.showEntityDetail('user', user),
    'user-detail-id': (utils, { id }: { id: string }) => utils.showEntityDetailById('user', id),
  },
};

/**
 * Affects types only: each name listed in `flows` becomes known on `Flows`, so a new flow needs no
 * second declaration here.
 */
declare module '../utils/flows' {
  interface Flows extends FlowsIn<typeof flows> {}
}
