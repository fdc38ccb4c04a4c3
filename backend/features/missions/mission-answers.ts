/** The answers to a mission: one record, a row for each photo, and the rows of its tables over datasets. */
import type { EntityBase } from '@contract/wire';
import { storedNotes } from '@helpers/stored-notes';
import type { WorkflowMission } from '@models/form-definition/workflow-place';
import type { Backend, Caller, Database, EntityInput } from '../../backend';
import { settersSince } from '../../database/setters';
import { stableId } from '../../database/ids';
import { archiveName } from '../../database/names';
import { invalid } from '../../http/errors';
import { isObject } from '../../query/paths';
import { areEqual, textsIn } from '../../query/values';
import { guarded } from '../../records/guards';
import { withReaders } from '../../rights/readers';
import { fieldsOf } from './mission-form';
import { displayNameOf } from './mission-rights';

/** Fields that are joined to answers, or that only the backend writes. */
const NOT_TAKEN = [
  ...['_id', '_acl', '_tenantRef', 'mission', 'location', 'missiondescription', 'user', 'cacheDate'],
  ...['status', 'date', 'validated', 'validatedByRef', 'score', 'extraScores', 'userRef', 'userDisplayname', 'isUncounted'],
];

/** Whether a field is an answer. A form may call its questions what it likes, but these names say what the answers belong to. */
export const isAnswer = (name: string): boolean =>
  ![...NOT_TAKEN, 'missionRef', 'missiondescriptionRef', 'locationRef'].includes(name);

export const answersOf = (database: Database, mission: EntityBase): EntityBase | undefined =>
  database.collection('missiondatas').find({ missionRef: mission._id }, mission._tenantRef)[0];

/** The record of answers with what was sent. Answers that were not sent stay: somebody else may have given them. */
export function withAnswers(
  { database }: Backend,
  caller: Caller,
  mission: EntityBase,
  sent: Record<string, unknown>,
): EntityBase {
  const before = answersOf(database, mission);
  const answers = Object.fromEntries(Object.entries(sent).filter(([name]) => !NOT_TAKEN.includes(name)));
  const about = {
    _id: before?._id ?? stableId('answers', mission._id),
    missionRef: mission._id,
    missiondescriptionRef: mission['descriptionRef'],
    locationRef: mission['locationRef'],
    address: mission['address'],
    _acl: mission._acl,
  };
  const record = guarded(database, caller, 'missiondatas', { ...before, ...answers, ...about } as EntityInput, before);
  // The author is set when the mission is finished.
  return { ...record, ...about, userRef: before?.['userRef'] } as EntityBase;
}

/** The answers with what charts want to know of a finished mission, so that they need not look it up. */
export function finishedAnswers(answers: EntityBase, mission: EntityBase): EntityBase {
  return {
    ...answers,
    status: mission['status'],
    date: mission['finishedDate'],
    userRef: mission['ownerRef'],
    userDisplayname: mission['ownerDisplayName'],
    score: mission['score'],
    extraScores: mission['extraScores'],
    validated: mission['validated'],
    validatedByRef: mission['validatedByRef'],
  };
}

/** Only the answers that the author of a request has given, without those that somebody has begun to add. */
export function onlyAsked(form: EntityBase | undefined, answers: EntityBase, asked: Record<string, unknown>): EntityBase {
  const answered = new Set(fieldsOf(form).flatMap(({ name }) => (name in asked ? [] : name)));
  return Object.fromEntries(Object.entries(answers).filter(([name]) => !answered.has(name))) as unknown as EntityBase;
}

/** A mission has no more photos: each of them becomes a record. */
const MOST_PHOTOS = 1000;

