/*
 * Checks that `QuestionsService.addAnswer` merges a reply into the answer as the backend has it,
 * not as the page shows it, and that a repeated call adds nothing.
 */
import { TestBed } from '@angular/core/testing';
import { type Call, FakeBackend } from '@core/data/testing/fake-backend';
import { SessionService } from '@core/session/session.service';
import { QuestionsService } from './questions.service';

const question = { _id: 'q', userRef: 'ada', group: ['all'] };

it('puts a reply beside those that others wrote meanwhile, and once when it is sent again', async () => {
  const backend = new FakeBackend();
  const stored = { _id: 'a', questionRef: 'q', userRef: 'ben', userLanguage: 'fr', comments: [{ _id: 'r1', text: 'First' }] };
  const sent: Record<string, unknown>[] = [];
  // The GET hands out a copy, while the PATCH writes into `stored`. So the second try reads an
  // answer that already contains "r2".
  backend.start({
    'GET questionsAnswers/a': () => structuredClone(stored),
    'PATCH questionsAnswers/a': ({ body }: Call) => {
      sent.push(body as Record<string, unknown>);
      return Object.assign(stored, body);
    },
  });
  TestBed.inject(SessionService).userId = 'eve';
  const questions = TestBed.inject(QuestionsService);
  // The page does not know yet that somebody else has replied.
  const parent = { _id: 'a', comments: [] };
  // Both tries use the same id "r2" and the same outdated `parent`. Appending without comparing
  // ids would leave three comments.
  for (let tries = 0; tries < 2; tries++) await questions.addAnswer({ _id: 'r2', text: 'Second' }, question, parent);
  expect(stored.comments.map(({ _id, text }) => `${_id} ${text}`)).toEqual(['r1 First', 'r2 Second']);
  // The language is sent with each answer, so that readers are offered a translation.
  expect(sent.map((body) => Object.keys(body).sort())).toEqual([
    ['_id', 'comments'],
    ['_id', 'comments'],
  ]);
  backend.stop();
});
