/**
 * What the backend does unasked, and how often. Nothing begins at midnight itself: what belongs to a day, in the store's own time, is done at
 * the first look after it. So `shelf` closes the day of each aisle, and `scores` leave out what was done too long ago.
 */
const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

interface Times {
  every: number;
  /** Otherwise the first look comes after the same time as all others. */
  firstAfter?: number;
}

export const TIMETABLE = {
  /** Rounds of campaigns begin, and planned missions open. */
  calendar: { every: 30 * SECOND },
  /** Planned posts come out. */
  posts: { every: SECOND },
  /** Planned notifications go out. */
  notifications: { every: SECOND },
  /** What people open daily is counted after a start, and kept for the next one. Whoever was waiting for the start comes first. */
  census: { every: MINUTE, firstAfter: 5 * SECOND },
  /** Mails leave, also those that the mail server has refused before. */
  mails: { every: SECOND },
  /** Customers are reminded of their bookings, and visits end that nobody has closed. */
  queues: { every: MINUTE },
  /** The aisles get the figures of the days before. */
  shelf: { every: 10 * MINUTE, firstAfter: 30 * SECOND },
  /** Stores in which something has happened get new figures. */
  figures: { every: 3 * SECOND },
  /** All stores get new ones, since scores change with the days. */
  scores: { every: HOUR, firstAfter: MINUTE },
  /** Live videos end that nobody sends any more. */
  liveVideos: { every: SECOND },
  /** Recordings of calls end that get no more pictures. */
  recordings: { every: 15 * SECOND },
  /** Whoever watches a live video, or follows messages, is asked for a sign of life. */
  signsOfLife: { every: 7 * SECOND },
  signsOfViewers: { every: 4 * SECOND },
  /** Connections close whose session is over or whose rights are gone. */
  rights: { every: 30 * SECOND },
  /** Records get the readers of what they belong to, where a restart has interrupted that. */
  readers: { every: 10 * MINUTE, firstAfter: SECOND },
  /** Records get what they copy from others, where a restart has interrupted that. */
  copies: { every: 10 * MINUTE, firstAfter: SECOND },
  /** Missions rest or go on with their store, where a restart has interrupted that. */
  closedStores: { every: 10 * MINUTE, firstAfter: SECOND },
  /** Answers that don't count are marked, where a restart has interrupted that. */
  uncounted: { every: 10 * MINUTE, firstAfter: SECOND },
  /** Answers get the words of their forms, where a restart has interrupted that. */
  forms: { every: 10 * MINUTE, firstAfter: SECOND },
  /** Files go that nothing names any more. */
  deletedFiles: { every: MINUTE },
  /** Files go that are kept for a day only. */
  filesOfADay: { every: HOUR, firstAfter: 6 * MINUTE },
  /** Administrators are warned before the disk is full. */
  disk: { every: HOUR, firstAfter: 5 * MINUTE },
  /** Companies whose last backup is twelve hours old get a new one. */
  backups: { every: HOUR, firstAfter: MINUTE },
  /** What was kept of deleted people is forgotten. */
  deletedPeople: { every: 24 * HOUR, firstAfter: 5 * MINUTE },
  /** The outbox forgets what is old. */
  outbox: { every: HOUR },
  /** The numbers of calls are written down. */
  callCounters: { every: 30 * SECOND },
} satisfies Record<string, Times>;

export type Clock = keyof typeof TIMETABLE;
export const timesOf = (clock: Clock): Times => TIMETABLE[clock];
