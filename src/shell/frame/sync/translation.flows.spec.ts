/*
 * Runs TranslationFlows against one fake backend and checks both what it asks for and what it
 * leaves in the session and the shown texts. The moment that one sync stores limits the next
 * request, so the order of syncs within a test matters. Tests swap the answer between two syncs
 * and find a request by its position among the recorded calls.
 */
import { TestBed } from '@angular/core/testing';
import { FakeBackend, refusal } from '@core/data/testing/fake-backend';
import { CacheService } from '@core/data/offline/cache.service';
import { TenantTexts } from '@core/services/tenant-texts';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { setTranslations } from '@helpers/texts';
import { TranslationFlows } from './translation.flows';

const READ = 'POST translations/aggregate';
const backend = new FakeBackend();
const row = (key: string, en: string, isPhotoAnnotation = false) => ({ key, en, isPhotoAnnotation });

beforeEach(() => backend.start({ [READ]: { data: [row('GREETING', 'Welcome, stars'), row('PHOTO', 'Shelf', true)] } }));
afterEach(() => {
  backend.stop();
  // The backend is shared by the tests, so its calls are emptied to let index 0 mean the first
  // request of the next test.
  backend.calls.length = 0;
});

const sync = (...given: Parameters<TranslationFlows['syncTranslations']>) =>
  TestBed.inject(TranslationFlows).syncTranslations(...given);
const whereOf = (call: number) => (backend.calls[call].body as { params: { where?: object } }).params.where;

it('Takes in the texts of the tenant, then only what changed', async () => {
  const session = TestBed.inject(SessionService);
  const before = Date.now();
  await sync(true);
  expect(TestBed.inject(TranslateService).get('GREETING')).toBe('Welcome, stars');
  expect(session.photoAnnotationTranslations).toMatchObject([{ key: 'PHOTO' }]);
  expect(new Date(session.syncTranslationsLastDate!).getTime()).toBeGreaterThanOrEqual(before);

  backend.answers[READ] = { data: [row('PHOTO2', 'Door', true)] };
  await sync();
  // These rows carry no `_lmt`, so each sync stores its own start. The second sync has already
  // moved that moment, hence only the day, the first ten characters, is compared.
  expect(JSON.stringify(whereOf(1))).toContain(new Date(session.syncTranslationsLastDate!).toISOString().slice(0, 10));
  expect(session.photoAnnotationTranslations).toHaveLength(2);
});

it('Goes on asking from the same moment after a part, an empty answer or a failure', async () => {
  const session = TestBed.inject(SessionService);
  const since = '2026-01-01T00:00:00.000Z';
  session.syncTranslationsLastDate = since;
  await sync(false, 'tenant', true, ['campaign']);
  expect(JSON.stringify(whereOf(0))).toMatch(/"_tenantRef".*"exists":false.*"campaign",null.*2026-01-01/);
  backend.answers[READ] = { data: [] };
  await sync();
  backend.answers[READ] = refusal(500);
  await expect(sync()).rejects.toBeTruthy();
  // The first sync brought rows but had a scope, the second brought none and the third threw, so
  // none may move the date.
  expect(session.syncTranslationsLastDate).toBe(since);
});

it('Reads the texts of campaigns once, and at later starts what has changed since', async () => {
  const written = '2026-03-01T08:00:00.000Z';
  backend.answers[READ] = { data: [{ ...row('OLDTITLE', 'Spring window'), _lmt: written }] };
  await sync(true);
  const texts = TestBed.inject(TenantTexts);
  // The sync does not wait for the texts to be stored, so this moment may appear only after it has
  // resolved.
  await vi.waitFor(async () => expect(await texts.restore()).toBe(written));
  // The injected instance would hand back its finished load for another two seconds, so only a new
  // one asks again.
  await TestBed.runInInjectionContext(() => new TranslationFlows()).syncTranslations(true);
  expect(JSON.stringify(whereOf(1))).toMatch(/"or".*2026-03-01T08.*"missionDescriptionRef":\{"exists":false/);
});

it('Shows the words of the client again when the company has deleted its own', async () => {
  const translate = TestBed.inject(TranslateService);
  setTranslations({ MISSIONS: 'Missions' });
  // The texts of a campaign come once.
  backend.answers[READ] = { data: [row('MISSIONS', 'Checks'), row('TITLE_A1B2C3D4E', 'Window'), row('PRICETAG', 'Price tag')] };
  await sync(true);
  expect(translate.get('MISSIONS')).toBe('Checks');
  backend.answers[READ] = { data: [] };
  await TestBed.runInInjectionContext(() => new TranslationFlows()).syncTranslations(true);
  // An empty answer to a complete load still counts. MISSIONS falls back to the word of the
  // client, while the other two, given no such word here, keep theirs.
  expect(['MISSIONS', 'TITLE_A1B2C3D4E', 'PRICETAG'].map((key) => translate.get(key))).toEqual([
    'Missions',
    'Window',
    'Price tag',
  ]);
});

it('Reads the local copy without a network', async () => {
  await TestBed.inject(CacheService).updateDatabaseCollection('translations', [{ _id: 't', key: 'KEPT', en: 'Kept here' }]);
  // Without a network even a forced sync reads the collection filled above.
  backend.offline();
  await sync(true);
  expect(TestBed.inject(TranslateService).get('KEPT')).toBe('Kept here');
  expect(backend.calls).toHaveLength(0);
});