/** A record for each photo of the answers, with the same ids however often the answers are sent. */
export function photoRows(form: EntityBase | undefined, answers: EntityBase, mission: EntityBase): EntityBase[] {
  let count = 0;
  return fieldsOf(form).flatMap(({ name, title, type }) => {
    const answer = answers[name];
    if (!isObject(answer) || (type !== 'photo' && type !== 'multiphotos')) return [];
    const isMulti = Array.isArray(answer['value']);
    const addresses = (isMulti ? answer['value'] : [answer['value']]) as unknown[];
    if ((count += addresses.length) > MOST_PHOTOS) throw invalid(`A mission has ${MOST_PHOTOS} photos at most`);
    return addresses.flatMap((value, multiIndex) => {
      if (typeof value !== 'string' || !value) return [];
      const extra = (isMulti ? (answer['extraData'] as Record<string, unknown> | undefined)?.[multiIndex] : answer) ?? {};
      return {
        ...storedNotes(extra),
        comments: (extra as EntityBase)['comments'] ?? answer['comments'],
        _id: stableId('photo', answers._id, name, multiIndex, value),
        value,
        name,
        title,
        mediaType: 'photo',
        ...(isMulti && { isMulti, multiIndex }),
        ...belongingTo(mission, answers),
        missiondataRef: answers._id,
        missiondescriptionRef: mission['descriptionRef'],
        userDisplayname: mission['ownerDisplayName'],
        validated: mission['validated'],
        tags: textsIn((extra as EntityBase)['tags']),
        flagged: false,
      };
    });
  });
}

/** Who has taken the pictures of a question, where that was not whoever has done the last step of a process. */
export function photographersOf(
  database: Database,
  mission: EntityBase,
  answers: EntityBase,
  former: EntityBase | undefined,
): (name: string) => Partial<EntityBase> {
  const steps = (mission as WorkflowMission).workflowHistory ?? [];
  const doers = new Set([...steps, ...steps.flatMap(({ history }) => history?.flat() ?? [])].map(({ userRef }) => userRef));
  if (!former || doers.size < 2) return () => ({});
  const { author, setters } = settersSince(database.collection('missiondatas'), former, []);
  return (name) => {
    if (!areEqual(answers[name], former[name])) return {};
    const userRef = [...setters].find(([, own]) => own.includes(name))?.[0] ?? author;
    return userRef && doers.has(userRef) ? { userRef, userDisplayname: displayNameOf(database, userRef) } : {};
  };
}

/** Where the rows lie that a mission has added to datasets: in the archive while its answers don't count. */
export const rowsPlace = ({ isUncounted }: EntityBase): string =>
  isUncounted === true ? archiveName('custommodelinstances') : 'custommodelinstances';

/** The records that answers add to datasets: those of tables whose rows are kept there. */
export function datasetRows(
  database: Database,
  form: EntityBase | undefined,
  answers: EntityBase,
  mission: EntityBase,
): EntityBase[] {
  return fieldsOf(form).flatMap(({ name, type, collectionName }) => {
    const rows = (answers[name] as { value?: unknown } | undefined)?.value;
    if (type !== 'table' || !collectionName || !Array.isArray(rows)) return [];
    const dataset = database
      .collection('custommodels')
      .all(mission._tenantRef)
      .find((model) => model._id === collectionName || model['name'] === collectionName);
    if (!dataset) return [];
    const belonging = belongingTo(mission, answers);
    // Whoever reads the dataset finds its rows, also those from stores that he does not read.
    const shared = mission._acl ? withReaders(belonging, [], textsIn(dataset._acl?.groups.r)) : belonging;
    return rows.filter(isObject).map((row, at) => ({
      ...row,
      _id: stableId('row', answers._id, name, at),
      custommodelRef: dataset._id,
      ...shared,
      ...(mission['isUncounted'] === true && { isUncounted: true }),
    }));
  });
}

const belongingTo = (mission: EntityBase, answers: EntityBase) => ({
  missionRef: mission._id,
  locationRef: mission['locationRef'],
  address: mission['address'],
  userRef: answers['userRef'],
  date: mission['finishedDate'],
  _tenantRef: mission._tenantRef,
  _acl: mission._acl,
});
