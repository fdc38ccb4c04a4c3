/**
 * The answers to a campaign as a sheet that people correct and give back. What they left alone stays as it is, whatever it
 * looks like there; what they changed is read by the kind of its question.
 */
import { type SheetRow, isFilled } from '@contract/sheet-rows';
import type { EntityBase, ImportRowError } from '@contract/wire';
import { optionText } from '@design-system/foundation/helpers/conditions/choices';
import { isDisplayOnlyField } from '@design-system/foundation/helpers/conditions/field-kinds';
import { FormFieldType as T } from '@design-system/foundation/helpers/field-types';
import { hasScoring } from '@forms/rules/scoring';
import { optionsOf } from '@models/form-definition/options';
import type { FormField } from '@models/form-definition/definition';
import { mapTexts } from '@design-system/foundation/helpers/objects';
import { isDeepStrictEqual } from 'node:util';
import type { Backend, Caller, Database } from '../backend';
import { storedText } from '../exports/spreadsheet';
import { BadCell, listOf, valueOf } from '../imports/import-columns';
import { fieldsOf } from '../missions/mission-answers';
import { scoresOf } from '../missions/mission-scores';
import { type Say, sayIn } from '../outbox/dictionary';
import { isObject } from '../query/paths';

interface Column {
  name: string;
  title: string;
  /** Missing for what only tells whose answers these are. */
  field?: FormField;
  /** In the language in which the form was written. */
  say: Say;
}

/** Sheets take no more in one cell. */
const LONGEST = 32_000;
const TEXTS: (string | undefined)[] = [T.text, T.textarea, T.email, T.inttel, T.url, T.barcode];
const NUMBERS: (string | undefined)[] = [T.number, T.numberpicker, T.starrating, T.feedback];
const DATES: (string | undefined)[] = [T.date, T.datetime, T.time];
const YES_OR_NO: (string | undefined)[] = [T.toggle, T.checkbox];
const ONE_OF: (string | undefined)[] = [T.select, T.selectbuttons, T.selectimage];
const SOME_OF: (string | undefined)[] = [T.selectmulti, T.selectbuttonsmulti, T.ranking];

/** By the words of the form. */
export function answerColumns(database: Database, campaign: EntityBase): Column[] {
  const say = sayIn(database, campaign._tenantRef, String(campaign['baseLanguage'] ?? 'en'));
  const questions = (fieldsOf(campaign) as FormField[]).filter((field) => !isDisplayOnlyField(field));
  return [
    ...['address', 'userDisplayname', 'date'].map((name) => ({ name, title: name, say })),
    ...questions.map((field) => ({ name: field.name, title: say(field.title ?? field.name), field, say })),
  ];
}

/** Answers as the rows of such a sheet. */
export const answerRow = (answers: EntityBase, columns: readonly Column[]): EntityBase => ({
  _id: answers._id,
  ...Object.fromEntries(columns.map((column) => [column.name, shown(answers, column)])),
});

const answerIn = (answers: EntityBase, name: string): unknown =>
  isObject(answers[name]) ? (answers[name] as { value?: unknown }).value : undefined;

function shown(answers: EntityBase, { name, field, say }: Column): unknown {
  const value = mapTexts(field ? answerIn(answers, name) : answers[name], say);
  if (value === undefined || value === null || value === '') return undefined;
  return typeof value === 'number' ? value : storedText(value).slice(0, LONGEST);
}

