/*
 * Runs the incentives service against a fake backend and checks who takes part, how products are
 * joined, and what a save writes. Each test sets the answers it needs by method and path, calls
 * the service, and looks at the result or at the recorded calls. The tests of saving matter most
 * for changes: they fix which single updates go out, in which order, and which fields stay out of
 * the final PATCH.
 */
import { TestBed } from '@angular/core/testing';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import type { Incentive } from '@models/incentive.model';
import { firstValueFrom } from 'rxjs';
import { IncentivesService } from './incentives.service';

type Requests = Incentive['participants'];
/**
 * The service runs a query only if it has a where; without one it finds nobody.
 */
const where = { role: 'seller' };
/**
 * The _ect makes save look for a stored record instead of creating one, and partType 'individual'
 * sends queries for participants to 'user', which the backend answers below.
 */
const incentive = (more: object): Incentive => ({ _id: 'race', _ect: new Date(), partType: 'individual', ...more }) as Incentive;

describe('incentives', () => {
  let backend: FakeBackend;
  let incentives: IncentivesService;
  beforeEach(() => {
    backend = new FakeBackend().start({ 'GET user': [{ _id: 'ada' }, { _id: 'ben' }] });
    incentives = TestBed.inject(IncentivesService);
    // Ada is the session's user, so sales are looked up for her, and save makes her the owner of a
    // challenge that has none.
    TestBed.inject(SessionService).userId = 'ada';
  });
  afterEach(() => backend.stop());

  // An empty list of ids still beats a query, so the second row gives nobody. In the row with
  // milestones, ben is placed by 'high' first; the query then finds ada and ben, but only ada is
  // new and gets 'low'.
  it.each<[string, string, object[], string[]]>([
    ['the people picked by hand', 'competition', [{ participantReq: { selectiondIds: ['eve', 'ada'] } }], ['eve', 'ada']],
    ['nobody, when all were taken off', 'competition', [{ participantReq: { selectiondIds: [], query: { where } } }], []],
    ['everybody whom a query finds', 'competition', [{ participantReq: { query: { where } } }], ['ada', 'ben']],
    ['nobody without ids and query', 'competition', [{ participantReq: {} }], []],
    ['those who were there, when nobody touched them', 'competition', [{ participantRef: 'old' }], ['old']],
    [
      'everybody once, for the first target that names them',
      'milestones',
      [
        { target: 'high', participantReq: { selectiondIds: ['ben'] } },
        { target: 'low', participantReq: { query: { where } } },
      ],
      ['ben high', 'ada low'],
    ],
    [
      'those of all targets, when targets have become a competition',
      'competition',
      [
        { target: 'high', participantReq: { selectiondIds: ['ben'] } },
        { target: 'low', participantReq: { selectiondIds: ['ada'] } },
      ],
      ['ben', 'ada'],
    ],
  ])('let %s take part', async (_, type, participants, expected) => {
    // Both methods run on each row, but each acts only on its own type and hands other challenges
    // on unchanged.
    const given = incentive({ type, participants: participants as Requests });
    const competition = await incentives.fetchCompetitionParticipantsFromQuery(given);
    const { participants: found = [] } = await incentives.fetchMilestonesParticipantsFromQuery(competition);
    // A competition sets the target to null, which the filter drops, so only the id is left to
    // compare.
    expect(found.map(({ participantRef, target }) => [participantRef, target].filter(Boolean).join(' '))).toEqual(expected);
  });

  it('do without a new choice of participants as long as the device cannot know whom it finds', async () => {
    backend.offline();
    const participants: object[] = [{ participantReq: { query: { where } } }];
    const finding = incentives.fetchCompetitionParticipantsFromQuery(incentive({ type: 'competition', participants }));
    await expect(finding).rejects.toMatchObject({ status: 0 });
  });

  // One request covers 50 products, so 60 need two: p0 to p49 and p50 to p59.
  it('bring the last of 60 products as well', async () => {
    const products = Array.from({ length: 60 }, (_, at) => ({ productRef: `p${at}` }));
    // Answers only the ids named in the query, so a part that was not requested would lower the
    // count.
    backend.answers['GET products'] = ({ query }: Call) =>
      (JSON.stringify(query).match(/p\d+/g) ?? []).map((_id) => ({ _id, title: _id }));
    const joined = await incentives.fetchProducts(incentive({ products }));
    expect(joined.products?.filter(({ product }) => product).length).toBe(60);
  });

  // Bowl belongs to the challenge, but the backend returns only jar. The sale of bowl must still
  // be listed, with the substitute title, which here is the bare key.
  it('list what was sold of a product that the seller has in no catalogue any more', async () => {
    const day = { startDate: '2030-01-01', endDate: '2030-01-01' };
    const sold = ['jar', 'bowl'].map((productRef) => ({ productRef, count: 1, value: 5 }));
    backend.answers['GET products'] = [{ _id: 'jar', title: 'Jar' }];
    backend.answers['POST businesslogic/aggregateQuery'] = { data: [{ ...day, value: 10, products: sold }] };
    const products = [{ productRef: 'jar' }, { productRef: 'bowl' }];
    const given = incentive({ products, participants: [{ participantRef: 'ada' }] });
    const [period] = await firstValueFrom(incentives.getIncentiveKPIsFormData(given));
    expect(period.products).toMatchObject([{ product: { title: 'Jar' } }, { product: { title: 'PRODUCTNOTINCATALOGUE' } }]);
  });

  it('change single participants, and never write the list of them', async () => {
    const stored = incentive({
      participants: [
        { participantRef: 'ada', sum: 7, target: 'low' },
        { participantRef: 'ben', sum: 5, target: 'low' },
      ],
    });
    // Each GET hands out a fresh clone, so nothing the service does to its copy can alter the
    // stored record.
    Object.assign(backend.answers, {
      'GET incentives/race': () => structuredClone(stored),
      'POST incentives/updateAll': { count: 1 },
      'POST incentivesKpi/deleteAll': { count: 0 },
      'PATCH incentives/race': ({ body }: Call) => body,
    });
    const participants = [
      { participantRef: 'ada', sum: 0, target: 'high' },
      { participantRef: 'eve', sum: 0, target: 'low' },
    ];
    const saved = await firstValueFrom(incentives.save({ ...stored, participants }));
    // The form sent 0 for ada; 7 comes from the record that save reads again after writing.
    expect(saved.participants?.[0].sum).toBe(7);
    const bodies = backend.calls.filter(({ name }) => name === 'POST incentives/updateAll').map(({ body }) => body);
    // Eve is new, ada has another target and ben is gone. The arrays must have equal length, so a
    // further updateAll would fail the test.
    expect(bodies).toMatchObject([
      { update: { $addToSet: { participants: { $each: [{ participantRef: 'eve', sum: 0, target: 'low' }] } } } },
      { where: { 'participants.participantRef': 'ada' }, update: { $set: { 'participants.$.target': 'high' } } },
      { update: { $pull: { participants: { participantRef: { $in: ['ben'] } } } } },
    ]);
    const [written] = backend.calls.filter(({ name }) => name === 'PATCH incentives/race');
    expect(written.body).not.toHaveProperty('participants');
    // The group holds the owner and everybody who takes part after the change: ada and ben, plus
    // eve, less ben.
    expect((written.body as Incentive).group).toEqual(['ada', 'eve']);
  });

  it('keep what colleagues have changed while the form was open', async () => {
    const entry = (participantRef: string, sum = 0) => ({ participantRef, sum, target: null });
    const before = incentive({ title: 'Race', endDate: '2030-01-01', participants: [entry('ada'), entry('ben'), entry('cid')] });
    // Meanwhile a colleague has moved the end date, removed cid and added dan, and ben has sold 5.
    const stored = { ...before, endDate: '2030-02-01', participants: [entry('ada'), entry('ben', 5), entry('dan', 7)] };
    Object.assign(backend.answers, {
      'GET incentives/race': () => structuredClone(stored),
      'POST incentives/updateAll': { count: 1 },
      'POST incentivesKpi/deleteAll': { count: 0 },
      'PATCH incentives/race': ({ body }: Call) => body,
    });
    const entered = { ...before, title: 'Run', participants: [entry('ada'), entry('cid'), entry('eve')] };
    // Only ben leaves, with his stored sum. Dan is missing from the form too, but was not there
    // when it was opened.
    expect(await incentives.getLeaving(entered, before)).toEqual([entry('ben', 5)]);
    await firstValueFrom(incentives.save(entered, before));
    const sent = backend.calls.filter(({ name }) => /updateAll|deleteAll|PATCH/.test(name)).map(({ body }) => body);
    // Cid is not added again, although the form still names him: he was there at opening, so his
    // absence is the colleague's change. Dan stays and therefore stands in the group.
    expect(sent).toMatchObject([
      { update: { $addToSet: { participants: { $each: [entry('eve')] } } } },
      { update: { $pull: { participants: { participantRef: { $in: ['ben'] } } } } },
      { where: { participantRef: { inq: ['ben'] } } },
      { title: 'Run', group: ['ada', 'dan', 'eve'] },
    ]);
    // The form left the end date as it was at opening, so it is not sent and the colleague's date
    // stays.
    expect(sent.at(-1)).not.toHaveProperty('endDate');
  });
});
