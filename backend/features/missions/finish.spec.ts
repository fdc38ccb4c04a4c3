/** What the settings of a campaign, a store and a contact promise for the end of a mission. */
import type { EntityBase } from '@contract/wire';
import { stableId } from '../../database/ids';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';

type Given = Record<string, unknown>;

/**
 * The campaign of the tests. Its one score looks at `clean` alone: "Yes" gives 100 and "No" gives
 * 20, out of 100. `shelf` makes a photo of each picture, `stock` makes rows in the dataset
 * `stock1`, and `mailTo` names further readers of the report.
 */
const form: EntityBase = {
  _id: 'form',
  type: 'mission',
  title: 'Audit',
  _tenantRef: 'garden',
  _acl: acl(['all']),
  scoring: [{ title: 'Quality', total: 100, cleanYes: 100, cleanNo: 20, selectedFields: [{ name: 'clean', type: 'select' }] }],
  slides: [
    {
      items: [
        { name: 'clean', type: 'select', values: ['Yes', 'No'] },
        { name: 'shelf', type: 'multiphotos' },
        { name: 'stock', type: 'table', collectionName: 'stock1' },
        { name: 'mailTo', type: 'emailreport' },
      ],
    },
  ],
};
/**
 * Many counts below rest on these answers: "No" scores 20, two pictures make two photos, and two
 * lines of stock make two rows. Whoever adds one here changes what those tests find.
 */
const answers = { clean: { value: 'No' }, shelf: { value: ['a.jpg', 'b.jpg'] }, stock: { value: [{ sku: 1 }, { sku: 2 }] } };
/**
 * A line of a to-do that nobody has ticked: `finished.value` is null until then.
 */
const task = { text: { value: 'Paint' }, finished: { value: null } };

