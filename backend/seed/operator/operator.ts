/** The company that runs the service. Its one administrator looks after all the others. */
import type { Seed } from '../../backend';
import { fileAddress } from '../../media/addresses';
import { drawingName } from '../drawings/drawing-names';
import { PERMISSIONS } from '../people/roles';

export const seed: Seed = ({ tenant, id, demoPassword }) => {
  const [userId, groupId, roleId] = [id('person', 0), id('group', 'company'), id('role', 'admin')];
  const lists = `Everything (${tenant.name})`;
  const readers = { groups: { r: [groupId], w: [] }, creator: null };
  return {
    // Protected, so that nobody empties it or copies another company into it.
    tenants: [{ _id: tenant._id, name: tenant.name, title: 'Zuvexa', appType: tenant.edition, protected: true, userLimit: 20 }],
    groups: [{ _id: groupId, title: 'Zuvexa', groups: [], users: { list: [userId] } }],
    aclPermissionList: [{ _id: lists, title: 'Everything', aclPermissionsRef: Object.keys(PERMISSIONS), _acl: readers }],
    aclRole: [{ _id: roleId, title: 'Operator', roleType: 'ADMIN', aclPermissionListsRef: [lists], usersRef: [userId] }],
    user: [
      {
        _id: userId,
        username: `operator@${tenant.domain}`,
        email: `operator@${tenant.domain}`,
        password: demoPassword,
        firstName: 'Olivia',
        lastName: 'Perrin',
        language: 'en',
        timezone: 'Europe/Paris',
        role: 'ADMIN',
        aclRoleRef: roleId,
        isTeam: true,
        invited: false,
        pendingBadges: {},
        notificationSettings: { muteList: [] },
        _acl: readers,
        imageData: fileAddress(tenant._id, `${drawingName('portrait', 'f', '7')}.jpg`),
      },
    ],
  };
};
