/*
 * Checks the mission rules as plain functions over tables of records, and runs the services
 * against a `FakeBackend` that is given its answers per route. In the device tests, the backend is
 * started first, then missions and answers go through `MissionsService`, and what they leave
 * behind is mostly read back from `MissionKeeper` or `CacheService`. Services come from `TestBed`,
 * so within one test every `inject` of the same class shares one instance and its state, such as
 * the session or the answers read last. The remaining tests cover filters and sorting, the
 * creation of missions, the naming of requests, and the merging of answers.
 */
import { TestBed } from '@angular/core/testing';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CacheService } from '@core/data/offline/cache.service';
import { selectRecords } from '@core/data/offline/offline-evaluator';
import { finalIdOf } from '@core/data/offline/unsent-work';
import { type Call, FakeBackend, refusal } from '@core/data/testing/fake-backend';
import '@core/session/permissions';
import { SessionService } from '@core/session/session.service';
import type { FormSlide } from '@models/form-definition/definition';
import type { Mission } from '@models/mission.model';
import { firstValueFrom } from 'rxjs';
import { MissionCreatorService } from './creation/mission-creator.service';
import { wishIn } from './creation/wish';
import { MissionKeeper } from './mission-keeper';
import {
  type MissionUser,
  isAssignable,
  isBookable,
  isSchedulable,
  isTickable,
  isToValidate,
  isUnbookable,
} from './mission-rules';
import { MissionsService } from './missions.service';
import { MissiondatasService } from './missiondatas.service';

/**
 * A plain store user without any right to validate. Tests spread this record and change a single
 * member, so a differing result comes from that member alone.
 */
const me: MissionUser = {
  userId: 'me',
  role: 'STORE',
  groups: ['shop'],
  isAdmin: false,
  isOffline: false,
  canValidate: false,
  canValidateVisit: false,
};

// The last column names the rules that must allow the action. It is compared as one exact text, so
// its words have to stand in the order of the keys of `may`: book, assign, schedule.
describe('what somebody may do with a mission', () => {
  // prettier-ignore
  it.each<[string, Partial<Mission>, string]>([
    ['an open one',               {},                                                              'book assign schedule'],
    ['one for another role',      { roles: ['MANAGER'] },                                          ''],
    ['an own one',                { status: 'booked', ownerRef: 'me' },                            'book schedule'],
    ['one of somebody else',      { status: 'booked', ownerRef: 'you' },                           ''],
    ['one that is shared',        { status: 'booked', ownerRef: 'you', sharedWithUsersRef: ['me'] }, 'book'],
    ['one that others scheduled', { duedate: '2026-01-01', scheduledByRef: 'you' },                'book assign'],
    ['a to-do',                   { type: 'todo' },                                                'assign schedule'],
    ['a poll',                    { type: 'poll' },                                                'book'],
    ['a request for the group',   { type: 'service', serviceGroups: ['shop'] },                    'book assign schedule'],
    ['a request for others',      { type: 'service', serviceGroups: ['office'] },                  ''],
    ['a finished one',            { status: 'finished', ownerRef: 'me' },                          'schedule'],
    ['a card of a board',         { type: 'kanban' },                                              ''],
    ['an own card',               { type: 'kanban', ownerRef: 'me' },                              ''],
  ])('%s', (_, record, expected) => {
    const mission = { _id: 'one', type: 'mission', ...record } as Mission;
    const may = { book: isBookable, assign: isAssignable, schedule: isSchedulable };
    // A rule that refuses gives an empty list, which `flatMap` drops, so no stray spaces are left:
    // an own mission gives exactly 'book schedule'.
    const names = (user: MissionUser) => Object.entries(may).flatMap(([name, rule]) => (rule(mission, user) ? name : [])).join(' '); // prettier-ignore
    expect(names(me)).toBe(expected);
    // Without a network only booking remains, and only where it was allowed before: 'book assign
    // schedule' shrinks to 'book', while 'assign schedule' of a to-do shrinks to nothing.
    expect(names({ ...me, isOffline: true })).toBe(expected.includes('book') ? 'book' : '');
  });
});

// Ownership and roles are weighed together: a role that does not fit is overruled by being the
// owner, and a colleague's to-do opens up as soon as one of its tasks names the user. A finished
// one stays closed even though nobody owns it.
it.each([
  ['of nobody', {}, true],
  ['of a colleague', { ownerRef: 'other' }, false],
  ['for other roles', { roles: ['STOREMANAGER'] }, false],
  ['for other roles, given to me all the same', { roles: ['STOREMANAGER'], ownerRef: 'me' }, true],
  [
    'of a colleague, who was given one of them',
    { ownerRef: 'other', todo: { values: [{ user: { value: { _id: 'me' } } }] } },
    true,
  ],
  ['that is done', { status: 'finished' }, false],
])('the tasks of a to-do %s', (_, record, expected) => {
  expect(isTickable({ _id: 'one', type: 'todo', ...record } as Mission, me)).toBe(expected);
});

