/** Work that goes on after its request was answered; the client asks how far it is. */
import { serviceRoutes } from '@contract/routes';
import type { LongRunningJob } from '@contract/wire';
import type { BackendModule, Caller, JobOutput } from '../backend';
import { newId } from '../database/ids';
import { notFound, Refusal } from '../errors';

/** How long the result of a finished job can be asked for. */
const KEPT_MS = 60 * 60 * 1000;

const failed = (key: string, message?: string): JobOutput => ({
  errors: [{ details: { key, params: message ? { message } : {} } }],
});

export const jobsModule: BackendModule = {
  name: 'jobs',
  start(backend) {
    const jobs = new Map<string, { job: LongRunningJob; caller: Caller }>();
    const finish = (job: LongRunningJob, output: JobOutput) => {
      // The output first: whoever sees the end of the progress reads it in the same answer.
      job.data = { output };
      job.progress = 1;
      setTimeout(() => jobs.delete(job._id), KEPT_MS).unref();
    };

    backend.jobs = {
      start(caller, work) {
        const job: LongRunningJob = { _id: newId(), progress: 0 };
        jobs.set(job._id, { job, caller });
        const report = (part: number) => {
          // Only the end of the work is 1.
          if (job.progress < 1 && part > job.progress) job.progress = Math.min(part, 0.99);
        };
        work(report).then(
          (output) => {
            finish(job, output);
          },
          (error: unknown) => {
            if (!(error instanceof Refusal)) backend.app.log.error(error);
            finish(job, error instanceof Refusal ? failed(error.name, error.message) : failed('SERVERERROR'));
          },
        );
        return { ...job };
      },
    };

    backend.serve(serviceRoutes.job, (_, { params, caller }) => {
      const entry = jobs.get(params['id'] ?? '');
      if (entry && entry.caller.userId === caller.userId) return entry.job;
      // A job that ended with the backend is over: the client would ask for it forever.
      if (/^[0-9a-f]{24}$/.test(params['id'] ?? ''))
        return { _id: params['id']!, progress: 1, data: { output: failed('SERVERERROR') } };
      throw notFound('There is no such job');
    });
  },
};
