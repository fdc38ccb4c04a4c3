/**
 * Merges the tasks of a to-do on which several people work, some of them offline for hours. Each sends the tasks as they stand on his
 * device, and in `changedFrom` as he had found them: only what he has changed is taken. `earlierComments` are the comments that he has
 * written to each task since then and replaced again: one of them may have arrived.
 */
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../../backend';
import { isObject } from '../../query/paths';
import { areEqual, instantOf, textsIn } from '../../query/values';
import type { Entry } from '../../records/entry';
import { doneAt } from './done-at';
import { checkMeantFor, displayNameOf, isOfAnother } from './mission-rights';

type Task = Record<string, unknown>;

const NOBODYS = { ownerRef: undefined, ownerDisplayName: undefined, isOwnedSinceEnd: undefined };

const tasksOf = (value: unknown): Task[] => (Array.isArray(value) ? value.map((task) => (isObject(task) ? task : {})) : []);
const stateOf = (task: Task): Task => (isObject(task['finished']) ? task['finished'] : {});

export function withTicks(database: Database, caller: Caller, before: EntityBase, after: EntityInput): EntityInput {
  const { changedFrom, earlierComments, ...todo } = isObject(after['todo']) ? after['todo'] : {};
  const isHelper = !caller.isAdmin && helpsIn(before, caller);
  // A helper says nothing of the to-do itself: neither that it is over nor that it rests.
  if (!Array.isArray(changedFrom)) return isHelper ? { ...before } : after;
  const isTheirs =
    [before['ownerRef'], before['creatorRef']].includes(caller.userId) || peopleOfTasks(before['todo']).includes(caller.userId);
  if (!isTheirs) checkMeantFor(database, caller, before);
  const stored = isObject(before['todo']) ? before['todo']['values'] : [];
  const own = Array.isArray(earlierComments) ? (earlierComments as unknown[]) : [];
  const merged = mergeTasks(tasksOf(stored), tasksOf(todo['values']), tasksOf(changedFrom), own);
  const values = isHelper ? tasksOf(stored).map((task, at) => (isGivenTo(task, caller) ? merged[at]! : task)) : merged;
  const done = values.filter((task) => stateOf(task)['value'] === true).length;
  const isDone = values.length > 0 && done === values.length;
  const wasDone = before['status'] === 'finished';
  return {
    ...after,
    // The page may have known another date.
    todo: { ...todo, duedate: isObject(before['todo']) ? before['todo']['duedate'] : undefined, values },
    progress: { value: values.length ? Math.floor((100 * done) / values.length) : 0 },
    status: isDone ? 'finished' : null,
    finishedDate: isDone ? ((wasDone ? before['finishedDate'] : undefined) ?? doneAt(database, caller, before)) : null,
    ...(isDone && !wasDone && { ownerDisplayName: displayNameOf(database, caller.userId) }),
    // A to-do without an owner belongs to whoever has ended it, and to nobody again when somebody takes a tick back.
    ...(isDone && !before['ownerRef'] && { ownerRef: caller.userId, isOwnedSinceEnd: true }),
    ...(!isDone && before['isOwnedSinceEnd'] === true && NOBODYS),
  };
}

/** Tasks keep their places; new ones are added at the end. One that is there already, since only the answer was lost, is known by its id. */
export function mergeTasks(
  stored: readonly Task[],
  own: readonly Task[],
  opened: readonly Task[],
  earlierComments: readonly unknown[] = [],
): Task[] {
  const added = own.slice(opened.length);
  const isSame = (one: Task) => (other: Task) => one['_id'] !== undefined && one['_id'] === other['_id'];
  const merged = stored.map((task, at) => {
    if (own[at] && opened[at]) return mergeTask(task, own[at], opened[at], earlierComments[at]);
    const again = added.findIndex(isSame(task));
    return again < 0 ? task : mergeTask(task, added[again]!, {}, earlierComments[opened.length + again]);
  });
  return [...merged, ...added.filter((task) => !stored.some(isSame(task)))];
}

