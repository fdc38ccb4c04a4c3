/*
 * Checks how people are paid and how they verify their address, on a fresh backend for each test.
 * The steps build on one another: paying fails until the seller has verified an address, then
 * succeeds once, and after that nothing is due.
 */
import { type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

describe('payments', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    const own = { _tenantRef: 'garden' };
    const mission = { ...own, status: 'finished', ownerRef: 'seller', validated: true };
    // Due are 60 + 40 - 30 = 70: payments made are stored as negative amounts, and mission `three`
    // is not validated, so its 9 don't count.
    await backend.fill({
      missions: [{ ...mission, _id: 'one', price: 60 }, { ...mission, _id: 'two', price: 40 }, { ...mission, _id: 'three', price: 9, validated: false }], // prettier-ignore
      payments: [{ _id: 'before', userId: 'seller', amount: -30, ...own }],
    });
  });
  afterEach(() => backend.stop());
  // Gives the details of a success and the bare status of a refusal, so one comparison covers
  // both.
  const call = async (who: PersonName, name: string, body: object) => {
    const answer = await backend.call(who, 'POST', `/api/businesslogic/${name}`, body);
    return answer.status === 200 ? (answer.body.details as string) : answer.status;
  };

  it('pays what is due once, to an address that its owner has verified', async () => {
    expect(await call('admin', 'masspay', { userId: 'seller' })).toBe(400);
    expect(await call('admin', 'verifyPaypalEmail', { userId: 'seller', paypalEmail: 'me@else.example' })).toBe(403);
    expect(await call('seller', 'verifyPaypalEmail', { userId: 'seller', paypalEmail: 'ann@garden.example' })).toBe('Success');
    expect(await call('manager', 'masspay', { userId: 'seller' })).toBe(403);
    // Both calls run at the same time. Only successes are counted, as the other may be refused or
    // find nothing due.
    const paid = await Promise.all([1, 2].map(() => call('admin', 'masspay', { userId: 'seller' })));
    expect(paid.filter((answer) => answer === 'Success')).toHaveLength(1);
    expect(await call('admin', 'masspay', { userId: 'seller' })).toBe('Nothing is due');
    expect(backend.mails.filter(({ subject }) => subject === 'Payment')).toMatchObject([
      { to: ['ann@garden.example'], content: { amount: 70 } },
    ]);
  });
});
