import type { DatedBy } from './date-buckets';

/** By which date records count, whoever draws them: in filters, in buckets, and for what is the latest. */
export const RECORD_DATES = {
  missions: { dateField: 'finishedDate', elseField: '_ect' },
  /** Answers to a request that is still open have no date of their own. */
  missiondatas: { dateField: 'date', elseField: '_ect' },
  lessondatas: { dateField: 'finishedDate', elseField: '_ect' },
  /** Nor have records that somebody has written or imported. */
  custommodelinstances: { dateField: 'date', elseField: '_ect' },
} satisfies Record<string, DatedBy>;