describe('The end of a mission', () => {
  let backend: TestBackend;
  beforeEach(async () => (backend = await startTestBackend()));
  afterEach(() => backend.stop());

  // Fills in one store, its contact, its dataset and one booked mission of the seller. What a test
  // gives is spread last and so wins over the defaults, and a key given as `undefined` takes its
  // default away, as with `descriptionRef` further down.
  const fill = async ({
    campaign,
    store,
    contact,
    mission,
  }: {
    campaign?: Given;
    store?: Given;
    contact?: Given;
    mission?: Given;
  }) => {
    const common = { _tenantRef: 'garden', _acl: acl(['north', 'north-1'], 'office') };
    const own = { type: 'mission', title: 'Audit', descriptionRef: 'form', locationRef: 'lyon', address: 'Lyon' };
    await backend.fill({
      missiondescriptions: [{ ...form, ...campaign }],
      custommodels: [{ _id: 'dataset', name: 'stock1', _tenantRef: 'garden' }],
      locations: [{ ...common, _id: 'lyon', title: 'Lyon', ...store }],
      contacts: [{ ...common, _id: 'contact', email: 'owner@lyon.example', locationRef: 'lyon', ...contact }],
      missions: [{ ...common, ...own, _id: 'one', status: 'booked', ownerRef: 'seller', ownerDisplayName: 'Ann', ...mission }],
    });
  };
  // Hands on only the data of the answer and drops the status. A refused call therefore does not
  // throw here; a test sees it by missing data or by records that have not changed.
  const run = async (who: PersonName, name: string, params: object) =>
    (await backend.call(who, 'POST', `/api/businesslogic/${name}`, { params })).body.data;
  // The submission id is the same unless a test gives another, so sending twice with the defaults
  // is one submission that arrives again, not a second one.
  const send = (missiondata: object = answers, submissionId = 'first') =>
    run('seller', 'missionFinish', { id: 'one', missiondata, submissionId });
  // Reads the records straight from the database, past the rights of any caller, so that it also
  // finds what no person of a test may read.
  const all = (name: string, where = {}) => backend.database.collection(name).find(where, 'garden');
  // Notices are kept in the same list as the mails, so reports have to be picked by their kind.
  const reports = () => backend.mails.filter(({ kind }) => kind === 'mail');
  // Counts whatever is not finished, also a mission without a status that nobody has booked yet.
  // To-dos of the same campaign count only when `type` asks for them.
  const openOnes = (type = 'mission') =>
    all('missions', { descriptionRef: 'form', type }).filter(({ status }) => status !== 'finished');

  const toStore = { notificationemail: ['lyon@garden.example'] };
  // prettier-ignore
  it.each<[string, Parameters<typeof fill>[0], string[]]>([
    ['nobody who has not asked',           {},                                                                        []],
    ['"Send reports to" of the campaign',  { campaign: { notificationemail: ['head@garden.example', 'no address'] } }, ['head@garden.example']],
    ['"Send reports to" of the store',     { store: toStore },                                                        ['lyon@garden.example']],
    ['two of them, neither told of the other', { store: toStore, contact: { sendFinishedEmail: true } },              ['lyon@garden.example', 'owner@lyon.example']],
    ['"Not to the store itself"',          { store: toStore, campaign: { disableLocationNotificationemail: true } },  []],
    ['a contact who asked for it',         { contact: { sendFinishedEmail: true } },                                  ['owner@lyon.example']],
    ['a contact of another store',         { contact: { sendFinishedEmail: true, locationRef: 'paris' } },            []],
  ])('mails the report once, however often it is sent: %s', async (_, given, to) => {
    await fill(given);
    await send();
    await send();
    // Each address gets a mail of its own, which is why every expected address is wrapped in a
    // list. The order counts too: the store comes before its contact. "no address" is left out, as
    // it cannot be mailed.
    expect(reports().map((mail) => mail.to)).toEqual(to.map((address) => [address]));
  });

  it('mails it to whom the answers name, who reads it without an account', async () => {
    await fill({});
    await send({ ...answers, mailTo: { value: ['customer@example.org'] } });
    const [{ to, subject, links }] = reports() as [(typeof backend.mails)[number]];
    expect([to, subject]).toEqual([['customer@example.org'], expect.not.stringContaining('%')]);
    // The token from the link in the mail is all that the next call has to show; no person is
    // named with it.
    const token = new URLSearchParams(links[0]!.split('?')[1]).get('token')!;
    const { body } = await backend.call({ token }, 'GET', '/api/missions/one');
    // The score comes from the form: `clean` was answered with "No", which gives 20.
    expect(body).toMatchObject({ _id: 'one', score: { value: 20 } });
  });

  it('names nobody when somebody outside sends it by a link, while whoever held it goes on reading it', async () => {
    // Only the manager is among the readers at first, although the seller holds the mission. That
    // the seller can read it at the end comes from finishing by a link, which adds the former
    // owner to the readers before it takes his name away.
    await fill({
      mission: { status: 'booked', ownerRef: 'seller', ownerDisplayName: 'Sami', _acl: acl(['manager'], 'manager') },
    });
    const { body } = await backend.call('manager', 'POST', '/api/businesslogic/getMissionExternalToken', {
      params: { missionId: 'one', editable: true },
    });
    // The seller had begun, and his customer does not see how long that took.
    await run('seller', 'missionSaveRawData', { id: 'one', missiondata: { ...answers, _duration: 600 } });
    // The customer sends 20 seconds where 600 are saved already. The two differ so that the check
    // below can tell which of them has stayed.
    const params = { id: 'one', missiondata: { ...answers, _duration: 20 } };
    expect((await backend.call(body.data, 'POST', '/api/businesslogic/missionFinish', { params })).status).toBe(200);
    // The next customer has the same code.
    expect((await backend.call(body.data, 'GET', '/api/missiondatas')).body).toEqual([]);
    // The seller reads this himself rather than the test looking into the database, so it proves
    // both that the name is gone and that he still has access.
    const { body: mission } = await backend.call('seller', 'GET', '/api/missions/one');
    expect([mission.status, mission.ownerRef, mission.ownerDisplayName]).toEqual(['finished', undefined, undefined]);
    const { body: answered } = await backend.call('seller', 'GET', '/api/missiondatas');
    // A single record with 600: the answers sent by the link went into those that the seller had
    // begun, and his duration was not replaced by the 20.
    expect(answered).toEqual([expect.objectContaining({ missionRef: 'one', _duration: 600 })]);
    expect(answered[0].userRef).toBeUndefined();
  });

  it('names people and stores that were chosen, and tells strangers no more of them', async () => {
    const person = { _id: 'manager', firstName: 'manager' };
    const store = { _id: 'lyon', title: 'Lyon' };
    // The same person stands in a list and again inside the task of a to-do, with a store beside
    // them, so that values are cut at each depth at which they can occur here.
    const answersWith = (ofPerson: object, ofStore: object) => ({
      who: { value: [{ ...person, ...ofPerson }] },
      where: { value: { ...store, ...ofStore } },
      tasks: { value: [{ ...task, user: { value: { ...person, ...ofPerson } } }] },
    });
    // `whole` is what a client sends, with private fields; `named` below is what may be left of it
    // for a stranger.
    const whole = answersWith({ dateOfBirth: '1990-01-01', email: 'lea@garden.example' }, { leaseEnd: '2030-01-01' });
    const named = answersWith({}, {});
    await fill({ mission: { serviceData: whole } });
    await send({ ...whole, mailTo: { value: ['customer@example.org'] } });
    const [saved] = all('missiondatas');
    // Computed answers copy parts of stores. Of a person they hold no more than a business card.
    expect(saved).toMatchObject(answersWith({}, { leaseEnd: '2030-01-01' }));
    // `toMatchObject` above lets additional fields pass, so that the date of birth is gone needs a
    // check of its own. Searching the text finds it at any depth.
    expect(JSON.stringify(saved)).not.toContain('dateOfBirth');
    const token = new URLSearchParams(reports()[0]!.links[0]!.split('?')[1]).get('token')!;
    const read = async (path: string) => (await backend.call({ token }, 'GET', `/api/${path}`)).body;
    expect(await read(`missiondatas/${saved!._id}`)).toMatchObject(named);
    expect(JSON.stringify(await read('missiondatas'))).not.toMatch(/dateOfBirth|leaseEnd/);
    // Compared with `toEqual`, so one field too many in the mission's own copy of the answers
    // fails here. That copy was filled in whole, with the private fields.
    expect((await read('missions/one')).serviceData).toEqual(named);
  });

  it('mails what people have typed as they have typed it', async () => {
    await fill({ mission: { title: 'Audit <shelf>' } });
    await send();
    await run('manager', 'missionSendResult', { id: 'one', emails: ['you@lyon.example'], comment: '<img src=x> & more' });
    // Nobody has asked for a report in this test, so `send` mails none, and the first mail is the
    // one that the manager has sent.
    const [{ subject, content }] = reports() as [(typeof backend.mails)[number]];
    const { body } = content as { body: string };
    expect(subject).toContain('Audit <shelf>');
    expect(body).toContain('<img src=x> & more');
  });

  // prettier-ignore
  it.each<[string, Given, Given, number]>([
    ['"Always open"',                                    { recurrenceType: 'permanent' },                 {},                         1],
    ['"Once"',                                           { recurrenceType: 'oneoff' },                    {},                         0],
    ['"Always open", and paused',                        { recurrenceType: 'permanent', archived: true }, {},                         0],
    ['"Always open", a to-do that follows from an answer', { recurrenceType: 'permanent' },               { originalMissionId: 'an' }, 0],
  ])('leaves as many open missions as the schedule says: %s', async (_, campaign, mission, count) => {
    // The due date is set so that the check at the end can show that the next mission does not
    // inherit it.
    await fill({ campaign, mission: { duedate: new Date(0), ...mission } });
    await send();
    expect(openOnes()).toHaveLength(count);
    // The store has done its part, whatever is open again. A to-do does not count among the campaign's missions.
    const { body } = await backend.call('office', 'GET', '/api/missiondescriptions/form');
    // The key in the given mission tells the to-do from the others. Its rate stays 0 though it is
    // finished, while the paused and the "Once" campaign still reach 1.
    expect(body.campaignStats.completionRate).toBe('originalMissionId' in mission ? 0 : 1);
    // Where nothing is open, this loop has nothing to check; the count above covers those cases.
    for (const next of openOnes()) expect(next).toMatchObject({ duedate: undefined, ownerRef: undefined, score: undefined });
  });

  it.each([
    ['a pause', 'businesslogic/campaignPause', 'businesslogic/campaignResume'],
    ['the archive', 'missiondescriptions/archive', 'missiondescriptions_archive/unarchive'],
  ])('opens again after %s in a store that was done meanwhile, once', async (_, away, back) => {
    await fill({ campaign: { recurrenceType: 'permanent', _acl: acl(['all'], 'office') } });
    const ids = ['form'];
    // The ids go along twice, at the top and within `params`, so that one helper serves both kinds
    // of path in the table.
    const ask = (path: string) => backend.call('office', 'POST', `/api/${path}`, { ids, params: { ids } });
    await ask(away);
    // Somebody had the mission under way on a phone without a network.
    const [mission] = all('missions');
    // Written straight into the database, because the mission was paused with its campaign and has
    // to look like one that a phone still holds as booked.
    await backend.database.collection('missions').put([{ ...mission!, status: 'booked', pausedStatus: undefined }]);
    await send();
    // While the campaign is away, finishing opens no next mission, although its recurrence is
    // permanent.
    expect(openOnes()).toHaveLength(0);
    await ask(back);
    // The mission opens only after the request has been answered, hence the waiting.
    await vi.waitFor(() => expect(openOnes()).toHaveLength(1));
    await ask(away);
    await ask(back);
    // The second round finds a mission open already and must not add another. The list has to
    // match in length as well, so two of them would fail.
    await vi.waitFor(() => expect(openOnes()).toMatchObject([{ status: undefined, ownerRef: undefined }]));
  });

  it('has one open mission too many after a rejection, and again one when that is done', async () => {
    await fill({ campaign: { recurrenceType: 'permanent' } });
    // An open to-do of the same campaign and store. It must not be taken for the campaign's next
    // open mission, or finishing would leave none.
    const todo = { _id: 'todo', type: 'todo', descriptionRef: 'form', locationRef: 'lyon', originalMissionId: 'one' };
    await backend.fill({ missions: [{ ...todo, _tenantRef: 'garden', _acl: acl(['north']) }] });
    await send();
    await run('manager', 'missionValidate', { id: 'one', status: false, reason: 'Too dark', republish: true });
    // One is the next mission of the permanent campaign, opened by `send`; the other is the
    // rejected one, published again.
    expect(openOnes()).toHaveLength(2);
    // Only the mission that was published again carries `originalId`. Booking the other one would
    // test an ordinary renewal instead.
    const { _id } = openOnes().find(({ originalId }) => originalId)!;
    await run('seller', 'missionBook', { id: _id });
    await run('seller', 'missionFinish', { id: _id, missiondata: answers });
    // Finishing the repeated mission opens no third one, since the campaign's next mission is
    // still waiting.
    expect(openOnes()).toHaveLength(1);
  });

  it('comes with the last tick of a to-do, once, also of one from a process, and rejected it comes back unticked', async () => {
    await fill({ campaign: { hasWorkflow: true, workflow: { steps: [] }, uniqueKeyPrefix: 'AUD' } });
    const todo = { notificationemail: ['head@garden.example'], values: [task] };
    const _id = stableId('todo');
    const record = { _id, type: 'todo', descriptionRef: 'form', ownerRef: 'seller', originalMissionId: 'one', todo };
    await backend.call('manager', 'POST', '/api/missions', {
      ...record,
      isCalendar: true,
      _acl: acl(['north', 'seller'], 'manager'),
    });
    // Ticked, unticked and ticked again: the to-do is complete twice, yet only one report may go
    // out.
    for (const value of [true, null, true]) {
      const values = [{ ...task, finished: { value, date: new Date() } }];
      // Read anew in each round, since `changedFrom` has to be what is stored at that moment. The
      // values of the first round would no longer fit in the second.
      const changedFrom = (all('missions', { _id })[0]!['todo'] as typeof todo).values;
      await backend.call('seller', 'PATCH', `/api/missions/${_id}`, { todo: { ...todo, values, changedFrom } });
    }
    await vi.waitFor(() => expect(reports()).toHaveLength(1));
    await run('manager', 'missionValidate', { id: _id, status: false, republish: true });
    // The copy stays with the seller but has lost its tick, so that the work has to be done again.
    // The finished original is not among the open ones.
    expect(openOnes('todo')).toMatchObject([{ ownerRef: 'seller', todo: { values: [{ finished: { value: null } }] } }]);
    expect(reports()).toHaveLength(1);
    // The next number of the campaign is for its next mission.
    expect(all('missions', { type: 'todo' }).map(({ uniqueKeySuffix }) => uniqueKeySuffix)).toEqual([undefined, undefined]);
  });

  // prettier-ignore
  it.each<[string, number | undefined, Given, number]>([
    ['at once',                                undefined, {},                         0],
    ['from a cellar, two hours ago',           2,         {},                         2],
    ['by a device whose clock has been set',   90,        {},                         5],
    ['the other way round',                    -3,        {},                         0],
    ['as a copy that was booked only now',     2,         { bookedFromRef: 'first' }, 2],
  ])('is dated when it was sent: %s', async (_, hours, mission, expected) => {
    const ago = (count: number) => new Date(Date.now() - count * 3_600_000);
    // The work began five hours ago, which is the earliest date that `doneAt` accepts. A clock
    // that says 90 hours is therefore cut to 5, and one that is three hours ahead is cut to now.
    // The copy itself is made only now; its original, filled in below, is five hours old, and
    // without it the two hours would shrink to 0.
    await fill({ mission: { _ect: 'bookedFromRef' in mission ? ago(0) : ago(5), ...mission } });
    await backend.fill({ missions: [{ _id: 'first', _ect: ago(5), _tenantRef: 'garden', _acl: acl(['north']) }] });
    // Keeps `undefined` when no hours are given, so that the request says nothing of a delay and
    // the default of 0 applies.
    const sentAgo = hours && hours * 3_600_000;
    await run('seller', 'missionFinish', { id: 'one', missiondata: answers, sentAgo });
    // Three dates: that of the mission and those of its two photos, which must agree.
    const dates = [...all('missions', { _id: 'one' }).map(({ finishedDate }) => finishedDate), ...all('photos').map(({ date }) => date)];
    // Rounded to whole hours, so that the moments the test itself takes do not count.
    const since = dates.map((date) => Math.round((Date.now() - Number(date)) / 3_600_000));
    expect(since).toEqual([expected, expected, expected]);
  });

  it('is judged in a notice that names the day as it was in the store, and leads to what is open again', async () => {
    // Half past eleven in the evening in UTC is half past midnight in Lyon in winter, so the
    // notice has to name 1 February and not 31 January.
    const done = { status: 'finished', finishedDate: new Date('2027-01-31T23:30:00Z') };
    await fill({ mission: { ...done, type: 'visit', descriptionRef: undefined }, store: { _geoloc: [4.83, 45.76] } });
    await run('manager', 'missionValidate', { id: 'one', status: true });
    expect(backend.mails.at(-1)).toMatchObject({ content: { title: 'Visit of 01/02/2027 in Lyon' } });
    // Fills in the same id again, now as a finished to-do, for the second half of the test.
    await fill({ mission: { ...done, type: 'todo', descriptionRef: undefined, todo: { values: [task] } } });
    await run('manager', 'missionValidate', { id: 'one', status: false, republish: true });
    const [again] = all('missions', { originalId: 'one' });
    // The notice leads to the new copy, not to the rejected mission, which is closed.
    expect(backend.mails.at(-1)).toMatchObject({ content: { data: { entityType: 'Mission', entityId: again!._id } } });
  });

  it('takes no more photos than a mission can have', async () => {
    await fill({});
    // The same file name each time: pictures that are alike still count one by one, and 300 of
    // them make 300 photos.
    const shelf = (count: number) => ({ ...answers, shelf: { value: Array.from({ length: count }, () => 'a.jpg') } });
    await send(shelf(1001));
    // Nothing is written in part: there is no photo, and the one open mission is the booked one
    // itself. It can be sent again under the same submission id, as the refused attempt does not
    // count as having arrived.
    expect([all('photos').length, openOnes().length]).toEqual([0, 1]);
    await send(shelf(300));
    expect([all('photos').length, openOnes().length]).toEqual([300, 0]);
  });

  it('gives photos the tags of their answer; of those that head office has chosen it changes only its own', async () => {
    const slides = [
      {
        items: [
          { name: 'door', type: 'photo' },
          { name: 'shelf', type: 'multiphotos' },
        ],
      },
    ];
    // A single photo has its tags beside its value, while several have them in `extraData` by
    // position. Here 1 means `b.jpg`, and `a.jpg` has none.
    const answersWith = (tags: string[]) => ({
      door: { value: 'd.jpg', tags },
      shelf: { value: ['a.jpg', 'b.jpg'], extraData: { 1: { tags } } },
    });
    const photos = backend.database.collection('photos');
    const tagsOf = (value: string) => photos.find({ value }, EVERY_COMPANY)[0]!['tags'];
    await fill({ campaign: { slides } });
    await send(answersWith(['before', 'window']));
    expect(['d.jpg', 'a.jpg', 'b.jpg'].map(tagsOf)).toEqual([['before', 'window'], [], ['before', 'window']]);
    // Plays head office, which puts "dusty" on each photo and drops "window". "before" goes on
    // `a.jpg` as well, which never had it from an answer.
    for (const photo of photos.find({}, EVERY_COMPANY)) await photos.put([{ ...photo, tags: ['dusty', 'before'] }]);
    const missiondata = answersWith(['after', 'window']);
    await run('manager', 'missionCorrect', { id: 'one', missiondata });
    // The answers change from "before, window" to "after, window", so "before" goes and "after"
    // comes. "window" was in both and stays away, as head office had removed it; "dusty" was in
    // neither and stays. Nothing was answered for `a.jpg`, so it keeps both of its tags.
    expect(['d.jpg', 'a.jpg', 'b.jpg'].map(tagsOf)).toEqual([
      ['dusty', 'after'],
      ['dusty', 'before'],
      ['dusty', 'after'],
    ]);
  });

  it('is told anew when head office corrects the answers: the same score everywhere, and what is gone is gone', async () => {
    await fill({ campaign: { notificationemail: ['head@garden.example'], recurrenceType: 'permanent' } });
    await send();
    const photos = backend.database.collection('photos');
    const second = photos.find({ value: 'b.jpg' }, EVERY_COMPANY)[0]!;
    await photos.put([{ ...second, tags: ['dusty'] }]);
    // `b.jpg` moves from the second place to the first, `a.jpg` and the row with sku 1 go, and
    // `c.jpg` is new. "Yes" lifts the score from 20 to 100.
    const missiondata = { clean: { value: 'Yes' }, shelf: { value: ['b.jpg', 'c.jpg'] }, stock: { value: [{ sku: 2 }] } };
    // The seller may not correct it this way. Were this call let through, the one below would
    // prove nothing about the manager.
    expect(await run('seller', 'missionCorrect', { id: 'one', missiondata })).toBeUndefined();
    await run('manager', 'missionCorrect', { id: 'one', missiondata });
    const scores = [...all('missions', { _id: 'one' }), ...all('missiondatas')].map(({ score }) => (score as Given)['value']);
    expect(scores).toEqual([100, 100]);
    expect(all('custommodelinstances')).toMatchObject([{ sku: 2 }]);
    expect(all('photos')).toHaveLength(2);
    // Found by its former id: the photo has been kept and moved to its new place, not deleted and
    // made again. So it still has the tag, of which the answers know nothing.
    expect(photos.get(second._id)).toMatchObject({ value: 'b.jpg', multiIndex: 0, tags: ['dusty'] });
    // Both come from the first sending. `correct` writes without a next mission and mails nothing.
    expect([reports().length, openOnes().length]).toEqual([1, 1]);
  });

  it('adds rows to a dataset for whoever reads the dataset or the store', async () => {
    await fill({});
    // The dataset gets readers of its own here, a group that does not read the store, so that the
    // rows can show both origins.
    await backend.fill({ custommodels: [{ _id: 'dataset', name: 'stock1', _tenantRef: 'garden', _acl: acl(['buyers']) }] });
    await send();
    expect(all('custommodelinstances').map(({ _acl }) => _acl?.groups.r)).toEqual(
      [0, 1].map(() => ['north', 'north-1', 'buyers']),
    );
    // Photos belong to no dataset, so the buyers are not among their readers.
    expect(all('photos')[0]!._acl?.groups.r).toEqual(['north', 'north-1']);
  });

  it('loses the photos that somebody deletes, also from its answers, and no correction brings them back', async () => {
    // Notes are kept by the position of their photo, and `distance` is a list with one entry for
    // each. Both have to move up when a photo before them goes.
    const notes = { 0: { drawings: 'a' }, 1: { drawings: 'b' }, 2: { drawings: 'c' }, distance: [1, 2, 3] };
    const shelf = { value: ['a.jpg', 'b.jpg', 'c.jpg'], extraData: notes };
    await fill({ mission: { serviceData: { shelf } } });
    await send({ ...answers, shelf });
    const gone = all('photos').filter(({ value }) => value !== 'c.jpg');
    await backend.call('manager', 'POST', '/api/photos/deleteAll', { where: { _id: { inq: gone.map(({ _id }) => _id) } } });
    // `c.jpg` was at position 2 and is now at 0, so its drawing moves to key 0, and of the
    // distances only the third is left.
    const left = { shelf: { value: ['c.jpg'], extraData: { 0: { drawings: 'c' }, distance: [3] } } };
    await vi.waitFor(() => expect(all('missiondatas')).toMatchObject([left]));
    expect(all('missions', { _id: 'one' })).toMatchObject([{ serviceData: left }]);
    expect(all('photos')).toMatchObject([{ value: 'c.jpg', multiIndex: 0 }]);
    // The correction names only `clean`. The photos are worked out again from the stored answers,
    // so the count would rise to 3 if the deleted ones were still in there.
    await run('manager', 'missionCorrect', { id: 'one', missiondata: { clean: { value: 'Yes' } } });
    expect(all('photos')).toHaveLength(1);
    const [{ _id: missiondataRef, _acl }] = all('missiondatas') as [EntityBase];
    // The photo bears the name of a field that the record of the answers has itself. Deleting it
    // must not be taken for deleting an answer, or the rights of that record would go with it.
    const made = { missionRef: 'one', missiondataRef, name: '_acl' };
    const { body: photo } = await backend.call('manager', 'POST', '/api/photos', made);
    expect((await backend.call('manager', 'DELETE', `/api/photos/${photo._id}`)).body).toEqual({ count: 1 });
    // The answers are tidied up after the deletion has been answered. As no change is expected
    // there is nothing to wait for, so the test allows a short while in which a wrong one would
    // show.
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(all('missiondatas')).toMatchObject([{ _acl }]);
  });
});
