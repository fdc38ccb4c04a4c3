/** The answers to a campaign as a sheet that people correct and give back. */
import { isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import { hasScoring } from '@forms/rules/scoring';
import { isDeepStrictEqual } from 'node:util';
import type { Backend, Caller, Database } from '../backend';
import { type SheetColumn, sheetWords } from '../exports/cells';
import { BadCell, type Column, questionColumns } from '../imports/import-columns';
import { Sheet, type SheetFile } from '../imports/sheet';
import { displayNameOf } from '../missions/mission-rights';
import { scoresOf } from '../missions/mission-scores';
import { isObject } from '../query/paths';

type Scored = Parameters<typeof hasScoring>[0];
type Say = (text: string) => string;

/** By the words of the form, behind whose answers these are. */
export const answerColumns = (campaign: EntityBase, say: Say): SheetColumn[] => [
  ...['address', 'userDisplayname', 'date', ...(hasScoring(campaign as Scored) ? ['score'] : [])].map((name) => ({
    name,
    field: name,
  })),
  ...questionColumns(campaign, say),
];

/** Cards of boards hold their answers as they are. */
const answerIn = (answers: EntityBase, name: string): unknown => {
  const answer = answers[name];
  return isObject(answer) && ('value' in answer || 'fieldType' in answer) ? answer['value'] : answer;
};

/** What such a sheet says of each answer. */
export function answerRow(database: Database, campaign: EntityBase): (answers: EntityBase) => EntityBase {
  const questions = questionColumns(campaign, String);
  return (answers) => {
    const { address, userDisplayname, userRef, date, score } = answers;
    return {
      _id: answers._id,
      address,
      // Older answers know their author by id only.
      userDisplayname: userDisplayname || (userRef ? displayNameOf(database, String(userRef)) : undefined),
      date,
      score: isObject(score) ? score['value'] : score,
      ...Object.fromEntries(questions.map(({ field }) => [field, answerIn(answers, field)])),
    };
  };
}

/** Bad rows are named, the others stay. */
export async function importAnswers(
  backend: Backend,
  caller: Caller,
  campaign: EntityBase,
  file: SheetFile,
  report: (part: number) => void,
): Promise<ImportRowError[]> {
  const { database } = backend;
  const { say } = sheetWords(backend, caller.tenantId, campaign);
  const id: Column = { name: '_id', field: '_id', type: 'text' };
  const sheet = new Sheet(backend, caller, {
    ...file,
    collectionName: 'missiondatas',
    form: campaign,
    columns: [id, ...questionColumns(campaign, say).map((column) => ({ ...column, required: false }))],
    find: (answerId) => {
      const answers = database.collection('missiondatas').get(answerId);
      return answers?.['missiondescriptionRef'] === campaign._id ? answers : undefined;
    },
    rowOf: answerRow(database, campaign),
  });
  if (!sheet.hasIds) return [{ row_number: 1, message: 'IMPORTNOCOLUMN', data: { column: '_id' } }];
  const errors: ImportRowError[] = [];
  const data = file.rows.slice(1);
  for (const [at, row] of data.entries()) {
    if (!isFilled(row)) continue;
    try {
      const { known, record } = sheet.read(row);
      if (!known) throw new BadCell('IMPORTUNKNOWN', '_id');
      await correct(database, caller, campaign, known, record);
    } catch (error) {
      if (!(error instanceof BadCell)) throw error;
      errors.push({ row_number: at + 2, message: error.key, data: { column: error.column, value: error.value } });
    }
    report((at + 1) / data.length);
    // Others are answered meanwhile.
    if (at % 100 === 99) await new Promise(setImmediate);
  }
  return [...errors, ...sheet.notRead()];
}

async function correct(
  database: Database,
  caller: Caller,
  campaign: EntityBase,
  answers: EntityBase,
  corrections: Record<string, unknown>,
): Promise<void> {
  const types = new Map(questionColumns(campaign, String).map(({ field, type }) => [field, type]));
  const changes = Object.entries(corrections).flatMap(([name, value]) => {
    if (isDeepStrictEqual(value, answerIn(answers, name) ?? null)) return [];
    const isBoard = campaign['type'] === 'kanban';
    return [[name, isBoard ? value : { fieldType: types.get(name), ...(answers[name] as object | undefined), value }]];
  });
  if (!changes.length) return;
  const by = { userId: caller.userId, operation: 'importAnswers' };
  const corrected = { ...answers, ...Object.fromEntries(changes) } as EntityBase;
  const mission = database.collection('missions').get(String(answers['missionRef']));
  if (mission?.['status'] === 'finished' && hasScoring(campaign as Scored)) {
    // The verdict of whoever has judged it stays.
    const { score, extraScores } = scoresOf(database, caller, mission, corrected);
    Object.assign(corrected, { score, extraScores });
    await database.collection('missions').put([{ ...mission, score, extraScores }], by);
  }
  await database.collection('missiondatas').put([corrected], by);
}
