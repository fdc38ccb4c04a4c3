/** Creates to-dos from answers. The answers refer to them by ids that are made here. They are stored after the mission was sent. */
import type { MissionCreatorService, TodoAnswer, TodoTask } from '@core/services/missions/creation/mission-creator.service';
import { newObjectId } from '@helpers/ids';
import { storedNotes } from '@helpers/stored-notes';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionAnswer } from '@models/mission-data.model';

/** Creates no second to-do for an answer that has one already. Those in `unsent` are created again, because they are not stored yet. */
export function todosOfAnswers(
  creator: MissionCreatorService,
  mission: Mission,
  answers: object,
  fields: readonly FormField[],
  unsent: readonly Mission[] = [],
): Mission[] {
  const isSaved = (id?: string) => id !== undefined && !unsent.some((todo) => todo._id === id);
  const todos: Mission[] = [];
  /** Each task as it is in the answer, and as its to-do shows it. */
  const tasks: { given: TodoTask; shown: TodoTask }[] = [];
  for (const [originalFieldName, answer] of Object.entries(answers) as [string, MissionAnswer | null][]) {
    if (!answer || typeof answer !== 'object') continue;
    const { fieldType, value } = answer as { fieldType?: string; value?: unknown };
    if (fieldType === 'todo' && value && !isSaved((value as TodoAnswer)._id)) {
      const todo = creator.buildTodo(originalFieldName, { _id: newObjectId(), ...(value as TodoAnswer) }, mission);
      if (todo) (value as TodoAnswer)._id = todo._id;
      if (todo) todos.push(todo);
    }
    const isOwn = fieldType === 'task';
    const field = fields.find(({ name }) => name === originalFieldName);
    const about = { originalFieldName, ...(!isOwn && aboutAnswer(answer, field)) };
    const list = (isOwn ? value : answer.tasks) as TodoTask[] | null | undefined;
    for (const given of Array.isArray(list) ? list : [])
      if (!isSaved(given.todoRef)) tasks.push({ given, shown: { ...given, ...about, todoRef: undefined } });
  }
  const shown = tasks.map((task) => task.shown);
  const ofTasks = creator.buildTodosFromTasks(shown, mission);
  for (const { given } of tasks) given.todoRef = ofTasks.find(({ ownerRef }) => ownerRef === given.user?.value?._id)?._id;
  return [...todos, ...ofTasks];
}

/** Removes the ids of to-dos that are not stored yet: another device, on which the mission may go on, would take them for stored ones. */
export function forgetUnsent(answers: object, unsent: readonly Mission[]): void {
  const ids = new Set<string | undefined>(unsent.map(({ _id }) => _id));
  for (const answer of Object.values(answers) as (MissionAnswer | null)[]) {
    const { fieldType, value, tasks } = (answer ?? {}) as { fieldType?: string; value?: unknown; tasks?: unknown };
    const todo = fieldType === 'todo' ? (value as TodoAnswer | null) : null;
    if (todo && ids.has(todo._id)) delete todo._id;
    for (const task of [fieldType === 'task' ? value : tasks].flat() as (TodoTask | null | undefined)[])
      if (task && ids.has(task.todoRef)) delete task.todoRef;
  }
}

/** The person who gets the task also sees the question and its answer. */
function aboutAnswer(answer: MissionAnswer, field?: FormField) {
  const { value, extraData } = answer;
  const { drawings: edit, annotations: texts } = storedNotes(answer);
  const { allowAnnotate: _, ...shown } = (field ?? {}) as FormField & { allowAnnotate?: boolean };
  const fieldExtra = edit || texts ? { edit, texts } : extraData && { extraData };
  return { fieldValue: value, ...(field && { field: shown }), ...(fieldExtra && { fieldExtra }) };
}
