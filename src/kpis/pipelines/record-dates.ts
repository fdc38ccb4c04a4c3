import type { DatedBy } from './date-buckets';

/** The dates by which records count. All charts use the same ones, for filters, for buckets and to find the latest records. */
export const RECORD_DATES = {
  missions: { dateField: 'finishedDate', elseField: '_ect' },
  /** The answers to an open request have no date yet, so the date of their creation counts. */
  missiondatas: { dateField: 'date', elseField: '_ect' },
  lessondatas: { dateField: 'finishedDate', elseField: '_ect' },
  /** Records that were entered or imported have no date, either. */
  custommodelinstances: { dateField: 'date', elseField: '_ect' },
} satisfies Record<string, DatedBy>;
