/** Small sets of stored values that several parts of the client share. */

/** Who can see the post of an event. Without a type, everybody can. */
export enum EventType {
  PRIVATE = 'private',
  PUBLIC = 'public',
}

/** When a post is published: at once or at its start date. */
export enum PostType {
  POSTNOW = 'postnow',
  SCHEDULE = 'schedule',
}

/** The state of a lesson in the course player. */
export enum LessonState {
  highlighted = 'highlighted',
  regular = 'regular',
  locked = 'locked',
  finished = 'finished',
}

/** The kinds of access roles. */
export const roleTypes = ['ADMIN', 'MANAGER', 'EDITOR', 'VIEWER', 'FIELD', 'STORE', 'STOREMANAGER'];
