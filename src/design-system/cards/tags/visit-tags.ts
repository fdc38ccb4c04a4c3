/** The state of a customer's visit as tags. On the web, the table has columns for most of them. */
import { type DateInput, isDateAfter, parseDate, relativeTimeFromNow } from '@helpers/dates';
import { isWebHost } from '@helpers/device';
import { standardLanguageTag } from '@helpers/locales';
import { currentLanguageCode, translateKey, translateLabel } from '@helpers/texts';
import type { TagElement } from '../../widgets/render-tag';
import { iconTag, stateTag } from './tag-parts';

interface VisitMessage {
  type?: string | null;
  state?: string | null;
  created?: DateInput | null;
}

export interface VisitState {
  state?: string | null;
  partySize?: number | null;
  callType?: string | null;
  tags?: string[] | null;
  /** In seconds. */
  duration?: number | null;
  waitlistTime?: DateInput | null;
  messages?: VisitMessage[] | null;
}

const CALL_ICONS: Partial<Record<string, string>> = { videocall: 'videocamera', phonecall: 'phone' };
const ALERTS = ['BOOKING_REMINDER', 'NEXT', 'ALERT', 'BOOKING_ALERT'];

/** `host` is any element of the page. It decides between the layouts for web and phone; without it, that of the whole page counts. */
export function getWaitlistVisitTags(visit: VisitState, host?: Element | null): TagElement[] {
  const { state, callType, tags } = visit;
  const isPhone = !isWebHost(host);
  const callIcon = callType && CALL_ICONS[callType];
  return [
    isPhone && state && state !== 'WAITING' && state !== 'COMPLETE' && stateTag(`WAITLIST${state.toUpperCase()}`, QUIET),
    isPhone && visit.partySize && iconTag('group', 'app-color', String(visit.partySize)),
    callIcon && iconTag(callIcon, 'dark-to-light'),
    tags?.includes('CANCELLED') && stateTag('CANCELLED', 'danger-to-danger-20'),
    ...(isPhone ? timeTags(visit) : []),
  ].filter((tag): tag is TagElement => Boolean(tag));
}

const QUIET = 'stable-light-to-light-10';

function timeTags(visit: VisitState) {
  const { state, duration, waitlistTime } = visit;
  const alerted = getLatestWaitlistMessageDate(visit);
  const since = (key: string, date: DateInput): TagElement => ({
    innerHTML: `${translateLabel(key)} ${relativeTimeFromNow(date, true)}`,
    color: QUIET,
  });
  const minutes = ((duration ?? 0) / 60).toLocaleString(standardLanguageTag(currentLanguageCode()));
  return [
    state !== 'COMPLETE' && Number(duration) > 0 && iconTag('calendar', 'energized', minutes + translateKey('MINUTESABBRV')),
    state === 'WAITING' && waitlistTime && since('WAITED', waitlistTime),
    alerted && since('ZUVEXAALERTED', alerted),
  ];
}

/** The waiting time in minutes, such as "62 min". Rounded to hours, it would be too rough for a queue. */
export function waitedText(since: DateInput): string {
  const minutes = Math.max(0, Math.round((Date.now() - parseDate(since).getTime()) / 60_000));
  return minutes.toLocaleString(standardLanguageTag(currentLanguageCode())) + translateKey('MINUTESABBRV');
}

/** When somebody who still waits was alerted last. Messages that did not arrive do not count. */
export function getLatestWaitlistMessageDate({ state, messages }: VisitState): Date | undefined {
  if (state !== 'WAITING' && state !== 'BOOKED') return undefined;
  const sent = (messages ?? []).filter((alert) => alert.created && alert.state !== 'FAILED' && ALERTS.includes(alert.type ?? ''));
  const dates = sent.map(({ created }) => parseDate(created));
  return dates.reduce((latest, date) => (latest && !isDateAfter(date, latest) ? latest : date), null) ?? undefined;
}
