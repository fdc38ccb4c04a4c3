/** Writes lists as spreadsheets. What a file holds is what its reader may see in the list. */
import type { PrintProgress } from '@contract/export.procedures';
import type { EntityBase } from '@contract/wire';
import type { LongList, ProcedureTable } from '../backend';
import { invalid } from '../http/errors';
import { makeAfterAnswer } from '../features/exports/after-answer';
import { sheetQueue, spreadsheetOf } from '../features/exports/spreadsheet';
import { fileAddress, hostOf, withHost, withHostWithin } from '../media/addresses';
import { FileStore } from '../media/file-store';
import { sayTo } from '../outbox/dictionary';
import { aggregateFor } from '../records/aggregations';
import { eachOf, inTurns } from '../work/turns';

/**
 * A request for more columns is refused before any record is read.
 */
const MOST_COLUMNS = 500;
/** After so many records the reader hears how far the export is. */
const STEP = 2000;

export const procedures = {
  // Bad requests throw here at once. The work itself is handed to `makeAfterAnswer` as `print`,
  // and the reader follows it through the messages `tell` puts on the channel.
  printToSpreadsheet: (params, { backend, caller, request }) => {
    const { collectionName, columns, query, subQuery, aggregateOptions, channel, type, timezone } = params;
    if (!/^print[\w-]+$/.test(channel)) throw invalid('This is no channel for a print');
    if (!['xlsx', 'csv'].includes(type) || columns.length > MOST_COLUMNS) throw invalid('Such a file cannot be written');
    const tell = (progress: PrintProgress) => backend.realtime.publish(caller.tenantId, channel, progress);

    // Brings both sources into one form, a length and parts to walk through. Aggregated rows are
    // all there at once and make a single part.
    const read = async (): Promise<LongList> => {
      // A `subQuery` of its own replaces the one inside `query`, here as well as for aggregations.
      if (!aggregateOptions) return backend.records.findAll(caller, collectionName, { ...query, ...(subQuery && { subQuery }) });
      const asked = { collectionName, options: aggregateOptions, where: query.where, subQuery: subQuery ?? query.subQuery };
      const rows = (await aggregateFor(backend.database, caller, asked)) as EntityBase[];
      return { length: rows.length, parts: () => [rows] };
    };
    const print = async () => {
      const host = hostOf(request);
      const { length: total, parts } = await read();
      // Hands on one part at a time, so progress is told while `spreadsheetOf` is still taking
      // rows.
      async function* rows(): AsyncGenerator<EntityBase[]> {
        let [count, told] = [0, 0];
        for await (const records of parts()) {
          yield await inTurns(eachOf(records, (record) => withHostWithin(record, host)));
          count += records.length;
          // With parts of 1500 records the reader hears at 3000 and 6000: 4500 is still below 3000
          // + 2000.
          if (count < told + STEP) continue;
          tell({ count, total });
          told = count;
        }
      }
      const content = await spreadsheetOf(rows(), columns, type, timezone, sayTo(backend.database, caller));
      const file = await new FileStore(backend.settings.dataDir).keepForDay(caller, content, `list.${type}`);
      const url = withHost(fileAddress(caller.tenantId, file.name), host);
      // The only message with a `url`. It must come after the file is stored, and it is sent for
      // an empty list, too.
      tell({ count: total, total, url });
    };
    return makeAfterAnswer(backend, caller, { queue: sheetQueue, make: print, tell, failure: 'EXPORTNOTAVAILABLE' });
  },
} satisfies ProcedureTable;
