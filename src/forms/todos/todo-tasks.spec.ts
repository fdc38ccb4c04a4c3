/*
 * Tries out the pure functions behind a to-do's tasks with plain objects, without rendering an
 * element. The cases cover setting and undoing a mark, the percentage of finished tasks, whose
 * task it is, and reading the older stored form.
 */
import { todoProgress } from '@models/shared/todo-progress';
import { type TodoTaskEntry, isOfOthers, readTodoList, withState } from './todo-tasks';

const me = { _id: 'me', firstName: 'Ann' };

// The first three expectations build on one task without a person, so marking it also makes `me`
// its doer.
it('opens a task again that is marked the same way, and lets go who had taken it by that', () => {
  const done = withState({ text: { value: 'Paint' } }, true, me);
  expect(done).toMatchObject({ finished: { value: true }, user: { value: { _id: 'me' }, selfAssigned: true } });
  // Going from done to refused is a new mark and not an undo, so the person stays.
  expect(withState(done, false, me)).toMatchObject({ finished: { value: false }, user: { selfAssigned: true } });
  expect(withState(done, true, me)).toMatchObject({ finished: { value: null }, user: undefined });
  // This person was chosen and has no `selfAssigned`, so undoing the mark must keep the very same
  // `user` object.
  const given: TodoTaskEntry = { user: { value: me }, finished: { value: true } };
  expect(withState(given, true, me).user).toBe(given.user);
});

it('counts what is done', () => {
  const [done, open] = [{ finished: { value: true } }, { finished: { value: null } }];
  // An empty list counts as 0, and one task of three gives 33, without decimals.
  expect([todoProgress([]), todoProgress([done, open, open]), todoProgress([done])]).toEqual([0, 33, 100]);
});

it.each([
  ['of nobody', {}, undefined, false],
  ['of nobody, in my to-do', {}, 'me', false],
  ['of nobody, in the to-do of a colleague', {}, 'you', true],
  ['of mine, in the to-do of a colleague', { user: { value: me } }, 'you', false],
  ['of a colleague, in my to-do', { user: { value: { _id: 'you' } } }, 'me', true],
])('a task %s', (_, task, ownerRef, expected) => {
  // The task's own person goes before `ownerRef`; with neither of them the task is nobody else's.
  expect(isOfOthers(task, 'me', ownerRef)).toBe(expected);
});

it('reads lists as they were stored earlier', () => {
  const tasks = [
    { text: 'a', isDone: true },
    { text: 'b', isDone: { value: true } },
    { text: 'c', isDone: { value: false } },
  ];
  // `isDone` was stored as a plain boolean or inside an object, and both have to end up in
  // `finished.value`.
  const { title, values = [] } = readTodoList({ header: 'Old', tasks });
  expect([title, ...values.map(({ finished }) => finished?.value)]).toEqual(['Old', true, true, false]);
});