/** Bad rows are named, the others stay. */
export async function importAnswers(
  { database }: Backend,
  caller: Caller,
  campaign: EntityBase,
  rows: readonly SheetRow[],
  report: (part: number) => void,
  timeZone?: string,
): Promise<ImportRowError[]> {
  const [heads = [], ...data] = rows;
  const left = new Set(answerColumns(database, campaign));
  const columns = heads.map((head) => {
    // Two questions of one name are two columns.
    const column = [...left].find(({ title, name }) => plain(head) && [plain(title), plain(name)].includes(plain(head)));
    if (column) left.delete(column);
    return column;
  });
  const idAt = heads.findIndex((head) => plain(head) === '_id');
  if (idAt < 0) return [{ row_number: 1, message: 'IMPORTNOCOLUMN', data: { column: '_id' } }];
  const errors: ImportRowError[] = [];
  for (const [at, row] of data.entries()) {
    if (!isFilled(row)) continue;
    try {
      await correct(database, caller, campaign, row, { columns, idAt, timeZone });
    } catch (error) {
      if (!(error instanceof BadCell)) throw error;
      errors.push({ row_number: at + 2, message: error.key, data: { column: error.column, value: error.value } });
    }
    report((at + 1) / data.length);
    // Others are answered meanwhile.
    if (at % 100 === 99) await new Promise(setImmediate);
  }
  return errors;
}

interface Sheet {
  columns: readonly (Column | undefined)[];
  idAt: number;
  timeZone?: string;
}

async function correct(
  database: Database,
  caller: Caller,
  campaign: EntityBase,
  row: SheetRow,
  { columns, idAt, timeZone }: Sheet,
): Promise<void> {
  const id = row[idAt]?.trim() ?? '';
  const answers = database.collection('missiondatas').get(id);
  if (answers?.['missiondescriptionRef'] !== campaign._id) throw new BadCell('IMPORTUNKNOWN', '_id', id);
  const changes = columns.flatMap((column, at) => {
    if (!column?.field) return [];
    const [before, after] = [shown(answers, column), row[at]];
    if (asCell(before) === asCell(after)) return [];
    const value = readAnswer((after ?? '').trim(), column, column.field, timeZone);
    if (isDeepStrictEqual(value, answerIn(answers, column.name) ?? null)) return [];
    return [[column.name, { fieldType: column.field.type, ...(answers[column.name] as object | undefined), value }]];
  });
  if (!changes.length) return;
  const by = { userId: caller.userId, operation: 'importAnswers' };
  const corrected = { ...answers, ...Object.fromEntries(changes) } as EntityBase;
  const mission = database.collection('missions').get(String(answers['missionRef']));
  if (mission?.['status'] === 'finished' && hasScoring(campaign as Parameters<typeof hasScoring>[0])) {
    // The verdict of whoever has judged it stays.
    const { score, extraScores } = scoresOf(database, caller, mission, corrected);
    Object.assign(corrected, { score, extraScores });
    await database.collection('missions').put([{ ...mission, score, extraScores }], by);
  }
  await database.collection('missiondatas').put([corrected], by);
}

/** Programs for sheets break lines in their own ways. */
const asCell = (value: unknown): string =>
  String(value ?? '')
    .replace(/\r\n?/g, '\n')
    .trim();
const plain = (text: unknown): string => asCell(text).toLowerCase();

function readAnswer(text: string, { title: column, say }: Column, field: FormField, timeZone?: string): unknown {
  const { type, required } = field;
  const refuse = (key: string): never => {
    throw new BadCell(key, column, text);
  };
  const isKnown = [TEXTS, NUMBERS, DATES, YES_OR_NO, ONE_OF, SOME_OF].some((types) => types.includes(type));
  if (!isKnown) return refuse('IMPORTNOTCHANGEABLE');
  if (!text) return required ? refuse('IMPORTMISSING') : null;
  if (TEXTS.includes(type)) return text;
  if (NUMBERS.includes(type)) return valueOf(text, { name: column, type: 'number' }, timeZone);
  if (YES_OR_NO.includes(type)) return valueOf(text, { name: column, type: 'toggle' }, timeZone);
  if (DATES.includes(type)) return (valueOf(text, { name: column, type: 'date' }, timeZone) as Date).toISOString();
  const options = optionsOf(field).map(optionText);
  const chosen = ONE_OF.includes(type) ? [text] : listOf(text);
  const known = chosen.map((entry) => options.find((option) => plain(say(option)) === plain(entry)) ?? refuse('IMPORTUNKNOWN'));
  return ONE_OF.includes(type) ? known[0] : known;
}
