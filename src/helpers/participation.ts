/** The title, colour and icon that say whether somebody takes part in a calendar event. */
export interface ParticipationBadge {
  title: string;
  color: string;
  iconName: string;
}

const BADGES = {
  join: { title: 'ZUVEXAPARTICIPATING', color: 'success', iconName: 'check' },
  decline: { title: 'ZUVEXADECLINED', color: 'danger', iconName: 'cross' },
  maybe: { title: 'ZUVEXAMAYBE', color: 'stable', iconName: 'help' },
  notanswered: { title: 'ZUVEXANOTANSWERED', color: 'energized', iconName: 'warning' },
} satisfies Record<string, ParticipationBadge>;

export type ParticipationStatus = keyof typeof BADGES;
/** For a person who is in several lists, the first one counts. */
const STATUSES = Object.keys(BADGES) as ParticipationStatus[];

interface ParticipationEvent {
  participantStatus?: string | null;
  eventInfo?: Partial<Record<ParticipationStatus, { _id?: string }[] | null>> | null;
}

export function participationBadge(event: ParticipationEvent, userId?: string | null): ParticipationBadge {
  const listed = userId && STATUSES.find((status) => event.eventInfo?.[status]?.some(({ _id }) => _id === userId));
  const status = event.participantStatus || listed || 'notanswered';
  return BADGES[status as ParticipationStatus] ?? BADGES.notanswered;
}
