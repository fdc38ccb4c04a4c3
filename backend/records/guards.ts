/** What no request decides: to which tenant a record belongs, who has made it, and who is who. */
import type { StoredCollectionName } from '@contract/collections';
import { hasOneOf, hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Caller, Database, EntityInput } from '../backend';
import { invalid } from '../http/errors';
import { mayJudgeWork } from '../features/missions/answers-guard';
import { saysNothingElse } from '../features/news/post-guard';
import { isObject } from '../query/paths';
import { textsIn } from '../query/values';
import { belongingOf, hasAcl, hasTenant, isModerator, rightsOf, type Setter } from '../rights/collection-rights';
import { settleIn } from '../rights/places';
import { openToMeant } from '../rights/readers';
import { mayHandOver, mayMove, mayShareOn, onlyDecides, readTest } from '../rights/rights';
import { GUARDS } from './collection-guards';
import type { Entry, Rule } from './entry';
import { ownerOf } from './hand-over';
import { namePeople } from './people';
import { checkReferences } from './references';
import { withOwnEntries } from './shared-lists';

/** The rules that each record passes before it is stored, from top to bottom. */
const WAY_IN: readonly Rule[] = [
  keepIdentity,
  keepKnown,
  keepSaid,
  keepBelonging,
  own('addressed'),
  settleIn,
  openToMeant,
  own('sent'),
  nameAuthor,
  keepEntries,
  keepFields,
  own('kept'),
  checkReferences,
  namePeople,
  own('named'),
];

function own(moment: 'addressed' | 'sent' | 'kept' | 'named'): Rule {
  return (entry) => GUARDS[entry.collectionName as StoredCollectionName]?.[moment]?.forEach((rule) => rule(entry));
}

export function guarded(
  database: Database,
  caller: Caller,
  collectionName: string,
  input: EntityInput,
  before: EntityBase | undefined,
): EntityInput {
  if (!isObject(input)) throw invalid('A record is expected');
  if (Object.keys(input).some((field) => field.startsWith('$'))) throw invalid('Field names do not begin with "$"');
  const { _tenant, _ect, _lmt, ...record } = input;
  for (const pass of WAY_IN) pass({ database, caller, collectionName, record, before, input });
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as EntityInput;
}

/** A change may set any field, but the record stays the same one, of the same tenant, and with the same creator. */
function keepIdentity({ caller, collectionName, record, before, input }: Entry): void {
  if (before) record._id = before._id;
  if (before) for (const name of rightsOf(collectionName).fields?.once ?? []) record[name] = before[name];
  record._tenantRef = hasTenant(collectionName) ? tenantOf(caller, input, before) : undefined;
  if (hasAcl(collectionName)) record._acl = aclOf(caller, input, before);
  if (before?.['creatorRef']) record['creatorRef'] = before['creatorRef'];
  else if ('creatorRef' in record) record['creatorRef'] = before ? before._acl?.creator : caller.userId;
}

/** Fields that only the backend sets come back from whoever has read the record. They stay as they are. */
function keepKnown({ collectionName, record, before }: Entry): void {
  for (const name of rightsOf(collectionName).fields?.backend ?? []) record[name] = before?.[name];
}

/** Moderators write nothing in what others have said: they only decide about it. For their own replies there is a list. */
function keepSaid({ database, caller, collectionName, record, before }: Entry): void {
  if (!before || !onlyDecides(database, caller, collectionName, before)) return;
  const { decides = [], sharedList } = rightsOf(collectionName);
  for (const name of Object.keys({ ...before, ...record }))
    if (name !== sharedList && !decides.includes(name)) record[name] = before[name];
}

function tenantOf(caller: Caller, input: EntityInput, before: EntityBase | undefined): string {
  const wanted = caller.isOperator && typeof input._tenantRef === 'string' ? input._tenantRef : undefined;
  return wanted ?? before?._tenantRef ?? caller.tenantId;
}

function aclOf(caller: Caller, input: EntityInput, before: EntityBase | undefined): EntityBase['_acl'] {
  if (before && !input._acl) return before._acl;
  const acl: Record<string, unknown> = isObject(input._acl) ? input._acl : {};
  const groups = isObject(acl['groups']) ? acl['groups'] : {};
  return {
    ...acl,
    groups: { r: textsIn(groups['r']), w: textsIn(groups['w']) },
    creator: before ? (before._acl?.creator ?? null) : caller.userId,
  };
}

