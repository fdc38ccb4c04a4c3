/**
 * What a kind of figure is: it says which records count and as what, and how their rows are read. Its form asks for the
 * `KpiFormValues`; all kinds have a line in `kpi-catalogue.ts`.
 */
import type { PipelineStage } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { DateInput } from '@design-system/foundation/helpers/dates';
import type { ChartDefinition as StoredDefinition } from '@models/chart-definition.model';
import type { Filters } from '@models/filters';
import type { KpiFormValues } from '@models/shared/kpi-form-values';

export type { DateGrouping, KpiFormValues, TimeTab } from '@models/shared/kpi-form-values';
/** Whoever makes a chart says only what it needs. */
export type ChartDefinition = Partial<StoredDefinition> & { mapTransform?: KpiMapTransform };

/** A category, or a moment in the form of its grouping; with a title where moments have one point for each. */
export type RowKey = string | number | boolean | Date | null | { date?: DateInput; title?: string };

export interface KpiDataRow {
  _id: RowKey;
  value: number | null;
  /** The records behind it. */
  keys?: string[] | null;
  /** The name of its series, where its key does not tell it. */
  serie?: string;
  color?: string;
  textColor?: string;
  /** Its place among the series. */
  index?: number;
  /** The same of the year before. */
  isPreviousYear?: boolean;
  /** Those behind an answer. */
  users?: string[];
  [detail: string]: unknown;
}

/** Rows, or what a display needs in their place, such as a single figure. */
export type KpiData = KpiDataRow[] | Record<string, unknown>;

export type KpiMapTransform = (
  rows: KpiDataRow[],
  definition: ChartDefinition,
  broker?: BrokerService,
) => KpiData | Promise<KpiData>;

export interface KpiAggregate {
  collectionName: string;
  filters: Filters;
  aggregateOptions: PipelineStage[];
  mapTransform?: KpiMapTransform;
}

export interface KpiType {
  /** Its figures are not counted from records. */
  readonly isOfSemanticLayer?: boolean;
  /** The backend has figures of its own for it. */
  readonly isRemote?: boolean;
  /** Writes into the definition how the chart looks. */
  getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void;
  getAggregate(values: KpiFormValues, isPreviousYear?: boolean): KpiAggregate | null;
  /** Of what the backend answers; others give theirs with the aggregate. */
  getMapTransform?(values: KpiFormValues): KpiMapTransform;
}
