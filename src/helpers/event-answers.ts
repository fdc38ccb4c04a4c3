/** Who comes to an event, who doesn't, and who may come. */

export type EventAnswer = 'join' | 'decline' | 'maybe';

/** The text key and the icon of each answer. */
export const EVENT_ANSWERS: Record<EventAnswer, [text: string, icon: string]> = {
  join: ['ZUVEXAPARTICIPATE', 'check'],
  decline: ['ZUVEXADECLINE', 'cross'],
  maybe: ['ZUVEXAMAYBE', 'questions'],
};
export const ANSWERS = Object.keys(EVENT_ANSWERS) as EventAnswer[];

interface Guest {
  _id?: string;
}
interface Answered<Person extends Guest = Guest> {
  eventInfo?: Partial<Record<EventAnswer, Person[]>>;
}

export const countAnswers = ({ eventInfo }: Answered, answer: EventAnswer): number => eventInfo?.[answer]?.length ?? 0;

export const hasAnswered = ({ eventInfo }: Answered, answer: EventAnswer, userId?: string | null): boolean =>
  !!eventInfo?.[answer]?.some(({ _id }) => _id === userId);

/** The event with this person's answer in place of any earlier one. */
export function withAnswer<Person extends Guest, Event extends Answered<Person>>(
  event: Event,
  answer: EventAnswer,
  user: Person,
) {
  const eventInfo = Object.fromEntries(
    ANSWERS.map((name) => {
      const others = (event.eventInfo?.[name] ?? []).filter(({ _id }) => _id !== user._id);
      return [name, name === answer ? [...others, user] : others];
    }),
  );
  return { ...event, eventInfo, participantStatus: answer };
}

/** The invited people who have not answered yet. */
export const silentGuests = ({ eventInfo }: Answered, guests: readonly string[]): string[] => {
  const answered = new Set(ANSWERS.flatMap((name) => (eventInfo?.[name] ?? []).map(({ _id }) => _id)));
  return guests.filter((id) => !answered.has(id));
};