// `canValidate` alone is switched on here. `canValidateVisit` stays false in `me`, so a visit is
// refused although the user may judge missions.
it.each([
  ['mission', true],
  ['visit', false],
  ['kanban', false],
] as const)('whoever may validate missions judges a %s: %s', (type, expected) => {
  expect(isToValidate({ _id: 'one', type, status: 'finished' } as Mission, { ...me, canValidate: true })).toBe(expected);
});

describe('missions on the device', () => {
  let backend: FakeBackend;
  // Each test gets a fresh fake but starts it itself, because the routes differ from test to test.
  beforeEach(() => {
    backend = new FakeBackend();
  });
  // The two fields take different ways into a new mission. `again` has `autoreload`, so its value
  // is copied from the original answers; `tasks` is a checklist, whose `currentTasks` of the last
  // visit become `previousTasks` of the new one.
  const form = {
    _id: 'form',
    slides: [
      {
        items: [
          { name: 'tasks', type: 'checklist' },
          { name: 'again', autoreload: true },
        ],
      },
    ],
  };
  // Open and without an owner. Both references are needed: without a `locationRef` or a
  // `descriptionRef`, `updateChecklistsAndFetchHistory` returns before it loads any earlier
  // answers. Tests share this object, so they pass on copies or calls that leave it as it is.
  const mission = { _id: 'a'.repeat(24), type: 'mission', descriptionRef: 'form', locationRef: 'lyon' } as Mission;
  afterEach(() => backend.stop());

  // The same actions arrive twice: with `originalData` and again in the history. As
  // `republishCount` is 1, `beginWith` carries the checklist over with its `currentTasks`, and
  // `carryChecklists` then sees them and adds no `previousTasks`.
  it('show the actions of a rejected visit once, when its answers were kept', async () => {
    const tasks = { value: { currentTasks: ['Sweep'] } };
    const again = { ...mission, republishCount: 1, republishedWithAnswers: true };
    // `originalData` travels inside the booked mission, and `bookOnline` takes it out again. The
    // second route answers the history that is loaded afterwards.
    backend.start({
      'POST businesslogic/missionBook': { data: { ...again, status: 'booked', description: form, originalData: { tasks } } },
      'GET missiondatas': [{ _id: 'rejected', tasks }],
    });
    await firstValueFrom(TestBed.inject(MissionsService).book({ ...again, originalId: 'rejected' }));
    const answers = await firstValueFrom(TestBed.inject(MissionKeeper).getMissionDataFromCache(mission._id));
    // The value is compared as a whole, so a `previousTasks` with 'Sweep' next to `currentTasks`
    // would fail here.
    expect(answers).toHaveProperty('tasks.value', { currentTasks: ['Sweep'] });
  });

  // A comment survives whenever the same visit is done again, a signature only if the user gave it
  // himself. So a new round keeps just the value, the own rejected try keeps all three, and Ann's
  // rejected try loses the signature.
  it.each([
    ['a new round', {}, 'me', { light: { value: 'Good' } }],
    ['my rejected try', { republishCount: 1 }, 'me', { light: { value: 'Good', comments: 'Warm' }, signed: { value: 'data:' } }],
    ["a colleague's rejected try", { republishCount: 1 }, 'ann', { light: { value: 'Good', comments: 'Warm' } }],
  ])('take over what was signed and commented only by whoever did so himself: %s', async (_id, more, userRef, expected) => {
    // Neither field has `autoreload`; they are carried only because `republishedWithAnswers` makes
    // `beginWith` take every field.
    const items = [{ name: 'light' }, { name: 'signed', type: 'signature' }];
    const originalData = { userRef, light: { value: 'Good', comments: 'Warm' }, signed: { value: 'data:' } };
    // The title of the row also serves as the id of the mission, so the answers are kept and read
    // back under it.
    const again = { ...mission, ...more, _id, originalId: 'before', republishedWithAnswers: true };
    backend.start({
      'POST businesslogic/missionBook': { data: { ...again, description: { slides: [{ items }] }, originalData } },
    });
    // Has to be set before booking, as `beginWith` compares `userRef` with the user of the
    // session. Otherwise the second row would lose its signature.
    TestBed.inject(SessionService).userId = 'me';
    await firstValueFrom(TestBed.inject(MissionsService).book(again));
    const answers = await firstValueFrom(TestBed.inject(MissionKeeper).getMissionDataFromCache(_id));
    // `cacheDate` is added when answers are kept. It has to be named because `toEqual` accepts no
    // further members, which is also what proves that dropped comments and signatures are really
    // gone.
    expect(answers).toEqual({ ...expected, cacheDate: expect.anything() });
  });

  it('begin with what the store has answered before', async () => {
    // Only `again` is to come along: it is a field of the form with `autoreload`, while the form
    // has no field named `other`.
    const originalData = { again: { value: 'Blue', tasks: [{}] }, other: { value: 1 } };
    // The route for answers behaves like a backend with a forgotten draft on top. Only a query
    // that asks for an existing status and for the latest date first gets 'x' as its first record.
    // `carryChecklists` reads just the first one, and the draft has no `currentTasks`, so a wrong
    // query would leave `previousTasks` empty.
    backend.start({
      'POST businesslogic/missionBook': { data: { ...mission, status: 'booked', description: form, originalData } },
      // Forgotten drafts and older answers that were validated later are newer than the last answers that were sent.
      'GET missiondatas': ({ query }: Call) => [
        ...(/"status":{"exists":true}.*date DESC|date DESC.*"status":{"exists":true}/.test(JSON.stringify(query))
          ? []
          : [{ _id: 'draft', tasks: { value: {} } }]),
        { _id: 'x', tasks: { value: { currentTasks: ['Sweep'] } } },
      ],
    });
    // The backend's answer has no distance. `bookOnline` puts the one from the given mission back
    // on the result, so the list need not work it out again.
    const booked = await firstValueFrom(TestBed.inject(MissionsService).book({ ...mission, originalId: 'before', distance: 3 }));
    const answers = await firstValueFrom(TestBed.inject(MissionKeeper).getMissionDataFromCache(mission._id));
    expect(booked).toMatchObject({ distance: 3, status: 'booked' });
    expect(answers).toMatchObject({ again: { value: 'Blue' }, tasks: { value: { previousTasks: [{ text: 'Sweep' }] } } });
    expect([Object.keys(answers!).includes('other'), answers]).toEqual([
      false,
      expect.not.objectContaining({ again: { tasks: [{}] } }),
    ]);
    // A mission that stays open can be begun again, and goes on with what was typed in it.
    await TestBed.inject(MissionKeeper).addMissionDataToCache(mission, { again: { value: 'Red' } } as object);
    // The backend sends 'Blue' once more, but answers are already kept under this id. Then
    // `beginWith` goes on with these alone and doesn't merge the earlier ones in, so 'Red' stays.
    await firstValueFrom(TestBed.inject(MissionsService).book({ ...mission, originalId: 'before' }));
    const own = await firstValueFrom(TestBed.inject(MissionKeeper).getMissionDataFromCache(mission._id));
    expect(own).toMatchObject({ again: { value: 'Red' } });
  });

  it('begin so too when somebody else has booked them, or on another device, and go on with what is here already', async () => {
    // Two questions reach the same route. The history excludes the mission itself with `neq` and
    // gets the checklist; the question for the answers of the previous mission has no `neq` and
    // gets 'Blue'.
    backend.start({
      'GET missiondatas': ({ query }: Call) =>
        JSON.stringify(query).includes('neq')
          ? [{ _id: 'x', tasks: { value: { currentTasks: ['Sweep'] } } }]
          : [{ _id: 'x', again: { value: 'Blue' } }],
      'GET missions': [{ _id: 'before' }],
    });
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    const answers = (_id: string) => firstValueFrom(keeper.getMissionDataFromCache(_id));
    const given = { ...mission, status: 'booked', description: form } as unknown as Mission;
    // No answers are given and there is no `originalId`. Since `again` is reloaded, `beginHere`
    // looks for the last finished mission, finds 'before', reads its answers and lets `beginWith`
    // keep them.
    await missions.beginHere(given);
    const tasks = { value: { previousTasks: [{ text: 'Sweep' }] } };
    expect(await answers(mission._id)).toMatchObject({ again: { value: 'Blue' }, tasks });
    // With answers given, `lacksEarlier` is false by default, so nothing is copied from the
    // previous mission and 'Red' stands. Only the checklist is filled from the history, and that
    // step also keeps the answers on the device.
    await missions.beginHere({ ...given, _id: 'other' }, { again: { value: 'Red' } } as object);
    expect(await answers('other')).toMatchObject({ again: { value: 'Red' }, tasks });
  });

  it('begin with the answers of the same aisle and person, where these have missions of their own', async () => {
    backend.start({ 'GET missiondatas': [{ _id: 'x', again: { value: 'Blue' } }], 'GET missions': [{ _id: 'before' }] });
    // `aisleRef` and `publishOnUsers` each make `loadHistory` look for the former missions first,
    // because the answers themselves don't say for whom they were. The person is the owner 'ann',
    // not the user of the session.
    const given = { ...mission, status: 'booked', aisleRef: 'bakery', publishOnUsers: true, ownerRef: 'ann', description: form };
    await TestBed.inject(MissionsService).beginHere(given as unknown as Mission);
    const asked = (name: string) => backend.calls.filter((call) => call.name === name).map(({ query }) => JSON.stringify(query));
    // Missions are asked for twice: once for the original whose answers are carried over, once for
    // the history. The two lookaheads accept aisle and owner in either order within the query.
    expect(asked('GET missions')).toEqual([1, 2].map(() => expect.stringMatching(/(?=.*"bakery")(?=.*"ann")/)));
    // Both questions for answers must name the mission 'before': the first reads the original, the
    // second the history.
    expect(asked('GET missiondatas')).toEqual([1, 2].map(() => expect.stringContaining('"before"')));
  });

  it('are booked without a network when their form is there, and the form goes with the last of them', async () => {
    backend.start();
    backend.offline();
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    // Without its form a mission can't be filled in, so booking fails. The error has the nested
    // form of a refusal from the backend, which lets the reason be shown in the same way.
    await expect(firstValueFrom(missions.book(mission))).rejects.toMatchObject({
      error: { error: { name: 'MISSIONFORMMISSING' } },
    });
    await keeper.addMissionDescriptionToCache(form as never);
    const booked = await firstValueFrom(missions.book(mission));
    // The mission is neither a poll nor renewed on booking, so it gets its own id behind the
    // prefix instead of the id of a copy. The object passed in must not change, hence the check on
    // its status.
    expect([booked._id, booked.status, mission.status]).toEqual([`offline_${mission._id}`, 'booked', undefined]);
    await keeper.addMissionToCache(booked);
    // A second mission with the same form. It decides below how long the form has to stay.
    await keeper.addMissionToCache({ ...mission, _id: 'b'.repeat(24) });
    const kept = () => firstValueFrom(keeper.getMissionDescriptionFromCache('form'));
    // Nothing is asked of the backend, as the booking is known only here. The mission is put back
    // under its final id, so it can be booked again without a network; that is why 'a' is in the
    // list next to 'b'.
    await firstValueFrom(missions.unbook(booked));
    expect((await keeper.getAllMissionsFromCache()).map(({ _id }) => _id).sort()).toEqual(['a'.repeat(24), 'b'.repeat(24)]);
    await keeper.cleanupMissionCacheById('a'.repeat(24), 'form');
    expect(await kept()).toBeDefined();
    await keeper.cleanupMissionCacheById('b'.repeat(24), 'form');
    // The form went only with the second mission. The empty list of calls shows that booking and
    // giving back did not reach the backend.
    expect([await kept(), backend.calls]).toEqual([undefined, []]);
  });

  it('are the copies that the backend has made when its answer is lost with the network', async () => {
    // The network breaks while the request is under way: the call is recorded, but its answer is a
    // failure with status 0. `book` then goes on with `bookHere`.
    const lose = () => {
      backend.offline();
      return refusal(0);
    };
    backend.start({ 'POST businesslogic/missionBook': lose });
    await TestBed.inject(MissionKeeper).addMissionDescriptionToCache(form as never);
    // Renewal on booking is what makes `bookHere` create a copy; otherwise the result would have
    // the mission's own id, and there would be no `copyId` to compare.
    const open = { ...mission, autoRenewOnBooking: true } as Mission;
    const { _id } = await firstValueFrom(TestBed.inject(MissionsService).book(open));
    const { body } = backend.calls.find(({ name }) => name.endsWith('missionBook'))!;
    // Both ways use the one id that `book` made beforehand. If each made its own, the copy at the
    // backend and the one on the device would be two missions.
    expect(body).toMatchObject({ params: { copyId: finalIdOf(_id), continues: true } });
  });

  it('can be done several times without a network where they stay open', async () => {
    backend.start({ missionBook: {} });
    backend.offline();
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    await keeper.addMissionDescriptionToCache(form as never);
    const open = { ...mission, autoRenewOnBooking: true } as Mission;
    await keeper.addMissionToCache(open, true);
    // `bookHere` answers with the user's own mission where `getOwnMission` finds one. Each copy is
    // therefore saved as pending before the next booking, which is expected to get a new id.
    const finish = async () => {
      const booked = await firstValueFrom(missions.book(open));
      await keeper.savePending(booked);
      return booked._id;
    };
    const ids = [await finish(), await finish()];
    const kept = await keeper.getAllMissionsFromCache();
    // The open mission and two copies make three. Had the second booking returned the first copy,
    // its id would stand twice in the expected list but only once on the device.
    expect(kept.map(({ _id }) => _id).sort()).toEqual([mission._id, ...ids].sort());
  });

  it('are free again, without a word of the refusal, when somebody throws away a part that nobody takes', async () => {
    backend.start();
    const shared = { status: 'booked', ownerRef: 'you', sharedWithUsersRef: ['me'], progress: { value: 100 } };
    // The prefix and the refusal together make `unbook` first try to release the mission at the
    // backend, since that may have booked it before refusing the answers. A failure of this
    // attempt is ignored.
    const refused = { ...mission, ...shared, _id: `offline_${mission._id}`, refusal: 'MISSIONNOTALLOWED' } as Mission;
    expect(isUnbookable(refused, me)).toBe(true);
    await firstValueFrom(TestBed.inject(MissionsService).unbook(refused));
    // The whole record is compared, so status, owner, sharing, refusal and progress must all be
    // gone. It is back under its final id and marked as kept ahead.
    expect(await TestBed.inject(MissionKeeper).getAllMissionsFromCache()).toEqual([{ ...mission, isKeptAhead: true }]);
  });

  it('name whoever has their next step, and not somebody whose answers to the first one were refused', async () => {
    backend.start();
    const refused = {
      ...mission,
      hasWorkflow: true,
      status: 'booked',
      owner: { _id: 'me' },
      ownerRef: 'me',
      refusal: 'WORKFLOWMOVED',
    };
    await TestBed.inject(MissionKeeper).addMissionToCache({ ...refused, _id: `offline_${mission._id}` } as Mission);
    // Sends one record of a list through the transform, as a page would. The step and the id vary,
    // while what is kept on the device stays the same.
    const shown = async (stepId?: string, _id = mission._id) => {
      const data = [
        { ...mission, _id, hasWorkflow: true, workflowState: stepId ? { stepId } : null, ownerRef: 'you' } as Mission,
      ];
      return (await firstValueFrom(TestBed.inject(MissionsService).getPendingTransform()({ count: 1, data }))).data[0];
    };
    // The record kept here has no step, so 'second' means that others have gone on. The refusal
    // still comes from the device, but the owner comes from the list: `ownerRef` is 'you', and the
    // `owner` with the id 'me' is cleared.
    expect(await shown('second')).toMatchObject({ refusal: 'WORKFLOWMOVED', owner: undefined, ownerRef: 'you' });
    // Neither side has a step and the mission isn't finished, so nobody has gone on, and the state
    // of the device wins along with its owner.
    expect(await shown()).toMatchObject({ ownerRef: 'me' });
    // Here the list holds the mission as it was booked on the device. Its owner says nothing about
    // who has the next step, so no owner is shown, not even the 'you' of the record.
    expect(await shown(undefined, `offline_${mission._id}`)).toMatchObject({
      status: 'booked',
      owner: undefined,
      ownerRef: undefined,
    });
  });

  it('that were begun without a network have their form after a restart with one', async () => {
    backend.start({ [`GET missions/${mission._id}`]: { ...mission, description: form } });
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    const begun = { ...mission, _id: `offline_${mission._id}`, status: 'booked', description: form } as Mission;
    await keeper.addMissionDescriptionToCache(form as never);
    await keeper.addMissionToCache(begun);
    const [listed] = await keeper.getAllMissionsFromCache();
    // The network is there, but a mission with an offline id takes its form from the device first.
    // So the opened record keeps its own id and state instead of those from the backend.
    const opened = await firstValueFrom(missions.getWithSlides(listed));
    expect(opened).toMatchObject({ _id: begun._id, status: 'booked', description: { slides: form.slides } });
  });

  it('are not said to be unanswered when their answers are only missing on the device', async () => {
    backend.start();
    backend.offline();
    const [missions, cache] = [TestBed.inject(MissionsService), TestBed.inject(CacheService)];
    // Null would mean that nothing was answered, which the device can't know here. The request is
    // therefore made all the same, and its failure with status 0 reaches the caller.
    await expect(firstValueFrom(missions.getData(mission._id))).rejects.toMatchObject({ status: 0 });
    await cache.updateDatabaseCollection('missiondatas', [{ _id: 'x', missionRef: mission._id }]);
    expect(await firstValueFrom(missions.getData(mission._id))).toMatchObject({ _id: 'x' });
  });

  it('begin without a network with the answers that they were sent back with, and go on with those just read', async () => {
    const stored = (_id: string, missionRef: string, value: string) => ({ _id, missionRef, again: { value } }) as never;
    backend.start({ 'GET missiondatas': [stored('x', mission._id, 'Red')] });
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    const sentBack = { ...mission, _id: `offline_${'b'.repeat(24)}`, originalId: 'before', republishedWithAnswers: true };
    const answers = async () => (await firstValueFrom(keeper.getMissionDataFromCache(sentBack._id))) as { again?: object };
    // Reading with a network leaves a copy of the answers in the service, for this mission and
    // this user.
    await firstValueFrom(missions.getData(mission._id));
    backend.offline();
    // The prefix is taken off before the comparison, so the mission booked on the device finds the
    // answers that were read under its final id.
    expect(await firstValueFrom(missions.getData(`offline_${mission._id}`))).toMatchObject({ again: { value: 'Red' } });
    const begun = { ...sentBack, description: form } as unknown as Mission;
    // The answers read last belong to another mission, and those of 'before' were not supplied
    // yet. Beginning has to fail rather than start without the answers that the mission was sent
    // back with.
    await expect(missions.beginHere(begun)).rejects.toMatchObject({ status: 0 });
    // Pages that list answers must not find these few, nor those that a former version has put there.
    const cache = TestBed.inject(CacheService);
    // Puts an answer into the ordinary collection, which `supplyAnswers` must have emptied by the
    // check below.
    await cache.updateDatabaseCollection('missiondatas', [stored('y', 'other', 'Green')]);
    await keeper.supplyAnswers([stored('y', 'other', 'Green')]);
    await keeper.supplyAnswers([stored('z', 'before', 'Blue')]);
    expect(await cache.getDatabaseCollection('missiondatas')).toEqual([]);
    // 'Green' was supplied first and 'Blue' after it. That 'other' is unknown again shows that a
    // new supply replaces the one before.
    await expect(firstValueFrom(missions.getData('other'))).rejects.toMatchObject({ status: 0 });
    const typed = { tasks: { value: {} } } as object;
    // Has to come before `beginHere`: for a mission that lacks the earlier answers, `beginWith`
    // reads the user's own from the keeper, not from the argument.
    await keeper.addMissionDataToCache(begun, typed);
    // The last argument says that the user began without the earlier answers. They are now added
    // beneath what he typed: `again` becomes 'Blue', and his own `tasks` win over anything of that
    // name.
    await missions.beginHere(begun, typed, true);
    expect(await answers()).toMatchObject({ again: { value: 'Blue' }, tasks: { value: {} } });
  });

  it('are found by their id as they are here, though the backend knows nothing of that', async () => {
    backend.start({ [`GET missions/${mission._id}`]: mission });
    const begun = { ...mission, _id: `offline_${mission._id}`, status: 'booked' } as Mission;
    await TestBed.inject(MissionKeeper).addMissionToCache(begun);
    // The broker is asked for the final id and still answers with the record from the device,
    // whose id has the prefix and whose status the backend's record lacks.
    const found = await firstValueFrom(TestBed.inject(BrokerService).getById('missions', mission._id));
    expect(found).toMatchObject({ _id: begun._id, status: 'booked' });
  });

  it('have the form that is there when the answer of the backend is lost', async () => {
    // The network isn't reported as lost, only this one request fails with status 0. So
    // `getWithSlides` asks the backend first and falls back to the kept form afterwards.
    backend.start({ [`GET missions/${mission._id}`]: refusal(0) });
    const [missions, keeper] = [TestBed.inject(MissionsService), TestBed.inject(MissionKeeper)];
    await keeper.addMissionToCache(mission);
    await keeper.addMissionDescriptionToCache(form as never);
    // A copy is passed because the kept form is assigned to the given object itself; otherwise the
    // shared `mission` would carry a form into later tests.
    expect(await firstValueFrom(missions.getWithSlides({ ...mission }))).toMatchObject({ description: { slides: form.slides } });
  });

  it('leave it when they have ended, but not with what was done there and is not sent', async () => {
    backend.start({});
    const [keeper, cache] = [TestBed.inject(MissionKeeper), TestBed.inject(CacheService)];
    const ended = ['mine', 'shared', 'untouched'].map((_id) => ({ ...mission, _id, ownerRef: _id === 'mine' ? 'me' : 'you' }));
    const todos = ['ticked', 'read'].map((_id) => ({ _id, type: 'todo', ownerRef: 'you' }) as Mission);
    for (const each of [...ended, ...todos]) await keeper.addMissionToCache(each);
    // Both have answers on the device, but only 'mine' belongs to the user. It goes with its
    // answers when it has ended, while 'shared' stays for the part that he did in somebody else's
    // mission.
    for (const _id of ['mine', 'shared']) await keeper.addMissionDataToCache({ _id }, { again: { value: 'Red' } } as object);
    // A tick that is still waiting to be sent. It is the only difference between the two to-dos
    // and the reason why 'ticked' stays and 'read' goes.
    await cache.saveOffline('missions', { _id: 'ticked', todo: { values: [{ finished: { value: true } }] } }, { merge: true });
    await keeper.forgetEnded([...ended, ...todos], 'me');
    expect((await keeper.getAllMissionsFromCache()).map(({ _id }) => _id).sort()).toEqual(['shared', 'ticked']);
  });

  it('open from their campaign: what somebody has begun, then a step that waits for him, then what is new, then what he has done', () => {
    backend.start();
    Object.assign(TestBed.inject(SessionService), { user: { _id: 'me', locationRef: 'lyon' }, userId: 'me', groups: ['north'] });
    // The records are deliberately out of order, so the order of the result can come only from the
    // steps. 'passed on' waits for somebody else and must appear in none of the steps checked.
    const missions = [
      { _id: 'passed on', workflowState: { stepId: 'check', userRefs: ['you'], group: [] } },
      { _id: 'done', status: 'finished', ownerRef: 'me' },
      { _id: 'new', locationRef: 'lyon' },
      { _id: 'my step', workflowState: { stepId: 'look', userRefs: [], group: ['north'] } },
      { _id: 'begun', status: 'booked', ownerRef: 'me' },
    ] as EntityBase[];
    const steps = TestBed.inject(MissionsService).getMeantFilters();
    // Each step is applied to all records by itself, so a record that fits two steps would show up
    // twice.
    const found = steps.map((filters) => selectRecords(missions, { filters }).map(({ _id }) => _id));
    // The result of the last step is left out of the comparison.
    expect(found.slice(0, -1)).toEqual([['begun'], ['my step'], ['new'], ['done']]);
  });

  it('are listed for their store, and a store manager sees the own one', () => {
    backend.start();
    const session = TestBed.inject(SessionService);
    session.user = { _id: 'me', locationRef: 'lyon' };
    session.roles = ['storemanager'];
    // Tells for each group of filters whether it is limited to a store. Groups are alternatives,
    // so a single false means that missions of other stores can be listed too.
    const stores = (byUser: boolean) =>
      TestBed.inject(MissionsService)
        .getMissionFinishedFilters(null, byUser)
        .map((group) => group.some(({ field }) => field === 'locationRef'));
    expect([stores(true), stores(false)]).toEqual([[true, true], [true]]);
    // The service is the same as before; the filters follow the new role because they are built at
    // each call. A manager now has one group without a store, where the store manager had none.
    session.roles = ['manager'];
    expect(stores(true)).toEqual([false, true]);
  });

  it('begin with what is due first, and where nothing is due with the newest', () => {
    backend.start();
    const service = TestBed.inject(MissionsService);
    const missions: EntityBase[] = [
      { _id: 'missed', _ect: '2026-03-01' },
      { _id: 'tonight', _ect: '2026-03-03' },
      { _id: 'later', _ect: '2026-03-04', duedate: '2026-03-09' },
      { _id: 'due', _ect: '2026-03-02', duedate: '2026-03-05' },
    ];
    const lists = [
      selectRecords(missions, { sorts: service.getMissionSorts() }),
      service.getMissionAggregateOptionsOffline()(0, 20)(missions),
    ];
    // The two lists differ in where missions without a due date stand: first in one, last in the
    // other. Within them the newest leads, so 'tonight' (March 3) comes before 'missed' (March 1),
    // and by due date 'due' (March 5) comes before 'later' (March 9).
    expect(lists.map((list) => list.map(({ _id }) => _id).join())).toEqual([
      'tonight,missed,due,later',
      'due,later,tonight,missed',
    ]);
  });

  it('are found by whoever asked for them wherever they are, and by the people of a store also without one', () => {
    backend.start();
    TestBed.inject(SessionService).user = { _id: 'me', locationRef: 'lyon' };
    const storesOf = (...given: [raised: boolean, store?: string]) =>
      TestBed.inject(MissionsService)
        .getRequestFilters(null, ...given)[0]!
        .find(({ field }) => field === 'locationRef')?.value;
    // Whoever raised requests gets no limit to a store, everybody else his own store or none,
    // which is the null in the list. A store that is given outright replaces both.
    expect([storesOf(true), storesOf(false), storesOf(true, 'nice'), storesOf(false, 'nice')]).toEqual([
      undefined,
      ['lyon', null],
      ['nice'],
      ['nice'],
    ]);
  });
});

