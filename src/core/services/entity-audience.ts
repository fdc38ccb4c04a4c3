import type { EntityBase } from '@contract/wire';
import type { SessionUser } from '../session/session-state';

const idsOf = (records: unknown): string[] => ((records as EntityBase[] | null | undefined) ?? []).map(({ _id }) => _id);

/**
 * Fills what a record with people, documents or a store says by ids, and who may see it: the people and its author. Whoever
 * saves a new record is its author. With `keepGroup` its audience is decided elsewhere. Changes the record and answers it.
 */
export function fixEntityRefAndGroup<Entity extends object>(given: Entity, user: SessionUser, keepGroup = false): Entity {
  const entity = given as Partial<EntityBase>;
  if (!Object.keys(entity).length) return given;
  const { users, documents, location } = entity;
  const author = (entity._id && ((entity['creatorRef'] as string | undefined) ?? entity._acl?.creator)) || user._id;
  if (author === user._id) Object.assign(entity, { creator: user, creatorRef: user._id });
  if (!keepGroup) {
    entity['usersRef'] = users ? idsOf(users) : [user._id];
    entity['group'] = [...new Set([...(entity['usersRef'] as string[]), user._id, author])];
  }
  if (documents) entity['documentsRef'] = idsOf(documents);
  if (location) entity['locationRef'] = (location as EntityBase)._id;
  return given;
}
