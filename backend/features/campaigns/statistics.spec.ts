/*
 * Stops a count of missions halfway, changes missions on both sides of that point and lets it
 * finish, which works because counting is a generator that the test moves on by hand. Later
 * changes are then checked against a second instance, which has kept no figures.
 */
import { acl, startTestBackend } from '../../testing/test-backend';
import { atOnce } from '../../work/turns';
import { CampaignStatistics } from './statistics';

it('counts the missions of a campaign right while others work on them', async () => {
  const backend = await startTestBackend();
  const { database } = backend;
  const missions = database.collection('missions');
  const own = { _tenantRef: 'garden', descriptionRef: 'daily', type: 'mission', _acl: acl(['all']) };
  const made = Array.from({ length: 60 }, (_, at) => ({ ...own, _id: `m${at}`, locationRef: `store-${at}`, _ect: new Date(at) }));
  // Each store needs a record, as `numbersOf` takes an id that it cannot find for a closed store.
  const locations = ['new', ...made.map(({ locationRef }) => locationRef)].map((_id) => ({ _id, _tenantRef: 'garden' }));
  await backend.fill({
    locations,
    missiondescriptions: [{ _id: 'daily', _tenantRef: 'garden', type: 'mission' }],
    missions: made,
  });
  const campaign = database.collection('missiondescriptions').get('daily')!;

  const statistics = new CampaignStatistics(database);
  const counting = statistics.of(campaign);
  for (let step = 0; step < 30; step++) counting.next();
  const finish = (at: number) => missions.put([{ ...missions.get(`m${at}`)!, status: 'finished' }]);
  // One that was counted, and one that is still to come. A third is new, a fourth goes, and a fifth is on its way to the disk.
  for (const at of [3, 50]) await finish(at);
  await missions.put([{ ...own, _id: 'new', locationRef: 'new' }]);
  await missions.delete(['m10']);
  // Not awaited, so counting goes on while this is being written.
  const writing = finish(55);
  let last = counting.next();
  while (!last.done) last = counting.next();
  await writing;
  // 60 missions, one more and one less, are 60 again; without the finished m3, m50 and m55, 57 are
  // open.
  expect(last.value).toMatchObject({ availableCount: 57, finishedMissionsCount: 3 });

  // Finishing m3 twice adds nothing. As m55 turns from finished to booked, two finished remain.
  await finish(3);
  await missions.put([{ ...missions.get('m55')!, status: 'booked' }]);
  const counts = { availableCount: 57, finishedMissionsCount: 2, bookedCount: 1 };
  expect(atOnce(statistics.of(campaign))).toMatchObject(counts);
  expect(atOnce(new CampaignStatistics(database).of(campaign))).toMatchObject(counts);
  await backend.stop();
});