describe('a new mission of a campaign', () => {
  let backend: FakeBackend;
  const campaign = { _id: 'audit', title: 'Audit', type: 'mission', group: ['shop'] };
  const location = { _id: 'lyon', title: 'Lyon', address: '1 Quai' };
  beforeEach(() => {
    backend = new FakeBackend();
    // The first route sends back what it received, so the test sees the mission just as the
    // creator built it.
    backend.start({
      'POST missions/replaceOrCreate': ({ body }: Call) => body,
      'POST businesslogic/missionSaveServiceData': { data: {} },
    });
    Object.assign(TestBed.inject(SessionService), { userId: 'me', user: { _id: 'me', firstName: 'Ann' } });
  });
  afterEach(() => backend.stop());

  it('stands on the day for which it was taken on', async () => {
    const date = '2030-01-02T09:00:00.000Z';
    const mission = { missiondescription: campaign, date, location, comments: 'Early', addToCalendar: true };
    // One date fills both `bookedUntil` and `duedate`. The address joins title and street of the
    // place, and the groups that may read are those of the campaign with 'admin' added.
    expect(await firstValueFrom(TestBed.inject(MissionCreatorService).createFromCalendar(mission))).toMatchObject({
      title: 'Audit',
      status: 'booked',
      ownerRef: 'me',
      bookedUntil: date,
      duedate: date,
      isCalendar: true,
      locationRef: 'lyon',
      address: 'Lyon - 1 Quai',
      _acl: { groups: { r: ['shop', 'admin'] } },
    });
  });

  it('goes with its answers, of which some are its own', async () => {
    // `missiontitle` and `location` are answers in the form but describe the mission itself; `ok`
    // is an ordinary answer.
    const answers = { missiontitle: { value: 'Window' }, location: { value: location }, ok: { value: true } } as never;
    await firstValueFrom(TestBed.inject(MissionCreatorService).createWithData(campaign, answers));
    const { mission, missiondata } = (backend.calls.at(-1)!.body as { params: Record<string, Record<string, unknown>> }).params;
    expect(mission).toMatchObject({ title: 'Audit - Window', locationRef: 'lyon', creatorRef: 'me' });
    // Mission and answers go in one call, so the id that links them must be set before the backend
    // has seen either.
    expect(missiondata).toMatchObject({ ok: { value: true }, missionRef: mission!['_id'], missiondescriptionRef: 'audit' });
    expect(missiondata).not.toHaveProperty('location');
  });
});

