/*
 * These specs submit missions through the real submission services against a fake backend and
 * check that each submission has its effect once, whatever gets lost on the way. Many of them use
 * the helper below, which records finished submissions and to-dos by id, so that a repeated call
 * does not raise a count while a second id does. The usual course is to go offline, submit, come
 * online, let syncPending send what waits, and then compare what the backend has with what is left
 * on the device. The later specs write their own routes, because they depend on what the backend
 * has stored when answers are compared.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { type Call, FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { MissionKeeper } from '@core/services/missions/mission-keeper';
import type { FormField } from '@models/form-field';
import type { Mission } from '@models/mission.model';
import type { MissionData } from '@models/mission-data.model';
import { NEVER, firstValueFrom } from 'rxjs';
import { MissionSubmissions } from './mission-submissions.service';
import { WorkflowSender } from './workflow-sender';

/** A backend that remembers what it gets. Its answer to one call gets lost, and the next call may fail. */
function start(lost: number, refused: string[] = [], stumbles = false, status = 409) {
  // Only calls with "mission" in their name that are neither refused nor the fault raise the
  // counter, apart from the fault itself, which raises it once. A refused call therefore does not
  // shift which answer gets lost.
  const backend = new FakeBackend();
  const submissions = new Map<string, Set<string>>();
  const todos = new Set<string>();
  let calls = 0;
  // A body with params is a procedure call, and its params name the mission and the submission. A
  // body without params is taken as a stored mission, which here means a to-do.
  const answer = ({ name, body }: Call): unknown => {
    const { params } = (body ?? {}) as { params?: { id: string; submissionId: string } };
    if (!name.includes('mission')) return {};
    // The count goes up here as well, so the fault comes once and the next attempt gets through.
    // As calls is lost + 1, it is at least 1, and the && passes on the refusal.
    if (stumbles && calls === lost + 1) return calls++ && refusal(500, 'INTERNAL');
    // This comes before the recording, so a refused submission leaves no trace in submissions. The
    // list is read at each call, which lets a test lift a refusal by removing the id from its
    // array.
    if (params && refused.includes(params.id)) return refusal(status, 'CANNOT_FINISH_FINISHED');
    if (name.endsWith('missionFinish') && params)
      submissions.set(params.id, (submissions.get(params.id) ?? new Set()).add(params.submissionId));
    // This is recorded before the answer is chosen: a lost answer means that the backend has done
    // the work and only the device does not know.
    if (!params && body) todos.add((body as Mission)._id);
    // With lost = 1 the first counted call is answered, the second gets status 0, and the third is
    // answered again. A test that passes 99 loses none, since it makes far fewer calls.
    return calls++ === lost ? new HttpErrorResponse({ status: 0 }) : params ? { data: { _id: params.id } } : body;
  };
  // The proxy gives the same function for each route name, so no route has to be listed.
  backend.start(new Proxy({}, { get: () => answer }));
  return { backend, submissions, todos, service: TestBed.inject(MissionSubmissions) };
}
/**
 * The prefix marks a mission that was booked on the device. Once it is booked at the backend it
 * goes by the 24 characters alone, which is why the tests look up 'a'.repeat(24).
 */
const booked = (digit: string) => ({ _id: `offline_${digit.repeat(24)}`, type: 'mission', title: 'Audit' }) as Mission;
/**
 * This is a function because sending writes file addresses and to-do references into the answers.
 * A shared object would carry them from one submission to the next.
 */
const answers = () =>
  ({ fix: { fieldType: 'todo', value: { title: 'Lamp', user: { _id: 'you' }, values: [{}] } } }) as unknown as MissionData;

// The sender books the mission, then finishes it, then creates the to-do, so a low number cuts the
// work off after an early step. The fault then hits the attempt to recover from that.
it.each([
  [0, 'goes well'],
  [1, 'goes well'],
  [2, 'goes well'],
  [99, 'goes well'],
  [0, 'meets a fault'],
  [1, 'meets a fault'],
])('arrives once when the answer to call %i is lost and the next one %s', async (lost, next) => {
  const { backend, submissions, todos, service } = start(lost, [], next === 'meets a fault');
  // The form is still closing when the device is online again.
  await service.openForm(booked('a'));
  backend.offline();
  expect((await service.submit('finish', booked('a'), answers())).status).toBe('pending');
  backend.offline(false);
  // Whether this run fails depends on the row. Only what the later runs leave behind counts, so a
  // failure must not end the test here.
  await service.syncPending().catch(() => undefined);
  expect((await service.syncPending()).refused).toEqual([]);
  await service.syncPending();
  // A repeated attempt must use the same submission id and the same to-do id, otherwise one of the
  // sets would hold two.
  expect([submissions.size, submissions.get('a'.repeat(24))?.size, todos.size, await service.waiting()]).toEqual([1, 1, 1, []]);
  backend.stop();
});

