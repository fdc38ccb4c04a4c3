/** What a form or a course says, and who may change it. */
import { isDeepStrictEqual } from 'node:util';
import { TEXT_LANGUAGES } from '@helpers/text-languages';
import type { FormDefinition, Workflow } from '@models/form-definition/definition';
import { type TranslationEntry, restoreFieldTexts } from '@models/form-definition/translations';
import { baseLanguageOf } from '@models/form-definition/normal-form';
import { workSteps } from '@models/form-definition/workflow';
import type { EntityBase } from '@contract/wire';
import type { Database, EntityInput } from '../../backend';
import { EVERY_COMPANY } from '../../database/companies';
import { forbidden, gone, invalid } from '../../http/errors';
import { guardPoll } from '../news/polls';
import { textsIn } from '../../query/values';
import type { Entry, Guard } from '../../records/entry';
import { handOver } from '../../records/hand-over';
import { recordsWithin } from '../../records/records-within';
import { plansOf } from '../../rights/learners';
import { withReaders } from '../../rights/readers';
import { formsWith, mayWrite, writesForm, writesText } from '../../rights/rights';
import { businessCard } from '../../rights/visible-part';
import { guardQuestions } from './question-guard';

export const formGuard: Guard = {
  sent: [boundScoring, nameForCharts, guardLesson, guardPoll, nameWorkers, guardForm, guardQuestions],
  kept: [handOver],
};
export const planGuard: Guard = { sent: [guardForm] };
export const textGuard: Guard = { idOf: idOfText, kept: [guardText] };

/** The most conditions in a form. All of them are checked whenever one of its missions is finished. The longest form of the demo has 60. */
const MOST_CONDITIONS = 5_000;
const MOST_SCORINGS = 100;
/** In an expression, so many letters count as a condition. */
const LETTERS = 50;

function boundScoring({ record }: Entry): void {
  const all = recordsWithin(record).flatMap(({ condition, conditions }) => [condition, conditions].flat().filter(Boolean));
  const count = all.reduce<number>((sum, each) => sum + 1 + (typeof each === 'string' ? each.length / LETTERS : 0), 0);
  if (count > MOST_CONDITIONS) throw invalid('These are too many conditions');
  if ([record['scoring']].flat().length > MOST_SCORINGS) throw invalid('These are too many scorings');
}

/** Charts know `skipValidation` by another name. */
function nameForCharts({ record, before }: Entry): void {
  if (record['skipValidation'] !== before?.['skipValidation']) record['withoutValidation'] = record['skipValidation'];
}

function nameWorkers({ record, before }: Entry): void {
  if (record['workflow'] !== before?.['workflow']) record['workflow'] = withCards(record['workflow'] as Workflow | undefined);
}

/** Cuts the people who do the steps down to their business cards: everybody who may begin the process reads these. */
function withCards(workflow: Workflow | undefined): Workflow | undefined {
  const copy = structuredClone(workflow);
  for (const step of workSteps(copy)) step.assignedToUsers &&= step.assignedToUsers.map((user) => businessCard(user));
  return copy;
}

/** The points of a lesson count in every course that it belongs to, so only those who may change a course add lessons to it. */
function guardLesson({ database, caller, record, before }: Entry): void {
  if (!('plansRef' in record)) return;
  const known = new Set(textsIn(before?.['plansRef']));
  const asked = textsIn(record['plansRef']);
  const plans = asked.filter((id) => {
    const plan = database.collection('plans').get(id);
    return known.has(id) || (plan !== undefined && mayWrite(database, caller, 'plans', plan));
  });
  // A colleague has put the course away meanwhile: nobody would find the lesson.
  if (!before && asked.length && !plans.length) throw gone();
  record['plansRef'] = plans;
}

/** Whoever publishes a form or a course, but is no author of it, says when it runs, for whom and in which languages, and nothing else. */
const OF_PUBLISHERS: Record<string, readonly string[]> = {
  missiondescriptions: ['languages', 'active', 'recurring', 'recurrenceStopped', 'archived', 'publishedDate'],
  plans: ['languages', 'isActive', 'group', 'autoAssignmentGroups'],
};
/** The members of a board move its cards and let others in. Only the author of the board says what its cards look like. */
const OF_MEMBERS = ['kanbanColumns', 'backlogGroups', 'usersRef'];
const OF_BACKEND = ['_id', '_acl', '_tenantRef', '_ect', '_lmt'];

const WITH_TEXTS = ['title', 'text', 'description', 'section', 'sections', 'slides', 'scoring'];

function guardForm({ database, caller, collectionName, record, before }: Entry): void {
  if (!before || writesForm(database, caller, collectionName, before)) return;
  const free = before['type'] === 'kanban' ? OF_MEMBERS : (OF_PUBLISHERS[collectionName] ?? []);
  const shared = collectionName === 'plans' ? [before] : [before, ...plansOf(database, before)];
  // Once a form is translated, tokens stand in the places of its texts.
  const translations = shared.flatMap(({ _id, _tenantRef }) =>
    database.collection('translations').find({ missionDescriptionRef: _id }, _tenantRef),
  );
  const asWritten = (holder: EntityInput, field: string): object => {
    const copy = structuredClone({ [field]: holder[field] });
    restoreFieldTexts(copy, translations as TranslationEntry[]);
    return copy;
  };
  const isSame = (field: string): boolean =>
    isDeepStrictEqual(record[field] ?? undefined, before[field] ?? undefined) ||
    (WITH_TEXTS.includes(field) && isDeepStrictEqual(asWritten(record, field), asWritten(before, field)));
  const others = Object.keys({ ...before, ...record }).filter((field) => ![...OF_BACKEND, ...free].includes(field));
  if (!others.every(isSame)) throw forbidden('Its authors change the form');
}

/**
 * A form has each of its texts once. Editors send new ones again when the answer was lost: of two, the author would later change only one,
 * and people might read the other.
 */
function idOfText(database: Database, { key, missionDescriptionRef }: EntityInput): string | undefined {
  if (typeof key !== 'string' || typeof missionDescriptionRef !== 'string') return undefined;
  return database.collection('translations').find({ key, missionDescriptionRef }, EVERY_COMPANY)[0]?._id;
}

/** What translators change: the words, and which of them are meant to be those of the original. */
const OF_TRANSLATORS: readonly string[] = [...TEXT_LANGUAGES, 'copied'];

/**
 * Whoever only publishes a form may write its texts in other languages. What its authors have written stays as it is, and so do the readers
 * of the text: without them the form would show a key.
 */
function guardText({ database, caller, record, before }: Entry): void {
  const [owner] = formsWith(database, caller, before ?? record);
  if (!owner || caller.isAdmin || writesText(database, caller, before ?? record)) return;
  const { form } = owner;
  // Two texts may have the same key, and people read either of them.
  const [twin] = database.collection('translations').find({ key: record['key'] }, caller.tenantId);
  const known: Partial<EntityBase> = before ?? twin ?? { value: record['value'] };
  const language = baseLanguageOf(form as FormDefinition) ?? String(known['language'] ?? 'en');
  const shown = (text: Partial<EntityBase>): unknown => text[language] || text['value'];
  if (record['value'] !== known['value'] || shown(record) !== shown(known)) throw forbidden('Its authors change the form');
  if (before) {
    for (const name of Object.keys({ ...before, ...record })) if (!OF_TRANSLATORS.includes(name)) record[name] = before[name];
  } else {
    Object.assign(record, { language, group: form['group'] });
    record._acl = withReaders(record, [], textsIn(form._acl?.groups.r))._acl;
  }
}
