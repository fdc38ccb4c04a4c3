/*
 * Runs campaigns, notices and calls with the token that an operator gets for working in the
 * company `garden`. The requests go through the API, while results are partly read straight from
 * the database. The token is fetched anew for each test, as each has its own backend.
 */
import { lookAtCalendar } from '../features/campaigns/campaigns.module';
import { connect, connectWith } from '../testing/listener';
import { acl, DAILY, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('An operator who works in another company', () => {
  let backend: TestBackend;
  let token: string;
  // Puts the answer's body into the failure message, since the status alone would not tell why a
  // request was refused.
  const call = async (method: string, path: string, body: unknown) => {
    const answer = await backend.call({ token }, method, `/api/${path}`, body);
    expect(answer.status, JSON.stringify(answer.body)).toBe(200);
    return answer.body;
  };
  beforeEach(async () => {
    backend = await startTestBackend();
    const params = { tenantId: 'garden' };
    const answer = await backend.call('operator', 'POST', '/api/businesslogic/impersonateTenantAdmin', { params });
    token = answer.body.data.token;
    await backend.fill({
      locations: [{ _id: 'lyon', _tenantRef: 'garden', title: 'Lyon', group: ['north-1'], _acl: acl(['all']) }],
    });
  });
  // The real clock comes back before the backend stops, also after a test that failed halfway.
  afterEach(async () => {
    vi.useRealTimers();
    await backend.stop();
  });

  it('has the rounds of his campaigns, except while the company is switched off', async () => {
    const campaign = { title: 'Window', type: 'mission', recurrenceType: 'recurring', recurrence: DAILY, group: ['all'] };
    const { _id } = await call('POST', 'missiondescriptions', { ...campaign, storesQuery: { query: { where: {} } } });
    await call('PATCH', `missiondescriptions/${_id}`, { active: true, recurring: true });
    // Returns all rounds so far, not just the new ones. Only `Date` is faked, so real timers keep
    // running for the backend. `Date.now()` is read while the previous fake still holds, so each
    // call moves the calendar on by another day.
    const roundsAfter = async (days: number) => {
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * 86_400_000 });
      await lookAtCalendar(backend);
      return backend.database.collection('missions').find({ descriptionRef: _id }, 'garden').length;
    };
    expect(await roundsAfter(1)).toBe(1);
    // Sent as the operator himself, not with the token for `garden`.
    const switchOff = (isBlocked: boolean) => backend.call('operator', 'PATCH', '/api/tenants/garden', { isBlocked });
    await switchOff(true);
    expect(await roundsAfter(1)).toBe(1);
    await switchOff(false);
    // Three days have passed but two rounds exist: the one missed while the company was switched
    // off is not made up for.
    expect(await roundsAfter(1)).toBe(2);
  });

  it('is heard by those to whom he gives work, whom he names and whom he calls', async () => {
    const todo = { type: 'todo', title: 'Window', ownerRef: 'seller', todo: { values: [{ finished: { value: null } }] } };
    await call('POST', 'missions', { ...todo, _acl: acl(['seller'], 'operator') });
    await call('POST', 'memos', { title: 'Count', usersRef: ['operator'], group: ['manager'] });
    const mentions = [{ id: 'office' }];
    await call('POST', 'comments', { entityType: 'locations', entityRef: 'lyon', text: 'Hello @office', mentions });
    const notices = backend.database.collection('notifications');
    // Notices may be written after the requests are answered, hence the wait. One comes from each
    // of the three records, and the operator is no reader, though the memo names him.
    await vi.waitFor(() => expect(notices.all()).toHaveLength(3));
    const readers = notices.all().flatMap(({ _acl }) => _acl!.groups.r);
    expect(readers.sort()).toEqual(['manager', 'office', 'seller']);

    await call('POST', 'businesslogic/callEnter', { params: { room: 'r1', users: ['seller'] } });
    const [operator, seller] = [await connectWith(backend, token), await connect(backend, 'seller')];
    // Both must be let into the call's channel before the state is asked for, which then lists the
    // two.
    for (const member of [operator, seller]) expect((await member.ask({ join: 'call_r1' })).error).toBeUndefined();
    const { body } = await backend.call('seller', 'POST', '/api/businesslogic/callState', { params: { room: 'r1' } });
    expect(body.data.people.sort()).toEqual(['operator', 'seller']);
  });
});
