/*
 * Sets the date of a test backend by hand and counts the rounds that a look at the calendar makes.
 * Before each test a fresh backend gets one store and one campaign, due on Thursdays at nine but
 * not yet active. 7 January 2027 is a Thursday, so the first round is twelve seconds away.
 */
import { acl, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { lookAtCalendar } from './campaigns.module';

describe('the rounds of a campaign', () => {
  let backend: TestBackend;
  // Only Date is replaced, and it stands still until the next call; timers go on, so waits within
  // the backend still end.
  const at = (time: string) => vi.useFakeTimers({ toFake: ['Date'], now: new Date(`2027-01-${time}`) });
  const weekly = (byhour: number) => ({ options: { frequency: 'ZUVEXAWEEK', interval: 1, byhour, weekOptions: { byweekday: ['THURSDAY'] } } }); // prettier-ignore
  const change = (changes: object) => backend.call('office', 'PATCH', '/api/missiondescriptions/window', changes);
  // With one store, a round makes one mission, so counting missions counts rounds.
  const roundsAfterLook = async () => {
    await lookAtCalendar(backend);
    return backend.database.collection('missions').find({ descriptionRef: 'window' }, 'garden').length;
  };
  beforeEach(async () => {
    at('07T08:59:48');
    backend = await startTestBackend();
    const own = { _tenantRef: 'garden', _acl: acl(['all']) };
    const window = { ...own, _id: 'window', title: 'Window', type: 'mission', ownerRef: 'office', recurrenceType: 'recurring' };
    await backend.fill({
      locations: [{ ...own, _id: 'lyon', title: 'Lyon', group: ['north-1'] }],
      missiondescriptions: [{ ...window, storesQuery: { query: { where: {} } } }],
    });
    await change({ recurrence: weekly(9) });
  });
  afterEach(async () => {
    vi.useRealTimers();
    await backend.stop();
  });

  it('begin with the one that is due seconds after somebody has activated it, or changed its schedule', async () => {
    await change({ active: true, recurring: true });
    at('07T09:00:10');
    expect(await roundsAfterLook()).toBe(1);
    expect(await roundsAfterLook()).toBe(1);
    at('07T09:59:50');
    await change({ recurrence: weekly(10) });
    at('07T10:00:05');
    // What was due comes, although the next look finds another schedule.
    await change({ recurrence: weekly(12) });
    expect(await roundsAfterLook()).toBe(2);
    expect(await roundsAfterLook()).toBe(2);
    at('07T12:00:05');
    expect(await roundsAfterLook()).toBe(3);
  });

  it('are made up for after an outage, unless the next one is nearer', async () => {
    await change({ active: true, recurring: true });
    at('10T08:00:00');
    // The round of the 7th is 71 hours old and the next one 97 hours away, so it is still made.
    expect(await roundsAfterLook()).toBe(1);
    at('20T08:30:00');
    // The round of the 14th is 143.5 hours old and the next one 24.5 hours away, so isTooLate
    // drops it.
    expect(await roundsAfterLook()).toBe(1);
    at('21T09:00:10');
    expect(await roundsAfterLook()).toBe(2);
  });
});
