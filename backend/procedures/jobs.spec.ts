/*
 * Starts jobs directly on a test backend and asks for them over HTTP, as a client would. One job
 * is held open by a promise that the test resolves itself, so that it can be looked at before and
 * after its end.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { invalid } from '../errors';
import { startTestBackend, type TestBackend } from '../testing/test-backend';

describe('long-running jobs', () => {
  let backend: TestBackend;
  beforeAll(async () => {
    backend = await startTestBackend();
  });
  afterAll(() => backend.stop());

  it('tell how far they are, then their result or why they failed', async () => {
    const look = async (id: string, who: 'admin' | 'stranger' = 'admin') =>
      (await backend.call(who, 'GET', `/public/jobs/${id}`)).body;
    // Filled in by the work below, which runs as soon as the job starts.
    let finish: (output: { data: string }) => void = () => undefined;
    const { _id, progress } = backend.jobs.start(backend.caller('admin'), (report) => {
      report(0.5);
      return new Promise((done) => (finish = done));
    });
    expect(progress).toBe(0.5);
    expect(await look(_id)).toEqual({ _id, progress: 0.5 });
    finish({ data: 'file.zip' });
    // Lets the handlers of the resolved promise run, which store the output.
    await wait(1);
    expect(await look(_id)).toEqual({ _id, progress: 1, data: { output: { data: 'file.zip' } } });
    expect(await look(_id, 'stranger')).not.toMatchObject({ data: { output: { data: 'file.zip' } } });

    const failed = backend.jobs.start(backend.caller('admin'), () => Promise.reject(invalid('Row 3 has no title')));
    // Well-formed, but belongs to no job, as after a restart.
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
});
