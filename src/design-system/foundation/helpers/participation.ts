/** Whether somebody takes part in a calendar event, as title, colour and icon. */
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
/** Somebody who stands in several lists counts by the first of them. */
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
