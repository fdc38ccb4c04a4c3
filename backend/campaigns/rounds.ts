/** When the missions of a campaign open and are due. */
import type { MissionGenerate } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { type RecurrenceValue, lastRecurrenceDate } from '@design-system/foundation/helpers/recurrence';
import { isObject } from '../query/paths';
import { instantOf } from '../query/values';

const MINUTE = 60_000;

/** What comes again has no date of its own, which would be over in every later round. */
export function datesOfRound(campaign: EntityBase, settings: MissionGenerate): Record<string, unknown> {
  const isRound = campaign['recurrenceType'] === 'recurring';
  const dates = isRound
    ? {}
    : {
        duedate: campaign['duedate'] ?? undefined,
        validFrom: settings['validFrom'] ?? undefined,
        validUntil: settings['validUntil'] ?? undefined,
      };
  const given = settings['todo'] ?? campaign['todo'];
  if (campaign['type'] !== 'todo' || !isObject(given)) return dates;
  const todo = isRound ? inThisRound(given, campaign['recurrence'] as RecurrenceValue) : given;
  return { ...dates, todo, duedate: todo['duedate'] ?? undefined };
}

/** A task that was due on the Friday of one week is due on that of each week. */
function inThisRound(todo: Record<string, unknown>, recurrence: RecurrenceValue): Record<string, unknown> {
  const now = Math.floor(Date.now() / MINUTE) * MINUTE;
  const moved = (date: unknown): Date | undefined => {
    const time = instantOf(date);
    const round = time === undefined ? undefined : lastRecurrenceDate(recurrence, new Date(time));
    return round && new Date(now + Number(time) - round.getTime());
  };
  const tasks = (Array.isArray(todo['values']) ? todo['values'] : []).filter(isObject);
  return {
    ...todo,
    duedate: moved(todo['duedate']),
    reminderdate: moved(todo['reminderdate']),
    values: tasks.map((task) => ({ ...task, duedate: isObject(task['duedate']) ? { value: moved(task['duedate']['value']) } : undefined })), // prettier-ignore
  };
}
