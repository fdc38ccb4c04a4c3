/** Every list that can be both exported and imported takes its own export back, with the demo's data. */
import { COLLECTION_RULES } from '@contract/collections';
import type { ImportRowError, LongRunningJob } from '@contract/wire';
import { fieldsOf } from '../missions/mission-form';
import { type TestBackend, startTestBackend } from '../../testing/test-backend';
import { EVERY_COMPANY } from '../../database/companies';

let backend: TestBackend;
let admin: string;
beforeAll(async () => {
  backend = await startTestBackend({ scale: 1 });
  admin = backend.database.collection('user').find({ username: 'admin@marigold.example' }, EVERY_COMPANY)[0]!._id;
});
afterAll(() => backend.stop());

const ZONE = 'time_zone=America/New_York';
const call = (method: string, path: string, body?: unknown, headers?: object) =>
  backend.call(admin as 'admin', method, path, body, headers);

async function finished(path: string, body: unknown, headers?: object) {
  const { status, body: job } = await call('POST', path, body, headers);
  expect(status, JSON.stringify(job)).toBe(200);
  for (;;) {
    const answer = (await call('GET', `/public/jobs/${job._id}`)).body as LongRunningJob;
    if (answer.progress === 1) return answer.data!.output as { data: { url: string }; errors: ImportRowError[] };
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

/** The addresses of a list. Datasets and campaigns have forms of their own: those are taken that have all kinds of questions. */
function listsOf(name: string): string[] {
  const { publicName = name } = COLLECTION_RULES.get(name)!;
  const { tenantId } = backend.caller(admin);
  const of = (forms: string, ref: string, parameter: string) => {
    const answered = new Set(backend.database.collection(name).all(tenantId).map((row) => row[ref])); // prettier-ignore
    const seen = new Set<unknown>();
    return backend.database.collection(forms).all(tenantId).flatMap((form) => {
      const types = fieldsOf(form).map(({ type }) => type);
      if (!answered.has(form._id) || types.every((type) => seen.has(type))) return [];
      for (const type of types) seen.add(type);
      return `${publicName}/*?${parameter}=${form._id}&${ZONE}`;
    }); // prettier-ignore
  };
  if (name === 'custommodelinstances') return of('custommodels', 'custommodelRef', 'custom_model_id');
  if (name === 'missiondatas') return of('missiondescriptions', 'missiondescriptionRef', 'campaign_id');
  return [`${publicName}/*?${ZONE}`];
}

/** Each list that offers both export and import, and the answers to campaigns. */
const LISTS = [...[...COLLECTION_RULES].flatMap(([name, rules]) => (rules.import ? name : [])), 'missiondatas'];

/** The records that the import has written. The backend's own clocks go on meanwhile, and their writes don't count. */
const writtenSince = (start: Date): unknown[] =>
  LISTS.flatMap((name) =>
    [...backend.database.collection(name).history()]
      .filter(({ _ect, operation }) => +_ect! >= +start && operation.ctxData.includes(admin))
      .map(({ doc, operation }) => [name, doc._id, operation.currentInstance]),
  );

it.each([...LISTS.map((name) => [name, 'csv']), ['missions', 'xlsx'], ['missiondatas', 'xlsx']])(
  'the list of %s as %s comes back unchanged and changes nothing',
  async (name, type) => {
    const start = new Date();
    for (const address of listsOf(name)) {
      const { data } = await finished(`/public/${address.replace('*', 'export')}`, { type });
      const { rawPayload: file } = await backend.app.inject({ url: new URL(data.url).pathname });
      const head = `--x\r\ncontent-disposition: form-data; name="file"; filename="rows.${type}"\r\n\r\n`;
      const form = Buffer.concat([Buffer.from(head), file, Buffer.from('\r\n--x--\r\n')]);
      const headers = { 'content-type': 'multipart/form-data; boundary=x' };
      const { errors } = await finished(`/public/${address.replace('*', 'import')}`, form, headers);
      expect(errors.slice(0, 5), address).toEqual([]);
    }
    expect(writtenSince(start).slice(0, 3)).toEqual([]);
  },
  60_000,
);
