/** What is said or done about a record: whoever reads the record hears of it, and it goes with the record. */
import { COLLECTION_NAMES } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { parseCollectionName } from '../database/names';

interface Subject {
  /** The field with the name of the collection, or that name itself. */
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
  // Nothing is about its own kind, or about what people do, else two records could be about each other.
  const isKnown = kind === 'records' && ![collectionName, 'activity'].includes(base) && COLLECTION_NAMES.includes(base);
  const record = isKnown ? database.collection(name).get(String(about[subject.ref])) : undefined;
  return record && { base, record };
}

/** Everything that is about a record, by collection. */
export function recordsAbout(database: Database, base: string, { _id, _tenantRef }: EntityBase): [name: string, ids: string[]][] {
  return Object.entries(SUBJECTS).flatMap(([name, subject]): [string, string[]][] => {
    if ('name' in subject.kind && subject.kind.name !== base) return [];
    const found = database.collection(name).find({ [subject.ref]: _id }, _tenantRef);
    const ids = found.filter((about) => parseCollectionName(kindOf(subject, about)).base === base).map((about) => about._id);
    return ids.length ? [[name, ids]] : [];
  });
}
