/** Further rules for the records of some collections, beyond `collection-rights.ts`. */
import type { StoredCollectionName } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import { tenantGuard, userGuard } from '../accounts/user-guard';
import type { Database, EntityInput } from '../backend';
import { formGuard, planGuard, textGuard } from '../features/campaigns/form-guard';
import { guardQuestions } from '../features/campaigns/question-guard';
import { sayAsDataset } from '../features/campaigns/same-answers';
import { forbidden, gone } from '../http/errors';
import { guardIncentive, guardSale } from '../features/incentives/sales-guard';
import { courseGuard } from '../features/learning/course-guard';
import { answersGuard } from '../features/missions/answers-guard';
import { doneAt } from '../features/missions/done-at';
import { missionGuard } from '../features/missions/mission-guard';
import { guardContact } from '../features/missions/report-guard';
import { eventGuard } from '../features/news/event-guard';
import { postGuard } from '../features/news/post-guard';
import { photoGuard } from '../features/photos/photo-guard';
import { guardChat, knownDirectChat } from '../rights/chats';
import { isModerator } from '../rights/collection-rights';
import { asAttached, readTest } from '../rights/rights';
import { guardStore } from '../features/waitlist/store-guard';
import { guardApp, guardPreview } from './app-guard';
import { datasetOf } from './calculated';
import { copiesReplacedBy, guardDashboard, guardSeen } from './dashboard-guard';
import { refuseTakenNames } from './dataset-names';
import type { Entry, Guard } from './entry';
import { handOver } from './hand-over';
import { answerGuard, questionGuard } from './mark-guard';
import { guardViews } from './outside-views';
import { checkWords } from './shared-lists';

const wordsGuard: Guard = { sent: [({ record }) => checkWords([record])] };
const questionsGuard: Guard = { sent: [guardQuestions] };

export const GUARDS: Partial<Record<StoredCollectionName, Guard>> = {
  calendarEvents: eventGuard,
  channel: { begun: knownDirectChat, kept: [guardChat] },
  channels: { kept: [guardChat] },
  comments: wordsGuard,
  contacts: { kept: [guardContact] },
  courses: courseGuard,
  customFormFields: questionsGuard,
  customapps: { kept: [guardApp] },
  custommodelinstances: { kept: [checkDataset] },
  custommodels: { ...questionsGuard, together: ({ database, records }) => refuseTakenNames(database, records) },
  dashboards: { sent: [guardSeen, guardViews], kept: [guardDashboard, handOver], replaced: copiesReplacedBy },
  feeds: postGuard,
  feedsComments: wordsGuard,
  files: { sent: [attach] },
  filesFolders: { sent: [attach] },
  hierarchy: { replaced: formerPlaces },
  incentives: { kept: [handOver, guardIncentive] },
  incentivesKpi: { kept: [guardSale] },
  locations: { kept: [guardStore] },
  memos: { kept: [dateTask] },
  mirrordata: { kept: [guardPreview] },
  missiondatas: answersGuard,
  missiondescriptions: formGuard,
  missiondescriptiontemplates: questionsGuard,
  missions: missionGuard,
  photos: photoGuard,
  plans: planGuard,
  questions: questionGuard,
  questionsAnswers: answerGuard,
  tenants: tenantGuard,
  translations: textGuard,
  user: userGuard,
};

/** A new file appears among the company's documents only when its author may add some there; otherwise it is just attached to a record. */
function attach({ caller, collectionName, record, before }: Entry): void {
  if (!before && !caller.isAdmin && !isModerator(caller.roles, collectionName, record)) Object.assign(record, asAttached(record));
}

/** A task says when it was done, also after it was corrected or its list got another name. */
function dateTask({ database, caller, record, before }: Entry): void {
  const [isDone, wasDone] = [record, before].map((task) => task?.['done'] === true);
  if (isDone !== wasDone) record['finishedDate'] = isDone ? doneAt(database, caller, before) : undefined;
  else if (isDone) record['finishedDate'] ??= before?._lmt;
}

/** A store has one record with its country, region and district. With two of them, charts would count its missions twice. */
function formerPlaces(database: Database, saved: readonly EntityBase[]): string[] {
  const latest = new Map(saved.map(({ _id, locationRef }) => [locationRef, _id]));
  const places = database.collection('hierarchy').all(saved[0]?._tenantRef);
  return places.filter(({ _id, locationRef }) => locationRef && (latest.get(locationRef) ?? _id) !== _id).map(({ _id }) => _id);
}

/**
 * Nobody adds rows to a dataset that he cannot see. A row written without a network may arrive after its dataset was deleted, translated or changed.
 */
function checkDataset({ database, caller, record, before }: Entry): void {
  const id = record['custommodelRef'];
  if (!id) return;
  const dataset = datasetOf(database, record);
  if (!before && !dataset) throw gone();
  if (!before && !readTest(database, caller, 'custommodels')(dataset!)) throw forbidden('This dataset belongs to others');
  if (!dataset) return;
  // What was stored already follows its dataset by itself.
  const changed = Object.entries(record).filter(([field, value]) => value !== before?.[field]);
  Object.assign(record, sayAsDataset(database, Object.fromEntries(changed) as EntityInput, dataset));
}
