import type { EntityBase } from '@contract/wire';
import { rmSync } from 'node:fs';
import { acl, startTestBackend } from '../../testing/test-backend';
import { lookAtCalendar } from './campaigns.module';

const STORES = Array.from({ length: 130 }, (_, at) => `store-${at}`);

it('goes on after a restart: each store gets its mission once, and everybody one notice', async () => {
  const first = await startTestBackend();
  const own = { _tenantRef: 'garden', _acl: acl(['all']) };
  const window = { ...own, _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', uniqueKeyPrefix: 'W' };
  await first.fill({
    locations: STORES.map((_id) => ({ ...own, _id, title: _id, group: ['north-1'] })),
    missiondescriptions: [window, { ...window, _id: 'door', title: 'Door' }],
  });
  const request = (_id: string) => ({ missionDescriptionIds: [_id], missionGenerate: { notify: true }, locationQuery: {} });
  const params = { requests: [request('window'), request('door')], channel: 'missiongeneratenowait_1' };
  await first.call('office', 'POST', '/api/businesslogic/generateCampaigns', { params });
  await vi.waitFor(() => expect(first.database.collection('missions').all('garden').length).toBeGreaterThan(0), { interval: 1 });
  await first.app.close();

  const backend = await startTestBackend({ dataDir: first.settings.dataDir });
  const missions = backend.database.collection('missions');
  const made = missions.all('garden').length;
  expect([made > 0, made < STORES.length]).toEqual([true, true]);
  const again = await backend.call('office', 'POST', '/api/businesslogic/generateCampaigns', { params });
  expect(again.body.error.name).toBe('CAMPAIGNISBEINGPUBLISHED');
  await lookAtCalendar(backend);
  await lookAtCalendar(backend);
  for (const descriptionRef of ['window', 'door']) {
    const found: EntityBase[] = missions.find({ descriptionRef }, 'garden');
    expect(found.map(({ locationRef }) => locationRef).sort()).toEqual([...STORES].sort());
    expect(new Set(found.map((mission) => mission['uniqueKeySuffix'])).size).toBe(STORES.length);
  }
  const notices = backend.database.collection('notifications').all('garden');
  expect(notices.map(({ title }) => title).sort()).toEqual(['Door', 'Window']);
  await backend.stop();
  rmSync(first.settings.dataDir, { recursive: true, force: true });
});
