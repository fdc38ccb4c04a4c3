/** A to-do ends with its last tick, which comes like any other change of a record. Ticked anew, it has ended before. */
import type { EntityBase } from '@contract/wire';
import type { Backend, BackendModule, Change } from '../backend';
import { nextOf } from './renewal';
import { mailReport } from './report';

/** On a phone without a network somebody may make a to-do and do it, before it arrives. Copies and imports end nothing. */
const BY_PEOPLE = ['patch', 'create', 'replace', 'replaceOrCreate'];

export const todoEndsModule: BackendModule = {
  name: 'todo-ends',
  start(backend) {
    backend.database.onChange('missions', (change) => {
      const todo = endedTodo(backend, change);
      if (todo) follow(backend, todo, change.by.userId).catch((error: unknown) => backend.app.log.error(error));
    });
  },
};

function endedTodo({ database }: Backend, { before, after, by }: Change): EntityBase | undefined {
  const isEnd = after?.['type'] === 'todo' && after['status'] === 'finished' && before?.['status'] !== 'finished';
  if (!isEnd || !BY_PEOPLE.includes(by.operation ?? '')) return undefined;
  const [, ...earlier] = database.collection('missions').history(after._id);
  return earlier.some(({ doc }) => doc['status'] === 'finished') ? undefined : after;
}

async function follow(backend: Backend, todo: EntityBase, userId?: string): Promise<void> {
  const next = nextOf(backend, todo);
  if (next.length) await backend.database.collection('missions').put(next, { userId, operation: 'next' });
  await mailReport(backend, todo);
}
