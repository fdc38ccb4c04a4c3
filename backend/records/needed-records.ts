/** Records that others need cannot be deleted: the refusal says where they are needed. */
import type { EntityBase } from '@contract/wire';
import { getSlideFields } from '@helpers/conditions/field-value';
import type { Workflow } from '@models/form-definition/definition';
import { workSteps } from '@models/form-definition/workflow';
import type { Caller, Database, SmallName } from '../backend';
import { Refusal } from '../http/errors';
import { nameOfUser } from '../features/missions/mission-rights';
import { sayTo } from '../outbox/dictionary';
import { findNamed } from '../rights/places';
import { usesOf } from './used-by-apps';

/** Where a record is needed, by the names that people know. */
type NeededIn = (database: Database, record: EntityBase) => string[];

interface Question {
  type?: string;
  collectionName?: string;
  scorm?: { _id?: string } | null;
  catalog?: { _id?: string } | string | null;
  computation?: Source | null;
  computationRemoteField?: Source | string | null;
}
interface Source {
  selectedDescription?: { _id?: string } | null;
}

const MOST_NAMED = 5;

const NEEDED: Partial<Record<string, readonly NeededIn[]>> = {
  // Nobody would take these products off the shelf.
  aisles: [openDates],
  aclRole: [namedBy('user', 'aclRoleRef')],
  aclPermissionList: [namedBy('aclRole', 'aclPermissionListsRef')],
  catalogs: [askedFor(({ catalog }, { _id }) => idOf(catalog) === _id)],
  // Without their group, stores would be lost to the people in the group above it.
  groups: [namedBy('locations', 'group'), workFor],
  locationtypes: [namedBy('locations', 'typeRef')],
  scorms: [askedFor(({ scorm }, { _id }) => idOf(scorm) === _id)],
  custommodels: [
    usesOf,
    askedFor(
      ({ collectionName, computation, computationRemoteField: remote }, { _id, name }) =>
        (collectionName !== undefined && collectionName === name) ||
        [computation, remote].some((source) => idOf((source as Source | null)?.selectedDescription) === _id),
    ),
  ],
  // The forms of apps lie in the same collection as those of missions.
  missiondescriptions: [(database, form) => (form['type'] === 'customform' ? usesOf(database, form) : [])],
};

/** Refuses to remove records (`ids`) that are still needed. The refusal names them in the language of the caller. */
export function refuseNeeded(database: Database, caller: Caller, collectionName: string, ids: readonly string[]): void {
  const needs = NEEDED[collectionName];
  if (!needs) return;
  for (const record of ids.flatMap((id) => database.collection(collectionName).get(id) ?? [])) {
    const places = [...new Set(needs.flatMap((placesOf) => placesOf(database, record)))];
    if (!places.length) continue;
    const more = places.length > MOST_NAMED ? ` … (${places.length})` : '';
    const say = sayTo(database, caller);
    const details = { parent: say(nameOf(record)), child: places.slice(0, MOST_NAMED).map(say).join(', ') + more };
    throw new Refusal(409, 'DATASETISUSED', `It is needed: ${details.child}`, details);
  }
}

/** Each name is followed by the name of its list, because a store and its group are often called the same. */
function namedBy(collectionName: SmallName, field: string): NeededIn {
  return (database, { _id, _tenantRef }) =>
    database
      .collection(collectionName)
      .all(_tenantRef)
      .filter((record) => [record[field]].flat().includes(_id))
      .map((record) => `${nameOf(record)} (%COLLECTION${collectionName.toUpperCase()}%)`);
}

/** Campaigns, lessons and templates with a question that needs the record. Those in the archive ask nobody, and do not count. */
function askedFor(isMeant: (question: Question, record: EntityBase) => boolean): NeededIn {
  return (database, record) =>
    formsOf(database, record)
      .filter(({ slides }) => getSlideFields<Question>(slides as { items?: Question[] }[]).some((each) => isMeant(each, record)))
      .map(nameOf);
}

const formsOf = (database: Database, { _tenantRef }: EntityBase): EntityBase[] =>
  (['missiondescriptions', 'missiondescriptiontemplates'] as const).flatMap((name) => database.collection(name).all(_tenantRef));

/** The forms whose requests the group answers, or whose steps it does: nobody else would hear of them. */
function workFor(database: Database, group: EntityBase): string[] {
  const stepsOf = ({ workflow }: EntityBase) => workSteps(workflow as Workflow | undefined);
  return formsOf(database, group)
    .filter((form) =>
      [form['serviceGroups'], ...stepsOf(form).map(({ assignedToGroups }) => assignedToGroups)].flat().includes(group._id),
    )
    .map(nameOf);
}

/** The products in the aisle with dates that nobody has dealt with. */
function openDates(database: Database, { _id, _tenantRef }: EntityBase): string[] {
  return database
    .collection('productbatch')
    .find({ aisleRef: _id, archived: { neq: true } }, _tenantRef)
    .map((batch) => nameOf(findNamed(database, 'products', String(batch['productRef'])) ?? batch));
}

const idOf = (named: { _id?: string } | string | null | undefined): string | undefined =>
  typeof named === 'string' ? named : named?._id;

const nameOf = (record: EntityBase): string => String(record['title'] ?? record['name'] ?? nameOfUser(record));