it('says how long it has waited for the network', async () => {
  const { backend, service } = start(99);
  backend.offline();
  await service.submit('finish', booked('a'), {} as MissionData);
  backend.offline(false);
  // Only the date is moved, by one hour. Real timers go on, so that nothing that waits for a
  // timeout gets stuck.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 });
  await service.syncPending();
  vi.useRealTimers();
  const { body } = backend.calls.find(({ name }) => name.endsWith('missionFinish'))!;
  const { sentAgo } = (body as { params: { sentAgo: number } }).params;
  // The sender subtracts the time of the submission from the present time. The few milliseconds
  // that the test itself takes disappear in the rounding.
  expect(Math.round(sentAgo / 60_000)).toBe(60);
  backend.stop();
});

it('goes to the next step of a process that was begun without a network', async () => {
  const mission = { _id: 'c'.repeat(24), submissionIds: ['s1'], hasWorkflow: true };
  const backend = new FakeBackend();
  backend.start({ 'GET missions': [mission], 'GET missiondatas': [] });
  // The device still knows the mission by its offline id, while the backend has it under the plain
  // one. The step has to go to the plain id and return it.
  await TestBed.inject(MissionKeeper).addMissionToCache({
    ...mission,
    _id: `offline_${mission._id}`,
    status: 'pending',
  } as never);
  const sent = await TestBed.inject(WorkflowSender).send('s1', mission._id, {}, { type: 'submit' });
  expect(sent._id).toBe(mission._id);
  backend.stop();
});

it('takes no later step when somebody else was faster with the one that was done without a network', async () => {
  const backend = new FakeBackend();
  backend.start({ 'GET missions': [{ _id: 'a'.repeat(24), hasWorkflow: true, workflowState: { stepId: 'check' } }] });
  const service = TestBed.inject(MissionSubmissions);
  backend.offline();
  // The move was made at the step 'round', but the backend already stands at 'check'.
  await service.submitMove({ ...booked('a'), hasWorkflow: true }, {}, { type: 'submit', stepId: 'round' });
  backend.offline(false);
  expect((await service.syncPending()).refused).toHaveLength(1);
  // The step is checked before the mission is booked, so a refused move leaves no booking behind.
  expect(backend.calls.filter(({ name }) => name.endsWith('missionBook'))).toEqual([]);
  backend.stop();
});

it('makes one to-do of each task, however often its answer is sent', async () => {
  const { backend, todos, service } = start(99);
  const task = (text: string) => ({ text: { value: text }, user: { value: { _id: 'you' } } });
  const given = { list: { fieldType: 'task', value: [task('Paint')] }, photo: { value: 'a.jpg', tasks: [task('Dust')] } };
  await service.submit('finish', booked('a'), given as unknown as MissionData);
  expect(todos.size).toBe(1);
  // The user corrects the answers, which now have one more task.
  const again = structuredClone(given);
  // Only the photo changes and the tasks stay as they were, so the number of to-dos must stay too.
  again.photo.value = 'b.jpg';
  await service.submit('finish', booked('a'), again as unknown as MissionData);
  expect(todos.size).toBe(1);
  // This task has not been sent before, so the count rises by one, from 1 to 2.
  again.list.value.push(task('Sweep'));
  await service.submit('finish', booked('a'), again as unknown as MissionData);
  expect(todos.size).toBe(2);
  backend.stop();
});

