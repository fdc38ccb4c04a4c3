/*
 * Shares a campaign, a board and a course and gives away a card, all as the same user, then
 * compares every notification of the company with the four expected. Edits that add nobody are
 * mixed in, so an extra notice would make the list too long.
 */
import { acl, startTestBackend } from '../../testing/test-backend';

it('tells those with whom something is shared, or to whom a card is given, and leads them to it', async () => {
  const backend = await startTestBackend();
  const record = { _tenantRef: 'garden', _acl: acl(['all'], 'office'), title: 'Spring', ownerRef: 'office' };
  await backend.fill({
    missiondescriptions: [
      { ...record, _id: 'campaign', type: 'mission', editorsRef: ['seller'] },
      { ...record, _id: 'board', type: 'kanban' },
    ],
    plans: [{ ...record, _id: 'course' }],
    missions: [{ ...record, _id: 'card', type: 'kanban', descriptionRef: 'board' }],
  });
  const share = (path: string, lists: object) => backend.call('office', 'PATCH', `/api/${path}`, lists);
  // The seller only moves from editors to viewers and hears nothing; the manager is new.
  await share('missiondescriptions/campaign', { editorsRef: [], viewersRef: ['seller', 'manager'] });
  // The office adds itself as well, but only the seller is told.
  await share('missiondescriptions/board', { usersRef: ['office', 'seller'] });
  await share('plans/course', { publishersRef: ['manager'] });
  // A new title leaves the people as they were, so no second notice follows.
  await share('plans/course', { title: 'Summer' });
  await share('missions/card', { ownerRef: 'seller' });
  await share('missions/card', { title: 'Window' });
  const notices = backend.database.collection('notifications').all('garden');
  expect(notices.map(({ data, _acl }) => [(data as { entityType: string }).entityType, _acl?.groups.r])).toEqual([
    ['campaigns', ['manager']],
    ['kanban', ['seller']],
    ['courseeditor', ['manager']],
    ['Mission', ['seller']],
  ]);
  const session = async (who: 'manager' | 'seller') => (await backend.call(who, 'GET', '/auth/session')).body.data;
  // Only the manager was put on the course, so the seller's session must not show any.
  expect([(await session('manager')).hasSharedCourses, (await session('seller')).hasSharedCourses]).toEqual([true, false]);
  await backend.stop();
});
