/**
 * A to-do ends with its last tick, which comes like any other change of a record. Then its author hears of it, and the next one comes. When
 * it is ticked a second time, nothing follows.
 */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../../backend';
import { announceDone } from './mission-notices';
import { nextOf } from './renewal';
import { mailReport } from './report';

/** The operations by which people write a record. Without a network they may make a to-do and end it before it arrives. */
export const BY_PEOPLE = ['patch', 'create', 'replace', 'replaceOrCreate'];

export const todoEndsModule: BackendModule = {
  name: 'todo-ends',
  start(backend) {
    backend.database.onChange('missions', (change) => {
      const todo = endedTodo(backend, change);
      if (todo) follow(backend, todo, change.by.userId ?? '').catch((error: unknown) => backend.app.log.error(error));
    });
  },
};

function endedTodo({ database }: Backend, { before, after, by }: Change): EntityBase | undefined {
  const isEnd = after?.['type'] === 'todo' && after['status'] === 'finished' && before?.['status'] !== 'finished';
  if (!isEnd || !BY_PEOPLE.includes(by.operation ?? '')) return undefined;
  let ends = 0;
  for (const { doc } of database.collection('missions').history(after._id))
    if (doc['status'] === 'finished' && ++ends > 1) return undefined;
  return after;
}

async function follow(backend: Backend, todo: EntityBase, userId: string): Promise<void> {
  await announceDone(backend, { userId }, todo);
  const next = nextOf(backend, todo);
  if (next.length) await backend.database.collection('missions').put(next, { userId, operation: 'next' });
  await mailReport(backend, todo);
}
