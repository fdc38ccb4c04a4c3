/** Imports records from sheets: once the file has arrived, the work goes on whether or not the client still listens. */
import { COLLECTION_RULES } from '@contract/collections';
import { serviceRoutes } from '@contract/routes';
import { hasCommas, isBook, isFilled, type SheetRow } from '@contract/sheet-rows';
import type { EntityBase } from '@contract/wire';
import { readFile } from 'node:fs/promises';
import type { BackendModule, Call } from '../../backend';
import { importAnswers } from '../campaigns/answer-sheet';
import { publishableCampaigns } from '../campaigns/campaign-rights';
import { invalid, notFound } from '../../http/errors';
import { sheetWords, timeZoneOf } from '../exports/cells';
import { addedColumns, columnsOf } from './import-columns';
import { type ImportRequest, importRows } from './import-rows';
import { FairQueue } from '../../work/fair-queue';
import { receiveFile } from './read-file';
import { hostOf, withoutHost } from '../../media/addresses';
import { readSheet } from './sheet-reader';

/** Each has one sheet imported at a time: its rows are in the memory until the last one is written. */
const queue = new FairQueue(20);

/**
 * The import route settles what is asked for, takes the file in and answers with a job. Reading
 * and writing go on inside that job, and what is wrong with the sheet ends up in its output. The
 * two column routes answer at once, for the same kinds of target.
 */
export const importsModule: BackendModule = {
  name: 'imports',
  start(backend) {
    backend.serve(serviceRoutes.importRecords, async (_, call) => {
      const campaign = campaignOf(call);
      // From here on exactly one of the two is set, as targetOf throws when it finds nothing. Both
      // are settled before the file is received, so a refused request starts no job.
      const target = campaign ? undefined : targetOf(call);
      const lend = await receiveFile(call);
      const host = hostOf(call.request);
      const work = async (report: (part: number) => void) => {
        const bytes = new Uint8Array(await lend((path) => readFile(path)));
        const writing = { hasCommas: hasCommas(bytes), isText: !isBook(bytes) };
        // The hash covers the whole file, so a sheet with one changed cell has another digest.
        // Only importRows gets it, the answers of a campaign go without.
        const digest = Buffer.from(await crypto.subtle.digest('SHA-256', bytes as Uint8Array<ArrayBuffer>)).toString('hex');
        // An exported sheet holds the addresses of files with the host; records hold them without.
        const rows = await readSheet(bytes, (some) => withoutHost(some, host) as SheetRow[]).catch((error: Error) => {
          // A message that starts with SHEET takes the place of the rows and becomes the one error
          // in the output. Whatever else fails is thrown on.
          if (error.message.startsWith('SHEET')) return error.message;
          throw error;
        });
        if (typeof rows === 'string') return { errors: [{ details: { key: rows } }] };
        // The first row holds the headings and does not count: a sheet of headings alone answers
        // SHEETEMPTY.
        if (!rows.slice(1).some(isFilled)) return { errors: [{ details: { key: 'SHEETEMPTY' } }] };
        const file = { rows, host, timeZone: timeZoneOf(call), ...writing };
        if (target) return { errors: await importRows(backend, call.caller, { ...target, ...file, digest }, report) };
        return {
          errors: campaign ? await importAnswers(backend, call.caller, campaign, file, report) : [],
        };
      };
      // The client gets its job at once, while the work may still wait for its turn in the queue.
      return backend.jobs.start(call.caller, 'import', (report) => queue.run(() => work(report)));
    });
    for (const route of [serviceRoutes.importColumns, serviceRoutes.datasetColumns]) {
      backend.serve(route, (_, call) => {
        const { collectionName, dataset } = targetOf(call);
        const { tenantId } = call.caller;
        const { say } = sheetWords(backend, tenantId, dataset);
        const columns = columnsOf(collectionName, dataset, say) ?? [];
        return [...columns, ...addedColumns(backend.database, tenantId, collectionName, say)].map(({ name, type, required }) => ({
          name,
          type,
          required,
        }));
      });
    }
  },
};

/**
 * Looks only among collections whose rules allow an import. Where a rule has a public name, that
 * one alone counts: custom-model-instances in the path means custommodelinstances.
 */
function targetOf(call: Call): Pick<ImportRequest, 'collectionName' | 'dataset'> {
  const { backend, caller, params, query } = call;
  const [collectionName] =
    [...COLLECTION_RULES].find(([name, rules]) => rules.import && (rules.publicName ?? name) === params['collection']) ?? [];
  if (!collectionName) throw notFound('There is nothing to import here');
  const id = params['id'] ?? query['custom_model_id'];
  // A dataset that is not found leaves undefined here. Only custommodelinstances refuses that,
  // other collections go on without one.
  const dataset = id ? backend.records.get(caller, 'custommodels', id) : undefined;
  if (collectionName === 'custommodelinstances' && !dataset) throw invalid('These records belong to a dataset');
  return { collectionName, dataset };
}

/** The campaign whose answers the sheet holds; only those who may publish it correct them. */
function campaignOf({ backend, caller, params, query }: Call): EntityBase | undefined {
  const { campaign_id: id } = query;
  // Undefined, for another collection or without a campaign_id, sends the request on to targetOf.
  return params['collection'] === 'missiondatas' && id ? publishableCampaigns(backend, caller, [id])[0] : undefined;
}
