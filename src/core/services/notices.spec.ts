/*
 * Follows notifications from the moment something was written until the backend has them, against
 * a fake backend that records its calls. The first test writes offline, clears the local database
 * as a logout does, and then calls sendKept by hand, as an upload would. The second never calls it
 * and lets the timer inside Notices do the work.
 */
import { TestBed } from '@angular/core/testing';
import { DatabaseSyncService } from '@core/data/offline/database-sync.service';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import type { Question } from '@models/question.model';
import { Notices } from './notices';
import { LocalForageService } from './local-forage.service';
import type { Notice } from './push.service';
import { QuestionNotices } from './question-notices';

it('tells of a question that was asked without a network once it has been sent, also after a logout', async () => {
  const backend = new FakeBackend().start({ 'POST businesslogic/sendNotification': { pushRecipients: 2 } });
  const late = TestBed.inject(Notices);
  backend.offline();
  const before = (await TestBed.inject(LocalForageService).getKeys()).length;
  TestBed.inject(QuestionNotices).notify({ _id: 'offline_11111111-2222-3333-4444-555555555555', group: ['stores'] } as Question);
  // Nothing returned by notify tells when the notification has been stored, so the test waits for
  // one more key. Clearing earlier could miss a write that comes later.
  await vi.waitFor(async () => expect(await TestBed.inject(LocalForageService).getKeys()).toHaveLength(before + 1));
  // What a logout removes.
  await TestBed.inject(DatabaseSyncService).clearDatabase();
  backend.offline(false);
  expect(backend.calls).toEqual([]);
  // The first try fails, and the third finds nothing to send.
  const answer = backend.answers;
  backend.answers = { 'POST businesslogic/sendNotification': refusal(502) };
  await late.sendKept();
  backend.answers = answer;
  // The first round delivers the notification and removes its key, so the second finds no key.
  // With the refused try that makes two calls, and `others` stays empty.
  for (let uploads = 0; uploads < 2; uploads++) await late.sendKept();
  const [first, second, ...others] = backend.calls.map(({ body }) => (body as { notification: Notice }).notification);
  // The temporary id loses its prefix, its dashes and its last eight digits, which leaves 24.
  expect(first.data).toMatchObject({ entityType: 'questions', entityId: '111111112222333344445555' });
  // By its id the backend knows that it may have got it.
  expect([second, others]).toEqual([{ ...first, sendingId: expect.any(String) }, []]);
  backend.stop();
});

it('sends again by itself what the backend could not take', async () => {
  const backend = new FakeBackend().start({ 'POST businesslogic/sendNotification': refusal(502) });
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  TestBed.inject(Notices).send({ notice: { title: 'Hello' }, groups: ['all'] });
  await vi.waitFor(() => expect(backend.calls).toHaveLength(1));
  backend.answers = { 'POST businesslogic/sendNotification': { pushRecipients: 2 } };
  await vi.waitFor(async () => {
    // The timer starts only after the refusal has been handled and the notification stored, so one
    // jump could come too early. Each round moves on by the first pause of 30 seconds.
    await vi.advanceTimersByTimeAsync(30_000);
    expect(backend.calls).toHaveLength(2);
  });
  vi.useRealTimers();
  expect(backend.calls[1].body).toEqual(backend.calls[0].body);
  backend.stop();
});
