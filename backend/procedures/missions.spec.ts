/*
 * Sends mission procedures over HTTP to a test backend and compares the answers with what was
 * stored and which mails went out. Before each test a new backend is started and given the same
 * form, so tests do not depend on each other, while the calls within a test build on one another
 * in order. Missions are written straight into the database in the state that a test needs, then
 * people act on them by name. A refusal comes back as a value, so that success and refusal can be
 * compared alike.
 */
import type { ManyMissions } from '@contract/mission.procedures';
import type { EntityBase } from '@contract/wire';
import { acl, type PersonName, startTestBackend, type TestBackend } from '../testing/test-backend';

/**
 * The scoring is chosen so that one answer decides: "Yes" to clean gives 90, above the 80 that
 * validates by itself, and "No" gives 70, below it. The question is put only to stores with the
 * tag "city", which the scoring test varies.
 */
const form = {
  _id: 'form',
  _tenantRef: 'garden',
  _acl: acl(['all']),
  scoring: [
    { title: 'Quality', minValue: 80, total: 90, cleanYes: 90, cleanNo: 70, selectedFields: [{ name: 'clean', type: 'select' }] },
  ],
  slides: [
    {
      items: [
        { name: 'window', type: 'photo', title: 'Window' },
        { name: 'shelves', type: 'multiphotos', title: 'Shelves' },
        { name: 'stock', type: 'table', collectionName: 'stock1' },
        { name: 'note', type: 'text' },
        { name: 'clean', type: 'select', values: ['Yes', 'No'], condition: [{ type: 'tags', tags: ['city'], operator: 'in' }] },
      ],
    },
  ],
};
/**
 * Handing these in leaves three photos, one from window and two from shelves, and two records from
 * stock. With clean answered "No" the score is 70, so the mission waits for a verdict.
 */
const answers = {
  window: { value: 'https://media/window.jpg', comments: 'Clean' },
  shelves: { value: ['https://media/1.jpg', 'https://media/2.jpg'] },
  stock: { value: [{ sku: '1' }, { sku: '2' }] },
  note: { value: 'Done' },
  clean: { value: 'No' },
};