it.each([
  ['its own question', { missiontitle: { value: 'Fridge' }, shelf: { value: 'B2' } }, 'Fridge'],
  [
    'the first line of text that no step hides',
    { why: { value: 'It is broken.' }, customer: { value: 'Ann Lee' }, shelf: { value: ' B2 ' } },
    'B2',
  ],
  ['nothing', {}, ''],
])('calls a request of a process after the answer to %s', (_, answers, expected) => {
  // The fields are in the order in which they are searched. 'why' is passed over as a longer text,
  // 'customer' because a step hides it, so 'shelf' is the first that counts, and its ' B2 ' is
  // trimmed.
  const slides = [
    {
      items: [
        { name: 'why', type: 'textarea' },
        { name: 'customer', type: 'text' },
        { name: 'shelf', type: 'text' },
      ],
    },
  ] as FormSlide[];
  const workflow = { steps: [{ _id: 'buy', fieldsPermission: [{ name: 'customer', hidden: true }] }] };
  expect(wishIn({ hasWorkflow: true, slides, workflow }, answers)).toBe(expected);
});

it('keeps what two people have answered at once', () => {
  // The state from which both people started. It decides who changed what: the value that differs
  // from it wins.
  const opened = { a: { value: 1 }, b: { value: 1 } };
  const datas = TestBed.inject(MissiondatasService);
  expect(datas.mergeMissionData({ a: { value: 2 }, b: { value: 1 } }, { a: { value: 1 }, b: { value: 3 } }, opened)).toEqual({
    a: { value: 2 },
    b: { value: 3 },
  });
  // What the client notes of an answer does not make it his.
  const [noted, newer] = [{ a: { value: 1, fieldType: 'number', time: new Date() } }, { a: { value: 2 } }];
  // The value 1 equals the opened one, so the added `fieldType` and `time` don't count as a
  // change, and the colleague's 2 stays.
  expect(datas.mergeMissionData<object>(newer, noted, opened)).toEqual(newer);
  // The user has typed an answer and deleted it again, while a colleague has answered the same question.
  const [theirs, none] = [{ c: { value: 7 } }, { c: { value: '', fieldType: 'number' } }];
  // The same empty answer means two things. With nothing there before, the user has changed
  // nothing in the end, and the colleague's 7 stays; if he had opened the form with the 7,
  // emptying it is a deletion and wins.
  expect([null, theirs].map((before) => datas.mergeMissionData<object>(theirs, none, before))).toEqual([theirs, none]);
});
