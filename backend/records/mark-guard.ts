/** Answers that are marked as right: who has marked them, and that they still say what he has read. */
import { isEmptyValue } from '@helpers/objects';
import { isObject } from '../query/paths';
import { areEqual } from '../query/values';
import { isModerator, rightsOf } from '../rights/collection-rights';
import type { Entry, Guard } from './entry';
import { checkWords } from './shared-lists';

export const questionGuard: Guard = { kept: [signMark] };
export const answerGuard: Guard = {
  sent: [({ record }) => checkWords([record])],
  kept: [signMark, keepReplies, dropMark],
};

/** Nobody marks in the name of others. Whoever may not mark anything has got the former mark back before. */
function signMark({ caller, record, before }: Entry): void {
  const isSame = (record['isVerified'] === true) === (before?.['isVerified'] === true);
  if (!isSame || !areEqual(record['verifiedByRef'], before?.['verifiedByRef'])) record['verifiedByRef'] = caller.userId;
}

/** An answer with other words is as good as a new one, unless its author may mark answers himself. */
function dropMark({ caller, collectionName, record, before }: Entry): void {
  if (before?.['isVerified'] !== true || record['isVerified'] !== true) return;
  const isChanged = (name: string): boolean =>
    !areEqual(record[name], before[name]) && !(isEmptyValue(record[name]) && isEmptyValue(before[name]));
  if (!rightsOf(collectionName).fields?.author?.some(isChanged)) return;
  const mayMark = caller.isAdmin || isModerator(caller.roles, collectionName, before);
  Object.assign(record, mayMark ? { verifiedByRef: caller.userId } : { isVerified: false, verifiedByRef: null });
}

/** Replies are never marked as right. Those that were, long ago, stay so. */
function keepReplies({ record, before }: Entry): void {
  const { comments: replies } = record;
  if (!Array.isArray(replies)) return;
  const former = new Set(
    [before?.['comments']].flat().flatMap((reply) => (isObject(reply) && reply['isVerified'] ? reply['_id'] : [])),
  );
  record['comments'] = replies.map((reply: Record<string, unknown>) =>
    reply['isVerified'] && !former.has(reply['_id']) ? { ...reply, isVerified: undefined, verifiedByRef: undefined } : reply,
  );
}