describe('missions', () => {
  let backend: TestBackend;
  beforeEach(async () => {
    backend = await startTestBackend();
    // The name matches the collectionName of the table in the form, whose rows become records of
    // this dataset.
    const custommodels = [{ _id: 'dataset', name: 'stock1', _tenantRef: 'garden' }];
    await backend.fill({ missiondescriptions: [form], custommodels });
  });
  afterEach(() => backend.stop());

  // Does not throw when the backend refuses: the name of the refusal is returned, and undefined
  // means that the call went through. A test that ignores the result will not notice a refusal.
  const call = async (who: PersonName, name: string, params: object): Promise<{ data: EntityBase; refusal?: string }> => {
    const { body } = await backend.call(who, 'POST', `/api/businesslogic/${name}`, { params });
    return { data: body.data, refusal: body.error?.name };
  };
  // What a test passes comes last and wins over the defaults, even when it is undefined, as with
  // the poll that has no store. Without an _id of its own a record is 'one', so two records in one
  // call need different ids.
  const make = (...records: Partial<EntityBase>[]) =>
    backend.fill({
      missions: records.map((record) => ({
        _id: 'one',
        _ect: new Date('2026-01-01'),
        type: 'mission',
        title: 'Audit',
        descriptionRef: 'form',
        locationRef: 'lyon',
        _tenantRef: 'garden',
        _acl: acl(['north', 'north-1'], 'office'),
        ...record,
      })),
    });
  // Reads the collection itself instead of asking as a person, so it also finds what the people in
  // a test may not see.
  const all = (name: string, where = {}) => backend.database.collection(name).find(where, 'garden');

  it('has one winner when two people book at once', async () => {
    await make({});
    // Both requests are on their way before either is answered. Which of them wins is left open,
    // so the winner is read from the database afterwards.
    const tries = await Promise.all((['seller', 'manager'] as const).map((who) => call(who, 'missionBook', { id: 'one' })));
    const winner = all('missions')[0]!['ownerRef'];
    // Sorting puts undefined last, so the expected list holds whichever of the two was refused.
    expect(tries.map(({ refusal }) => refusal).sort()).toEqual(['MISSIONALREADYBOOKED', undefined]);
    // For the winner, booking again is no refusal: he gets the mission that he already has.
    const again = await call(winner as PersonName, 'missionBook', { id: 'one' });
    expect(again.data).toMatchObject({ ownerRef: winner, status: 'booked', description: { slides: [{}] } });
  });

  it('is one of many that are judged, booked or planned in one call, whatever becomes of the others', async () => {
    const finished = { status: 'finished', ownerRef: 'seller' };
    await make(
      { _id: 'a', ...finished },
      { _id: 'b', ...finished },
      { _id: 'free' },
      { _id: 'taken', ...finished, status: 'booked' },
    );
    // Reduces the answer to the ids that went through and, for each refused mission, its id and
    // the name of the refusal. The first list is sorted, so that the comparison does not depend on
    // the order in which missions come back.
    const many = async (name: string, ids: string[], more = {}) => {
      const { data } = await call('manager', name, { ids, ...more });
      const { done, refused } = data as unknown as ManyMissions;
      return [done.map(({ _id }) => _id).sort(), refused.map(({ mission, error }) => [mission._id, error.name])];
    };
    // The id 'a' is sent twice and judged once. The mission that nobody has finished and the id
    // that does not exist are refused, and 'b', which comes after both, is still judged.
    expect(await many('missionsValidate', ['a', 'free', 'gone', 'b', 'a'], { status: true })).toEqual([
      ['a', 'b'],
      [
        ['free', 'ValidationError'],
        ['gone', 'MISSIONDOESNOTEXIST'],
      ],
    ]);
    expect(all('missions', { validated: true })).toHaveLength(2);
    // A colleague still has them in his list of missions to be validated.
    const late = { status: false, reason: 'Too dark', former: '' };
    // The former verdict is sent as empty although 'a' is validated by now. The late verdict is
    // refused and does not overwrite the first.
    expect(await many('missionsValidate', ['a'], late)).toEqual([[], [['a', 'MISSIONJUDGED']]]);
    // Empties the list of mails while reading it, so each use sees only what was sent since the
    // last one. Of each mail it keeps the receivers and the last line of the text.
    const told = () =>
      backend.mails.splice(0).map(({ to, content }) => [to, (content as { body: string }).body.split('\n').at(-1)]);
    expect(told()).toEqual([0, 1].map(() => [['seller@example.org'], expect.stringMatching(/^Audit .*validated/)]));
    // The answer to the first call got lost, and the user saves again.
    const mail = { sendingId: 'sending', emails: ['boss@example.org'], comment: 'Look' };
    // Both rounds send the same sendingId. The second reports the same count of 2 from the
    // remembered sending, and the check below finds two mails, not four. The unknown mission is
    // refused in both rounds and holds up neither of the others.
    for (const count of [2, 2]) {
      const { data } = await call('manager', 'missionsSendResult', { ids: ['a', 'gone', 'b'], ...mail });
      expect(data).toMatchObject({ count, done: [{}, {}], refused: [{ mission: { _id: 'gone' } }] });
    }
    expect(told()).toEqual([0, 1].map(() => [['boss@example.org'], 'Look']));
    // The seller already has 'taken', so the manager gets only 'free', which he then plans in the
    // next call.
    expect(await many('missionsBook', ['free', 'taken'])).toEqual([['free'], [['taken', 'MISSIONALREADYBOOKED']]]);
    expect(await many('missionsSchedule', ['free'], { duedate: '2027-01-04T18:00:00.000Z' })).toEqual([['free'], []]);
  });

  it('stands on the day on which somebody puts it', async () => {
    await make({});
    const duedate = '2027-01-04T18:00:00.000Z';
    expect(await call('seller', 'missionSchedule', { id: 'one', duedate })).toMatchObject({ data: { duedate } });
    // The answer carries the date as text, while the database must hold a real Date.
    expect(all('missions')[0]!['duedate']).toEqual(new Date(duedate));
  });

  // prettier-ignore
  it.each<[string, Partial<EntityBase>, string]>([
    ['for other roles',         { roles: ['MANAGER'] },                              'AuthorizationRequired'],
    ['for other groups',        { type: 'service', serviceGroups: ['paper-all'] },   'AuthorizationRequired'],
    ['of another tenant',       { _tenantRef: 'paper' },                             'MISSIONDOESNOTEXIST'],
    ['that is finished',        { status: 'finished', ownerRef: 'office' },          'MISSIONFINISHEDBYOTHERS'],
    ['that he has finished',    { status: 'finished', ownerRef: 'seller' },          'CANNOT_FINISH_FINISHED'],
    ['that is paused',          { status: 'archived' },                              'MISSIONPAUSED'],
    ['that opens later',        { status: 'scheduled' },                             'MISSIONNOTBOOKABLE'],
    ['that somebody else does', { ownerRef: 'office' },                              'MISSIONNOTBOOKABLE'],
    ['that is a to-do',         { type: 'todo' },                                    'MISSIONNOTBOOKABLE'],
  ])('is not booked when it is one %s', async (_, record, refusal) => {
    await make(record);
    const people = backend.database.collection('user');
    // Gives the seller a role outside the first row of the table, which admits managers only.
    await people.put([{ ...people.get('seller')!, role: 'STORE' }]);
    expect(await call('seller', 'missionBook', { id: 'one' })).toMatchObject({ refusal });
  });

  it('is left to its board when it is a card', async () => {
    // The card belongs to the person who makes the calls below, so the refusals cannot come from a
    // wrong owner.
    await make({ type: 'kanban', ownerRef: 'office' });
    await backend.fill({ missiondatas: [{ _id: 'answers', _tenantRef: 'garden', missionRef: 'one', title: 'Window' }] });
    const calls = {
      missionBook: {},
      missionAssign: { userRef: 'manager' },
      missionSchedule: { duedate: '2027-01-04T18:00:00.000Z' },
      missionSaveRawData: { missiondata: {} },
      missionSaveData: { missiondata: {} },
      missionFinish: { missiondata: {} },
      missionCorrect: { missiondata: {} },
      missionValidate: { status: true },
    };
    // The name of the procedure is part of what is compared, so a failure shows which call was let
    // through.
    for (const [name, params] of Object.entries(calls))
      expect([name, await call('office', name, { id: 'one', ...params })]).toMatchObject([
        name,
        { refusal: 'AuthorizationRequired' },
      ]);
    // Somebody has begun it with a former version, and gives it back.
    await make({ type: 'kanban', ownerRef: 'office', status: 'booked' });
    // Giving back is the way out for a card that was booked earlier. The answers are the content
    // of the card and must still be there afterwards.
    await call('office', 'missionUnbook', { id: 'one' });
    expect(all('missiondatas')).toMatchObject([{ title: 'Window' }]);
  });

  it('gives everybody a copy of a poll, and the same one again until it is done', async () => {
    await backend.fill({ missiondescriptions: [{ ...form, type: 'poll' }] });
    // A colleague has asked for this in his answer. It is no answer of the seller.
    const todo = { _id: 'todo', type: 'todo', status: 'finished', ownerRef: 'seller' };
    await make({ type: 'poll', locationRef: undefined }, todo);
    const book = async (who: PersonName) => (await call(who, 'missionBook', { id: 'one' })).data._id;
    // Three different ids in the set mean that each person has his own copy and that the poll
    // itself was handed to nobody.
    const [first, again, others] = [await book('seller'), await book('seller'), await book('manager')];
    expect([again, new Set(['one', first, others]).size]).toEqual([first, 3]);
    expect((await call('seller', 'missionFinish', { id: first, missiondata: answers })).refusal).toBeUndefined();
    // The poll is answered once his copy is finished. The same call succeeds again below, after
    // the form allows several answers.
    expect(await call('seller', 'missionBook', { id: 'one' })).toMatchObject({ refusal: 'POLLANSWERED' });
    await backend.fill({ missiondescriptions: [{ ...form, type: 'poll', allowMultiple: true }] });
    // The new booking must be neither refused, which would give undefined, nor the copy that he
    // has finished.
    expect([undefined, first]).not.toContain(await book('seller'));
    // He begins once more while his last answers are still on their way.
    const copy = (copyId?: string, continues = false) => call('seller', 'missionBook', { id: 'one', copyId, continues });
    const [own, archived, post] = ['a', 'b', 'c'].map((digit) => digit.repeat(24)) as [string, string, string];
    // The same copyId twice gives the same copy, as when the first answer got lost.
    expect([(await copy(own)).data._id, (await copy(own)).data._id]).toEqual([own, own]);
    // When he only wants to continue, the copy that he has open wins over the new id.
    expect((await copy('d'.repeat(24), true)).data._id).toBe(own);
    // He would read the answers to a mission whose id he gets, and what was said about other records.
    await backend.fill({
      missions_archive: [{ _id: archived, _tenantRef: 'garden' }],
      feeds: [{ _id: post, _tenantRef: 'garden' }],
    });
    // Ids that are in use already: the manager's copy, a to-do, the poll itself and an archived
    // mission. None of them may be handed out as a copy.
    for (const taken of [others, 'todo', 'one', archived]) expect((await copy(taken)).refusal).toBe('AuthorizationRequired');
    expect((await copy(post)).refusal).toBe('ValidationError');
    // A copy that is given back is deleted and not opened for others, so there is no mission to
    // return.
    expect((await call('manager', 'missionUnbook', { id: others })).data).toBeNull();
    expect(all('missions', { _id: others })).toEqual([]);
  });

  it('assigns no paused one, not even to whoever had booked it', async () => {
    // The manager is still its owner here, so the pause alone is what stands in the way.
    await make({ status: 'archived', ownerRef: 'manager' });
    expect(await call('office', 'missionAssign', { id: 'one', userRef: 'manager' })).toMatchObject({ refusal: 'MISSIONPAUSED' });
  });

  it('keeps one open for others of what stays open, whoever takes it, and deletes no rejected one that is given back', async () => {
    await make({ autoRenewOnBooking: true });
    // Counts the missions without a status, which are those that can still be taken.
    const open = () => all('missions').filter(({ status }) => !status).length;
    const assign = async () => (await call('office', 'missionAssign', { id: 'one', userRef: 'manager' })).data;
    // Assigning twice to the same person gives him one mission, not two. The open one remains
    // beside it, and the manager is told once.
    const [assigned, again] = [await assign(), await assign()];
    expect([assigned['ownerRef'], again._id, open()]).toEqual(['manager', assigned._id, 1]);
    expect(backend.mails.map(({ kind, to }) => [kind, ...to])).toEqual([['push', 'manager@example.org']]);
    await call('manager', 'missionUnbook', { id: assigned._id });
    // The copy that was given back is gone, because the one that stays open already takes its
    // place.
    expect(all('missions')).toMatchObject([{ _id: 'one' }]);
    const { data: taken } = await call('seller', 'missionBook', { id: 'one' });
    // Booking the open mission again leads the seller to the one that he took from it before.
    expect((await call('seller', 'missionsBook', { ids: ['one'] })).data).toMatchObject({ done: [{ _id: taken._id }] });
    await call('seller', 'missionFinish', { id: taken._id, missiondata: answers });
    await call('office', 'missionValidate', { id: taken._id, status: false, reason: 'Too dark', republish: true });
    const [rejected] = all('missions').filter(({ originalId }) => originalId === taken._id);
    await call('seller', 'missionBook', { id: rejected!._id });
    await call('seller', 'missionUnbook', { id: rejected!._id });
    // One is the mission that stays open. The other is the rejected one, which has to be done
    // again and therefore survives being given back.
    expect(open()).toBe(2);
  });

  it('gives earlier answers only of the same campaign and store', async () => {
    // Both earlier missions use the same form and differ in their store: 'before' has the default
    // one, 'elsewhere' is in Paris.
    await make({}, { _id: 'before', status: 'finished' }, { _id: 'elsewhere', status: 'finished', locationRef: 'paris' });
    const data = (missionRef: string) => ({
      _id: `${missionRef}-data`,
      missionRef,
      _tenantRef: 'garden',
      note: { value: missionRef },
    });
    await backend.fill({ missiondatas: [data('before'), data('elsewhere')] });
    // Books with a given earlier mission and returns the note that came with it, or undefined if
    // there were no earlier answers. Afterwards the mission is given back and written anew, so
    // that the next booking starts from the same state.
    const book = async (originalId: string) => {
      const { data: booked } = await call('seller', 'missionBook', { id: 'one', originalId });
      await call('seller', 'missionUnbook', { id: 'one' });
      await make({});
      return (booked['originalData'] as typeof answers | undefined)?.note.value;
    };
    expect([await book('before'), await book('elsewhere')]).toEqual(['before', undefined]);
  });

  it('takes a submission once, with a row for each photo and record', async () => {
    await make({ status: 'booked', ownerRef: 'seller', autoRenew: true });
    // The client claims a score of 90 and a validated mission. Neither may be believed, because
    // the answers themselves give 70.
    const params = { id: 'one', missiondata: answers, score: { value: 90 }, validated: true, submissionId: 'first' };
    // Sent twice with the same submissionId, as after a lost answer. The second is accepted
    // without storing anything twice, while another submissionId is refused below.
    const tries = [await call('seller', 'missionFinish', params), await call('seller', 'missionFinish', params)];
    expect(tries.map(({ data }) => data['status'])).toEqual(['finished', 'finished']);
    expect(await call('seller', 'missionFinish', { ...params, submissionId: 'second' })).toMatchObject({
      refusal: 'CANNOT_FINISH_FINISHED',
    });
    // The score of 70 is below what validates by itself, whatever the client says.
    expect(tries[0]!.data['validated']).toBeUndefined();
    expect(
      all('photos')
        .map(({ value }) => value)
        .sort(),
    ).toEqual(['1', '2', 'window'].map((name) => `https://media/${name}.jpg`));
    // One record for each of the two rows in the stock table. Four would mean that the repeated
    // submission had been stored again.
    expect(all('custommodelinstances')).toHaveLength(2);
    expect(all('missiondatas')).toMatchObject([
      { missionRef: 'one', status: 'finished', userRef: 'seller', score: { value: 70 } },
    ]);
    // The mission renews itself once: the finished one and a single open successor, in spite of
    // the two submissions.
    expect(all('missions').map(({ status }) => status)).toEqual(['finished', undefined]);
  });

  it.each([
    ['city', 'Yes', 90, true],
    ['city', 'No', 70, undefined],
    ['village', 'Yes', 0, undefined],
  ])('scores what a store with the tag "%s" was asked and answered with "%s"', async (tag, value, score, validated) => {
    // The tag decides whether the question is put at all. In the village it is not, so even "Yes"
    // earns nothing and the score is 0.
    await backend.fill({ locations: [{ _id: 'lyon', _tenantRef: 'garden', tags: [tag] }] });
    await make({ status: 'booked', ownerRef: 'seller' });
    await call('seller', 'missionFinish', { id: 'one', missiondata: { clean: { value } } });
    const { score: stored, validated: isValidated } = all('missions')[0]!;
    expect([stored, isValidated]).toEqual([expect.objectContaining({ value: score }), validated]);
  });

  it('scores and keeps its photos when the campaign is archived while somebody fills it in', async () => {
    await make({ status: 'booked', ownerRef: 'seller' });
    // The form leaves its collection between booking and finishing, so it has to be found in the
    // archive for the score and the photos.
    await backend.database.move(['form'], 'missiondescriptions', 'missiondescription_archive', {});
    await call('seller', 'missionFinish', { id: 'one', missiondata: answers });
    expect([all('missions')[0]!['score'], all('photos').length]).toEqual([expect.objectContaining({ value: 70 }), 3]);
  });

  it('takes what its sender has changed after an answer got lost, until somebody judges it', async () => {
    await make({ status: 'booked', ownerRef: 'seller', autoRenew: true });
    // Each submission has an id of its own, and replaces lists the earlier ones whose answers it
    // is meant to supersede.
    const send = (submissionId: string, missiondata: object, replaces?: string[], who: PersonName = 'seller') =>
      call(who, 'missionFinish', { id: 'one', missiondata, submissionId, replaces });
    await send('first', answers);
    // Finishing has already created the next mission, which is given to the manager here. The
    // correction that follows must not take it away from him.
    await backend.database.collection('missions').put([{ ...all('missions')[1]!, status: 'booked', ownerRef: 'manager' }]);
    // Leaves out window, whose photo must stay. The two photos of shelves give way to one, so two
    // of the three remain in number, one of them new.
    const changed = { shelves: { value: ['https://media/3.jpg'] }, note: { value: 'Done again' } };
    expect((await send('second', changed, ['first'])).refusal).toBeUndefined();
    expect([
      all('photos')
        .map(({ value }) => value)
        .sort(),
      all('missiondatas')[0],
    ]).toMatchObject([['https://media/3.jpg', 'https://media/window.jpg'], { note: { value: 'Done again' } }]);
    // The next mission belongs to somebody else already.
    expect(all('missions')[1]).toMatchObject({ status: 'booked', ownerRef: 'manager' });
    // Naming the earlier submission is not enough: the replacement has to come from the person who
    // sent it.
    expect(await send('theirs', changed, ['first'], 'manager')).toMatchObject({ refusal: 'CANNOT_FINISH_FINISHED' });
    await call('manager', 'missionValidate', { id: 'one', status: true });
    // After the verdict the answers are fixed, even for their sender and with the right submission
    // named.
    expect(await send('third', answers, ['second'])).toMatchObject({ refusal: 'CANNOT_FINISH_FINISHED' });
  });

  it('takes a part that comes after its leader has finished, and replaces nothing with it', async () => {
    await make({ status: 'booked', ownerRef: 'seller', sharedWithUsersRef: ['manager'] });
    // The leader answers the note and leaves the photo empty. That gap is what the late part may
    // fill.
    await call('seller', 'missionFinish', { id: 'one', missiondata: { note: answers.note, window: { value: null } } });
    const missiondata = { note: { value: 'Mine' }, window: answers.window };
    const part = (submissionId: string) =>
      call('manager', 'missionSaveRawData', { id: 'one', missiondata, isPartDone: true, submissionId });
    expect((await part('part')).refusal).toBeUndefined();
    // The note of the leader wins over "Mine", and the photo comes from the part. The record keeps
    // its finished status.
    expect(all('missiondatas')).toMatchObject([{ note: answers.note, window: answers.window, status: 'finished' }]);
    expect(all('photos')).toMatchObject([{ value: answers.window.value }]);
    // The part was handed in as done, so a further submission from the same person is refused.
    expect(await part('more')).toMatchObject({ refusal: 'AuthorizationRequired' });
  });

  it('keeps the answers of everybody who shares a mission, and nobody else’s', async () => {
    await make({ status: 'booked', ownerRef: 'seller', sharedWithUsersRef: ['manager'] });
    const save = (who: PersonName, missiondata: object) => call(who, 'missionSaveRawData', { id: 'one', missiondata });
    // Both save at the same moment, each with a different field. One record with both fields shows
    // that neither save has overwritten the other.
    await Promise.all([save('seller', { note: { value: 'Mine' } }), save('manager', { window: answers.window })]);
    expect(all('missiondatas')).toMatchObject([{ note: { value: 'Mine' }, window: answers.window }]);
    // A stranger is told that there is no such mission, and so does not learn that it exists. The
    // manager, refused further down, can see it but no longer shares it.
    expect(await save('stranger', { note: { value: 'Theirs' } })).toMatchObject({ refusal: 'MISSIONDOESNOTEXIST' });
    await make({ status: 'booked', ownerRef: 'seller' });
    expect(await save('manager', { note: { value: 'Theirs' } })).toMatchObject({ refusal: 'AuthorizationRequired' });
  });

  it('goes back to whoever assigned it, and counts for whoever did it', async () => {
    await make({});
    await call('manager', 'missionAssign', { id: 'one', userRef: 'seller' });
    // Answers that were handed in have a status, by which a store's next round finds them; drafts have none.
    const sent = async () => {
      const filter = encodeURIComponent(JSON.stringify({ where: { status: { exists: true } } }));
      return (await backend.call('seller', 'GET', `/api/missiondatas?filter=${filter}`)).body.length;
    };
    // A draft is stored but must not be counted. Only handing in gives the record a status, which
    // raises the count from 0 to 1.
    await call('seller', 'missionSaveRawData', { id: 'one', missiondata: answers });
    expect(await sent()).toBe(0);
    const { data: handedIn } = await call('seller', 'missionSaveData', { id: 'one', missiondata: answers });
    // The mission now waits with the manager who assigned it, while assigneeOwnerRef remembers who
    // did the work.
    expect(handedIn).toMatchObject({ ownerRef: 'manager', needsRebooking: true, assigneeOwnerRef: 'seller' });
    expect(await sent()).toBe(1);
    // The manager finishes with no answers of his own. Those of the seller must stay, and the
    // seller becomes the owner again.
    const { data: finished } = await call('manager', 'missionFinish', { id: 'one', missiondata: {} });
    expect(finished).toMatchObject({ status: 'finished', ownerRef: 'seller' });
    expect(all('missiondatas')).toMatchObject([{ note: answers.note }]);
  });

  it('is not checked when somebody has assigned it to himself', async () => {
    await make({});
    const { data: own } = await call('manager', 'missionAssign', { id: 'one', userRef: 'manager' });
    // There is nobody else who could check it, so it does not count as assigned and will not come
    // back for a check.
    expect(own).toMatchObject({ status: 'booked', ownerRef: 'manager', isAssigned: false });
  });

  it('goes back to whoever did the work when the manager who should check it leaves', async () => {
    const { database } = backend;
    const checked = { status: 'booked', ownerRef: 'seller', isAssigned: true, assignedByRef: 'manager', creatorRef: 'manager' };
    // The two missions cover both moments: 'one' is handed in before the manager leaves, 'two'
    // only afterwards.
    await make({ ...checked, bookedFromRef: 'original' }, { ...checked, _id: 'two' });
    await call('seller', 'missionSaveData', { id: 'one', missiondata: answers });
    await database.collection('user').delete(['manager']);
    // The missions follow the deletion of the user with a delay, so the test asks until it is so.
    // 'two' has belonged to the seller from the start, so the wait is for 'one'.
    await expect.poll(() => all('missions', { ownerRef: 'seller', status: 'booked' })).toHaveLength(2);
    const { data: finished } = await call('seller', 'missionFinish', { id: 'one', missiondata: answers });
    expect(finished).toMatchObject({ status: 'finished', ownerRef: 'seller' });
    const { data: alone } = await call('seller', 'missionSaveData', { id: 'two', missiondata: answers });
    // With no manager left to receive it, the mission stays with the seller when he hands it in,
    // instead of going to an owner who is gone.
    expect(alone).toMatchObject({ ownerRef: 'seller', needsRebooking: true });
  });

  it('stays with the person for whom it was published, given back or rejected', async () => {
    // It has an owner but no status: reserved for the seller, though he has not begun it.
    await make({ publishOnUsers: true, ownerRef: 'seller' });
    expect((await call('manager', 'missionBook', { id: 'one' })).refusal).toBe('MISSIONNOTBOOKABLE');
    await call('seller', 'missionBook', { id: 'one' });
    // Giving it back normally frees a mission for others. Here the owner must remain, or somebody
    // else could book it.
    expect((await call('seller', 'missionUnbook', { id: 'one' })).data).toMatchObject({ ownerRef: 'seller' });
    await call('manager', 'missionAssign', { id: 'one', userRef: 'seller' });
    await call('seller', 'missionSaveData', { id: 'one', missiondata: answers });
    // At this point the manager holds it for checking. When he gives it back, it returns to the
    // seller and not to everybody.
    expect((await call('manager', 'missionUnbook', { id: 'one' })).data).toMatchObject({ ownerRef: 'seller' });
    await call('seller', 'missionBook', { id: 'one' });
    await call('seller', 'missionFinish', { id: 'one', missiondata: answers });
    await call('manager', 'missionValidate', { id: 'one', status: false, reason: 'Too dark', republish: true });
    // The rejected mission stays finished, and the new one that replaces it is reserved for the
    // same person.
    expect(all('missions')).toMatchObject([{ status: 'finished' }, { status: undefined, ownerRef: 'seller' }]);
  });

  it('waits for nobody when the person for whom it was published has left', async () => {
    const own = { publishOnUsers: true, ownerRef: 'seller', status: 'booked', isAssigned: true, assignedByRef: 'manager' };
    // One of them renews itself and the other does not. Both are handed in before the seller
    // leaves, so the manager holds them.
    await make(own, { ...own, _id: 'two', autoRenew: true });
    for (const id of ['one', 'two']) await call('seller', 'missionSaveData', { id, missiondata: answers });
    await backend.database.collection('user').delete(['seller']);
    // Nobody is left to whom it could return, so there is no mission in the answer and it is found
    // in the archive.
    expect((await call('manager', 'missionUnbook', { id: 'one' })).data).toBeNull();
    expect(all('missions_archive')).toMatchObject([{ _id: 'one' }]);
    await call('manager', 'missionFinish', { id: 'two', missiondata: answers });
    await call('manager', 'missionValidate', { id: 'two', status: false, reason: 'Too dark', republish: true });
    // Neither the renewal nor the republishing has made a new mission, because both would wait for
    // a person who is gone.
    expect(all('missions')).toMatchObject([{ _id: 'two', status: 'finished' }]);
  });

  it('is judged by managers, and comes back once when it is rejected, also after the next round has begun', async () => {
    // The next round exists before the first is judged. It also names 'one' as its original, so it
    // must not be mistaken for the repetition of a rejected mission.
    await make({ status: 'booked', ownerRef: 'seller' }, { _id: 'next', originalId: 'one' });
    await call('seller', 'missionFinish', { id: 'one', missiondata: answers });
    await call('seller', 'missionBook', { id: 'next', originalId: 'one' });
    const reject = (who: PersonName) =>
      call(who, 'missionValidate', { id: 'one', status: false, reason: 'Too dark', republish: true, republishWithAnswers: true });
    expect(await reject('seller')).toMatchObject({ refusal: 'AuthorizationRequired' });
    await reject('manager');
    // The second rejection changes nothing: there is one repetition, and its republishCount is 1.
    await reject('manager');
    const again = { status: undefined, originalId: 'one', originalUnvalidatedReason: 'Too dark', republishCount: 1 };
    const ofThisRound = all('missions').filter(({ _id }) => _id !== 'next');
    expect(ofThisRound).toMatchObject([{ validated: false, validatedByRef: 'manager' }, again]);
    // Three photos and one record of answers, which all carry the verdict of their mission.
    expect([...all('photos'), ...all('missiondatas')].map(({ validated }) => validated)).toEqual([false, false, false, false]);
    // Whoever has done it hears once that it was rejected, and that he can do it again.
    expect(backend.mails).toHaveLength(2);
  });

  it.each([
    ['nobody has begun it', {}, 1],
    ['it waits while its campaign is paused', { status: 'archived', pausedStatus: 'open' }, 1],
    ['somebody has booked it', { status: 'booked' }, 2],
    ['it is done', { status: 'finished', pausedStatus: 'open' }, 2],
    ['a task is ticked', { todo: { values: [{ finished: { value: true } }, {}] } }, 2],
  ])('need not be done again when it was rejected by mistake, if %s', async (_, begun, left) => {
    // The number in each row is how many missions remain: 1 when the repetition is withdrawn, 2
    // when it has been begun and must be kept.
    await make({ status: 'booked', ownerRef: 'seller' });
    await call('seller', 'missionFinish', { id: 'one', missiondata: answers });
    await call('manager', 'missionValidate', { id: 'one', status: false, republish: true });
    const again = all('missions').find(({ originalId }) => originalId)!;
    // Puts the repetition directly into the state of the row. A paused one that was open before
    // counts as untouched. A finished one does not, although pausedStatus still says open.
    await backend.database.collection('missions').put([{ ...again, ...begun }]);
    // The verdict is turned round. The rejected mission is now valid, so a repetition on which
    // nobody has worked is no longer needed.
    await call('manager', 'missionValidate', { id: 'one', status: true });
    expect(all('missions')).toHaveLength(left);
  });

  it('creates a request with its answers once, also when others went on with it', async () => {
    // The client chooses the id, so that sending the request again meets the same mission.
    const request = {
      _id: 'a'.repeat(24),
      type: 'service',
      descriptionRef: 'form',
      serviceGroups: ['office'],
      _acl: acl(['all']),
    };
    const send = (value: string) =>
      call('seller', 'missionSaveServiceData', { mission: request, missiondata: { note: { value } }, submissionId: 'first' });
    await send('Broken lamp');
    await call('office', 'missionBook', { id: request._id });
    // Between the two sendings the office has booked the request. The repetition must return the
    // stored answers without setting the mission back to open.
    expect((await send('Broken lamp')).data).toMatchObject({ note: { value: 'Broken lamp' }, userRef: 'seller' });
    expect(all('missions')).toMatchObject([{ status: 'booked', ownerRef: 'office' }]);
    // The answer to this request was lost as well, and the seller has changed something since.
    const mission = { ...request, title: 'Two lamps' };
    const missiondata = { note: { value: 'Two lamps' } };
    await call('seller', 'missionSaveServiceData', { mission, missiondata, submissionId: 'second', replaces: ['first'] });
    // The correction reaches the title and the answers, but leaves the booking of the office
    // alone.
    expect([all('missions'), all('missiondatas')]).toMatchObject([
      [{ status: 'booked', ownerRef: 'office', title: 'Two lamps' }],
      [{ note: { value: 'Two lamps' } }],
    ]);
    // Those who answer the request have heard of it only once.
    expect(backend.mails.map(({ kind, to }) => [kind, to])).toEqual([['push', ['office@example.org']]]);
  });

  it('shows a card of a board as its author has corrected it, since the first answer got lost', async () => {
    const card = { _id: 'c'.repeat(24), type: 'kanban', descriptionRef: 'form', ownerRef: 'manager', _acl: acl(['all']) };
    const send = (title: string, more: object) =>
      call('seller', 'missionSaveServiceData', { mission: { ...card, title }, missiondata: { title }, ...more });
    await send('Widnow', { submissionId: 'a', replaces: [] });
    // The second sending names the first in replaces, so it corrects the card with the same id and
    // adds no other.
    await send('Window', { submissionId: 'b', replaces: ['a'] });
    expect(all('missions')).toMatchObject([{ title: 'Window', ownerRef: 'manager' }]);
    // The seller sends it, but the answers are filed under the manager, who owns the card.
    expect(all('missiondatas')).toMatchObject([{ title: 'Window', userRef: 'manager' }]);
  });

  it('still has what a request asks for after somebody has given it back', async () => {
    // What was asked travels twice, inside the mission as serviceData and as the first answers, so
    // it is known apart from what others add later.
    const asked = { note: { value: 'Broken lamp' } };
    const mission = {
      _id: 'a'.repeat(24),
      type: 'service',
      descriptionRef: 'form',
      serviceGroups: ['office'],
      _acl: acl(['all']),
    };
    await call('seller', 'missionSaveServiceData', { mission: { ...mission, serviceData: asked }, missiondata: asked });
    await call('office', 'missionBook', { id: mission._id });
    // The office adds an answer of its own to the same record before it gives the request back.
    await call('office', 'missionSaveRawData', { id: mission._id, missiondata: { ...asked, clean: { value: 'No' } } });
    await call('office', 'missionUnbook', { id: mission._id });
    // Back to what was asked: the record belongs to the seller again, and the answer of the office
    // is gone.
    expect(all('missiondatas')).toEqual([expect.objectContaining({ ...asked, userRef: 'seller' })]);
    expect(all('missiondatas')[0]).not.toHaveProperty('clean');
  });

  it('brings a request that names neither store nor groups to those who look after its form', async () => {
    await backend.fill({
      missiondescriptions: [{ _id: 'own', type: 'service', ownerRef: 'manager', _tenantRef: 'garden', _acl: acl(['all']) }],
    });
    // Only the seller may read the request as it is sent. That the manager can open it afterwards
    // comes from his being the owner of its form.
    const mission = { _id: 'b'.repeat(24), type: 'service', descriptionRef: 'own', _acl: acl(['seller']) };
    await call('seller', 'missionSaveServiceData', { mission, missiondata: {} });
    expect(backend.mails.flatMap(({ to }) => to)).toContain('manager@example.org');
    expect((await backend.call('manager', 'GET', `/api/missions/${mission._id}`)).status).toBe(200);
  });

  it('shows whoever made a process what others begin, and charts of which kind its store is', async () => {
    // Step '0' is the start and step '1' belongs to the office, so a new request should be waiting
    // at step '1'.
    const workflow = { steps: [{ type: 'start' }, { assignedToUsers: [{ _id: 'office' }] }].map((step, at) => ({ _id: `${at}`, ...step })) }; // prettier-ignore
    const ofAll = { _tenantRef: 'garden', _acl: acl(['all']) };
    await backend.fill({
      missiondescriptions: [{ _id: 'own', type: 'process', hasWorkflow: true, workflow, ownerRef: 'manager', ...ofAll }],
      locations: [{ _id: 'kiosk', typeRef: 'small', ...ofAll }],
    });
    const mission = { _id: 'b'.repeat(24), type: 'service', descriptionRef: 'own', locationRef: 'kiosk', _acl: acl(['seller']) };
    // The answer got lost twice, and the second time the seller had corrected something.
    for (const more of [{ submissionId: 'a' }, { submissionId: 'a' }, { submissionId: 'b', replaces: ['a'] }])
      await call('seller', 'missionSaveServiceData', { mission, missiondata: {}, ...more });
    // Three sendings, one mail: neither the repetition nor the correction tells the office again.
    expect(backend.mails.map(({ to }) => to)).toEqual([['office@example.org']]);
    const { body } = await backend.call('manager', 'GET', `/api/missions/${mission._id}`);
    // The type of the store was not sent with the mission; it comes from the location 'kiosk'. The
    // manager can read all this although the request names only the seller.
    expect(body).toMatchObject({ workflowState: { stepId: '1' }, locationTypeRef: 'small' });
  });
});
