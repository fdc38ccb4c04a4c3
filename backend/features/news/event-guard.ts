/** Events for whole groups are made by people with the permission for it. Everybody else invites people one by one. */
import { hasPermission } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import type { Backend, EntityInput } from '../../backend';
import { isObject } from '../../query/paths';
import { areEqual, textsIn } from '../../query/values';
import type { Entry, Guard } from '../../records/entry';

/**
 * The guard does not refuse an event: it rewrites the record in place, so that what the caller may
 * not set is dropped without an error.
 */
export const eventGuard: Guard = { addressed: [guardGuests] };

function guardGuests({ database, caller, record, before }: Entry): void {
  if (caller.isAdmin || hasPermission(caller.roles, 'canPublishEvent')) return;
  const acl = (record as EntityBase)._acl;
  // Whoever was invited before stays allowed, groups included: a group that somebody with the
  // permission has invited survives a later change by somebody without it.
  const known = new Set([before?.group, before?._acl?.groups.r, before?._acl?.groups.w].flatMap(textsIn));
  // A new id has to be a user of the caller's tenant. From a new event's "u1" and "staff", where
  // "staff" is a group, "u1" remains.
  const guests = (value: unknown): string[] =>
    textsIn(value).filter((id) => known.has(id) || database.collection('user').get(id)?._tenantRef === caller.tenantId);
  if (record.group) record.group = guests(record.group);
  if (acl) record._acl = { ...acl, groups: { r: guests(acl.groups.r), w: guests(acl.groups.w) } };
  // Both keep their stored values; a new event is private, whatever was sent.
  record['isPublic'] = before?.['isPublic'] ?? false;
  record['eventType'] = before?.['eventType'] ?? 'private';
}

/** Who is no longer invited does not count among those who come, or don't. */
export function withoutFormerGuests({ accounts }: Backend, event: EntityInput, before: EntityBase | undefined): EntityInput {
  const { eventInfo: answers, group, creatorRef } = event;
  if (!before || !isObject(answers) || areEqual(before.group, group)) return event;
  // The creator's answer stays even if the groups don't include him.
  const invited = new Set([creatorRef, ...accounts.usersOfGroups(String(event._tenantRef), textsIn(group))]);
  // An answer whose people are all gone keeps its key, with an empty list.
  const kept = Object.entries(answers).map(([answer, people]) => [
    answer,
    (people as EntityBase[]).filter(({ _id }) => invited.has(_id)),
  ]);
  return { ...event, eventInfo: Object.fromEntries(kept) };
}
