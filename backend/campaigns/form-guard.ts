/** What a form or a course says, and who may change it. */
import { isDeepStrictEqual } from 'node:util';
import type { Workflow } from '@models/form-definition/definition';
import { type TranslationEntry, restoreFieldTexts } from '@models/form-definition/translations';
import { workSteps } from '@models/form-definition/workflow';
import type { EntityBase } from '@contract/wire';
import type { EntityInput } from '../backend';
import { forbidden } from '../errors';
import { guardPoll } from '../news/polls';
import type { Entry, Guard } from '../records/entry';
import { handOver } from '../records/hand-over';
import { businessCard } from '../records/joiner';
import { plansOf } from '../rights/learners';
import { idsOf } from '../rights/readers';
import { isAuthor, mayHandOver, mayWrite } from '../rights/rights';
import { guardQuestions } from './question-guard';

export const formGuard: Guard = {
  sent: [nameForCharts, guardLesson, guardPoll, nameWorkers, guardForm, guardQuestions],
  kept: [handOver],
};
export const planGuard: Guard = { sent: [guardForm] };

/** Charts know it by this name. */
function nameForCharts({ record, before }: Entry): void {
  if (record['skipValidation'] !== before?.['skipValidation']) record['withoutValidation'] = record['skipValidation'];
}

function nameWorkers({ record, before }: Entry): void {
  if (record['workflow'] !== before?.['workflow']) record['workflow'] = withCards(record['workflow'] as Workflow | undefined);
}

/** Everybody who may begin a process reads who does its steps. */
function withCards(workflow: Workflow | undefined): Workflow | undefined {
  const copy = structuredClone(workflow);
  for (const step of workSteps(copy)) step.assignedToUsers &&= step.assignedToUsers.map((user) => businessCard(user));
  return copy;
}

/** Its points count in every course that it belongs to. */
function guardLesson({ database, caller, record, before }: Entry): void {
  if (!('plansRef' in record)) return;
  const known = new Set(idsOf(before?.['plansRef']));
  record['plansRef'] = idsOf(record['plansRef']).filter((id) => {
    const plan = database.collection('plans').get(id);
    return known.has(id) || (plan !== undefined && mayWrite(database, caller, 'plans', plan));
  });
}

/** Whoever publishes a form or a course, but is no author of it, says when it runs, for whom and in which languages, and nothing else. */
const OF_PUBLISHERS: Record<string, readonly string[]> = {
  missiondescriptions: ['languages', 'active', 'recurring', 'archived', 'publishedDate'],
  plans: ['languages', 'isActive', 'group', 'autoAssignmentGroups'],
};
/** The members of a board move its cards and let others in. What its cards look like, says whoever has made it. */
const OF_MEMBERS = ['kanbanColumns', 'backlogGroups', 'usersRef'];
const OF_BACKEND = ['_id', '_acl', '_tenantRef', '_ect', '_lmt'];

const WITH_TEXTS = ['title', 'text', 'description', 'section', 'sections', 'slides', 'scoring'];

/** Nothing for its authors, who may change all of it. */
function fieldsFor(
  { caller, collectionName }: Entry,
  form: EntityBase,
  shared: readonly EntityBase[],
): readonly string[] | undefined {
  if (form['type'] === 'kanban') {
    const isMaker = mayHandOver(caller, collectionName, form) || idsOf(form['editorsRef']).includes(caller.userId);
    return isMaker ? undefined : OF_MEMBERS;
  }
  const isPublisher = shared.some((each) => idsOf(each['publishersRef']).includes(caller.userId));
  return isPublisher && !shared.some((each) => isAuthor(caller, each)) ? OF_PUBLISHERS[collectionName] : undefined;
}

function guardForm(entry: Entry): void {
  const { database, collectionName, record, before } = entry;
  if (!before) return;
  // Lessons are in the hands of those who have their course.
  const shared = collectionName === 'plans' ? [before] : [before, ...plansOf(database, before)];
  const free = fieldsFor(entry, before, shared);
  if (!free) return;
  // Once it is translated, tokens stand in the places of the texts.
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
