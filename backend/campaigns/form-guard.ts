/** What a form or a course says, and who may change it. */
import { isDeepStrictEqual } from 'node:util';
import type { Workflow } from '@models/form-definition/definition';
import { type TranslationEntry, restoreFieldTexts } from '@models/form-definition/translations';
import { workSteps } from '@models/form-definition/workflow';
import type { EntityInput } from '../backend';
import { forbidden } from '../errors';
import { guardPoll } from '../news/polls';
import type { Entry, Guard } from '../records/entry';
import { handOver } from '../records/hand-over';
import { businessCard } from '../records/joiner';
import { plansOf } from '../rights/learners';
import { idsOf } from '../rights/readers';
import { isAuthor, mayWrite } from '../rights/rights';
import { guardQuestions } from './question-guard';

export const formGuard: Guard = {
  sent: [nameForCharts, guardLesson, guardPoll, nameWorkers, guardForm, guardQuestions],
  kept: [handOver],
};
export const planGuard: Guard = { sent: [guardForm] };

/** Charts know it by this name. */
function nameForCharts({ record }: Entry): void {
  if ('skipValidation' in record) record['withoutValidation'] = record['skipValidation'];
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

const WITH_TEXTS = ['title', 'text', 'description', 'section', 'sections', 'slides', 'scoring'];

function guardForm({ database, caller, collectionName, record, before }: Entry): void {
  if (!before) return;
  // Lessons are in the hands of those who have their course.
  const shared = collectionName === 'plans' ? [before] : [before, ...plansOf(database, before)];
  const isPublisher = shared.some((each) => idsOf(each['publishersRef']).includes(caller.userId));
  if (!isPublisher || shared.some((each) => isAuthor(caller, each))) return;
  const free = ['_id', '_acl', '_tenantRef', ...(OF_PUBLISHERS[collectionName] ?? [])];
  const others = Object.keys(record).filter((field) => !free.includes(field));
  // Once it is translated, tokens stand in the places of the texts.
  const translations = shared.flatMap(({ _id }) => database.collection('translations').find({ missionDescriptionRef: _id }));
  const asWritten = (holder: EntityInput, field: string): object => {
    const copy = structuredClone({ [field]: holder[field] });
    restoreFieldTexts(copy, translations as TranslationEntry[]);
    return copy;
  };
  const isSame = (field: string): boolean =>
    isDeepStrictEqual(record[field], before[field]) ||
    (WITH_TEXTS.includes(field) && isDeepStrictEqual(asWritten(record, field), asWritten(before, field)));
  const changed = others.filter((field) => record[field] !== undefined && !isSame(field));
  if (changed.length) throw forbidden('Its authors change the form');
}
