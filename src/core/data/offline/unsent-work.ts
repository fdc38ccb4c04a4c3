/** What people entered offline and the backend does not have yet. */
import type { EntityBase } from '@contract/wire';
import type { Row } from './local-records';
import { OFFLINE_PREFIX, isOfflineEntity, isOfflineId } from '../offline-id';

/** What became of it. Records of an archive are taken back, and versions of the write history restored. */
export type Gone = 'deleted' | 'archived' | 'unarchived' | 'restored';

/** The journal of one record. Every write of the broker that could not be sent adds to it. */
export interface Unsent {
  /** The fields that have new values, each with the time of its last change. */
  fields: Record<string, number>;
  /** The whole record is sent, since the backend may not have it. */
  isWhole?: boolean;
  /** The record is gone from this list, and the backend has to be told. */
  gone?: Gone;
  goneSince?: number;
  /** It was sent before, and the answer may have been lost. */
  isTried?: boolean;
  /** The fields as they were at the first try, unless a feature has changed the record since. */
  triedFields?: Record<string, number>;
  /** Addresses of those of its files that are sent already, by their places in the record. */
  uploaded?: Record<string, unknown>;
}

/** Their features send what waits in them. */
const SENT_BY_FEATURES = ['missions', 'missiondatas', 'missionservices', 'lessons', 'lessondatas', 'queuesteps'];
/** The forms and courses that this work belongs to. */
const NEEDED_BY_FEATURES = [
  ...['missiondescriptions', 'missionprogress', 'missionhistory', 'deep_learning_json_files'],
  ...['plans', 'courses'],
];
const FEATURE_LISTS: ReadonlySet<string> = new Set([...SENT_BY_FEATURES, ...NEEDED_BY_FEATURES]);

/** Whether a record outlasts the logout of its user. */
export const isKept = (list: string, entity: EntityBase, unsent?: Unsent): boolean =>
  !!unsent || isOfflineEntity(entity) || FEATURE_LISTS.has(list);

/**
 * Whether the backend has never told of a record. Forms give new records their final ids before these are sent, so the id
 * alone does not say it.
 */
export const isMadeHere = ({ entity, unsent }: Pick<Row, 'entity' | 'unsent'>): boolean =>
  isOfflineEntity(entity) || (!!unsent?.isWhole && !entity._ect);

/** Whether the upload has to send a record. Drafts wait until they are finished. */
export function isWaiting(list: string, { entity, unsent }: Pick<Row, 'entity' | 'unsent'>, isSynced: boolean): boolean {
  if (!isOfflineEntity(entity)) return !!unsent;
  return (!!unsent || isSynced) && entity['status'] !== 'draft' && !SENT_BY_FEATURES.includes(list);
}

const OFFLINE_ID = new RegExp(`^${OFFLINE_PREFIX}[\\da-f]{8}(-[\\da-f]{4}){3}-[\\da-f]{12}$`);

/** Taken over on the device from a record that the backend has, such as a mission that was booked here. */
export const isTakenOver = (id: string): boolean => isOfflineId(id) && !OFFLINE_ID.test(id);

/**
 * The id that a record created offline has at the backend. It follows from the offline id: every try sends the same one,
 * and records can name each other before they are sent.
 */
export const finalIdOf = (id: string): string =>
  isOfflineId(id) ? id.slice(OFFLINE_PREFIX.length).replaceAll('-', '').slice(0, 24) : id;

/**
 * A copy that names records created offline by the ids that they have at the backend. Files are not copied, nor is what
 * has a form of its own for the wire.
 */
export function withFinalIds<T>(value: T): T {
  if (typeof value === 'string') return (OFFLINE_ID.test(value) ? finalIdOf(value) : value) as T;
  if (Array.isArray(value)) return value.map(withFinalIds) as T;
  if (Object.prototype.toString.call(value) !== '[object Object]' || 'toJSON' in (value as object)) return value;
  return Object.fromEntries(Object.entries(value as object).map(([name, member]) => [name, withFinalIds(member)])) as T;
}
