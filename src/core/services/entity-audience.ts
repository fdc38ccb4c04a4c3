import type { EntityBase } from '@contract/wire';
import type { SessionUser } from '../session/session-state';

const idsOf = (records: unknown): string[] => ((records as EntityBase[] | null | undefined) ?? []).map(({ _id }) => _id);

/**
 * Fills in a record's references to its users, documents and store, and its audience: these users, the author and `user`, who
 * becomes the author of a new record. With `keepGroup` users and audience stay as they are. Changes the record and answers
 * it.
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
