/** What people entered offline and the backend does not have yet. */
import type { EntityBase } from '@contract/wire';
import type { Row } from './local-records';
import { OFFLINE_PREFIX, isOfflineEntity, isOfflineId } from '../offline-id';

/**
 * What the user did to a record besides changing it. "unarchived" concerns records of an archive, "restored" versions of the
 * write history.
 */
export type Gone = 'deleted' | 'archived' | 'unarchived' | 'restored';

/** The unsent changes of one record. Every write of the broker that could not be sent adds to them. */
export interface Unsent {
  /** The fields with new values, each with the time of its last change. */
  fields: Record<string, number>;
  /**
   * Lists of ids or tags as they were before the changes. Only what was added and removed is sent, as others may change the same
   * lists.
   */
  lists?: Record<string, string[]>;
  /** The backend may not have the record, so all of it is sent. */
  isWhole?: boolean;
  /** The record no longer shows in this list, and the backend has to be told. */
  gone?: Gone;
  goneSince?: number;
  /** The record was sent before, and the answer may have got lost. */
  isTried?: boolean;
  /** `fields` as they were at the first try. Missing when a feature has changed the record since. */
  triedFields?: Record<string, number>;
  /** The addresses of files that were already sent, by their places in the record. */
  uploaded?: Record<string, unknown>;
}

/** Collections whose features send the waiting records themselves. */
const SENT_BY_FEATURES = ['missions', 'missiondatas', 'missionservices', 'lessons', 'lessondatas', 'queuesteps'];
/** Collections with the forms and courses that this waiting work needs. */
const NEEDED_BY_FEATURES = [
  ...['missiondescriptions', 'missionprogress', 'missionhistory', 'deep_learning_json_files'],
  ...['plans', 'courses'],
];
const FEATURE_LISTS: ReadonlySet<string> = new Set([...SENT_BY_FEATURES, ...NEEDED_BY_FEATURES]);

/** Whether a record may be somebody's work. When he logs out, `leftWork` decides whether it stays on the device. */
export const isKept = (list: string, entity: EntityBase, unsent?: Unsent): boolean =>
  !!unsent || isOfflineEntity(entity) || FEATURE_LISTS.has(list);

/**
 * Whether the backend has never had the record. Forms give new records their final ids before they are sent, so the id alone
 * does not tell.
 */
export const isMadeHere = ({ entity, unsent }: Pick<Row, 'entity' | 'unsent'>): boolean =>
  isOfflineEntity(entity) || (!!unsent?.isWhole && !entity._ect);

/** Whether the upload has to send a record. Drafts wait until people finish them. */
export function isWaiting(list: string, { entity, unsent }: Pick<Row, 'entity' | 'unsent'>, isSynced: boolean): boolean {
  if (!isOfflineEntity(entity)) return !!unsent;
  return (!!unsent || isSynced) && entity['status'] !== 'draft' && !SENT_BY_FEATURES.includes(list);
}

const OFFLINE_ID = new RegExp(`^${OFFLINE_PREFIX}[\\da-f]{8}(-[\\da-f]{4}){3}-[\\da-f]{12}$`);

/** Whether the record was copied on the device from one of the backend, such as a mission that was booked here offline. */
export const isTakenOver = (id: string): boolean => isOfflineId(id) && !OFFLINE_ID.test(id);

/**
 * The id that a record created offline will have at the backend. It is made from the offline id, so every try sends the same
 * one, and records can refer to each other before they are sent.
 */
export const finalIdOf = (id: string): string =>
  isOfflineId(id) ? id.slice(OFFLINE_PREFIX.length).replaceAll('-', '').slice(0, 24) : id;

/**
 * A copy in which records created offline are named by their final ids. Files and objects with a `toJSON` of their own are
 * taken over as they are.
 */
export function withFinalIds<T>(value: T): T {
  if (typeof value === 'string') return (OFFLINE_ID.test(value) ? finalIdOf(value) : value) as T;
  if (Array.isArray(value)) return value.map(withFinalIds) as T;
  if (Object.prototype.toString.call(value) !== '[object Object]' || 'toJSON' in (value as object)) return value;
  return Object.fromEntries(Object.entries(value as object).map(([name, member]) => [name, withFinalIds(member)])) as T;
}
