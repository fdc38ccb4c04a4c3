/** Rows of tasks, notes and events. */
import { type DateInput, formatDate, formatPeriod, relativeTimeFromNow } from '@helpers/dates';
import { readSession } from '@helpers/host-bridge';
import { participationBadge } from '@helpers/participation';
import { userDisplayName } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import type { CardEntry, CardUser } from '../card-entry';
import { dueTag } from '../tags/due-tag';
import { otherStore } from './people-entry';
import { type MaybeText, fallbackText, linesOf, pictureOf, textOf } from './record-parts';

interface Memo {
  /**
   * `memoListEntry` uses this as its heading and takes the first item if it is a list.
   */
  _id?: string | string[];
  duedate?: DateInput | null;
  done?: number | null;
  total?: number | null;
  users?: CardUser[] | null;
}

/**
 * 3 of 3 is done and 2 of 3 is not. A missing `done` counts as 0, and a total of 0 or none means
 * not done, although 0 of 0 would pass the comparison.
 */
const isDone = ({ done, total }: Memo): boolean => Boolean(total) && (done ?? 0) >= Number(total);

/**
 * Once the memo is done its date becomes a plain date tag; until then `dueTag` decides how the
 * date looks. A memo without a due date has no tag.
 */
export const memoEntry = (memo: Memo): CardEntry => ({
  heading: fallbackText(memo),
  icon: 'todo',
  avatarFrame: 'square',
  tagElements: memo.duedate
    ? [isDone(memo) ? { innerHTML: formatDate(memo.duedate, 'L'), isDate: true } : dueTag(memo.duedate, true)]
    : [],
  usersInline: memo.users,
});

/**
 * Progress is a text such as '2/5' here, not a percentage. It is left out when the total is 0 or
 * missing.
 */
export const memoListEntry = ({ _id, done, total, users }: Memo): CardEntry => ({
  heading: textOf([_id].flat()[0]),
  icon: 'todo',
  avatarFrame: 'square',
  progress: total ? `${done ?? 0}/${total}` : undefined,
  usersInline: users,
});

export const noteEntry = (note: {
  text?: MaybeText;
  user?: CardUser | null;
  notable?: { title?: MaybeText } | null;
  notableRef?: string | null;
  date?: DateInput | null;
  /**
   * Stands in for `date` when a note has none.
   */
  _ect?: DateInput;
}): CardEntry => ({
  heading: textOf(note.text) || fallbackText(note),
  users: [note.user],
  subheadings: [...linesOf(userDisplayName(note.user)), ...otherStore(note.notable, note.notableRef)],
  date: relativeTimeFromNow(note.date ?? note._ect),
});

interface CalendarEvent {
  participantStatus?: MaybeText;
  startDate?: DateInput | null;
  endDate?: DateInput | null;
  allDay?: boolean | null;
  /**
   * The two day fields win over `startDate` and `endDate` when they are set. Each end is chosen by
   * itself, so a period can mix a day with a date.
   */
  startDay?: string | null;
  endDay?: string | null;
  address?: MaybeText;
  imageData?: unknown;
  creator?: CardUser | null;
}

export function eventEntry(event: CalendarEvent): CardEntry {
  // The badge depends on who is reading: the session's user id goes in with the event. The
  // returned title is a translation key and is translated below.
  const { title, color } = participationBadge(event, readSession<{ userId?: string }>()?.userId);
  return {
    heading: fallbackText(event),
    place: textOf(event.address),
    imgSrc: pictureOf(event.imageData),
    // An event without a picture shows the person who invites.
    ...(event.creator && !pictureOf(event.imageData) ? { users: [event.creator] } : { icon: 'calendar', avatarFrame: 'square' }),
    tagElements: [
      { innerHTML: formatPeriod(event.startDay ?? event.startDate, event.endDay ?? event.endDate, event.allDay), isDate: true },
      { innerHTML: translateKey(title), color },
    ],
  };
}
