/** Open missions of a store that is closed rest, and come back with it. So do visits that are planned there, unless their day has passed. */
import { type ChangesMessage, changesChannel } from '@contract/realtime';
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change, EntityInput } from '../../backend';
import { changeEach } from '../../records/change-each';
import { workOff } from '../../records/noted-work';
import { backWithStore, paused, restWithStore } from '../campaigns/pauses';
import { isPlannedVisit, plannedVisits } from './mission-place';

const CHANGES = 'closedStores';
/** By which stores come back. Those that are new have no missions yet. */
const RETURNS = ['unarchive', 'restore', 'restoreBackup'];
/** Cards stay on their board, and processes go on: other people than those of the store see to them, too. */
const OF_STORES = { type: { inq: ['mission', 'poll', 'todo', 'visit', 'service'] }, hasWorkflow: { neq: true } };

interface StoreChange extends EntityBase {
  storeRef: string;
  userRef?: string;
}

export const closedStoresModule: BackendModule = {
  name: 'closed-stores',
  start(backend) {
    backend.database.noteChanges('locations', CHANGES, noteOf);
    workOff(backend, CHANGES, 'closedStores', (change: StoreChange) => followStore(backend, change));
  },
};

function noteOf({ before, after, by }: Change): EntityInput | undefined {
  const isReturn = !before && after && RETURNS.includes(by.operation ?? '');
  const store = isReturn ? after : after ? undefined : before;
  return store && { _tenantRef: store._tenantRef, storeRef: store._id, userRef: by.userId };
}

async function followStore({ database, realtime }: Backend, { storeRef, userRef, _tenantRef }: StoreChange): Promise<void> {
  const missions = database.collection('missions');
  const isClosed = () => !database.collection('locations').get(storeRef);
  const by = { userId: userRef, operation: isClosed() ? 'pause' : 'resume' };
  const people = new Set(
    database
      .collection('user')
      .find({ locationRef: storeRef }, _tenantRef)
      .map(({ _id }) => _id),
  );
  const follow = (mission: EntityBase): EntityBase | false => {
    const { ownerRef, status, pausedStatus } = mission;
    if (typeof ownerRef === 'string') people.add(ownerRef);
    if ([status, pausedStatus].includes('finished') && !isPlannedVisit(mission)) return false;
    if (!isClosed()) return backWithStore(database, mission);
    return status === 'finished' ? { ...paused(mission), isStoreClosed: true } : restWithStore(mission);
  };
  const ofStore = { ...OF_STORES, locationRef: storeRef };
  const planned = { ...ofStore, ...plannedVisits(), status: 'finished' };
  for (const where of [{ ...ofStore, status: { neq: 'finished' } }, planned])
    await changeEach(missions, missions.parts(where, _tenantRef), by, follow);
  for (const id of people)
    realtime.publish(String(_tenantRef), changesChannel(id), { written: ['missions'] } satisfies ChangesMessage);
}
