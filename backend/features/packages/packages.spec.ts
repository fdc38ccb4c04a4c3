/*
 * Sends course packages through the import, the player and the removal of one backend that all
 * tests share. An upload becomes a job, whose status is asked for until it has ended. The course
 * it yields is opened as registrations, whose launch links lead to a player on a host of its own.
 * What the player posts there without a session is then read back through the signed-in routes as
 * score, answers and resumed state. The tests of the accepted package depend on their order,
 * because the last of them deletes the course that the others open.
 */
import type { ScormRegistration } from '@contract/learning.procedures';
import { strToU8, zipSync } from 'fflate';
import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';
import { coursePackage } from '../../testing/package-files';
import { type PersonName, type TestBackend, startTestBackend } from '../../testing/test-backend';

let backend: TestBackend;
beforeAll(async () => (backend = await startTestBackend()));
afterAll(() => backend.stop());

/**
 * With this host header the backend answers as the player's host; without it, the same paths
 * belong to the application.
 */
const PLAYER = { host: 'scorm.localhost' };

/**
 * Builds the multipart body by hand around the raw bytes. The import answers with a job id before
 * the work is done, so the status is asked for again as long as the expectation inside throws. A
 * refused package therefore comes back as an ordinary result with the status ERROR, not as an
 * exception.
 */
async function take(who: PersonName, content: Uint8Array) {
  const head = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.zip"\r\n\r\n';
  const payload = Buffer.concat([Buffer.from(head), content, Buffer.from('\r\n--x--\r\n')]);
  const form = { 'content-type': 'multipart/form-data; boundary=x' };
  const { body } = await backend.call(who, 'POST', '/scorm/courses/import', payload, form);
  const path = `/scorm/courses/import_status/${body.jobId}`;
  return vi.waitFor(async () => {
    const status = (await backend.call(who, 'GET', path)).body;
    expect(status.status).not.toBe('RUNNING');
    return status as { status: string; message?: string; importResult?: { course: { _id: string; title: string } } };
  });
}

/** Changes what the archive says of the size of its last file. */
function withSize(archive: Uint8Array, size: number): Uint8Array {
  // The last central directory record of the ZIP format belongs to the last file, and its
  // uncompressed size lies 24 bytes in, little-endian. The file's own data stays as it was.
  // Declaring 2 ** 31 goes beyond the 500 MiB limit before anything is written; declaring 10 for a
  // million bytes passes that check and fails only while writing, when there is already something
  // to clean up.
  const at = Buffer.from(archive).lastIndexOf(Buffer.from([0x50, 0x4b, 1, 2]));
  new DataView(archive.buffer, archive.byteOffset).setUint32(at + 24, size, true);
  return archive;
}
const page = { One: '<p>1</p>' };

// prettier-ignore
it.each([
  ['an archive of something else', () => zipSync({ 'a.txt': strToU8('a') }), 'PACKAGEWITHOUTMANIFEST'],
  ['no archive', () => strToU8('course'), 'PACKAGEDAMAGED'],
  ['a manifest that is none', () => zipSync({ 'imsmanifest.xml': strToU8('<title>') }), 'PACKAGEDAMAGED'],
  ['an address that each page repeats', () => zipSync({ 'imsmanifest.xml': strToU8(`<manifest base="${'x'.repeat(9e5)}"><resources><resource identifier="a" href="a"/></resources></manifest>`) }), 'PACKAGEWITHOUTPAGES'],
  ['nothing to open', () => coursePackage('Empty', {}), 'PACKAGEWITHOUTPAGES'],
  ['a file for another folder', () => coursePackage('Out', page, '1.2', { '../../out.html': strToU8('x') }), 'PACKAGEOUTSIDE'],
  ['two gigabytes', () => withSize(coursePackage('Large', page), 2 ** 31), 'PACKAGETOOLARGE'],
  ['more than it says', () => withSize(coursePackage('Liar', page, '1.2', { 'z.txt': new Uint8Array(1e6) }), 10), 'PACKAGEDAMAGED'],
])('refuses %s, and keeps nothing of it', async (_, content, message) => {
  // The folder may not exist before a first package is written, which counts as zero. Unpacking
  // removes what it wrote before it passes the error on, so the count can be compared as soon as
  // the job has failed.
  const folder = join(backend.settings.dataDir, 'packages');
  const before = existsSync(folder) ? readdirSync(folder).length : 0;
  expect(await take('office', content())).toEqual({ status: 'ERROR', message });
  expect(existsSync(folder) ? readdirSync(folder).length : 0).toBe(before);
});