function mergeTask(stored: Task, own: Task, opened: Task, earlierComments: unknown): Task {
  const isChanged = (name: string): boolean => !areEqual(own[name], opened[name]);
  const names = [...new Set([...Object.keys(own), ...Object.keys(opened)])].filter(isChanged);
  const changes: Task = Object.fromEntries(names.map((name) => [name, own[name]]));
  // When two people have ticked a task, the later tick counts, together with its person.
  const isOutdated =
    'finished' in changes && !areEqual(stored['finished'], opened['finished']) && markedAt(stored) > markedAt(own);
  if (isOutdated) {
    delete changes['finished'];
    delete changes['user'];
  }
  const [theirs, mine] = [stored['userComments'], changes['userComments']];
  const isOwn = Array.isArray(earlierComments) && earlierComments.includes(theirs);
  if (typeof theirs === 'string' && typeof mine === 'string' && theirs && !isOwn && !areEqual(theirs, opened['userComments'])) {
    changes['userComments'] = theirs.includes(mine) ? theirs : `${theirs}\n${mine}`;
  }
  return { ...stored, ...changes };
}

/** What people do with the tasks of others. */
const OF_DOERS = ['finished', 'imageData', 'userComments'];
/** Whether nobody else was chosen for the task: whoever ticks it takes it, and gives it back with the tick. */
const isFree = ({ user }: Task): boolean => !isObject(user) || user['selfAssigned'] === true;

/**
 * The to-do of somebody else, with what was done in it. Its words, and who does what, stay as its author has written them. Colleagues may
 * get its report, too.
 */
export function withDeeds(todo: unknown, sent: unknown): unknown {
  if (!isObject(todo) || !isObject(sent)) return todo;
  const own = tasksOf(sent['values']);
  const values = tasksOf(todo['values']).map((task, at) => {
    const done = own[at];
    if (!done) return task;
    const names = isFree(task) && isFree(done) ? [...OF_DOERS, 'user'] : OF_DOERS;
    return { ...task, ...Object.fromEntries(names.map((name) => [name, done[name]])) };
  });
  return { ...todo, values, ...('notificationemail' in sent && { notificationemail: sent['notificationemail'] }) };
}

const doerOf = (task: Task): unknown =>
  isObject(task['user']) && isObject(task['user']['value']) && !isFree(task) ? task['user']['value']['_id'] : undefined;
const isGivenTo = (task: Task, { userId }: Pick<Caller, 'userId'>): boolean => doerOf(task) === userId;

/** The people to whom somebody has given tasks. */
export const peopleOfTasks = (todo: unknown): string[] =>
  textsIn(tasksOf(isObject(todo) ? todo['values'] : undefined).map(doerOf));

/** Whether somebody was given a task in the to-do of somebody else: there he does his part, and nothing else. */
export const helpsIn = (mission: EntityBase, caller: Pick<Caller, 'userId'>): boolean =>
  mission['type'] === 'todo' &&
  mission['status'] !== 'archived' &&
  mission['isOwnedSinceEnd'] !== true &&
  isOfAnother(caller, mission) &&
  (mission['creatorRef'] ?? mission._acl?.creator) !== caller.userId &&
  peopleOfTasks(mission['todo']).includes(caller.userId);

/** The to-do with what is still to be done open to all where it was for people who have left. */
export function withoutLeft(database: Database, todo: unknown): unknown {
  if (!isObject(todo)) return todo;
  const isLeft = ({ user, ...task }: Task): boolean =>
    stateOf(task)['value'] !== true &&
    isObject(user) &&
    isObject(user['value']) &&
    !database.collection('user').get(String(user['value']['_id']));
  return { ...todo, values: tasksOf(todo['values']).map((task) => (isLeft(task) ? { ...task, user: undefined } : task)) };
}

const isMarked = (task: Task): boolean => typeof stateOf(task)['value'] === 'boolean';

/** Whether somebody has begun with the tasks. */
export const hasTicks = (todo: unknown): boolean => isObject(todo) && tasksOf(todo['values']).some(isMarked);

/** When the first open task is due. */
function firstDue(todo: unknown): unknown {
  const open = tasksOf(isObject(todo) ? todo['values'] : undefined).filter((task) => !isMarked(task));
  const dates = open.map(({ duedate }) => (isObject(duedate) ? duedate['value'] : undefined)).filter((date) => instantOf(date));
  return dates.sort((one, other) => instantOf(one)! - instantOf(other)!)[0];
}

/** A to-do without a date of its own is due with its first open task. */
export function followTasks({ record, before }: Entry): void {
  if (record['type'] !== 'todo') return;
  const isOfTasks = !before || instantOf(before['duedate']) === instantOf(firstDue(before['todo']));
  if (isOfTasks && instantOf(record['duedate']) === instantOf(before?.['duedate']))
    record['duedate'] = firstDue(record['todo']) ?? record['duedate'];
}

const markedAt = (task: Task): number => instantOf(stateOf(task)['date']) ?? 0;
