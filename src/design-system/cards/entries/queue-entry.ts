/** Rows of customers in the queue of a store, and of its figures. */
import { formatDate } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import type { CardAction, CardEntry } from '../card-entry';
import { getLatestWaitlistMessageDate, getWaitlistVisitTags, type VisitState, waitedText } from '../tags/visit-tags';
import { type MaybeText, textOf } from './record-parts';

type Customer = VisitState & { name?: MaybeText; position?: number | null; date?: string | Date | null };

const CALLS: Partial<Record<string, string>> = { videocall: 'VIDEOCALL', phonecall: 'PHONECALL' };

export const isNext = ({ state, position }: Customer): boolean => state === 'WAITING' && position === 1;

/** Customers can wait in a queue without giving their name. */
export const customerName = ({ name }: Pick<Customer, 'name'>): string => textOf(name) || translateKey('CUSTOMERWITHOUTNAME');

/** On the desktop the row leaves out what the table's columns show. */
export const customerEntry = (visit: Customer): CardEntry => ({
  heading: customerName(visit),
  ...(visit.state === 'WAITING' && visit.position ? { iconText: String(visit.position) } : { icon: 'user' }),
  isNext: isNext(visit),
  avatarSize: 'medium',
  ...(isWebHost()
    ? { subheadings: visit.tags?.includes('CANCELLED') ? [translateKey('CANCELLED')] : [] }
    : { subheadings: linesOf(visit), tagElements: getWaitlistVisitTags({ tags: visit.tags }) }),
});

/** "31 minutes · 2 people", and a second line with the time at which the customer was alerted. */
function linesOf({ state, date, waitlistTime, callType, partySize, messages }: Customer): string[] {
  const alerted = getLatestWaitlistMessageDate({ state, messages });
  const waited = state === 'WAITING' && waitlistTime && waitedText(waitlistTime);
  const day = state === 'COMPLETE' ? (date ?? waitlistTime) : state === 'BOOKED' && date;
  const call = CALLS[callType ?? ''];
  const facts = [
    day ? formatDate(day, 'L LT') : waited,
    call ? translateKey(call) : translateKey('PEOPLECOUNT', { smart_count: partySize ?? 1 }),
  ];
  return [
    facts.filter(Boolean).join(' · '),
    ...(alerted ? [translateKey('ALERTEDAT', { time: formatDate(alerted, 'LT') })] : []),
  ];
}

/** One figure of the queue: "Waiting 12". */
export const queueFigureEntry = (figure: {
  title?: MaybeText;
  value?: MaybeText;
  color?: MaybeText;
  action?: CardAction;
}): CardEntry => ({
  heading: textOf(figure.title),
  headingColor: textOf(figure.color) || undefined,
  progress: textOf(figure.value),
  rightAction: figure.action,
});