describe('a package', () => {
  let courseId: string;
  beforeAll(async () => {
    const { importResult } = await take(
      'office',
      coursePackage('Fire & safety COURSE', { 'Ways <out>': '<h1>Out</h1>', Alarm: 'x' }),
    );
    expect(importResult?.course.title).toBe('Fire & safety COURSE');
    courseId = importResult!.course._id;
  });

  // Gives the bare status when refused, so that a test can compare it with 404 directly.
  const register = async (who: PersonName, redirectOnExitUrl = 'http://garden.localhost/#/menu/courses') => {
    const { status, body } = await backend.call(who, 'POST', '/scorm/registrations', { courseId, redirectOnExitUrl });
    return status === 200 ? (body as { registrationId: string; launchLink: string }) : status;
  };
  const opened = async (who: PersonName, url?: string) => {
    const answer = await register(who, url);
    if (typeof answer === 'number') throw new Error(`${answer}`);
    const { host, pathname } = new URL(answer.launchLink);
    expect(host).toBe('scorm.localhost');
    // The state goes out as JSON under a plain text type and with nobody signed in: the path of
    // the launch link is all that ties it to the registration.
    return { ...answer, path: pathname, say: (item: number, cmi: object) => backend.call(null, 'POST', `${pathname}state/${item}`, JSON.stringify({ cmi }), { ...PLAYER, 'content-type': 'text/plain' }) }; // prettier-ignore
  };
  const read = async (who: PersonName, id: string) => (await backend.call(who, 'GET', `/scorm/registrations/${id}`)).body as ScormRegistration; // prettier-ignore

  it('is played where nobody is signed in, and its host serves nothing else', async () => {
    const { path } = await opened('seller');
    const status = async (url: string, headers: object) => (await backend.call(null, 'GET', url, undefined, headers)).status;
    const player = await backend.call(null, 'GET', path, undefined, { ...PLAYER, cookie: 'mark=1; other="2"' });
    expect(player.body).toContain('\\u003cout>');
    expect(player.body).toContain('<title>Fire &amp; safety COURSE</title>');
    // With that permission a package could send the whole tab to another address.
    expect(player.headers['content-security-policy']).not.toContain('top-navigation');
    // Nothing is cleared but what lies at this host: the browser would end the sessions of everything else that the company has.
    expect(player.headers['clear-site-data']).toBe('"storage"');
    // Cookies are expired by name instead, one header for each that the request carried. Without a
    // domain they concern this host alone.
    expect(player.headers['set-cookie']).toEqual(['mark=; Max-Age=0; Path=/', 'other=; Max-Age=0; Path=/']);
    // In order: a page of the package, the same page on the application's host, a path that climbs
    // out of the folder, a page requested as a service worker script, which could go on
    // intercepting this host's requests, and then the application's routes, which exist on its own
    // host but not here.
    expect([
      await status(`${path}files/page0.html`, PLAYER),
      await status(`${path}files/page0.html`, {}),
      await status(`${path}files/..%2f..%2fdata.mdb`, PLAYER),
      await status(`${path}files/page0.html`, { ...PLAYER, 'service-worker': 'script' }),
      await status('/health', PLAYER),
      await status('/', PLAYER),
      await status('/health', {}),
    ]).toEqual([200, 404, 404, 403, 404, 404, 200]);
    // Without this header the browser keeps scripts of a package from reading the application's
    // answers.
    const { headers } = await backend.call(null, 'GET', '/health', undefined, { origin: 'http://scorm.localhost' });
    expect(headers).not.toHaveProperty('access-control-allow-origin');
  });

  it('leads back only to the client', async () => {
    const exit = async (url: string) => {
      const { path } = await opened('seller', url);
      return (await backend.call(null, 'GET', `${path}exit`, undefined, PLAYER)).headers['location'];
    };
    expect(await exit('http://quelm.localhost:4200/#/menu/course')).toBe('http://quelm.localhost:4200/#/menu/course');
    // Its host is one that was accepted above, so the length alone makes it fall back to the
    // default address.
    const long = `http://quelm.localhost:4200/#/${'x'.repeat(8000)}`;
    for (const url of ['https://elsewhere.example/', 'javascript:alert(1)', 'http://scorm.localhost/packages/x/', long, ''])
      expect(await exit(url)).toBe('http://garden.localhost');
  });

  it('tells how far its learner is, and nobody else', async () => {
    const { registrationId, say } = await opened('seller');
    const since = new Date();
    const answers = { 0: { id: 'exit', student_response: 'b', result: 'wrong', correct_responses: { 0: { pattern: 'a' } } } };
    // The score is (40 - 0) / (50 - 0), so 80 per cent. Success stays UNKNOWN although this item
    // is passed, since the package has two items and one has reported.
    await say(0, { core: { score: { raw: '40', min: '0', max: '50' }, lesson_status: 'passed', exit: 'suspend' }, interactions: answers, suspend_data: '2024-01-01T00:00:00.000Z' }); // prettier-ignore
    expect(await read('seller', registrationId)).toMatchObject({ score: { scaled: 80 }, registrationSuccess: 'UNKNOWN' });
    // The second item brings no score, so the mean stays 80 and is not halved to 40. Both items
    // are now passed, which makes the whole registration PASSED.
    await say(1, { core: { score: { raw: '' }, lesson_status: 'passed' } });
    expect(await read('seller', registrationId)).toMatchObject({ score: { scaled: 80 }, registrationSuccess: 'PASSED' });
    const name = 'extractAndTransformScormRuntimeInteractions';
    const said = (who: PersonName, from: Date) =>
      backend.call(who, 'POST', `/api/businesslogic/${name}`, { registration: { id: registrationId }, since: from, until: new Date() }); // prettier-ignore
    expect((await said('seller', since)).body).toEqual([{ fieldTitle: 'exit', value: 'b', answer: 'a', fieldValidity: false }]);
    // The period starts after the answer was given, so the answer falls out.
    expect((await said('seller', new Date(Date.now() + 1000))).body).toEqual([]);

    const list = async (who: PersonName, query: string) => (await backend.call(who, 'GET', `/scorm/registrations?courseId=${courseId}&${query}`)).body.registrations?.length; // prettier-ignore
    expect(await list('manager', 'learnerId=seller')).toBe(0);
    expect(await list('admin', 'learnerId=seller')).toBeGreaterThan(0);
    // Others get 404, just as for a course that has been deleted, and so do not learn that the
    // registration exists.
    expect((await said('manager', since)).status).toBe(404);
    expect((await backend.call('manager', 'POST', `/scorm/registrations/${registrationId}/launchlink`, {})).status).toBe(404);
    expect(await register('stranger')).toBe(404);

    const { launchLink } = (await backend.call('seller', 'POST', `/scorm/registrations/${registrationId}/launchlink`, {})).body;
    const again = (await backend.call(null, 'GET', new URL(launchLink).pathname, undefined, PLAYER)).body as string;
    // The first item was left with the exit "suspend", which turns into the entry "resume". Its
    // suspend data looks like a date and must still come back as the same text.
    expect(again).toContain('"entry":"resume"');
    expect(again).toContain('"suspend_data":"2024-01-01T00:00:00.000Z"');
  });

  it('stays open for its learner, however often somebody else opens it, whose latest hundred stay', async () => {
    const open = [await opened('manager')];
    // Opened one after another, so that their age is certain. The seller's 101 are one too many:
    // the first gives 404 and the second still opens, while the manager's, older than both, is not
    // counted among them.
    for (let at = 0; at < 101; at++) open.push(await opened('seller'));
    const pages = [open[0]!, open[1]!, open[2]!].map(({ path }) => backend.call(null, 'GET', path, undefined, PLAYER));
    expect((await Promise.all(pages)).map(({ status }) => status)).toEqual([200, 404, 200]);
  });

  it('goes with all that was kept of it', async () => {
    expect((await backend.call('seller', 'DELETE', `/scorm/courses/${courseId}`)).status).toBe(403);
    expect((await backend.call('office', 'DELETE', `/scorm/courses/${courseId}`)).status).toBe(200);
    expect(await register('seller')).toBe(404);
    // An empty folder also shows that the refused packages from the start left nothing behind.
    expect(readdirSync(join(backend.settings.dataDir, 'packages'))).toEqual([]);
  });
});

it('takes a package with a film', async () => {
  // Stored at level 0, because zeros would otherwise shrink to almost nothing and the upload would
  // not be large.
  const film = new Uint8Array(55 * 1024 ** 2);
  const { importResult } = await take('office', coursePackage('Film', page, '1.2', { 'film.mp4': [film, { level: 0 }] }));
  expect(importResult?.course.title).toBe('Film');
});
