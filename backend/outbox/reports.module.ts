/** Takes what the client would send to outside services: reports of errors, and messages to the support. */
import { developmentRoutes } from '@contract/routes';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Backend, BackendModule } from '../backend';
import { EVERY_COMPANY } from '../database/companies';
import { invalid } from '../http/errors';
import { checkShape } from '../http/shapes';

const REPLY = 'Thank you! Nobody reads this here: your message lies in the outbox of the development backend.';
const LONGEST_MESSAGE = 5_000;
const [LONGEST_REPORT, LONGEST_SUBJECT] = [8_000, 500];
/** Anybody can send reports, so only the newest of each kind are kept. */
const MOST_REPORTS = 300;
/** Errors, and messages to the support. */
const KINDS = 2;

interface ErrorReport {
  event_id?: string;
  exception?: { values?: { type?: string; value?: string }[] };
}

export const reportsModule: BackendModule = {
  name: 'reports',
  start({ serve }) {
    serve(developmentRoutes.errorReports, async (envelope, { backend }) => {
      const report = readEnvelope(envelope);
      // An envelope may carry other news than errors, such as the start of a session.
      const [error] = report?.exception?.values ?? [];
      if (report && error) {
        const subject = [error.type, error.value].filter(Boolean).join(': ');
        await keep(backend, [], subject.slice(0, LONGEST_SUBJECT), shortened(report));
      }
      return { id: report?.event_id ?? '' };
    });

    serve(developmentRoutes.supportChat, (_, { reply }) =>
      reply.type('text/javascript; charset=utf-8').send(readFileSync(join(import.meta.dirname, 'support-chat.js'), 'utf8')),
    );

    serve(developmentRoutes.supportMessage, async (body, { backend }) => {
      checkShape(body, { text: 'text', user: 'record?' });
      const text = body.text.trim().slice(0, LONGEST_MESSAGE);
      if (!text) throw invalid('The message is empty');
      const content = { text, user: body.user };
      await keep(backend, ['support'], 'Message to the support', content);
      return { reply: REPLY };
    });
  },
};

/** Shortens a long report. What has failed comes first, since the list of what somebody has done before may be long. */
function shortened(report: ErrorReport): unknown {
  const text = JSON.stringify(report);
  if (text.length <= LONGEST_REPORT) return report;
  const { event_id, exception, ...others } = report;
  return JSON.stringify({ event_id, exception, ...others }).slice(0, LONGEST_REPORT);
}

async function keep({ outbox, database }: Backend, to: string[], subject: string, content: unknown): Promise<void> {
  await outbox.send({ kind: 'report', to, subject, content, links: [] });
  const items = database.collection('outbox');
  const latest = await items.readLatest({ kind: 'report' }, EVERY_COMPANY, KINDS * (MOST_REPORTS + 1));
  const old = latest.filter((item) => String(item['to']) === String(to)).slice(MOST_REPORTS);
  await items.delete(old.map(({ _id }) => _id));
}

/** Reads the first error of an envelope. It consists of lines of JSON: a head, then a head and a body for each item. */
function readEnvelope(envelope: unknown): ErrorReport | undefined {
  if (typeof envelope !== 'string') throw invalid('An envelope is text');
  try {
    const [, ...items] = envelope.split('\n').filter(Boolean).map((line) => JSON.parse(line) as unknown); // prettier-ignore
    const index = items.findIndex((item) => (item as { type?: string } | null)?.type === 'event');
    return index < 0 ? undefined : (items[index + 1] as ErrorReport | undefined);
  } catch {
    throw invalid('The envelope cannot be read');
  }
}
