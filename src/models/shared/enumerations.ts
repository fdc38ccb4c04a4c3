/** Small sets of stored words that several areas share. */

/** Who sees an event post; one without a type is public. */
export enum EventType {
  PRIVATE = 'private',
  PUBLIC = 'public',
}

/** When a post is published: at once or at its start date. */
export enum PostType {
  POSTNOW = 'postnow',
  SCHEDULE = 'schedule',
}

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

/** A lesson as the course player shows it. */
export enum LessonState {
  highlighted = 'highlighted',
  regular = 'regular',
  locked = 'locked',
  finished = 'finished',
}

/** The kinds of access roles. */
export const roleTypes = ['ADMIN', 'MANAGER', 'EDITOR', 'VIEWER', 'FIELD', 'STORE', 'STOREMANAGER'];
