/**
 * Who reads a dashboard. A shared one is open to exactly the people in its lists. Where a company hands out copies, each copy belongs to
 * the person for whom it was made, and only he and its sender read it.
 */
import { isDeepStrictEqual } from 'node:util';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { forbidden, Refusal } from '../http/errors';
import { instantOf, textsIn } from '../query/values';
import { isAuthor, mayWrite } from '../rights/rights';
import type { Entry } from './entry';

const LISTS = ['editorsRef', 'viewersRef', 'ownerRef'] as const;

/** `basedOn` is the `_lmt` of the dashboard that the sender has seen. What others have saved since is not overwritten without a word. */
export function guardSeen({ record, before }: Entry): void {
  const { basedOn } = record as { basedOn?: unknown };
  record['basedOn'] = undefined;
  if (before && basedOn && instantOf(basedOn) !== instantOf(before._lmt))
    throw new Refusal(409, 'DASHBOARDCHANGED', 'Somebody else has changed this dashboard');
}

/** `input` is the record as it was sent, before any rule has changed it. */
export function guardDashboard({ database, caller, record, before, input }: Entry): void {
  record['originalRef'] = before ? before['originalRef'] : input['originalRef'];
  if (record['originalRef']) return guardCopy(database, caller, record, before, input);
  const mayShare = !before || isAuthor(caller, before);
  for (const name of ['editorsRef', 'viewersRef']) record[name] = mayShare ? listOf(input[name]) : before[name];
  const isShared = input['isNewSharing'] === true || before?.['isNewSharing'] === true;
  const isChanged = !before || LISTS.some((name) => !isDeepStrictEqual(record[name], before[name]));
  const isBegun = isShared && before?.['isNewSharing'] !== true;
  if (!isChanged && !isBegun) {
    // The readers stay as they were: one who stands in no list could never be removed.
    record._acl = before?._acl;
    if (isShared) record['publishedUsersRef'] = before?.['publishedUsersRef'];
    return;
  }
  const people = textsIn([record['editorsRef'], record['viewersRef'], record['ownerRef']].flat());
  record._acl = { groups: { r: people, w: [] }, creator: before?._acl?.creator ?? caller.userId };
  if (!isShared) return;
  Object.assign(record, { publishedUsersRef: people, published: undefined, lastPublishedDate: undefined });
}

const listOf = (value: unknown): string[] | undefined => (Array.isArray(value) ? textsIn(value) : undefined);

function guardCopy(
  database: Database,
  caller: Caller,
  record: EntityInput,
  before: EntityBase | undefined,
  input: EntityInput,
): void {
  const original = database.collection('dashboards').get(String(record['originalRef']));
  if (!before && !(original && mayWrite(database, caller, 'dashboards', original))) throw forbidden();
  const recipient = before ? before['creatorRef'] : input['creatorRef'];
  // The copy keeps the dashboard's creator, even when an administrator sends it: else he would not find it, and send a second one.
  const creator = before?._acl?.creator ?? original?._acl?.creator ?? caller.userId;
  Object.assign(record, {
    creatorRef: recipient,
    ownerRef: recipient,
    editorsRef: undefined,
    viewersRef: undefined,
    isNewSharing: undefined,
    published: undefined,
    publishedUsersRef: undefined,
    _acl: { groups: { r: textsIn(recipient), w: [] }, creator },
  });
}

/** The copies that shared dashboards replace: whoever was sent a copy now finds the dashboard itself, and not both. */
export const copiesReplacedBy = (database: Database, saved: readonly EntityBase[]): string[] => {
  const shared = new Set(saved.filter((dashboard) => dashboard['isNewSharing'] === true).map(({ _id }) => _id));
  const all = shared.size ? database.collection('dashboards').all() : [];
  return all.filter((dashboard) => shared.has(String(dashboard['originalRef']))).map(({ _id }) => _id);
};
