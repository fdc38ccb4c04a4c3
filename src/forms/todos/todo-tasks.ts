/** A task of a to-do, and what becomes of it when somebody marks it. */
import {
  type DateInput,
  addToDate,
  dateDifference,
  formatDate,
  relativeTimeFromNow,
  startOfUnit,
} from '@design-system/foundation/helpers/dates';
import { translateKey } from '@design-system/foundation/helpers/texts';
import type { AvatarUser } from '@design-system/widgets/zux-avatar';
import type { FormField } from '@models/form-field';

interface Entry<Value> {
  value?: Value | null;
}

export type TodoPerson = AvatarUser & { _id?: string };

export interface TodoTaskEntry {
  text?: Entry<string>;
  description?: Entry<string>;
  comments?: Entry<string>;
  duedate?: Entry<DateInput>;
  hasphoto?: Entry<boolean>;
  isphotorequired?: Entry<boolean>;
  allowLibrary?: Entry<boolean>;
  /** `selfAssigned`: whoever has marked it. */
  user?: Entry<TodoPerson> & { selfAssigned?: boolean };
  /** Done, refused, or open. */
  finished?: Entry<boolean> & { date?: DateInput | null };
  imageData?: unknown;
  userComments?: string;
  /** The question from whose answer it has come. */
  field?: FormField;
  fieldValue?: unknown;
  fieldExtra?: object;
  originalFieldName?: string;
}

/** What managers write: a titled list. */
export interface TodoListValue {
  title?: string;
  values: TodoTaskEntry[];
}

/** Whoever gets the task may answer with a photo. */
export const newTask = (text = ''): TodoTaskEntry => ({
  text: { value: text },
  finished: { value: null },
  hasphoto: { value: true },
});

/** Blanks are no title, and a task without one is none. */
export const isBlankTask = ({ text }: TodoTaskEntry): boolean => !text?.value?.trim();

/** "Due in 2 days, at 18:00": days are counted as in the calendar, since the time stands beside them. */
export function dueText(due: DateInput): string {
  const now = new Date();
  const days = dateDifference(startOfUnit(due, 'day'), startOfUnit(now, 'day'), 'day');
  const date = relativeTimeFromNow(days ? addToDate(now, 'day', days) : due);
  return translateKey('ZUVEXADUEAT', { date, time: formatDate(due, 'HH:mm') });
}

interface EarlierTask {
  text?: string;
  isDone?: boolean | Entry<boolean>;
  user?: TodoPerson;
}

/** The list as it is stored now. Earlier ones had a header, and tasks that were only done or not. */
export function readTodoList(value: unknown): Partial<TodoListValue> {
  const { header, tasks, ...list } = (value ?? {}) as Partial<TodoListValue> & { header?: string; tasks?: EarlierTask[] };
  if (header === undefined && !tasks) return list;
  const values = (tasks ?? []).map(({ text, isDone, user }) => ({
    text: { value: text },
    finished: { value: isDone && typeof isDone === 'object' ? isDone.value : isDone },
    user: { value: user },
  }));
  return { title: header, values };
}

export const isOfOthers = ({ user }: TodoTaskEntry, userId?: string): boolean =>
  Boolean(user?.value?._id) && user?.value?._id !== userId;

/** Marked the same way once more, a task is open again. */
export function withState(task: TodoTaskEntry, to: boolean, me?: TodoPerson): TodoTaskEntry {
  const isTakenBack = task.finished?.value === to;
  const finished = isTakenBack ? { value: null, date: null } : { value: to, date: new Date() };
  if (isTakenBack) return { ...task, finished, user: task.user?.selfAssigned ? undefined : task.user };
  if (task.user?.value || !me) return { ...task, finished };
  const { _id, firstName, lastName, email, imageData } = me as TodoPerson & Record<string, unknown>;
  return { ...task, finished, user: { value: { _id, firstName, lastName, email, imageData } as TodoPerson, selfAssigned: true } };
}
