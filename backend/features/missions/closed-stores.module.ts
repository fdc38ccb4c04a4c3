/** Open missions of a store that is closed rest, and come back with it. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change, EntityInput } from '../../backend';
import { changeEach } from '../../records/change-each';
import { workOff } from '../../records/noted-work';
import { backWithStore, restWithStore } from '../campaigns/pauses';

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

async function followStore({ database }: Backend, { storeRef, userRef, _tenantRef }: StoreChange): Promise<void> {
  const missions = database.collection('missions');
  const isClosed = () => !database.collection('locations').get(storeRef);
  const unfinished = missions.parts({ ...OF_STORES, locationRef: storeRef, status: { neq: 'finished' } }, _tenantRef);
  const by = { userId: userRef, operation: isClosed() ? 'pause' : 'resume' };
  await changeEach(missions, unfinished, by, (mission) =>
    isClosed() ? restWithStore(mission) : backWithStore(database, mission),
  );
}
