import { startTestBackend } from '../../testing/test-backend';
import { noteRoom } from './disk.module';

const [GIGABYTE, DAY] = [1024 ** 3, 24 * 60 * 60 * 1000];

it('tells those who run the server or a company for how many days the disk lasts, in time and once at each step', async () => {
  const backend = await startTestBackend();
  let day = 0;
  const pass = async (room: number) => {
    const morning = Date.UTC(2030, 0, 1, 8) + day++ * DAY;
    for (const time of [morning, morning + DAY / 4]) await noteRoom(backend, room * GIGABYTE, new Date(time));
  };
  // Each day takes a gigabyte, until there is a larger disk.
  for (let room = 100; room > 0; room--) await pass(room);
  for (let room = 900; room > 880; room--) await pass(room);
  const notices = backend.database.collection('notifications').all('garden');
  expect(notices.map(({ _acl }) => _acl?.groups.r)).toContainEqual(['admin', 'office']);
  expect(notices.map(({ params }) => (params as { smart_count: number }).smart_count)).toEqual([90, 60, 30, 14, 7, 3, 1]);
  const [mail] = backend.mails.filter(({ kind }) => kind === 'mail');
  expect(mail?.content).toMatchObject({
    body: expect.stringMatching(/^If as much is added as lately, it lasts for 90 more days/),
  });
  expect(new Set(backend.mails.flatMap(({ to }) => to)).size).toBe(4);
  await backend.stop();
});
