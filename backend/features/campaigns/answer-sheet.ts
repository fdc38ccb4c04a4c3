/** The answers to a campaign as a sheet that people correct and give back. */
import { isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import { FormFieldType as T } from '@helpers/field-types';
import { stateTitle } from '@helpers/record-states';
import { validateFieldValue } from '@forms/rules/field-rules';
import { hasScoring } from '@forms/rules/scoring';
import type { FormField } from '@models/form-definition/definition';
import { isDeepStrictEqual } from 'node:util';
import type { Backend, Caller } from '../../backend';
import { type SheetColumn, sheetWords } from '../exports/cells';
import { BadCell, type Column, questionColumns } from '../imports/import-columns';
import { Sheet, type SheetFile } from '../imports/sheet';
import { correct as correctMission } from '../missions/finish';
import { isAnswer } from '../missions/mission-answers';
import { displayNameOf } from '../missions/mission-rights';
import { isObject } from '../../query/paths';
import { calculateAnew } from '../../records/calculated';
import { withRests } from '../../work/turns';

type Scored = Parameters<typeof hasScoring>[0];
type Say = (text: string) => string;

/** Who answered where and when, and what came of it. */
const toldOf = (campaign: EntityBase): string[] => [
  ...['address', 'userDisplayname', 'date'],
  ...(campaign['type'] === 'kanban' ? [] : ['validated']),
  ...(hasScoring(campaign as Scored) ? ['score'] : []),
];

/** The columns of the sheet: after those for reading only come the questions, in the words of the form. */
export const answerColumns = (campaign: EntityBase, say: Say): SheetColumn[] => [
  ...toldOf(campaign).map((name) => ({ name, field: name })),
  ...questionColumns(campaign, say),
];

/** The value of an answer. Cards of boards hold it as it is, other missions within a record. */
const answerIn = (answers: EntityBase, name: string): unknown => {
  const answer = answers[name];
  return isObject(answer) && ('value' in answer || 'fieldType' in answer) ? answer['value'] : answer;
};

/** Makes the rows of such a sheet, one for each record of answers. */
export function answerRow(backend: Backend, campaign: EntityBase): (answers: EntityBase) => EntityBase {
  const { database } = backend;
  const questions = questionColumns(campaign, String);
  const { key } = sheetWords(backend, campaign._tenantRef ?? '', campaign);
  return (answers) => {
    const { address, userDisplayname, userRef, date, score } = answers;
    const verdict = stateTitle('verdict', answers);
    return {
      _id: answers._id,
      address,
      // Older records of answers know their author by id only.
      userDisplayname: userDisplayname || (userRef ? displayNameOf(database, String(userRef)) : undefined),
      date,
      validated: verdict && key(verdict),
      score: isObject(score) ? score['value'] : score,
      ...Object.fromEntries(questions.map(({ field }) => [field, answerIn(answers, field)])),
    };
  };
}

/** Brings corrected answers in. Rows with mistakes are reported, the others are kept. */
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
  // Who works on the card of a board is one of its answers.
  const isAsked = (field: string): boolean => isAnswer(field) || (campaign['type'] === 'kanban' && field === 'user');
  const questions = questionColumns(campaign, say).filter(({ field }) => isAsked(field));
  const sheet = new Sheet(backend, caller, {
    ...file,
    collectionName: 'missiondatas',
    form: campaign,
    columns: [id, ...questions.map((column) => ({ ...column, required: false }))],
    find: (answerId) => {
      const answers = database.collection('missiondatas').get(answerId);
      return answers?.['missiondescriptionRef'] === campaign._id ? answers : undefined;
    },
    rowOf: answerRow(backend, campaign),
    told: toldOf(campaign),
  });
  if (!sheet.hasIds) return [{ row_number: 1, message: 'IMPORTNOCOLUMN', data: { column: '_id' } }];
  const errors: ImportRowError[] = [];
  const data = file.rows.slice(1);
  for await (const [at, row] of withRests(data.entries())) {
    if (!isFilled(row)) continue;
    const mistakes: BadCell[] = [];
    try {
      const { known, record } = sheet.read(row, mistakes);
      if (!known) throw new BadCell('IMPORTUNKNOWN', '_id');
      mistakes.push(...wrongIn(questions, record));
      if (!mistakes.length) await correct(backend, caller, campaign, known, record);
    } catch (error) {
      if (!(error instanceof BadCell)) throw error;
      mistakes.push(error);
    }
    for (const { key, column, value } of mistakes) errors.push({ row_number: at + 2, message: key, data: { column, value } });
    report((at + 1) / data.length);
  }
  return [...errors, ...sheet.notRead()];
}

/** Limits that the inputs of these questions have by themselves. */
const LIMITS: Partial<Record<string, Pick<FormField, 'min' | 'max'>>> = {
  [T.numberpicker]: {},
  [T.starrating]: { min: 0, max: 5 },
  [T.feedback]: { min: 1, max: 3 },
};

/** The answers that the form would not have taken. */
const wrongIn = (questions: readonly Column[], corrections: Record<string, unknown>): BadCell[] =>
  questions.flatMap(({ name, field, question }) => {
    const limits = LIMITS[question?.type ?? ''];
    const asked = limits ? { ...question!, type: T.number, min: question!.min ?? limits.min, max: question!.max ?? limits.max } : question; // prettier-ignore
    const value = corrections[field];
    const isWrong = asked && validateFieldValue(asked, { [field]: { value } }) === false;
    return isWrong ? new BadCell('IMPORTNOTALLOWED', name, [value].flat().join(', ')) : [];
  });

async function correct(
  backend: Backend,
  caller: Caller,
  campaign: EntityBase,
  answers: EntityBase,
  corrections: Record<string, unknown>,
): Promise<void> {
  const { database } = backend;
  const types = new Map(questionColumns(campaign, String).map(({ field, type }) => [field, type]));
  const isBoard = campaign['type'] === 'kanban';
  const changes = Object.entries(corrections).flatMap(([name, value]) => {
    if (isDeepStrictEqual(value, answerIn(answers, name) ?? null)) return [];
    return [[name, isBoard ? value : { fieldType: types.get(name), ...(answers[name] as object | undefined), value }]];
  });
  if (!changes.length) return;
  const by = { userId: caller.userId, operation: 'importAnswers' };
  const given: EntityBase = { ...answers, ...Object.fromEntries(changes) };
  const corrected = calculateAnew(database, campaign, given, isBoard ? '' : '.value', (name) => name in given);
  const mission = database.collection('missions').get(String(answers['missionRef']));
  if (mission?.['status'] === 'finished') await correctMission(backend, caller, mission, corrected, by.operation);
  else await database.collection('missiondatas').put([corrected], by);
}
