/*
 * Follows a notification from being kept offline to being sent, against a fake backend. The test
 * asks a question offline, clears the database as a logout does, goes online and then calls
 * `sendKept` by hand.
 */
import { TestBed } from '@angular/core/testing';
import { DatabaseSyncService } from '@core/data/offline/database-sync.service';
import { FakeBackend } from '@core/data/testing/fake-backend';
import type { Question } from '@models/question.model';
import { LateNotices } from './late-notices';
import { LocalForageService } from './local-forage.service';
import { QuestionNotices } from './question-notices';

it('tells of a question that was asked without a network once it has been sent, also after a logout', async () => {
  const backend = new FakeBackend().start({ 'POST businesslogic/sendNotification': { pushRecipients: 2 } });
  const late = TestBed.inject(LateNotices);
  backend.offline();
  const before = (await TestBed.inject(LocalForageService).getKeys()).length;
  TestBed.inject(QuestionNotices).notify({ _id: 'offline_11111111-2222-3333-4444-555555555555', group: ['stores'] } as Question);
  // `notify` is not awaited, so the test polls until storage holds one key more than before.
  await vi.waitFor(async () => expect(await TestBed.inject(LocalForageService).getKeys()).toHaveLength(before + 1));
  // What a logout removes.
  await TestBed.inject(DatabaseSyncService).clearDatabase();
  backend.offline(false);
  expect(backend.calls).toEqual([]);
  // The second round finds nothing left to send, because `sendKept` removes a key before it sends
  // the notification.
  for (let uploads = 0; uploads < 2; uploads++) await late.sendKept();
  await vi.waitFor(() => expect(backend.names()).toEqual(['POST businesslogic/sendNotification']));
  const { notification } = backend.calls[0].body as { notification: { data: object } };
  // The id is made final on sending: without `offline_` and the hyphens, the first 24 of the 32
  // digits remain.
  expect(notification.data).toMatchObject({ entityType: 'questions', entityId: '111111112222333344445555' });
  backend.stop();
});
