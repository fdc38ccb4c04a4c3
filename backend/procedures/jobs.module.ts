/** Work that goes on after its request was answered; the client asks how far it is. */
import { developmentRoutes, serviceRoutes } from '@contract/routes';
import type { LongRunningJob } from '@contract/wire';
import type { BackendModule, Caller, JobOutput, ProcedureTable } from '../backend';
import { newId } from '../database/ids';
import { forbidden, notFound, Refusal } from '../errors';
import { ownAddress } from '../media/addresses';
import { PAGE_HEADERS, PassingPages, escaped } from '../outside/passing-pages';

/** How long the result of a finished job can be asked for. */
const KEPT_MS = 60 * 60 * 1000;

/**
 * Builds the output of a job that went wrong. Without a message the params stay empty, so
 * failed('SERVERERROR') carries nothing but the key.
 */
const failed = (key: string, message?: string): JobOutput => ({
  errors: [{ details: { key, params: message ? { message } : {} } }],
});

/**
 * The caller stands beside the job and not in it, because the job itself is sent to the client.
 */
interface Entry {
  job: LongRunningJob;
  caller: Caller;
  since: Date;
}

/** For whom the dashboard was opened. */
const dashboards = new PassingPages<Caller>();

export const procedures = {
  // The page's route is given no caller, so the caller is filed here and the last part of the
  // address leads back to him.
  getJobDashboardUrl: (_, { caller }) => {
    if (!caller.roles.includes('admin')) throw forbidden();
    return ownAddress(`views/jobs/${dashboards.open(caller)}`);
  },
} satisfies ProcedureTable;

export const jobsModule: BackendModule = {
  name: 'jobs',
  start(backend) {
    const jobs = new Map<string, Entry>();
    // The issue is filed under the tenant and the user who started the job, taken from the caller
    // kept since the start.
    const complain = ({ tenantId: _tenantRef, userId: userRef }: Caller, error: unknown) =>
      backend.database
        .collection('internalIssues')
        .put([
          { _tenantRef, userRef, title: 'A job has failed', message: error instanceof Error ? error.message : String(error) },
        ]);
    const finish = (job: LongRunningJob, output: JobOutput) => {
      // The output first: whoever sees the end of the progress reads it in the same answer.
      job.data = { output };
      job.progress = 1;
      // The timer is unreferenced, so that a result waiting to be forgotten does not keep the
      // process running for an hour.
      setTimeout(() => jobs.delete(job._id), KEPT_MS).unref();
    };

    // Returns at once, while the work goes on and is followed by its id.
    backend.jobs = {
      start(caller, work) {
        const job: LongRunningJob = { _id: newId(), progress: 0 };
        jobs.set(job._id, { job, caller, since: new Date() });
        // Progress only rises: after 0.5 a report of 0.3 changes nothing, and a report of 1 is
        // kept as 0.99 until finish sets 1.
        const report = (part: number) => {
          // Only the end of the work is 1.
          if (job.progress < 1 && part > job.progress) job.progress = Math.min(part, 0.99);
        };
        work(report).then(
          (output) => {
            finish(job, output);
          },
          (error: unknown) => {
            void complain(caller, error);
            if (!(error instanceof Refusal)) backend.app.log.error(error);
            // A refusal is passed on with its own name and message. Of other errors the client
            // learns only the key, and the details stay in the log and the issue.
            finish(job, error instanceof Refusal ? failed(error.name, error.message) : failed('SERVERERROR'));
          },
        );
        // A copy, so what the starter holds does not change with later reports. Progress that the
        // work reported before its first wait is already in it.
        return { ...job };
      },
    };

    backend.serve(serviceRoutes.job, (_, { params, caller }) => {
      const entry = jobs.get(params['id'] ?? '');
      // Somebody else's job falls through and is answered like one that is unknown.
      if (entry && entry.caller.userId === caller.userId) return entry.job;
      // A job that ended with the backend is over: the client would ask for it forever.
      if (/^[0-9a-f]{24}$/.test(params['id'] ?? ''))
        return { _id: params['id']!, progress: 1, data: { output: failed('SERVERERROR') } };
      throw notFound('There is no such job');
    });

    backend.serve(developmentRoutes.jobDashboard, (_, { params, reply }) => {
      const { isOperator, tenantId } = dashboards.of(params['secret']);
      // Operators see the jobs of all tenants, others those of their own tenant.
      const shown = [...jobs.values()].filter(({ caller }) => isOperator || caller.tenantId === tenantId);
      // A Map keeps the order of insertion, so reversing puts the newest job first.
      const rows = shown.reverse().map(({ job, caller, since }) => {
        const name = String(backend.database.collection('user').get(caller.userId)?.['username'] ?? '');
        return [since.toLocaleString('en-GB'), name, stateOf(job)];
      });
      return reply.headers(PAGE_HEADERS).type('text/html; charset=utf-8').send(pageOf(rows));
    });
  },
};

/**
 * Running jobs stop at 0.99, so "100 %" does not appear. A finished job has failed when its output
 * lists at least one error.
 */
const stateOf = ({ progress, data }: LongRunningJob): string => {
  if (progress < 1) return `${Math.round(progress * 100)} %`;
  return data?.output?.errors?.length ? 'failed' : 'done';
};

const pageOf = (rows: readonly string[][]): string => `<!doctype html>
<meta charset="utf-8"><meta name="color-scheme" content="light dark"><title>Jobs</title>
<style>
  body { margin: 0; padding: 24px; font: 14px/1.4 Lato, system-ui, sans-serif }
  table { width: 100%; border-collapse: collapse }
  th, td { padding: 12px 8px; border-bottom: 1px solid #8884; text-align: start; font-variant-numeric: tabular-nums }
</style>
${
  rows.length
    ? `<table>${rowOf('th', ['Started', 'By', 'State'])}${rows.map((row) => rowOf('td', row)).join('')}</table>`
    : '<p>Nothing has been running in the last hour.</p>'
}`;

const rowOf = (cell: 'th' | 'td', texts: readonly string[]): string =>
  `<tr>${texts.map((text) => `<${cell}>${escaped(text)}</${cell}>`).join('')}</tr>`;
