/** Writing lists into files. The procedure answers at once; the backend goes on writing and reports on a channel. */
import type { AggregateParams, EntityQuery, SubQuery } from './wire';
import { takes } from './takes';

export interface PrintColumn {
  title: string;
  /** The path of the value within the record, with dots. */
  path: string;
  type?: 'text' | 'number' | 'date' | 'datetime';
  /** What people read in place of stored values, by these values. */
  texts?: Record<string, string>;
  /** What people read where nothing is stored: `text`, provided that the field `path` holds `value`. */
  unset?: { path: string; value: string; text: string };
}

export interface PrintRequest {
  collectionName: string;
  columns: PrintColumn[];
  query: Partial<EntityQuery>;
  subQuery?: SubQuery | SubQuery[];
  /** The pipeline, for a list that is made by an aggregation. */
  aggregateOptions?: AggregateParams['options'];
  channel: string;
  type: 'xlsx' | 'csv';
  filename?: string;
  timezone?: string;
}

/** What the backend reports on the channel. The last message has the `url` of the file, or an `error`. */
export interface PrintProgress {
  count?: number;
  total?: number;
  url?: string;
  error?: string;
}

export const exportProcedures = {
  printToSpreadsheet: takes({
    collectionName: 'text',
    columns: 'records',
    query: 'record',
    subQuery: 'any?',
    aggregateOptions: 'list?',
    channel: 'text',
    type: 'text',
    filename: 'text?',
    timezone: 'text?',
  })
    .with<PrintRequest>()
    .answers<{ accepted: true }>(),
};
