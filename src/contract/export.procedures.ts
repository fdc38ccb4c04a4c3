/** Lists as files. The work goes on after the answer and tells of itself on a channel. */
import type { AggregateParams, EntityQuery, SubQuery } from './wire';

export interface PrintColumn {
  title: string;
  /** Dotted, from the record. */
  path: string;
  type?: 'text' | 'number' | 'date' | 'datetime';
  /** Stored values, and what people read in their place. */
  texts?: Record<string, string>;
  /** What people read where nothing is stored, if another field holds this value. */
  unset?: { path: string; value: string; text: string };
}

export interface PrintRequest {
  collectionName: string;
  columns: PrintColumn[];
  query: Partial<EntityQuery>;
  subQuery?: SubQuery | SubQuery[];
  /** Of a list that is made by a pipeline. */
  aggregateOptions?: AggregateParams['options'];
  channel: string;
  type: 'xlsx' | 'csv';
  filename?: string;
  timezone?: string;
}

/** On the channel. The last one has a `url` or an `error`. */
export interface PrintProgress {
  count?: number;
  total?: number;
  url?: string;
  error?: string;
}

export interface ExportProcedures {
  printToSpreadsheet: { params: PrintRequest; data: { accepted: true } };
}
