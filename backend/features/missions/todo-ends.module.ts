/**
 * A to-do ends with its last tick, which comes like any other change of a record. Then its author hears of it, and the next one comes. When
 * it is ticked a second time, nothing follows.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { withRests } from '../../work/turns';
import { announceDone } from './mission-notices';
import { nextOf } from './renewal';
import { mailReport } from './report';

/** The operations by which people write a record. Without a network they may make a to-do and end it before it arrives. */
export const BY_PEOPLE = ['patch', 'create', 'replace', 'replaceOrCreate'];

export const todoEndsModule: BackendModule = {
  name: 'todo-ends',
  start(backend) {
    backend.database.onChange('missions', (change) => {
      if (isEnd(change))
        follow(backend, change.after!, change.by.userId ?? '').catch((error: unknown) => backend.app.log.error(error));
    });
  },
};

const isEnd = ({ before, after, by }: Change): boolean =>
  after?.['type'] === 'todo' &&
  after['status'] === 'finished' &&
  before?.['status'] !== 'finished' &&
  BY_PEOPLE.includes(by.operation ?? '');

/** Somebody may have changed a long to-do a thousand times: others are answered while its versions are read. */
async function hasEndedBefore({ database }: Backend, { _id }: EntityBase): Promise<boolean> {
  let ends = 0;
  for await (const { doc } of withRests(database.collection('missions').history(_id)))
    if (doc['status'] === 'finished' && ++ends > 1) return true;
  return false;
}

async function follow(backend: Backend, todo: EntityBase, userId: string): Promise<void> {
  if (await hasEndedBefore(backend, todo)) return;
  await announceDone(backend, { userId }, todo);
  const next = nextOf(backend, todo);
  if (next.length) await backend.database.collection('missions').put(next, { userId, operation: 'next' });
  await mailReport(backend, todo);
}
