import { readSheetRows } from '@contract/sheet-rows';
import type { EntityBase, LongRunningJob } from '@contract/wire';
import { momentIn } from '@helpers/time-zones';
import { stableId } from '../../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';

const own = { _tenantRef: 'garden' };
const days = (count: number): Date => new Date(Date.now() + count * 86_400_000);
const PERIOD = { startDate: days(-10), endDate: days(10) };
const products = [{ productRef: 'rake' }, { productRef: 'spade' }];

const incentive = (_id: string, partType: string, participants: string[], more: object = {}): EntityBase =>
  ({
    _id,
    ...own,
    title: _id,
    type: 'competition',
    partType,
    ...PERIOD,
    products,
    ownerRef: 'office',
    participants: participants.map((participantRef) => ({ participantRef, target: null })),
    group: ['office', ...participants],
    _acl: acl(['office', ...participants], 'office'),
    ...more,
  }) as EntityBase;

describe('incentives', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    await backend.fill({
      incentives: [
        incentive('people', 'individual', ['seller', 'manager']),
        incentive('teams', 'teams', ['north-1', 'north']),
        incentive('over', 'individual', ['seller'], { endDate: days(-3) }),
        incentive('away', 'individual', ['seller'], { status: 'archived' }),
        incentive('far', 'individual', ['manager']),
      ],
      products: ['rake', 'spade'].map((_id) => ({ _id, ...own, title: `A ${_id}`, _acl: acl(['all']) }) as EntityBase),
    });
  });
  afterEach(() => backend.stop());

  const line = (name: string, participantRef: string, value: number, more: object = {}) => ({
    _id: stableId(name),
    incentiveRef: 'people',
    participantRef,
    productRef: 'rake',
    startDate: days(-2),
    endDate: days(-1),
    value,
    ...more,
  });
  const report = async (who: PersonName, sale: object) =>
    (await backend.call(who, 'POST', '/api/incentivesKpi/replaceOrCreate', sale)).status;
  const sums = async (id = 'people', who: PersonName = 'office') => {
    const { body } = await backend.call(who, 'GET', `/api/incentives/${id}`);
    return Object.fromEntries(body.participants.map((entry: Record<string, unknown>) => [entry['participantRef'], entry['sum']]));
  };
  const update = (where: object, change: object) =>
    backend.call('office', 'POST', '/api/incentives/updateAll', { where: { _id: 'people', ...where }, update: change });

  it('add up what is reported: twice the same line once, two lines at once both', async () => {
    expect(await sums()).toEqual({ seller: 0, manager: 0 });
    await Promise.all([report('seller', line('a', 'seller', 0.1)), report('seller', line('a', 'seller', 0.1))]);
    await report('seller', line('b', 'seller', 0.2));
    await report('manager', line('c', 'manager', 0.3));
    expect(await sums()).toEqual({ seller: 0.3, manager: 0.3 });
    await report('office', line('b', 'seller', 10, { weight: 2 }));
    expect((await sums())['seller']).toBe(20.1);
    const team = { incentiveRef: 'teams' };
    await Promise.all([report('seller', line('d', 'north-1', 4, team)), report('office', line('e', 'north-1', 5, team))]);
    expect(await sums('teams', 'seller')).toEqual({ 'north-1': 9, north: 0 });
  });

  it('name a team in the ranking after it was dissolved', async () => {
    await backend.database.collection('groups').delete(['north-1']);
    const { body } = await backend.call('office', 'GET', '/api/incentives/teams/leaderboard');
    expect(body.map(({ _id }: EntityBase) => _id)).toEqual(['north-1', 'north']);
  });

  it('count each line once, also when it changes while those of a year are read for the first time', async () => {
    const lines = Array.from(
      { length: 5000 },
      (_, at) => ({ ...own, ...line(`sale ${at}`, 'seller', 1), _acl: acl(['all'], 'seller') }) as EntityBase,
    );
    await backend.fill({ incentivesKpi: lines });
    const change = (at: number) => report('seller', line(`sale ${at}`, 'seller', 11));
    expect(await Promise.all([sums(), change(0), change(2500), change(4999), sums()])).toMatchObject({ 1: 200, 2: 200, 3: 200 });
    expect(await sums()).toEqual({ seller: 5030, manager: 0 });
  });

  it('keep the sums of those who stay, and take the lines of those who leave', async () => {
    await report('seller', line('a', 'seller', 7));
    await report('manager', line('b', 'manager', 5));
    await update({ 'participants.participantRef': 'manager' }, { $set: { 'participants.$.target': 'high' } });
    await update({}, { $addToSet: { participants: { $each: [{ participantRef: 'office', sum: 99, target: null }] } } });
    expect(await sums()).toEqual({ seller: 7, manager: 5, office: 0 });
    await update({}, { $pull: { participants: { participantRef: { $in: ['seller'] } } } });
    await update({}, { $addToSet: { participants: { $each: [{ participantRef: 'seller', target: null }] } } });
    expect(await sums()).toEqual({ manager: 5, office: 0, seller: 0 });
  });

  it.each<[string, PersonName, object, number]>([
    ['the own sales', 'seller', {}, 200],
    ['what her team has sold', 'seller', { incentiveRef: 'teams', participantRef: 'north-1' }, 200],
    ["somebody else's sales", 'seller', { participantRef: 'manager' }, 403],
    ["another team's sales", 'manager', { incentiveRef: 'teams', participantRef: 'north-1' }, 403],
    ['sales for anybody, as the owner', 'office', { participantRef: 'manager' }, 200],
    ['sales for somebody who takes no part', 'office', { participantRef: 'admin' }, 400],
    ['sales for what she cannot see', 'seller', { incentiveRef: 'far' }, 403],
    ['sales after the end', 'seller', { incentiveRef: 'over' }, 403],
    ['sales from before it was archived', 'seller', { incentiveRef: 'away' }, 200],
    ['another product', 'seller', { productRef: 'hose' }, 400],
    ['less than nothing', 'seller', { value: -5 }, 400],
    ['a period that ends before it begins', 'seller', { startDate: days(0) }, 400],
  ])('%s can be reported, or not', async (_, who, more, status) => {
    expect(await report(who, { ...line('a', 'seller', 5), ...more })).toBe(status);
  });

  it('give their sales out as a sheet, and take the corrected rows of it back', async () => {
    await backend.fill({ incentives: [incentive('mine', 'individual', ['seller'], { ownerRef: 'manager', group: ['manager', 'seller'], _acl: acl(['manager', 'seller'], 'manager') })] }); // prettier-ignore
    const begun = days(-2).toISOString().slice(0, 10);
    const mine = { incentiveRef: 'mine', startDate: momentIn('Europe/Paris', new Date(`${begun}T00:00`)) };
    for (const [id, value] of Object.entries({ a: 1, b: 2, c: 3, d: 4, e: 5 })) await report('seller', line(id, 'seller', value, mine)); // prettier-ignore
    const finished = async ({ body }: { body: LongRunningJob }): Promise<LongRunningJob> => {
      for (let job = body; ; job = (await backend.call('manager', 'GET', `/public/jobs/${body._id}`)).body) {
        if (job.progress === 1) return job;
        await new Promise((resolve) => setTimeout(resolve, 10));
      }
    };
    const job = await finished(await backend.call('manager', 'POST', '/public/incentive-sales/export?time_zone=Europe/Paris', { query: { where: { incentiveRef: 'mine' } }, type: 'csv' })); // prettier-ignore
    const { url } = job.data?.output?.data as { url: string };
    const file = await backend.app.inject({ method: 'GET', url: new URL(url).pathname });
    const rows = (await readSheetRows(new Uint8Array(file.rawPayload)))[0]!;
    expect(rows[0]!.slice(0, 6)).toEqual(['_id', 'incentiveRef', 'participantRef', 'participant', 'productRef', 'product']);
    expect(rows[1]!.slice(3, 6)).toEqual(['seller@example.org', 'rake', 'A rake']);

    // The day on which the sales begin in Paris, where it is still the day before in London.
    expect(rows[1]![rows[0]!.indexOf('startDate')]).toBe(begun);

    const take = async () => {
      const text = rows.map((row) => row.map((cell) => `"${cell ?? ''}"`).join(';')).join('\r\n');
      const payload = `--x\r\ncontent-disposition: form-data; name="file"; filename="a.csv"\r\n\r\n${text}\r\n--x--\r\n`;
      const type = { 'content-type': 'multipart/form-data; boundary=x' };
      return (await finished(await backend.call('manager', 'POST', '/public/incentive-sales/import?time_zone=Asia/Tokyo', Buffer.from(payload), type))).data?.output?.errors; // prettier-ignore
    };
    const before = backend.database.collection('incentivesKpi').all();
    expect(await take()).toEqual([]);
    expect(backend.database.collection('incentivesKpi').all()).toEqual(before);

    // Sales of a product that is taken off the incentive still count.
    await backend.call('manager', 'PATCH', '/api/incentives/mine', { products: products.slice(1) });
    const at = (name: string) => rows[0]!.indexOf(name);
    rows[1]![at('value')] = '10';
    rows[2]![at('value')] = 'many';
    rows[3]![at('participantRef')] = 'admin';
    rows[4]![at('_id')] = 'unknown';
    rows[5]![at('value')] = '50,5';
    const errors = (await take()) as { row_number: number; message: string }[];
    expect(errors.map(({ row_number, message }) => [row_number, message]).sort()).toEqual([
      [3, 'IMPORTNUMBER'],
      [4, 'SALESOFNOPARTICIPANT'],
      [5, 'IMPORTIDUNKNOWN'],
    ]);
    expect(await sums('mine', 'manager')).toEqual({ seller: 10 + 2 + 3 + 4 + 50.5 });

    // A line that somebody has written below, with names for himself, and with days in place of moments.
    const day = String(rows[1]![at('startDate')]).slice(0, 10);
    const own: Record<string, string> = { incentiveRef: 'mine', participantRef: 'seller', participant: 'Sue', productRef: products[1]!.productRef, product: 'Spade', startDate: day, endDate: day, value: '7' }; // prettier-ignore
    rows.splice(
      1,
      Infinity,
      rows[0]!.map((name) => own[name!] ?? ''),
    );
    expect(await take()).toEqual([]);
    const [added] = backend.database.collection('incentivesKpi').all().filter(({ value }) => value === 7); // prettier-ignore
    expect(added!['endDate']).toEqual(new Date(`${day}T14:59:59.999Z`));
  });

  it('name those who take part, one page of them or all', async () => {
    const names = async (query = '') =>
      (await backend.call('seller', 'GET', `/api/incentives/people/leaderboard${query}`)).body.map(Object.keys);
    expect(await names()).toEqual([
      ['_id', 'firstName'],
      ['_id', 'firstName'],
    ]);
    expect((await names('?ids=manager,admin')).length).toBe(1);
    await backend.database.move(['manager'], 'user', 'user_archive', {});
    expect((await names()).length).toBe(2);
    expect((await backend.call('seller', 'GET', '/api/incentives/far/leaderboard')).status).toBe(404);
  });

  it('are made by those who run courses; whoever leaves no longer reads them', async () => {
    expect((await backend.call('seller', 'POST', '/api/incentives', { title: 'Mine' })).status).toBe(403);
    await backend.call('office', 'PATCH', '/api/incentives/people', { group: ['office', 'manager'] });
    expect((await backend.call('seller', 'GET', '/api/incentives/people')).status).toBe(404);
  });
});