it('makes the to-dos of a card once, also when it is finished again', async () => {
  const { backend, todos, service } = start(99);
  const user = { _id: 'you' };
  const fields = [{ name: 'list', type: 'todo' }, { name: 'tasks', type: 'task' }, { name: 'note' }] as FormField[];
  let card = {
    missionRef: 'card',
    list: { title: 'Lamp', user, values: [{}] },
    tasks: [{ text: { value: 'Paint' }, user: { value: user } }],
    note: 'Soon',
  } as unknown as MissionData;
  // The number is how often the card is saved: once in the first round to note its to-dos, and not
  // at all in the second, when the card already refers to them.
  for (const notes of [1, 0]) {
    // The saved lists are merged into card, so the second round starts from what the first one has
    // noted. Without that it would create the to-dos again.
    const save = vi.fn((lists: object) => Promise.resolve((card = { ...card, ...lists })));
    await service.createTodosOfCard(card, fields, save);
    expect([save.mock.calls.length, todos.size]).toEqual([notes, 2]);
  }
  backend.stop();
});

it('makes a to-do of a task that a correction adds, also when that fails first', async () => {
  const refused = ['a'];
  const { backend, todos, service } = start(99, refused);
  const mission = { ...booked('a'), _id: 'a', status: 'finished' } as Mission;
  const task = (todoRef?: string) => ({ text: { value: 'Paint' }, user: { value: { _id: 'you' } }, todoRef });
  const changed = { list: { fieldType: 'task', value: [task('there'), task()] } } as unknown as MissionData;
  await expect(service.correct(mission, changed)).rejects.toThrow();
  // The correction goes out before its to-dos, so a refused correction creates none.
  expect(todos.size).toBe(0);
  refused.pop();
  await service.correct(mission, changed);
  // The refused attempt is among the calls too, so the last one is taken. Its second task must
  // already carry the id under which the to-do is created afterwards.
  const sent = backend.calls.findLast(({ name }) => name.endsWith('missionCorrect'))!.body;
  expect(sent).toMatchObject({
    params: { missiondata: { list: { value: [{ todoRef: 'there' }, { todoRef: [...todos][0] }] } } },
  });
  expect([todos.size, await service.waiting()]).toEqual([1, []]);
  backend.stop();
});

it('waits on the device when the backend takes it and never answers', async () => {
  const { backend, service } = start(99);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The clock jumps a minute in a microtask, after the code that makes the call has run on and
  // could start its timer. Advancing it at once could come before that timer exists.
  vi.spyOn(TestBed.inject(ProceduresService), 'call').mockImplementation(() => {
    queueMicrotask(() => vi.advanceTimersByTime(60_000));
    return NEVER;
  });
  // The plain id spares the booking, so the first thing to be sent is the procedure that never
  // answers.
  const { status } = await service.submit('finish', { ...booked('a'), _id: 'a' }, {} as MissionData);
  vi.useRealTimers();
  expect([status, (await service.waiting()).length]).toEqual(['pending', 1]);
  backend.stop();
});

it('can be corrected while its photo is on the way, and arrives once', async () => {
  const { backend, submissions, service } = start(99);
  const mission = { ...booked('a'), _id: 'a' };
  const photo = { photo: { value: new File(['shelf'], 'shelf.png') } } as unknown as MissionData;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // This upload never ends and reports no progress. Five seconds pass, after which the submission
  // is pending and the form can be opened again.
  const crawl = () => {
    queueMicrotask(() => vi.advanceTimersByTime(5000));
    return new Promise(() => undefined);
  };
  const upload = vi.spyOn(TestBed.inject(BrokerService), 'uploadEntityFiles').mockResolvedValue([crawl]);
  await service.openForm(mission);
  const { status } = await service.submit('finish', mission, photo);
  vi.useRealTimers();
  expect([status, await service.openForm(mission)]).toEqual(['pending', expect.any(Function)]);
  // Like a real upload, this puts the address in place of the file in the entity, from where the
  // sender reads it to note that the file has arrived.
  const arrive = (answers: object) => () => Promise.resolve(Object.assign(answers, { photo: { value: 'shelf.png' } }));
  upload.mockImplementation(({ entity }) => Promise.resolve([arrive(entity)]));
  await service.submit('finish', mission, photo);
  // Files go before the answers, so the first attempt never reached missionFinish and only the
  // second is recorded.
  expect([submissions.get('a')?.size, await service.waiting()]).toEqual([1, []]);
  backend.stop();
});

