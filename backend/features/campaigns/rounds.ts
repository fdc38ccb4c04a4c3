/** When a campaign comes again, and when its missions open and are due. */
import type { MissionGenerate } from '@contract/campaigns';
import type { EntityBase } from '@contract/wire';
import { type RecurrenceValue, nextRecurrenceDate, recurrenceRoundAt } from '@helpers/recurrence';
import { clockIn, momentIn } from '@helpers/time-zones';
import { traitsOf } from '@models/form-definition/campaign-types';
import type { Change, Database } from '../../backend';
import { isObject } from '../../query/paths';
import { instantOf } from '../../query/values';

/** The next date of each campaign that comes again. It is stored apart: a campaign's last change remains that of whoever edited it. */
export const DATES = 'publicationDates';
export interface RoundDate extends EntityBase {
  /** The date counts only for the rule from which it was worked out. */
  rule: string;
  /** Nothing when the campaign has come for the last time. */
  next: Date | null;
}

export const comesAgain = ({ active, recurring, archived, recurrenceType, recurrence, ...campaign }: EntityBase): boolean =>
  Boolean(active && recurring && !archived && recurrence && recurrenceType === 'recurring') &&
  traitsOf(campaign as { type?: string }).start === 'published';

export const ruleOf = ({ recurrence }: EntityBase): string => JSON.stringify(recurrence);

export const nextDateOf = (campaign: EntityBase, now: Date): RoundDate => ({
  _id: campaign._id,
  _tenantRef: campaign._tenantRef,
  rule: ruleOf(campaign),
  next: nextRecurrenceDate(campaign['recurrence'] as RecurrenceValue, now) ?? null,
});

/** The date to store with a change of a campaign, so that no round is lost which is due before anybody looks at the calendar. */
export function dateAfter(database: Database, { before, after }: Change): RoundDate | undefined {
  if (!after || !comesAgain(after)) return undefined;
  const hasRun = before !== undefined && comesAgain(before);
  if (hasRun && ruleOf(before) === ruleOf(after)) return undefined;
  const now = new Date();
  const date = nextDateOf(after, now);
  // What was due already comes all the same.
  const due = hasRun && instantOf(database.collection(DATES).get(after._id)?.['next']);
  return due && due <= now.getTime() ? { ...date, next: new Date(due) } : date;
}

/** After an outage a round is made up for only while it is nearer than the next one: no store gets yesterday's and today's together. */
export function isTooLate({ recurrence }: EntityBase, due: Date, next: Date | null, now: Date): boolean {
  const last = Math.max(Number(due), Number(recurrenceRoundAt(recurrence as RecurrenceValue, now) ?? 0));
  return next !== null && Number(next) - Number(now) < Number(now) - last;
}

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
  const to = due.length && due.every((date) => date < now) ? recurrenceRoundAt(recurrence, now, true) : round;
  return {
    ...todo,
    duedate: move(todo['duedate'], to),
    reminderdate: move(todo['reminderdate'], to),
    values: tasks.map((task) => ({ ...task, duedate: isObject(task['duedate']) ? { value: move(task['duedate']['value'], to) } : undefined })), // prettier-ignore
  };
}
