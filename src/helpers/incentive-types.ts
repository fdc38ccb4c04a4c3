/** The names and parts of challenges ("incentives") that records, cards, charts and the backend share. */

export enum IncentiveStatus {
  archived = 'archived',
  draft = 'draft',
  scheduled = 'scheduled',
  inProgress = 'inProgress',
  completed = 'completed',
}

export const incentiveStatusColors: Record<IncentiveStatus, string> = {
  [IncentiveStatus.draft]: 'dark',
  [IncentiveStatus.archived]: 'stable',
  [IncentiveStatus.completed]: 'app-color',
  [IncentiveStatus.inProgress]: 'info',
  [IncentiveStatus.scheduled]: 'royal',
};

export enum IncentiveType {
  competition = 'competition',
  milestones = 'milestones',
}

export enum IncentiveParticipantType {
  individual = 'individual',
  teams = 'teams',
}

export interface IncentiveParticipant {
  /** The id of a user or a group, depending on the challenge's `partType`. */
  participantRef: string;
  participant?: Record<string, unknown> | null;
  /** What the participant has sold in total; the backend adds it up. */
  sum?: number;
  /** The `id` of a target; missing in a competition. */
  target?: string | null;
}

export interface IncentiveTarget {
  id: string;
  title?: string;
  milestones?: { value: number; reward?: string }[];
}