it('waits for its author once he corrects it, also after he has closed the form, and then arrives once', async () => {
  // The backend has the first answers, but its reply got lost.
  const { backend, submissions, service } = start(1);
  const keeper = TestBed.inject(MissionKeeper);
  const answersWith = (value: string) => ({ comment: { value } }) as unknown as MissionData;
  expect((await service.submit('finish', booked('a'), answersWith('Missing'))).status).toBe('pending');
  const close = await service.openForm(booked('a'));
  await service.holdBack(booked('a'));
  await keeper.addMissionDataToCache(booked('a'), answersWith('There'));
  // Closing the form must not release the submission: the author has begun to correct it, and the
  // old answers would overwrite his correction.
  await close?.();
  const waiting = { _id: booked('a')._id, status: 'booked', refusal: 'MISSIONCORRECTING' };
  expect(await keeper.getOwnMission(booked('a'))).toMatchObject(waiting);
  const before = backend.calls.length;
  await service.syncPending();
  // What is held back causes no call at all, not even one to look at the mission.
  expect(backend.calls.length).toBe(before);
  const kept = await firstValueFrom(keeper.getMissionDataFromCache(booked('a')._id));
  expect(kept).toMatchObject(answersWith('There'));
  await service.submit('finish', booked('a'), kept!);
  const sent = backend.calls.slice(before).filter(({ name }) => name.includes('mission'));
  // The match also fixes the length, so there is one call and no second booking. A set keeps its
  // order of insertion, so the slice picks the id of the first submission, which the correction
  // replaces.
  expect(sent.map(({ name, body }) => [name.split('/').at(-1), body])).toMatchObject([
    [
      'missionFinish',
      { params: { missiondata: answersWith('There'), replaces: [...submissions.get('a'.repeat(24))!].slice(0, 1) } },
    ],
  ]);
  expect(await service.waiting()).toEqual([]);
  backend.stop();
});

it('is not sent again when the client ended while it tidied up', async () => {
  const { backend, submissions, service } = start(99);
  // The answers have arrived by now, and only the removal from the device fails, as if the app had
  // been closed at that moment.
  vi.spyOn(TestBed.inject(MissionKeeper), 'cleanupMissionCache').mockRejectedValueOnce(new Error('The end'));
  await service.submit('finish', booked('a'), {} as MissionData);
  // Emptying the record leaves only what the next run sends, which must be nothing.
  submissions.clear();
  await service.syncPending();
  expect([submissions.size, await service.waiting()]).toEqual([0, []]);
  backend.stop();
});

it('goes on when one of three is refused, which says why', async () => {
  const refused = ['b'.repeat(24)];
  const { backend, submissions, todos, service } = start(99, refused);
  backend.offline();
  // The refused mission is in the middle, so the third one shows that the run goes on after it.
  for (const digit of ['a', 'b', 'c']) await service.submit('finish', booked(digit), answers());
  backend.offline(false);
  await service.syncPending();
  expect([submissions.size, (await service.waiting()).map((each) => each.refusal)]).toEqual([2, ['CANNOT_FINISH_FINISHED']]);
  // After the correction the answers are sent again, with their to-do.
  refused.pop();
  const [left] = await service.waiting();
  await service.submit('finish', booked('b'), left.answers);
  // The refused mission had no to-do yet. Its answers bring the submissions from 2 to 3, and the
  // to-dos to 3 as well.
  expect([submissions.size, todos.size, await service.waiting()]).toEqual([3, 3, []]);
  backend.stop();
});

it('goes on when one of three is too much for an hour, and keeps that one', async () => {
  const { backend, submissions, service } = start(99, ['a'.repeat(24)], false, 429);
  backend.offline();
  for (const digit of ['a', 'b', 'c']) await service.submit('finish', booked(digit), answers());
  backend.offline(false);
  const { failure } = await service.syncPending();
  // Unlike the refusal with 409, status 429 is not noted on the submission, because its author has
  // nothing to correct. It is reported as the failure of the run, and the submission stays for a
  // later one.
  expect([submissions.size, (await service.waiting()).map((each) => each.refusal), failure]).toMatchObject([2, [undefined], {}]);
  backend.stop();
});

