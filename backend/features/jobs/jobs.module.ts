/** Work that goes on after its request was answered; the client asks how far it is. */
import { developmentRoutes, serviceRoutes } from '@contract/routes';
import type { LongRunningJob } from '@contract/wire';
import { standardLanguageTag } from '@helpers/locales';
import type { BackendModule, Caller, JobKind, JobOutput } from '../../backend';
import { newId } from '../../database/ids';
import { forbidden, notFound, Refusal } from '../../http/errors';
import { ownAddress } from '../../media/addresses';
import { languageOf, wordsFor } from '../../outbox/dictionary';
import { jobPage } from './job-page';
import { PAGE_HEADERS, PassingPages } from '../../http/passing-pages';

/** How long the result of a finished job can be asked for. */
const KEPT_MS = 60 * 60 * 1000;

const failed = (key: string, message?: string): JobOutput => ({
  errors: [{ details: { key, params: message ? { message } : {} } }],
});

interface Entry {
  job: LongRunningJob;
  caller: Caller;
  since: Date;
  kind: JobKind;
  /** Its result is kept so long. */
  until?: number;
  /** Why the job failed, for administrators: whoever asked for the work is not told what broke within the backend. */
  reason?: string;
}

/** Dashboards that are open, with the administrator for whom each was opened. */
const dashboards = new PassingPages<Caller>();

export const jobsModule: BackendModule = {
  name: 'jobs',
  start(backend) {
    const jobs = new Map<string, Entry>();
    const complain = ({ tenantId: _tenantRef, userId: userRef }: Caller, message: string) =>
      backend.database.collection('internalIssues').put([{ _tenantRef, userRef, title: 'A job has failed', message }]);
    const finish = (entry: Entry, output: JobOutput) => {
      const { job } = entry;
      // The output is set first: whoever sees the end of the progress reads the output in the same answer.
      job.data = { output };
      job.progress = 1;
      entry.until = Date.now() + KEPT_MS;
    };

    backend.jobs = {
      start(caller, kind, work) {
        // A timer for each would keep its request in memory, with all that was sent.
        for (const [id, { until = Infinity }] of jobs) if (until < Date.now()) jobs.delete(id);
        const job: LongRunningJob = { _id: newId(), progress: 0 };
        const entry: Entry = { job, caller, kind, since: new Date() };
        jobs.set(job._id, entry);
        const report = (part: number) => {
          // The progress becomes 1 only when the work has ended.
          if (job.progress < 1 && part > job.progress) job.progress = Math.min(part, 0.99);
        };
        work(report).then(
          (output) => {
            finish(entry, output);
          },
          (error: unknown) => {
            entry.reason = error instanceof Error ? error.message : String(error);
            void complain(caller, entry.reason);
            if (!(error instanceof Refusal)) backend.app.log.error(error);
            finish(entry, error instanceof Refusal ? failed(error.name, error.message) : failed('SERVERERROR'));
          },
        );
        return { ...job };
      },
    };

    backend.serve(serviceRoutes.job, (_, { params, caller }) => {
      const entry = jobs.get(params['id'] ?? '');
      if (entry && entry.caller.userId === caller.userId) return entry.job;
      // Jobs end with the backend that ran them. The client hears that this one has failed, else it would ask for it forever.
      if (/^[0-9a-f]{24}$/.test(params['id'] ?? ''))
        return { _id: params['id']!, progress: 1, data: { output: failed('SERVERERROR') } };
      throw notFound('There is no such job');
    });

    backend.serve(developmentRoutes.jobDashboard, (_, { params, query, reply }) => {
      const { isOperator, tenantId, userId } = dashboards.of(params['secret']);
      const users = backend.database.collection('user');
      const language = languageOf(backend.database, userId);
      const words = wordsFor(backend, tenantId, language);
      const say = (key: string) => words(`%${key}%`);
      const shown = [...jobs.values()].filter(({ caller }) => isOperator || caller.tenantId === tenantId);
      const rows = shown.reverse().map((entry) => ({
        ...entry,
        by: String(users.get(entry.caller.userId)?.['username'] ?? ''),
      }));
      return reply
        .headers(PAGE_HEADERS)
        .type('text/html; charset=utf-8')
        .send(jobPage(rows, say, standardLanguageTag(language), query['theme'] === 'dark'));
    });
  },
  procedures: {
    getJobDashboardUrl: (_, { caller }) => {
      if (!caller.roles.includes('admin')) throw forbidden();
      return ownAddress(`views/jobs/${dashboards.open(caller)}`);
    },
  },
};
