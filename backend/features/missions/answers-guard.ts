/** What answers say of the mission they belong to, and until when people may change them. */
import type { EntityBase } from '@contract/wire';
import { sayAsForm } from '../campaigns/same-answers';
import type { Database, EntityInput } from '../../backend';
import { stableId } from '../../database/ids';
import { forbidden, invalid } from '../../http/errors';
import { isObject } from '../../query/paths';
import type { Entry, Guard } from '../../records/entry';
import { findForm } from './mission-form';
import { keptMissionOf } from '../../rights/rights';
import { businessCard } from '../../rights/visible-part';
import { isOfEverybody, mayJudge } from './mission-rights';
import { guardNamed } from './report-guard';

export const answersGuard: Guard = {
  idOf: idOfAnswers,
  settled: [keepSent],
  kept: [belongToMission, keepTime, sayRightly, guardNamed],
};

const missionOf = (database: Database, { missionRef }: EntityInput): EntityBase | undefined =>
  database.collection('missions').get(String(missionRef));

/** The id of a mission's answers: there is one record for each mission, even when several are sent at once. */
function idOfAnswers(database: Database, answers: EntityInput): string | undefined {
  const mission = missionOf(database, answers);
  if (!mission) return undefined;
  return (
    database.collection('missiondatas').find({ missionRef: mission._id }, mission._tenantRef)[0]?._id ??
    stableId('answers', mission._id)
  );
}

/** Answers to a finished mission stay as sent: the score was made of them, and others act on them. Procedures correct them. */
function keepSent({ database, record, before }: Entry): void {
  const mission = before && keptMissionOf(database, before);
  if (mission?.['status'] !== 'finished' || isOfEverybody(mission)) return;
  for (const name of Object.keys({ ...before, ...record })) record[name] = before![name];
}

/** Answers count for the campaign, the store and the owner of their mission, whatever they say of themselves. */
function belongToMission({ database, caller, record, before }: Entry): void {
  if (before) return;
  const mission = missionOf(database, record);
  if (mission?._tenantRef !== record._tenantRef) throw forbidden('Answers belong to a mission');
  const _id = idOfAnswers(database, record);
  if (record._id !== undefined && record._id !== _id) throw invalid('Answers have the id that follows from their mission');
  const { descriptionRef: missiondescriptionRef, locationRef, ownerRef } = mission!;
  Object.assign(record, { _id, missiondescriptionRef, locationRef });
  if (!mayJudge(caller, mission) && !isCard(database, record)) record['userRef'] = ownerRef ?? caller.userId;
}

/** The bearer of a link does not see how long others have worked on the answers, and so tells of his own time alone. */
function keepTime({ caller, record, before }: Entry): void {
  const known = Number(before?.['_duration']);
  if (caller.link && known > 0) record['_duration'] = Math.max(known, Number(record['_duration']) || 0);
}

function sayRightly({ database, record }: Entry): void {
  Object.assign(record, sayAsForm(database, withNamed(record), findForm(database, record['missiondescriptionRef'])));
}

/** Cuts the people whom answers name down to their business cards: everybody who reads the answers reads these. */
export function withNamed<Answers extends object>(answers: Answers): Answers {
  const cardOf = (user: unknown): unknown => (isObject(user) ? businessCard(user as EntityBase) : user);
  const named = Object.entries(answers).flatMap(([name, answer]) => {
    if (!isObject(answer) || answer['fieldType'] !== 'user') return [];
    const { value } = answer;
    return [[name, { ...answer, value: Array.isArray(value) ? value.map(cardOf) : cardOf(value) }]];
  });
  return { ...answers, ...Object.fromEntries(named) };
}

/** Whether the caller may judge the work: a mission, its answers and its photos are judged together. */
export function mayJudgeWork({ database, caller, collectionName, record, before }: Entry): boolean {
  const about = before ?? record;
  const mission = collectionName === 'missions' ? about : missionOf(database, about);
  return mayJudge(caller, mission) || (collectionName === 'missiondatas' && isCard(database, record));
}

/** Whether these are the answers on a card of a board. They belong to everybody who works on the board, and nobody judges them. */
function isCard(database: Database, answers: EntityInput): boolean {
  const mission = missionOf(database, answers);
  return mission?.['type'] === 'kanban' && findForm(database, mission['descriptionRef'])?.['type'] === 'kanban';
}
