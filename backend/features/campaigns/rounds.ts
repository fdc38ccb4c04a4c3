/** When the missions of a campaign open and are due. */
import type { MissionGenerate } from '@contract/campaign.procedures';
import type { EntityBase } from '@contract/wire';
import { type RecurrenceValue, nextRecurrenceDate, recurrenceRoundAt } from '@design-system/foundation/helpers/recurrence';
import { clockIn, momentIn } from '@design-system/foundation/helpers/time-zones';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';

/** The dates of a mission. A recurring campaign has no fixed ones, which would be over in every later round. */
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

/** Moves the dates of a to-do into this round: what was due on the Friday of one week, at six, is due so in each week. */
function inThisRound(todo: Record<string, unknown>, recurrence: RecurrenceValue): Record<string, unknown> {
  const { timeZone } = recurrence;
  const clock = (date: Date): number => Number(timeZone ? clockIn(timeZone, date) : date);
  const now = new Date();
  const move = (date: unknown, to: Date | undefined): Date | undefined => {
    const time = instantOf(date);
    const from = time === undefined ? undefined : recurrenceRoundAt(recurrence, new Date(time));
    if (!from || !to) return undefined;
    const moved = new Date(clock(to) + clock(new Date(Number(time))) - clock(from));
    return timeZone ? momentIn(timeZone, moved) : moved;
  };
  const tasks = (Array.isArray(todo['values']) ? todo['values'] : []).filter(isObject);
  const dates = [todo['duedate'], ...tasks.map(({ duedate }) => (isObject(duedate) ? duedate['value'] : undefined))];
  const round = recurrenceRoundAt(recurrence, now);
  const due = dates.flatMap((date) => move(date, round) ?? []);
  // When a round is published by hand so late that all its due dates are over, they move on to those of the next round.
  const to = due.length && due.every((date) => date < now) ? nextRecurrenceDate(recurrence, now) : round;
  return {
    ...todo,
    duedate: move(todo['duedate'], to),
    reminderdate: move(todo['reminderdate'], to),
    values: tasks.map((task) => ({ ...task, duedate: isObject(task['duedate']) ? { value: move(task['duedate']['value'], to) } : undefined })), // prettier-ignore
  };
}
