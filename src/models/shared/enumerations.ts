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

/** A lesson as the course player shows it. */
export enum LessonState {
  highlighted = 'highlighted',
  regular = 'regular',
  locked = 'locked',
  finished = 'finished',
}

/** The kinds of access roles. */
export const roleTypes = ['ADMIN', 'MANAGER', 'EDITOR', 'VIEWER', 'FIELD', 'STORE', 'STOREMANAGER'];
