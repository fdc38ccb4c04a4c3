/**
 * The administrators' console with many people: giving 500 of them another role, in steps small enough for the progress bar
 * to move, and showing 10,000 in a list.
 */
import { acl, startTestBackend } from '../../backend/testing/test-backend';
import { STEP } from '../../src/features/admin/collections/step';
import type { Compare } from './compare';
import { openPage } from './page';

const PEOPLE = 500;

export default async function (compare: Compare): Promise<void> {
  const backend = await startTestBackend();
  const ids = Array.from({ length: PEOPLE }, (_, at) => `person-${at}`);
  const own = { _tenantRef: 'garden' };
  await backend.fill({
    user: ids.map((_id) => ({ _id, username: _id, ...own, _acl: acl(['all']) })),
    aclRole: ['seller', 'leader'].map((_id) => ({ _id, title: _id, ...own })),
  });
  const give = async (roleId: string, size: number): Promise<void> => {
    for (let done = 0; done < PEOPLE; done += size) {
      const users = ids.slice(done, done + size).map((_id) => ({ _id }));
      const { status } = await backend.call('admin', 'POST', '/api/businesslogic/assignRole', { params: { roleId, users } });
      if (status !== 200) throw new Error(`${status}`);
    }
  };
  await compare(
    'A role for 500 people, against a call for each of them',
    () => give('seller', STEP),
    () => give('leader', 1),
    { atMost: 1.5, rounds: 2 },
  );
  await backend.stop();

  const { tab, timed, close } = await openPage('people', true);
  await tab.setViewportSize({ width: 1440, height: 900 });
  // The limit leaves room for the picture with its state that the console shows beside each name.
  await compare('10,000 people stand and sort, against a plain table', timed('console'), timed('plain'), {
    atMost: 1.35,
    rounds: 30,
  });
  await close();
}