it('ends a shared mission with what all have answered by then, and sends only what was changed here', async () => {
  const backend = new FakeBackend();
  const mission = { ...booked('a'), _id: 'a'.repeat(24), hasBeenShared: true };
  const slides = [{ items: [{ name: 'mine' }, { name: 'fix', type: 'todo' }, { name: 'yours' }] }];
  let sent = {};
  const todos: unknown[] = [];
  backend.start({
    'GET missions': [{ ...mission, description: { _id: 'form', slides } }],
    'GET missiondatas': [{ ...answers(), _id: 'd', mine: { value: 1 }, yours: { value: 2 } }],
    'POST businesslogic/missionFinish': ({ body }: Call) => {
      sent = (body as { params: { missiondata: object } }).params.missiondata;
      return { data: mission };
    },
    'POST missions/replaceOrCreate': ({ body }: Call) => (todos.push(body), body),
  });
  const own = { mine: { value: 3 }, yours: { value: 1 } } as unknown as MissionData;
  // Since the form was opened, 'mine' went from 1 to 3 here and is sent. 'yours' is still 1 here
  // but 2 at the backend, so it is left out and the newer answer survives. 'fix' was answered by
  // somebody else, but is sent because it gets the reference to its to-do.
  await TestBed.inject(MissionSubmissions).submit('finish', mission, own, { mine: { value: 1 }, yours: { value: 1 } });
  expect([Object.keys(sent).sort(), todos.length]).toEqual([['fix', 'mine'], 1]);
  backend.stop();
});

