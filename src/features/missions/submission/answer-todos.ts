/** The to-dos that follow from answers. They have ids which the answers keep, and are saved when the mission has arrived. */
import type { MissionCreatorService, TodoAnswer, TodoTask } from '@core/services/missions/creation/mission-creator.service';
import { newObjectId } from '@design-system/foundation/helpers/ids';
import { storedNotes } from '@design-system/foundation/helpers/stored-notes';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionAnswer } from '@models/mission-data.model';

/** Those in `unsent` were made before, and are not saved yet. */
export function todosOfAnswers(
  creator: MissionCreatorService,
  mission: Mission,
  answers: object,
  fields: readonly FormField[],
  unsent: readonly Mission[] = [],
): Mission[] {
  const isSaved = ({ _id }: TodoAnswer) => _id !== undefined && !unsent.some((todo) => todo._id === _id);
  const todos: Mission[] = [];
  const tasks: TodoTask[] = [];
  for (const [originalFieldName, answer] of Object.entries(answers) as [string, MissionAnswer | null][]) {
    if (!answer || typeof answer !== 'object') continue;
    const { fieldType, value } = answer as { fieldType?: string; value?: unknown };
    if (fieldType === 'todo' && value && !isSaved(value as TodoAnswer)) {
      const todo = creator.buildTodo(originalFieldName, { _id: newObjectId(), ...(value as TodoAnswer) }, mission);
      if (todo) (value as TodoAnswer)._id = todo._id;
      if (todo) todos.push(todo);
    }
    if (fieldType === 'task' && Array.isArray(value)) tasks.push(...withName(value as TodoTask[], originalFieldName));
    else if (Array.isArray(answer.tasks)) {
      const about = aboutAnswer(
        answer,
        fields.find(({ name }) => name === originalFieldName),
      );
      tasks.push(...withName(answer.tasks as TodoTask[], originalFieldName).map((task) => ({ ...task, ...about })));
    }
  }
  return [...todos, ...creator.buildTodosFromTasks(tasks, mission)];
}

const withName = (tasks: readonly TodoTask[], originalFieldName: string): TodoTask[] =>
  tasks.map((task) => ({ ...task, originalFieldName }));

/** Whoever gets the task sees the question with its answer. */
function aboutAnswer(answer: MissionAnswer, field?: FormField) {
  const { value, extraData } = answer;
  const { drawings: edit, annotations: texts } = storedNotes(answer);
  const { allowAnnotate: _, ...shown } = (field ?? {}) as FormField & { allowAnnotate?: boolean };
  const fieldExtra = edit || texts ? { edit, texts } : extraData;
  return { fieldValue: value, ...(field && { field: shown }), ...(fieldExtra && { fieldExtra }) };
}
