/** Tells customers by text message or mail how their visit stands. */
import type { AlertType, Visit, VisitMessage } from '@contract/waitlist';
import type { Backend } from '../../backend';
import { wordsFor } from '../../outbox/dictionary';
import { clockOf } from '../stores/store-clock';
import { placeOf, type QueueStore } from './queue';
import { visitAddress } from './visit-links';

export type Channel = 'SMS' | 'EMAIL';

const SWITCHES: Record<'queue' | 'booking', Record<Channel, string>> = {
  queue: { SMS: 'smsAlertActive', EMAIL: 'emailAlertActive' },
  booking: { SMS: 'smsBookingAlertActive', EMAIL: 'emailBookingAlertActive' },
};
const TEXTS: Record<AlertType, string> = {
  ALERT: '%WAITLISTMESSAGEALERT%',
  NEXT: '%WAITLISTMESSAGENEXT%',
  BOOKING_ALERT: '%WAITLISTMESSAGEBOOKING%',
  BOOKING_REMINDER: '%WAITLISTMESSAGEREMINDER%',
};

/** Texts for customers who are called, and stay at home. */
const CALL_TEXTS: Record<AlertType, string> = {
  ALERT: '%WAITLISTMESSAGECALLSOON%',
  NEXT: '%WAITLISTMESSAGECALLSOON%',
  BOOKING_ALERT: '%WAITLISTMESSAGECALLBOOKING%',
  BOOKING_REMINDER: '%WAITLISTMESSAGECALLREMINDER%',
};

function textFor({ callType, state }: Visit, type: AlertType): string {
  if (!callType) return TEXTS[type];
  return state === 'SERVING' ? '%WAITLISTMESSAGECALLNOW%' : CALL_TEXTS[type];
}

/**
 * How the store notifies this customer. For a call its caller can choose the way (`wanted`), whatever the store has set. A customer
 * who has left no address for that way is notified by the other one.
 */
export function channelsOf(store: QueueStore, visit: Visit, wanted?: Channel | null): Channel[] {
  const switches = SWITCHES[visit.state === 'BOOKED' ? 'booking' : 'queue'];
  const hasAddress = { SMS: Boolean(visit.phone), EMAIL: Boolean(visit.email) };
  const known = (['SMS', 'EMAIL'] as const).filter((channel) => hasAddress[channel]);
  if (wanted) return known.includes(wanted) ? [wanted] : known;
  return known.filter((channel) => store[switches[channel]] === true);
}

const LONGEST_NAME = 40;

/** The name of a customer as a message may show it. Anybody can enter a name, so it must hold no address and no phone number. */
const asName = (text: string): string =>
  text
    .replace(/[^\p{L}\p{M}\d .'’-]/gu, ' ')
    .replace(/\d(?:[ .'’-]*\d){3,}/g, '')
    .replace(/\.(?=\S)/g, '. ')
    .replace(/\s+/g, ' ')
    .slice(0, LONGEST_NAME)
    .trim();

/** Sends the messages, and answers what the visit notes about them. */
export async function sendAlert(
  backend: Backend,
  store: QueueStore,
  visit: Visit,
  { type, channels, visits }: { type: AlertType; channels: readonly Channel[]; visits: readonly Visit[] },
): Promise<VisitMessage> {
  const message: VisitMessage = { type, created: new Date().toISOString() };
  if (!channels.length) return { ...message, state: 'FAILED' };
  const language = visit.language?.slice(0, 2) ?? 'en';
  const { position, estWaitDuration } = placeOf(store, visit, visits);
  const date = clockOf(store).at(new Date(visit.date ?? Date.now()));
  const locale = language === 'fr' ? 'fr' : 'en-GB';
  const params = {
    name: asName(visit.name ?? ''),
    store: store['publicTitle'] || store['title'] || '',
    position,
    minutes: Math.round(estWaitDuration / 60),
    day: new Intl.DateTimeFormat(locale, { weekday: 'long', day: 'numeric', month: 'long' }).format(date),
    time: new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' }).format(date),
  };
  const tenantId = String(store._tenantRef);
  const say = wordsFor(backend, tenantId, language);
  const named = say(textFor(visit, type), params);
  // Without a name, the text would begin with the comma behind it.
  const text = named.replace(/^, (\p{L})/u, (_, first: string) => first.toUpperCase());
  try {
    const storeLinks = typeof store['waitlistUrl'] === 'string' ? [store['waitlistUrl']] : [];
    // A customer answers a video call on the page of his visit.
    const links = visit.callType === 'videocall' ? [await visitAddress(backend, visit)] : storeLinks;
    const title = String(params.store);
    const mail = { title, body: text, actionURL: links[0], actionText: say('%ZUVEXAOPEN%') };
    for (const channel of channels) {
      await backend.outbox.send({
        ...(channel === 'SMS'
          ? { kind: 'sms', to: [visit.phone!], content: text }
          : { kind: 'mail', to: [visit.email!], content: mail }),
        subject: title,
        links,
        tenantId,
      });
    }
    return message;
  } catch {
    return { ...message, state: 'FAILED' };
  }
}
