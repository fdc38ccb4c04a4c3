/** Who comes to an event, who does not, and who may. */
import type { CalendarEvent } from '@models/calendar-event.model';
import type { User } from '@models/user.model';

export type EventAnswer = 'join' | 'decline' | 'maybe';

/** The text and the icon of each. */
export const EVENT_ANSWERS: Record<EventAnswer, [text: string, icon: string]> = {
  join: ['ZUVEXAPARTICIPATE', 'check'],
  decline: ['ZUVEXADECLINE', 'cross'],
  maybe: ['ZUVEXAMAYBE', 'questions'],
};
const NAMES = Object.keys(EVENT_ANSWERS) as EventAnswer[];

export const countAnswers = ({ eventInfo }: Pick<CalendarEvent, 'eventInfo'>, answer: EventAnswer): number =>
  eventInfo?.[answer]?.length ?? 0;

/** Each person has one answer: the last one. */
export function withAnswer<Event extends Pick<CalendarEvent, 'eventInfo'>>(event: Event, answer: EventAnswer, user: User) {
  const eventInfo = Object.fromEntries(
    NAMES.map((name) => {
      const others = (event.eventInfo?.[name] ?? []).filter(({ _id }) => _id !== user._id);
      return [name, name === answer ? [...others, user] : others];
    }),
  );
  return { ...event, eventInfo, participantStatus: answer };
}

/** Invited, and without an answer so far. */
export const silentGuests = ({ eventInfo }: Pick<CalendarEvent, 'eventInfo'>, guests: readonly string[]): string[] => {
  const answered = new Set(NAMES.flatMap((name) => (eventInfo?.[name] ?? []).map(({ _id }) => _id)));
  return guests.filter((id) => !answered.has(id));
};