describe('Answers that were given on two devices', () => {
  const opened = { comment: { value: 'old' }, count: { value: 1 }, sum: { value: 1 }, _duration: 5 };
  const slides = [
    { items: [{ name: 'comment' }, { name: 'count' }, { name: 'sum', type: 'formula' }, { name: 'who', type: 'user' }] },
  ];
  const mission = { _id: 'a'.repeat(24), type: 'mission', description: { _id: 'form', slides } } as unknown as Mission;
  // Compared with opened, only count differs: 2 instead of 1. A draft is therefore checked for
  // count alone, while a submission is checked for the other answers too. With a new comment at
  // the backend the draft is saved, but the submission would put 'old' back and is refused.
  const given = { ...opened, count: { value: 2, fieldType: 'number' } };

  // prettier-ignore
  it.each([
    // What is stored now,                                                a draft,         all answers
    ['the same as before',       opened,                                  'saved',         'sent'],
    ['another answer',           { ...opened, comment: { value: 'new' } }, 'saved',        'ANSWERSCHANGED'],
    ['the same answer changed',  { ...opened, count: { value: 3 } },      'ANSWERSCHANGED', 'ANSWERSCHANGED'],
    ['what he has entered here', { ...opened, count: { value: 2 } },      'saved',         'sent'],
    ['what follows from others', { ...opened, sum: { value: 9 }, _duration: 7 }, 'saved',  'sent'],
    ['a finished mission',       { ...opened, count: { value: 3 }, status: 'finished' }, 'saved', 'sent'],
  ])('are not replaced unseen: %s', async (_, stored, draft, all) => {
    const backend = new FakeBackend();
    backend.start({
      'GET missiondatas': [stored],
      'POST businesslogic/missionSaveRawData': { data: {} },
      'POST businesslogic/missionFinish': { data: { _id: mission._id } },
    });
    const [service, keeper] = [TestBed.inject(MissionSubmissions), TestBed.inject(MissionKeeper)];
    // Success and failure both become a text, so a row can name either in one column.
    const outcomeOf = (work: Promise<unknown>, done: string) =>
      work.then(
        () => done,
        (error: Error) => error.message,
      );
    const answers = () => structuredClone(given) as unknown as MissionData;
    await keeper.keepOpenedAnswers(mission._id, opened);
    expect(await outcomeOf(service.saveDraft(mission, answers(), opened), 'saved')).toBe(draft);
    // Saving the draft has changed what the device remembers as opened or sent. The submission has
    // to start from the same state as the draft did.
    await keeper.keepOpenedAnswers(mission._id, opened);
    expect(await outcomeOf(service.submit('finish', mission, answers(), opened), 'sent')).toBe(all);
    const left = (await service.waiting()).map(({ refusal, isTried }) => ({ refusal, isTried }));
    // The comparison comes before the answers are marked as tried, so a refused submission has not
    // reached missionFinish.
    expect(left).toEqual(all === 'sent' ? [] : [{ refusal: all, isTried: false }]);
    // The rows share one mission id, so a refused submission must not be left for the next row.
    await service.forget(mission);
    backend.stop();
  });

  it('are his own when only the reply to his draft got lost', async () => {
    const backend = new FakeBackend();
    let stored = opened;
    backend.start({
      'GET missiondatas': () => [stored],
      'POST businesslogic/missionSaveRawData': ({ body }: Call) => {
        const { missiondata } = (body as { params: { missiondata: { who: object } } }).params;
        // Of a person, the backend keeps only the business card.
        const who = { ...missiondata.who, value: { _id: 'ada', firstName: 'Ada' } };
        // The JSON round trip turns the date into a text, as the network would. What is stored
        // thus differs in form from what was sent, and must still be recognised.
        stored = { ...stored, ...(JSON.parse(JSON.stringify({ ...missiondata, who })) as object) };
        return refusal(0);
      },
    });
    await TestBed.inject(MissionKeeper).keepOpenedAnswers(mission._id, opened);
    for (const value of [2, 3, 4]) {
      const who = { value: { _id: 'ada', firstName: 'Ada', email: 'ada@shop.example' } };
      const answers = { ...opened, count: { value, time: new Date() }, who } as unknown as MissionData;
      // Status 0 is the lost reply. From the second round on the backend holds the previous draft
      // instead of the opened answers, and ANSWERSCHANGED here would mean that the user is warned
      // of his own answers.
      await expect(TestBed.inject(MissionSubmissions).saveDraft(mission, answers, opened)).rejects.toMatchObject({ status: 0 });
    }
    expect(stored.count).toMatchObject({ value: 4 });
    backend.stop();
  });

  it('are his own when his draft arrives after the client has ended, and the mission was opened again', async () => {
    const backend = new FakeBackend();
    let stored = opened;
    let late = {};
    backend.start({
      'GET missiondatas': () => [stored],
      'POST businesslogic/missionSaveRawData': ({ body }: Call) => {
        // The draft is set aside but not stored yet, as if it were still on its way.
        late = (body as { params: { missiondata: object } }).params.missiondata;
        return refusal(0);
      },
    });
    const [service, keeper] = [TestBed.inject(MissionSubmissions), TestBed.inject(MissionKeeper)];
    const save = (value: number) =>
      service
        .saveDraft(mission, { ...opened, count: { value } } as unknown as MissionData, opened)
        .catch((error: Error) => error);
    await keeper.keepOpenedAnswers(mission._id, opened);
    await save(2);
    // The form opens, and the backend does not have the draft yet.
    await keeper.keepOpenedAnswers(mission._id, stored);
    stored = { ...stored, ...late };
    // The backend now has count 2, while the form was opened again with 1. Opening it must not
    // make the device forget that it sent the 2 itself.
    expect(await save(3)).toMatchObject({ status: 0 });
    backend.stop();
  });

  it('go on elsewhere with tasks that still become to-dos there', async () => {
    const backend = new FakeBackend();
    backend.start({
      'GET missiondatas': [{ ...opened, comment: { value: 'new' } }],
      'POST businesslogic/missionSaveRawData': { data: {} },
    });
    const service = TestBed.inject(MissionSubmissions);
    await TestBed.inject(MissionKeeper).keepOpenedAnswers(mission._id, opened);
    const task = { text: { value: 'Paint' }, user: { value: { _id: 'you' } } };
    const answers = { ...structuredClone(given), count: { value: 2, tasks: [task] } } as unknown as MissionData;
    await expect(service.submit('finish', mission, answers, opened)).rejects.toThrow('ANSWERSCHANGED');
    const { sent } = await service.saveDraft(mission, answers, opened);
    expect(sent).toMatchObject({ count: { tasks: [task] } });
    // The submission was refused before its to-dos were created. A reference in the draft would
    // name a to-do that does not exist, and the other device would take the task as done with.
    expect(JSON.stringify(sent)).not.toContain('todoRef');
    await service.forget(mission);
    backend.stop();
  });

  it('wait when the network is lost before they are compared', async () => {
    const backend = new FakeBackend();
    backend.start({});
    const [service, keeper] = [TestBed.inject(MissionSubmissions), TestBed.inject(MissionKeeper)];
    // The device holds an old copy with count 0, while the form was opened with 1. Comparing with
    // that copy would look like a change made elsewhere.
    await keeper.supplyAnswers([{ ...opened, _id: 'old', missionRef: mission._id, count: { value: 0 } } as never]);
    await keeper.keepOpenedAnswers(mission._id, opened);
    backend.offline();
    await service.submit('finish', mission, structuredClone(given) as unknown as MissionData, opened);
    // Without a network the comparison counts as a lost connection, so the submission waits and is
    // not refused.
    expect((await service.syncPending()).refused).toEqual([]);
    await service.forget(mission);
    await keeper.supplyAnswers([]);
    backend.stop();
  });
});
