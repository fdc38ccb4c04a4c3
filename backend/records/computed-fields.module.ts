/** Fields that are shown with records, but never stored. */
import { OPENING, hasOneOf } from '@contract/permissions';
import type { EntityBase } from '@contract/wire';
import { membersOf, rolesOf } from '../accounts/memberships';
import type { BackendModule } from '../backend';

export const computedFieldsModule: BackendModule = {
  name: 'computed-fields',
  start({ database, records }) {
    const counting = (collectionName: 'locations' | 'folders' | 'plans', field: string) => (record: EntityBase) =>
      database.collection(collectionName).find({ [field]: record._id }, record._tenantRef).length;
    const stores = counting('locations', 'typeRef');
    const folders = counting('folders', 'parent');
    const courses = counting('plans', 'coursecategoryRef');

    records.compute('locationtypes', ['count'], (record) => ({ count: stores(record) }));
    records.compute('folders', ['subfolderCount'], (record) => ({ subfolderCount: folders(record) }));
    records.compute('coursecategories', ['count'], (record) => ({ count: courses(record) }));
    records.compute('aclRole', ['usersRef', 'users'], ({ _id, _tenantRef }) => {
      const people = database.collection('user').holding('aclRoleRef', [_id]);
      return { usersRef: people.flatMap((person) => (person._tenantRef === _tenantRef ? person._id : [])) };
    });
    // Whoever has left stays in the list, as he may come back.
    records.compute('groups', ['memberCount'], (group) => ({
      memberCount: membersOf(group).filter((id) => database.collection('user').get(id)).length,
    }));
    records.compute('user', ['hasAccess'], (record) => ({ hasAccess: hasOneOf(rolesOf(database, record), OPENING) }));
    records.compute('dashboards', ['viewsCount', 'isViewedByMe'], (record, caller) => {
      const [activity, views] = [database.collection('activity'), { entityRef: record._id, action: 'view' }];
      const own = activity.find({ ...views, userRef: caller.userId }, record._tenantRef);
      return { viewsCount: activity.count(views, record._tenantRef), isViewedByMe: own.length > 0 };
    });
  },
};
