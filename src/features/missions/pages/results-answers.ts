/** Which answers of a finished mission are shown, in which order, and in which groups. */
import { auditTypeOf } from '@helpers/conditions/choices';
import { isDisplayOnlyField } from '@helpers/conditions/field-kinds';
import { FormFieldType } from '@helpers/field-types';
import { isEmptyValue } from '@helpers/objects';
import type { FormData, FormPage, FormQuestion } from '@forms/engine/form-options';
import type { TodoTaskEntry } from '@forms/todos/todo-tasks';
import type { Mission } from '@models/mission.model';
import type { MissionAnswer } from '@models/mission-data.model';
import type { Photo } from '@models/photo.model';

type Task = Pick<TodoTaskEntry, 'text' | 'finished' | 'userComments' | 'imageData' | 'originalFieldName'> & { todoRef?: string };
type Answer = MissionAnswer & { tasks?: Task[] };
type AuditType = 'unsatisfactory' | 'satisfactory' | 'nonapplicable';

export interface AuditGroups extends Record<AuditType, FormQuestion[]> {
  task: FormQuestion[];
}

interface ShownWhere {
  isPdf: boolean;
  hiddenFieldTypes: readonly string[];
  canAnnotate: boolean;
}

/** Fields that make no sense in print, because they play or open something. */
const NOT_ON_PAPER = ['audio', 'video', 'videoplayer', 'planassign', 'button', 'scorm', 'wiki'];
const PHOTOS = ['photo', 'multiphotos'];

const answerOf = (answers: FormData, name: string) => answers[name] as Answer | undefined;

export function shownPages(pages: readonly FormPage[], { isPdf, hiddenFieldTypes, canAnnotate }: ShownWhere): FormPage[] {
  const isShown = ({ type, showInReport, hideFromPdfReport }: FormQuestion): boolean =>
    (type !== FormFieldType.information || Boolean(showInReport)) &&
    !(isPdf && (hideFromPdfReport || NOT_ON_PAPER.includes(type ?? ''))) &&
    !hiddenFieldTypes.includes(type ?? '');
  return pages
    .map((page) => ({
      ...page,
      items: page.items
        .filter(isShown)
        .map((field) => (canAnnotate && PHOTOS.includes(field.type ?? '') ? { ...field, allowAnnotate: true } : field)),
    }))
    .filter(({ items }) => items.length);
}

/** The answers that head office has chosen to come first. Nothing if none of them was given. */
export function summaryOf(fields: readonly FormQuestion[], answers: FormData): FormQuestion[] {
  const orderOf = ({ reportOrder }: FormQuestion) => reportOrder ?? NaN;
  const chosen = fields.filter((field) => orderOf(field) >= 0).sort((one, other) => orderOf(one) - orderOf(other));
  return chosen.some((field) => isDisplayOnlyField(field) || !isEmptyValue(answerOf(answers, field.name)?.value)) ? chosen : [];
}

/**
 * Groups the answers of an audit by good and bad results. How an answer counts is noted when it is sent; until then, it may still say that of
 * the last audit.
 */
export function auditGroupsOf(fields: readonly FormQuestion[], answers: FormData, isSent = true): AuditGroups {
  const groups: AuditGroups = { task: [], unsatisfactory: [], satisfactory: [], nonapplicable: [] };
  for (const field of fields) {
    const answer = answerOf(answers, field.name);
    if (!answer) continue;
    if (tasksOf(answer).length) groups.task.push(field);
    const type = (isSent ? answer.valueType : undefined) ?? auditTypeOf(field, answer.value);
    if (type && type in groups) groups[type as AuditType].push(field);
  }
  return groups;
}

/** The tasks of an answer. Different types of fields store them in different places. */
function tasksOf({ fieldType, value, tasks }: Answer): unknown[] {
  if ((fieldType as string) === 'todo') return (value as { values?: unknown[] } | null)?.values ?? [];
  return (fieldType as string) === 'task' && Array.isArray(value) ? value : (tasks ?? []);
}

export const hasTodos = (answers: FormData): boolean =>
  Object.values(answers).some((answer) => Boolean(answer) && typeof answer === 'object' && tasksOf(answer as Answer).length > 0);

/** Replaces the tags that were sent with the photos by those of the photo records, which head office may have changed since. */
export const withTheirTags = (answered: readonly Photo[], rows: readonly Photo[]): Photo[] =>
  answered.map((photo) => ({
    ...photo,
    ...rows.find(({ name, multiIndex }) => name === photo.name && (multiIndex ?? 0) === (photo.multiIndex ?? 0)),
  }));

/** Adds to the tasks what has been done since. That is stored in the to-dos that were created from the answers, one for each person. */
export function withTodos(answers: FormData, todos: readonly Mission[]): FormData {
  const current = { ...answers };
  const seen = new Set<Task>();
  const asDone = (name: string, task: Task): Task => {
    const tasks = (latestOf(task.todoRef, todos)?.todo?.['values'] ?? []) as Task[];
    // Tasks have no ids, so they are compared by their texts. A correction may have removed some of them from the answer.
    const isSame = (other: Task) => other.originalFieldName === name && other.text?.value === task.text?.value;
    const done = tasks.find((other) => isSame(other) && !seen.has(other));
    if (!done) return task;
    seen.add(done);
    const { finished, userComments, imageData } = done;
    return { ...task, finished, userComments, imageData };
  };
  for (const [name, entry] of Object.entries(answers) as [string, Answer | null][]) {
    if (!entry || typeof entry !== 'object' || !tasksOf(entry).length) continue;
    const type = entry.fieldType as string;
    if (type === 'todo') {
      const { _id } = entry.value as { _id?: string };
      const todo = latestOf(_id, todos)?.todo;
      if (todo) current[name] = { ...entry, value: { ...todo, _id } };
      continue;
    }
    const tasks = (tasksOf(entry) as Task[]).map((task) => asDone(name, task));
    current[name] = type === 'task' ? { ...entry, value: tasks } : { ...entry, tasks };
  }
  return current;
}

/** A rejected to-do is continued in a new one: finds the last of them. */
function latestOf(id: string | undefined, todos: readonly Mission[]): Mission | undefined {
  const again = id && todos.find(({ originalId }) => originalId === id);
  return again ? latestOf(again._id, todos) : todos.find(({ _id }) => _id === id);
}
