/** Without them people would lose their rights, the last administrator among them, or what they work with. */
import type { EntityBase } from '@contract/wire';
import type { Database } from '../backend';
import { invalid } from '../errors';
import { refuseUsedByApps } from './used-by-apps';

const NEEDED_BY: Partial<Record<string, { collectionName: string; field: string; refusal: string }>> = {
  aclRole: { collectionName: 'user', field: 'aclRoleRef', refusal: 'ROLEINUSE' },
  aclPermissionList: { collectionName: 'aclRole', field: 'aclPermissionListsRef', refusal: 'PERMISSIONLISTINUSE' },
};

/** `ids`: what is to go. */
export function refuseNeeded(database: Database, collectionName: string, ids: readonly string[]): void {
  refuseUsedByApps(database, collectionName, ids);
  const needed = NEEDED_BY[collectionName];
  if (!needed) return;
  const gone = new Set<unknown>(ids);
  const isHeld = (record: EntityBase) => [record[needed.field]].flat().some((id) => gone.has(id));
  if (database.collection(needed.collectionName).all().some(isHeld)) throw invalid(needed.refusal);
}
