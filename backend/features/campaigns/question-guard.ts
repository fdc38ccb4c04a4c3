/** Questions of a form act with the rights of whoever answers them. What they do, their author must be allowed to do himself. */
import { baseCollectionName } from '@contract/collections';
import { hasPermission } from '@contract/permissions';
import { getSlideFields } from '@helpers/conditions/field-value';
import { getTextReplacements, replaceTexts, type TitledField } from '@helpers/conditions/placeholders';
import { mapTexts } from '@helpers/objects';
import { parsed } from '@models/form-definition/normal-form';
import type { Caller, Database, EntityInput } from '../../backend';
import { forbidden } from '../../http/errors';
import { findForm } from '../missions/mission-form';
import { isObject } from '../../query/paths';
import type { Entry } from '../../records/entry';
import { recordsWithin } from '../../records/records-within';
import { readTest } from '../../rights/rights';

type Question = Record<string, unknown>;

export function guardQuestions({ database, caller, record, before }: Entry): void {
  if (caller.isAdmin) return;
  const known = new Map<unknown, boolean>();
  const mayRead = (source: unknown): boolean => {
    // Anything but a text could mean any dataset.
    const answer = known.get(source) ?? (typeof source === 'string' && mayUse(database, caller, source));
    known.set(source, answer);
    return answer;
  };
  const refusalOf = (question: Question): string | undefined => {
    if (question['type'] === 'planassign' && !hasPermission(caller.roles, 'canAskWhoLearns'))
      return 'Only who gives people courses asks who should learn something';
    return sourcesOf(question).every(mayRead) ? undefined : 'A form looks up and fills only what its author may read';
  };
  const refused = recordsWithin(record).filter(refusalOf);
  if (!refused.length) return;
  // What others have asked for may stay as it is.
  const former = new Set(recordsWithin(before).filter(refusalOf).map(reachIn(before)));
  const reachOf = reachIn(record, before);
  const added = refused.find((question) => !former.has(reachOf(question)));
  if (added) throw forbidden(refusalOf(added));
}

/** Datasets or campaigns, by name or id, in which answers are looked up, or to which they are added as rows. */
function sourcesOf({ type, collectionName, computationRemoteField: remote }: Question): unknown[] {
  const source = isObject(remote) && remote['selectedDescription'];
  const { _id, name } = (source || {}) as { _id?: unknown; name?: unknown };
  return [...(source ? [_id ?? null] : []), ...[name, type === 'table' && collectionName].filter(Boolean)];
}

/** What is filled in from the session, such as "#sessionLocationId#", mentions no title. */
const OF_SESSION = /(#session\w+#)/;
/** No condition that people write is longer. In others, titles are not looked for. */
const LONGEST_CONDITION = 2_000;

/**
 * Says of each question what it does: where it looks something up, what it reads there, and of which record. Conditions mention other
 * questions by their titles, in the present form or in the former one, and these may change.
 */
function reachIn(...forms: (EntityInput | undefined)[]): (question: Question) => string {
  const titled = forms.flatMap((form) =>
    getSlideFields<TitledField>(form?.['slides'] as { items?: TitledField[] }[] | undefined),
  );
  const withoutTitles = (text: string): string =>
    text
      .split(OF_SESSION)
      .map((part, at) => (at % 2 ? part : replaceTexts(part, getTextReplacements(part, titled, '', '', {}), () => '#title#')))
      .join('');
  return (question) => {
    const { type, computationRemoteField: remote, computationWhere: where } = question;
    const fields = isObject(remote) ? [remote['fields'] ?? []].flat().map((field) => isObject(field) && field['name']) : [];
    const condition = (typeof where === 'string' ? parsed(where) : where) || {};
    const isShort = JSON.stringify(condition).length <= LONGEST_CONDITION;
    const read = isObject(remote) && [fields, isShort ? mapTexts(condition, withoutTitles) : condition];
    return JSON.stringify([type === 'planassign', sourcesOf(question), read]);
  };
}

/** Names are understood as the client does, which takes that of an archive for the dataset itself. */
function mayUse(database: Database, caller: Caller, source: string): boolean {
  const campaign = findForm(database, source);
  const names = [source, baseCollectionName(source)];
  const datasets = database.collection('custommodels').find({ or: [{ _id: source }, { name: { inq: names } }] }, caller.tenantId);
  return (
    datasets.every(readTest(database, caller, 'custommodels')) &&
    (!campaign ||
      (hasPermission(caller.roles, 'canViewCampaigns') && readTest(database, caller, 'missiondescriptions')(campaign)))
  );
}
