/*
 * Checks single translations, the filling of records and the number of simultaneous requests, with
 * fakes in place of the request service. The shared fake answers at once with the text, the target
 * language and two encoded characters, so the expected values also prove the decoding. It reaches
 * autoTranslateRecord through an injector and MachineTranslation.get as an argument. Its calls are
 * cleared before each test, on which the checks for no calls rely.
 */
import { Injector } from '@angular/core';
import { RequestService } from '@core/data/request.service';
import { firstValueFrom, of, throwError, timer } from 'rxjs';
import { map } from 'rxjs/operators';
import { MachineTranslation, type TranslationRecord, autoTranslateRecord } from './machine-translation';

interface Asked {
  body: { query: string; sourceLang: string; targetLang: string };
}
const post = vi.fn(({ body }: Asked) => of(`${body.query} in ${body.targetLang} &#128512;&#39;`));
const rq = { post } as unknown as RequestService;
const injector = Injector.create({ providers: [{ provide: RequestService, useValue: rq }] });
const translate = (record: TranslationRecord) => autoTranslateRecord(record, null, injector);

// Clearing forgets the calls but keeps the fake answer. Without void the hook would return the
// mock, a function, which Vitest would run as a cleanup.
beforeEach(() => void post.mockClear());

it('asks nobody for a language that the service takes for the same', async () => {
  expect(await firstValueFrom(MachineTranslation.get('Hello', 'us', 'en', rq))).toBe('Hello');
  expect(post).not.toHaveBeenCalled();
});

it.each([
  [
    'a missing text',
    { language: 'en', value: 'Hello', us: 'Howdy' },
    { en: 'Hello', us: 'Howdy', ca: 'Hello', fr: "Hello in fr 😀'" },
  ],
  ['capitals', { language: 'fr', value: 'OUI' }, { fr: 'OUI', en: "OUI IN EN 😀'", us: "OUI IN EN 😀'" }],
  ['a script without capitals', { language: 'zhs', value: '你好' }, { zhs: '你好', en: "你好 in en 😀'" }],
  ['a text without a language', { value: 'Hello' }, { value: 'Hello' }],
])('fills %s', async (_title, record: TranslationRecord, filled) => {
  await translate(record);
  expect(record).toMatchObject(filled);
});

it('leaves a record alone in which nothing is missing or a language fails', async () => {
  const complete = { language: 'en', en: 'a', us: 'b', ca: 'c', fr: 'd' };
  await translate(complete);
  expect(post).not.toHaveBeenCalled();
  // Only the first request fails. The record must still stay unchanged, as translations are
  // written only after all requests have succeeded.
  post.mockImplementationOnce(() => throwError(() => new Error('Busy')));
  const record = { language: 'fr', fr: 'Oui' };
  await expect(translate(record)).rejects.toThrow('Busy');
  expect(record).toEqual({ language: 'fr', fr: 'Oui' });
});

it('translates into thirty languages in one round', async () => {
  const languages = Array.from({ length: 30 }, (_, index) => `language${index}`);
  let running = 0;
  let most = 0;
  const slow = {
    post: ({ body }: Asked) => {
      // The peak reaches 30 only if all requests start before the first timer fires; one after
      // another would leave it at 1.
      most = Math.max(most, ++running);
      return timer(20).pipe(map(() => (running--, body.targetLang)));
    },
  } as unknown as RequestService;
  const answers = await firstValueFrom(MachineTranslation.getAll('Hello', 'en', slow, languages));
  expect(answers.map(({ language }) => language)).toEqual(languages);
  expect(most).toBe(30);
});
