/** Checks what staff and customers enter about a visit, before it is stored. */
import { REFUSED, VISIT_STATES, type Visit } from '@contract/waitlist';
import { FormFieldType as T } from '@helpers/field-types';
import type { CountryCode } from 'libphonenumber-js/min';
import type { Database } from '../../backend';
import { invalid } from '../../http/errors';
import { isMailAddress } from '../../outbox/mail-address';
import { positionOf } from '../../query/places';
import { datasetsExtending, fieldsOfDatasets } from '../../records/dataset-fields';
import { searchPlaces } from '../outside/place-search';
import type { QueueStore } from './queue';

/** Fields that only the backend sets, even when a dataset asks for them. */
const OWN_FIELDS = [
  ...['locationRef', 'location', 'tags', 'customerRef', 'customerProp', 'waitlistTime', 'position', 'estWaitDuration'],
  ...['originalPosition', 'originalEstWaitDuration', 'messages', 'violetId', 'basket', 'queueRef', 'callScheduleType', 'token'],
];
/** Fields that anybody may enter; datasets can add more. */
// prettier-ignore
const ENTERED = ['state', 'callType', 'partySize', 'date', 'duration', 'name', 'phone', 'email', 'type', 'language'];
const EXTENDED: unknown[] = ['WaitlistVisitCreate', 'WaitlistVisit'];
const WITH_FILES: unknown[] = [T.photo, T.multiphotos, T.signature, T.video, T.audio, T.documentuploader];
/** The longest answer to a question of the company's own, as text. */
const LONGEST_ANSWER = 5_000;
const LONGEST_TEXT = 500;
/** In seconds: a shorter booking is a mistake, such as minutes in the place of seconds. */
const SHORTEST_VISIT = 60;
const MOST_PEOPLE = 1000;
/** In metres. */
const FARTHEST_TOWN = 300_000;

export type Entered = Partial<Visit> & Record<string, unknown>;

/** Whether customers who join a queue of this company are asked for a photo, a signature or another file. */
export const asksForFiles = (database: Database, tenantId: string): boolean =>
  datasetsExtending(database, tenantId, EXTENDED).some((dataset) =>
    ((dataset['slides'] ?? []) as { items?: { type?: string }[] }[]).some(({ items }) =>
      items?.some(({ type }) => WITH_FILES.includes(type)),
    ),
  );

export async function enteredVisit(database: Database, store: QueueStore, given: Record<string, unknown>): Promise<Entered> {
  const questions = fieldsOfDatasets(database, String(store._tenantRef), (dataset) => EXTENDED.includes(dataset['extends']));
  const known = new Set([...ENTERED, ...questions.filter((name) => !OWN_FIELDS.includes(name) && !/^[_$]/.test(name))]);
  const entered = Object.fromEntries(Object.entries(given).filter(([name]) => known.has(name))) as Entered;
  for (const [name, value] of Object.entries(entered)) {
    if (JSON.stringify(value ?? null).length > LONGEST_ANSWER) throw invalid(`"${name}" is too long`);
  }
  for (const name of ['name', 'phone', 'email', 'type', 'language'] as const) {
    if (!(name in entered)) continue;
    const text: unknown = entered[name];
    if (text !== undefined && text !== null && (typeof text !== 'string' || text.length > LONGEST_TEXT))
      throw invalid(`"${name}" is no text`);
    entered[name] = ((text as string | null | undefined) ?? '').trim() || undefined;
  }
  if (entered.state !== undefined && !VISIT_STATES.includes(entered.state)) throw invalid('There is no such state');
  if (entered.callType && !['videocall', 'phonecall'].includes(entered.callType)) throw invalid('There is no such call');
  if (entered.phone) entered.phone = await internationalPhone(entered.phone, store);
  if (entered.email && !isMailAddress(entered.email)) throw invalid(REFUSED.email);
  if ('date' in entered) entered.date = dateOf(entered.date);
  return entered;
}

function dateOf(value: unknown): Date | undefined {
  if (value === undefined || value === null || value === '') return undefined;
  const date = new Date(value as string);
  if (Number.isNaN(date.getTime())) throw invalid('"date" is no date');
  return date;
}

/**
 * The visit with the fields of its state and possible numbers. Today's limits hold only for new numbers, or nobody could leave the queue.
 */
export function settled(store: QueueStore, visit: Visit, before?: Visit): Visit {
  const { date, duration, ...others } = visit;
  const partySize = visit.callType ? 1 : (visit.partySize ?? 1);
  const isPossible = Number.isInteger(partySize) && partySize >= 1 && partySize <= (store.maxPartySize || MOST_PEOPLE);
  if (!isPossible && partySize !== before?.partySize) throw invalid('This number of people is not possible');
  if (visit.state !== 'BOOKED') return { ...others, partySize, ...(date && { date, duration }) } as Visit;
  if (!date) throw invalid('A booking needs a date');
  const seconds = duration ?? (store.defaultServeDuration || 900);
  const isLongEnough = typeof seconds === 'number' && seconds >= SHORTEST_VISIT;
  if (!isLongEnough && seconds !== before?.duration) throw invalid(REFUSED.tooShort);
  return { ...others, partySize, date, duration: seconds } as Visit;
}

/** The phone number with its country. One without a country is of the country where the store is. */
async function internationalPhone(text: string, store: QueueStore): Promise<string> {
  const { parsePhoneNumberFromString: parse, getCountries } = await import('libphonenumber-js/min');
  const ofAddress = (): CountryCode | undefined => {
    const country = String(store['address'] ?? '')
      .split(',')
      .at(-1)!
      .trim()
      .toLowerCase();
    const names = ['en', 'fr'].map((language) => new Intl.DisplayNames(language, { type: 'region' }));
    return country ? getCountries().find((code) => names.some((name) => name.of(code)?.toLowerCase() === country)) : undefined;
  };
  const known = parse(String(store['contactphone'] ?? ''))?.country ?? ofAddress();
  const country = known ?? (text.startsWith('+') ? undefined : await countryAt(store['_geoloc']));
  const number = parse(text, country);
  if (!number?.isValid()) throw invalid(REFUSED.phone);
  return number.number;
}

async function countryAt(place: unknown): Promise<CountryCode | undefined> {
  const [longitude, latitude] = positionOf(place) ?? [];
  if (longitude === undefined || latitude === undefined) return undefined;
  const [town] = await searchPlaces({ near: [latitude, longitude], radius: FARTHEST_TOWN, language: 'en', limit: 1 });
  return town?.address_components?.find(({ types }) => types.includes('country'))?.short_name as CountryCode | undefined;
}