/**
 * To whom a record belongs. Whoever makes it says so, and only in his own name; later those to whom it belonged decide. For all others
 * these fields stay as they were. Nothing is refused, since clients send whole records, even old ones.
 */
function keepBelonging({ caller, collectionName, record, before }: Entry): void {
  const { doer } = rightsOf(collectionName);
  const { people, meant } = belongingOf(collectionName);
  if (doer && (record[doer] ?? undefined) !== (before?.[doer] ?? undefined)) record[doer] &&= caller.userId;
  if (!before) {
    if (!caller.isAdmin) for (const name of people) if (NAMED.includes(name)) record[name] &&= caller.userId;
    return;
  }
  const kept = [
    ...(mayHandOver(caller, collectionName, before) ? [] : people),
    ...(mayMove(caller, collectionName, before) ? [] : meant),
  ];
  const added =
    kept.includes('_acl') && mayShareOn(caller, collectionName, before) ? (record as EntityBase)._acl?.groups : undefined;
  for (const name of kept) record[name] = before[name];
  if (!mayGive(caller, collectionName))
    for (const name of people.filter((each) => NAMED.includes(each)))
      if (record[name] && record[name] !== caller.userId) record[name] = before[name];
  if (!added || !before._acl) return;
  const { groups, creator } = before._acl;
  const both = (name: 'r' | 'w') => textsIn([groups[name], added[name]].flat());
  record._acl = { groups: { r: both('r'), w: both('w') }, creator };
}

const mayGive = ({ isAdmin, roles }: Caller, collectionName: string): boolean =>
  isAdmin || hasOneOf(roles, rightsOf(collectionName).given ?? []);

/** The fields that say who has made a record. */
const NAMED = ['ownerRef', 'userRef'];

/** Sets the author of what somebody says: the caller himself. */
function nameAuthor({ database, caller, collectionName, record, before }: Entry): void {
  const { author, ofEvents } = rightsOf(collectionName);
  if (author && before) record[author] = before[author];
  else if (author) {
    // The post of an event belongs to the event's creator, whoever shares it.
    const event = ofEvents ? database.collection('calendarEvents').get(String(record['eventRef'])) : undefined;
    const isOfEvent = event && readTest(database, caller, 'calendarEvents')(event) && saysNothingElse(event, record);
    record[author] = isOfEvent ? event['creatorRef'] : caller.userId;
  }
}

function keepEntries({ caller, collectionName, record, before }: Entry): void {
  const { sharedList: list } = rightsOf(collectionName);
  const isKeeper = caller.isAdmin || isModerator(caller.roles, collectionName, before);
  if (list && list in record) record[list] = withOwnEntries(before, record, list, caller.userId, isKeeper);
}

/** Fields that the caller may not set stay as they were. Nothing is refused: clients send whole records, even old ones. */
function keepFields(entry: Entry): void {
  const { caller, collectionName, record, before } = entry;
  const { fields = {}, only, author = '' } = rightsOf(collectionName);
  if (only) for (const name of Object.keys({ ...before, ...record })) if (!only.includes(name)) record[name] = before?.[name];
  const maySet: Record<Setter, () => boolean> = {
    judges: () => mayJudgeWork(entry),
    owner: () => !before || caller.isAdmin || ownerOf(before) === caller.userId,
    author: () => !before || before[author] === caller.userId,
    once: () => !before,
    writers: () => true,
    campaigners: () => caller.isAdmin || hasPermission(caller.roles, 'canViewCampaigns'),
    makerOrAdministrators: () => !before || caller.isAdmin,
    moderators: () => caller.isAdmin || isModerator(caller.roles, collectionName, before),
    administrators: () => caller.isAdmin,
    operator: () => caller.isOperator,
    backend: () => false,
  };
  for (const [setter, names] of Object.entries(fields)) {
    if (!maySet[setter as Setter]()) for (const name of names) record[name] = before?.[name];
  }
}
