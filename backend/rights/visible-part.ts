/** The part of a readable record that somebody sees, and can search. */
import { PERSONAL_FIELDS } from '@contract/personal-fields';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { parseCollectionName } from '../database/names';
import { fieldPicker } from '../query/fields';
import { withNamesOnly } from './chosen-records';
import { publicPart } from './public-links';
import { hasPermission } from '@contract/permissions';
import { mayWrite } from './rights';

const PERSONAL: Record<string, readonly string[]> = {
  // The ranking needs the courses of all people, but not what each has said of his.
  courses: ['ratingComment', 'scormRegistrations'],
  user: PERSONAL_FIELDS,
};

/** The fields of a person that everybody sees who may read a record with his name. */
export const businessCard = fieldPicker(['_id', 'firstName', 'lastName', 'imageData']);

/** These hold whole records of chosen people and stores, and other answers may copy parts of them. */
const WITH_ANSWERS = ['missions', 'missiondatas'];

type Show = (record: EntityBase) => EntityBase;

/** Hides the score of a store from people who may not see scores, wherever they read the store. */
function storePart({ isAdmin, link, roles }: Caller): Show | undefined {
  if (isAdmin || link || hasPermission(roles, 'canViewHealthscore')) return undefined;
  return (store) => {
    const { healthscore, ...others } = (store['kpiData'] ?? {}) as Record<string, unknown>;
    return healthscore === undefined ? store : { ...store, kpiData: others };
  };
}

/** A notification names many people, and only once: whoever reads it gets it. Each reads of himself alone. */
const ownNotice =
  ({ userId, isAdmin }: Caller): Show =>
  (notice) => {
    const all = notice._acl?.groups.r ?? [];
    if (isAdmin) return { ...notice, recipientsRef: all };
    const own = all.includes(userId) ? [userId] : [];
    return { ...notice, recipientsRef: own, _acl: { groups: { r: own, w: [] }, creator: notice._acl?.creator ?? null } };
  };

/** Answers what cuts a record down; nothing where people see whole records. `name` may be that of an archive. */
export function visiblePart(database: Database, caller: Caller, name: string): Show | undefined {
  const { base: collectionName, kind } = parseCollectionName(name);
  // Of people who have left, colleagues need the name that stands under their work.
  if (kind === 'archive' && collectionName === 'user' && !caller.isAdmin) return businessCard;
  if (collectionName === 'locations' && !caller.link) return storePart(caller);
  if (caller.link && WITH_ANSWERS.includes(collectionName)) {
    const show = publicPart(caller, collectionName, database);
    return (record) => withNamesOnly(database, show?.(record) ?? record);
  }
  if (collectionName === 'notifications' && !caller.link) return ownNotice(caller);
  const personal = PERSONAL[collectionName];
  if (!personal || caller.isAdmin || caller.link) return publicPart(caller, collectionName, database);
  return (record) => {
    if (!personal.some((field) => field in record) || mayWrite(database, caller, collectionName, record)) return record;
    return Object.fromEntries(Object.entries(record).filter(([name]) => !personal.includes(name))) as EntityBase;
  };
}
