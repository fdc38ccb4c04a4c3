/** Records that are about another one, such as comments and likes. Whoever reads that record reads them, and they are deleted with it. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database } from '../backend';
import { archiveName, parseCollectionName } from '../database/names';
import { isObject } from '../query/paths';
import { rightsOf } from './collection-rights';

interface Subject {
  /** The field that names the collection of that record, or the name itself. */
  kind: { field: string } | { name: string };
  ref: string;
}

const SUBJECTS: Record<string, Subject> = {
  activity: { kind: { field: 'entityName' }, ref: 'entityRef' },
  comments: { kind: { field: 'entityType' }, ref: 'entityRef' },
  feedsComments: { kind: { name: 'feeds' }, ref: 'feedRef' },
  incentivesKpi: { kind: { name: 'incentives' }, ref: 'incentiveRef' },
  questionsAnswers: { kind: { name: 'questions' }, ref: 'questionRef' },
};

const kindOf = ({ kind }: Subject, about: Partial<EntityBase>): string =>
  'name' in kind ? kind.name : String(about[kind.field]);

/** The record that this one is about, and the plain name of its collection. */
export function subjectOf(
  database: Database,
  collectionName: string,
  about: Partial<EntityBase>,
): { base: string; record: EntityBase } | undefined {
  const subject = SUBJECTS[collectionName];
  if (!subject) return undefined;
  const { name, base, kind } = parseCollectionName(kindOf(subject, about));
  // A record must not be about one of the same collection, or about an action: otherwise two records could be about each other.
  const isKnown = kind === 'records' && ![collectionName, 'activity'].includes(base) && COLLECTION_NAMES.includes(base);
  const records = isKnown ? database.collection(name) : undefined;
  const record =
    records?.get(String(about[subject.ref])) ?? replied(base, records?.get(String(about['parentRef'])), about[subject.ref]);
  return record && { base, record };
}

/** Whether the record that this one is about was deleted for good. One that still waits on a device may come, and one in the archive come back. */
export function isSubjectDeleted(
  database: Database,
  { tenantId }: Caller,
  collectionName: string,
  about: Partial<EntityBase>,
): boolean {
  const subject = SUBJECTS[collectionName];
  const base = subject && parseCollectionName(kindOf(subject, about)).base;
  if (!base || !COLLECTION_NAMES.includes(base)) return false;
  const id = String(about[subject.ref]);
  const isThere = [base, archiveName(base)].some((name) => database.collection(name).get(id));
  return !isThere && database.collection(base).latestVersion(id)?.doc._tenantRef === tenantId;
}

/** A reply lies within an answer, so whatever is about the reply is about that answer. */
const replied = (base: string, parent: EntityBase | undefined, replyId: unknown): EntityBase | undefined =>
  repliesIn(base, parent).some(({ _id }) => _id === replyId) ? parent : undefined;

const repliesIn = (base: string, parent: EntityBase | undefined): Partial<EntityBase>[] => {
  const replies = parent?.[rightsOf(base).sharedList ?? ''];
  return Array.isArray(replies) ? replies.filter(isObject) : [];
};

/** The ids of all records that are about this one, by collection. */
export async function recordsAbout(
  database: Database,
  base: string,
  record: EntityBase,
): Promise<[name: string, ids: string[]][]> {
  const { _id, _tenantRef } = record;
  const replies = repliesIn(base, record).flatMap((reply) => reply._id ?? []);
  const lists: [name: string, ids: string[]][] = [];
  for (const [name, subject] of Object.entries(SUBJECTS)) {
    if ('name' in subject.kind && subject.kind.name !== base) continue;
    const found = await database.collection(name).read({ [subject.ref]: { inq: [_id, ...replies] } }, _tenantRef);
    // A reply could claim the id of something that others have written.
    const isAbout = (about: EntityBase): boolean =>
      parseCollectionName(kindOf(subject, about)).base === base && [about[subject.ref], about['parentRef']].includes(_id);
    const ids = found.filter(isAbout).map((about) => about._id);
    if (ids.length) lists.push([name, ids]);
  }
  return lists;
}
