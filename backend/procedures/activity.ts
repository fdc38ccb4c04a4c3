/** Notes what people do with records, such as likes and views: one row for each person, record and action, however often they tap. */
import type { EntityStatRow } from '@contract/activity.procedures';
import { pluralCollectionName } from '@contract/collections';
import type { EntityBase } from '@contract/wire';
import type { Backend, Caller, ProcedureTable } from '../backend';
import { stableId } from '../database/ids';
import { invalid, notFound } from '../http/errors';
import { isObject } from '../query/paths';
import { readTest } from '../rights/rights';
import { eachOf, inTurns } from '../work/turns';

/** Records to which people are invited: events, and the posts that tell of them. */
const INVITING = ['calendarEvents', 'feeds'];
/** Records of these collections also contain the number of their votes, because lists are sorted by it. */
const VOTED = ['questions'];
const REPLIED = ['questionsAnswers', 'feedsComments'];
/** The answers to an invitation: a new one takes the place of the one before. */
const PARTICIPATIONS = ['join', 'decline', 'maybe'];
const TAKEN_BACK = /^un(?=[a-z])/;
/** Lists show how many people have done these. */
const SHOWN = ['like', 'view', 'read', 'bookmark'];
const MOST_NAMED = 20;

export const procedures = {
  async performEntityAction(params, { backend, caller }) {
    const { actionType, entityRef, entityName, lastread } = params;
    const parentRef = backend.records.get(caller, entityName, entityRef)
      ? undefined
      : parentOf(backend, caller, entityName, entityRef);
    const { userId, tenantId } = caller;
    const activity = backend.database.collection('activity');
    const action = actionType.replace(TAKEN_BACK, '');
    const isTakenBack = action !== actionType;
    const isAnswer = PARTICIPATIONS.includes(action);
    const by = { userId, operation: actionType };
    if (isAnswer && !INVITING.includes(pluralCollectionName(entityName))) throw invalid('Nobody is invited to this');

    const about = { entityName, entityRef };
    const own = activity.find({ ...about, userRef: userId, action: { inq: isAnswer ? PARTICIPATIONS : [action] } }, tenantId);
    const kept = isTakenBack ? undefined : own.find((row) => row['action'] === action);
    const gone = own.filter((row) => row !== kept).map(({ _id }) => _id);
    if (gone.length) await activity.delete(gone, by);
    if (!isTakenBack) {
      const _id = kept?._id ?? stableId('activity', userId, entityName, entityRef, action);
      const _acl = { groups: { r: [], w: [] }, creator: userId };
      const row = {
        ...kept,
        ...about,
        ...(parentRef && { parentRef }),
        _id,
        action,
        userRef: userId,
        _tenantRef: tenantId,
        _acl,
      };
      await activity.put([{ ...row, ...(lastread && { lastread }) }], by);
    }
    if (isAnswer) await listParticipant(backend, userId, about, isTakenBack ? undefined : action);
    const count = activity.count({ entityRef, action }, tenantId);
    if (action === 'like' && VOTED.includes(entityName)) await keepCount(backend, about, count, by);
    return count;
  },

  getEntityStats: async (params, { backend: { database }, caller }) => {
    const { tenantId, userId } = caller;
    const activity = database.collection('activity');
    const mayRead = readTest(database, caller, 'activity');
    const deeds = params.ids.flatMap((entityRef) => SHOWN.map((action) => ({ entityRef, action })));
    // Thousands of people have seen a post, and everybody asks for it: so they are counted, and only the latest are read.
    const statOf = (deed: (typeof deeds)[number]): EntityStatRow | [] => {
      const all = activity.count(deed, tenantId);
      if (!all) return [];
      const own = activity.find({ ...deed, userRef: userId }, tenantId).filter(mayRead);
      const others = activity.latest({ ...deed, userRef: { neq: userId } }, tenantId, MOST_NAMED).filter(mayRead);
      const users = [...own, ...others].map(({ userRef }) => String(userRef));
      // All others' rows have the same readers: whoever may read one of them may know how many there are.
      const count = others.length ? all : users.length;
      return count ? { _id: { _id: deed.entityRef, action: deed.action }, count, users } : [];
    };
    return (await inTurns(eachOf(deeds, statOf))).flat();
  },
} satisfies ProcedureTable;

/** The answer or comment to which a reply belongs. Replies have no records of their own: they lie within it. */
function parentOf({ database, records }: Backend, caller: Caller, entityName: string, replyId: string): string {
  const name = pluralCollectionName(entityName);
  const [parent] = REPLIED.includes(name)
    ? database.collection(name).latest({ 'comments._id': replyId }, caller.tenantId, 1)
    : [];
  if (!parent || !records.get(caller, name, parent._id)) throw notFound();
  return parent._id;
}

async function keepCount(
  { database }: Backend,
  { entityName, entityRef }: { entityName: string; entityRef: string },
  likesCount: number,
  by: { userId: string; operation: string },
): Promise<void> {
  const records = database.collection(entityName);
  const record = records.get(entityRef);
  if (record && record['likesCount'] !== likesCount) await records.put([{ ...record, likesCount }], { ...by, isSilent: true });
}

/** Notes in an event who comes, who does not, and who may come. */
async function listParticipant(
  { database }: Backend,
  userId: string,
  { entityName, entityRef }: { entityName: string; entityRef: string },
  answer: string | undefined,
): Promise<void> {
  const events = database.collection(entityName);
  const event = events.get(entityRef);
  const { _id, firstName, lastName, imageData } = database.collection('user').get(userId) ?? { _id: userId };
  const before = isObject(event?.['eventInfo']) ? event['eventInfo'] : {};
  const eventInfo = Object.fromEntries(
    PARTICIPATIONS.map((name) => {
      const others = ((before[name] ?? []) as EntityBase[]).filter((person) => person._id !== userId);
      return [name, name === answer ? [...others, { _id, firstName, lastName, imageData }] : others];
    }),
  );
  if (event) await events.put([{ ...event, eventInfo }], { userId, operation: answer ?? 'leave' });
}
