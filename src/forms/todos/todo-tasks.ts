/** The tasks of a to-do, and what changes when somebody marks one as done or refused. */
import { type DateInput, dateDifference, formatDate, startOfUnit } from '@helpers/dates';
import { dictionaryOf, standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey } from '@helpers/texts';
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
  /** The person who does the task. `selfAssigned` means that nobody was chosen for it, and this person has marked it. */
  user?: Entry<TodoPerson> & { selfAssigned?: boolean };
  /** True for done, false for refused, null for open. */
  finished?: Entry<boolean> & { date?: DateInput | null };
  imageData?: unknown;
  userComments?: string;
  /** The question from whose answer the task was made. */
  field?: FormField;
  fieldValue?: unknown;
  fieldExtra?: object;
  originalFieldName?: string;
}

/** The answer of a to-do list: its title and tasks. */
export interface TodoListValue {
  title?: string;
  values: TodoTaskEntry[];
}

/** A new open task, which may be answered with a photo. */
export const newTask = (text = ''): TodoTaskEntry => ({
  text: { value: text },
  finished: { value: null },
  hasphoto: { value: true },
});

/** Whether a task has no text besides spaces. Such tasks are not saved. */
export const isBlankTask = ({ text }: TodoTaskEntry): boolean => !text?.value?.trim();

/** For example "Due tomorrow, at 18:00". It counts calendar days instead of hours, because the time is shown as well. */
export function dueText(due: DateInput): string {
  const days = dateDifference(startOfUnit(due, 'day'), startOfUnit(new Date(), 'day'), 'day') ?? 0;
  const date = new Intl.RelativeTimeFormat(standardLanguageTag(dictionaryOf(currentLanguageCode())), { numeric: 'auto' }).format(
    days,
    'day',
  );
  return translateKey('ZUVEXADUEAT', { date, time: formatDate(due, 'HH:mm') });
}

interface EarlierTask {
  text?: string;
  isDone?: boolean | Entry<boolean>;
  user?: TodoPerson;
}

/** Reads a stored list. Older lists have `header` and `tasks` instead of `title` and `values`, with simpler tasks. */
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

/** A task that nobody was given is for the owner of the to-do, or for all where it has none. */
export function isOfOthers({ user }: TodoTaskEntry, userId?: string, ownerRef?: string | null): boolean {
  const doer = user?.value?._id ?? ownerRef;
  return Boolean(doer) && doer !== userId;
}

/** Marks a task as done or refused. If it has this mark already, it is open again. */
export function withState(task: TodoTaskEntry, to: boolean, me?: TodoPerson): TodoTaskEntry {
  const isTakenBack = task.finished?.value === to;
  const finished = isTakenBack ? { value: null, date: null } : { value: to, date: new Date() };
  if (isTakenBack) return { ...task, finished, user: task.user?.selfAssigned ? undefined : task.user };
  if (task.user?.value || !me) return { ...task, finished };
  const { _id, firstName, lastName, email, imageData } = me as TodoPerson & Record<string, unknown>;
  return { ...task, finished, user: { value: { _id, firstName, lastName, email, imageData } as TodoPerson, selfAssigned: true } };
}
