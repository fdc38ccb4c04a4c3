/*
 * Runs jobs on a test backend and checks what the one who started them, strangers and
 * administrators get to see. Jobs are started directly through `backend.jobs`, while their state,
 * the dashboard and the records about failures are read by requests. All tests share one backend,
 * so jobs and issues of an earlier test are still there in a later one, and checks on such lists
 * look for one entry rather than for the whole list.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { invalid } from '../../http/errors';
import { PASSWORD, startTestBackend, type TestBackend } from '../../testing/test-backend';

describe('long-running jobs', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  it('tell how far they are, then their result or why they failed', async () => {
    const look = async (id: string, who: 'admin' | 'stranger' = 'admin') =>
      (await backend.call(who, 'GET', `/public/jobs/${id}`)).body;
    // Does nothing until the work below replaces it with the function that resolves its promise.
    let finish: (output: { data: string }) => void = () => undefined;
    const { _id, progress } = backend.jobs.start(backend.caller('admin'), 'import', (report) => {
      report(0.5);
      return new Promise((done) => (finish = done));
    });
    // The work runs within `start`, up to its promise, so the report of 0.5 is already in the copy
    // that `start` returns.
    expect(progress).toBe(0.5);
    expect(await look(_id)).toEqual({ _id, progress: 0.5 });
    finish({ data: 'file.zip' });
    // The end of a job is recorded in a promise callback, which needs a moment to run before the
    // next look.
    await wait(1);
    expect(await look(_id)).toEqual({ _id, progress: 1, data: { output: { data: 'file.zip' } } });
    expect(await look(_id, 'stranger')).not.toMatchObject({ data: { output: { data: 'file.zip' } } });

    const failed = backend.jobs.start(backend.caller('admin'), 'import', () => Promise.reject(invalid('Row 3 has no title')));
    // It has the form of an id but no job was started under it: it must read as a failed job, so
    // that a client stops asking.
    const lost = { _id: 'f'.repeat(24) };
    await wait(1);
    for (const [job, key] of [
      [failed, 'ValidationError'],
      [lost, 'SERVERERROR'],
    ] as const) {
      // prettier-ignore
      expect(await look(job._id)).toMatchObject({ progress: 1, data: { output: { errors: [{ details: { key } }] } } });
    }
  });

  it('are shown to administrators by an address of their own, and told when they fail', async () => {
    const addressFor = async (who: 'admin' | 'office' | 'stranger') =>
      (await backend.call(who, 'POST', '/api/businesslogic/getJobDashboardUrl', { params: {} })).body.data as string | undefined;
    // The page is asked for without a person; the secret at the end of the path tells whose
    // dashboard it is.
    const pageFor = async (who: 'admin' | 'stranger') =>
      (await backend.call(null, 'GET', new URL((await addressFor(who)) ?? '').pathname)).body as string;
    backend.jobs.start(backend.caller('admin'), 'import', () => Promise.reject(new Error('<b>No room</b>')));
    await wait(1);
    // The office gets no address, since it lacks the admin role. The stranger does get a page, but
    // without jobs of the other company.
    expect([
      await addressFor('office'),
      (await pageFor('admin')).includes('Failed: &lt;b&gt;No room'),
      (await pageFor('stranger')).includes('admin'),
    ]).toEqual([undefined, true, false]);
    // The issue holds the message as it was thrown; escaping belongs to the page alone.
    const { body } = await backend.call('admin', 'GET', '/api/internalIssues');
    expect(body).toContainEqual(expect.objectContaining({ userRef: 'admin', message: '<b>No room</b>' }));
  });

  it('leave administrators a trace of new passwords and of mails that nobody gets', async () => {
    await backend.fill({ user: [{ _id: 'left', _tenantRef: 'garden', username: 'left', email: 'left@shop.invalid' }] });
    await backend.call('admin', 'POST', '/api/businesslogic/passwordResetAdmin', {
      params: { userId: 'seller', password: PASSWORD },
    });
    await backend.database
      .collection('outbox')
      .put([{ kind: 'mail', to: ['left@shop.invalid', 'seller@example.org'], subject: 'Hello' }]);
    const list = async (name: string) => (await backend.call('admin', 'GET', `/api/${name}`)).body as Record<string, string>[];
    // Sending goes on after `put` has returned, so the lists are asked again until they are
    // filled.
    await vi.waitFor(async () => expect(await list('emailSuppressionList')).toHaveLength(1));
    expect((await list('userPasswordChange')).map(({ userRef }) => userRef)).toEqual(['seller']);
    const events = async () => (await list('emailEvents')).map(({ type }) => type).sort();
    await vi.waitFor(async () => expect(await events()).toEqual(['bounce', 'delivery']));
  });
});
