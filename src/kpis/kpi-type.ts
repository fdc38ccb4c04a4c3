/**
 * Describes a kind of figures: which records are counted, how, and what is made of the resulting rows. The form of a kind
 * fills in the `KpiFormValues`. All kinds are listed in `kpi-catalogue.ts`.
 */
import type { PipelineStage } from '@contract/wire';
import type { BrokerService } from '@core/data/broker.service';
import type { DateInput } from '@helpers/dates';
import type { ChartDefinition as StoredDefinition } from '@models/chart-definition.model';
import type { Filters } from '@models/filters';
import type { KpiFormValues } from '@models/shared/kpi-form-values';

export type { DateGrouping, KpiFormValues, TimeTab } from '@models/shared/kpi-form-values';
/** All fields are optional, as each chart only sets those that it needs. */
export type ChartDefinition = Partial<StoredDefinition> & { mapTransform?: KpiMapTransform };

/**
 * The category or the moment of a row. Moments are written in the format of their grouping. If there are several series
 * over time, the key also contains the title of the series.
 */
export type RowKey = string | number | boolean | Date | null | { date?: DateInput; title?: string };

export interface KpiDataRow {
  _id: RowKey;
  value: number | null;
  /** The ids of the records behind the row. */
  keys?: string[] | null;
  /** The name of the series, if the key does not contain it. */
  serie?: string;
  color?: string;
  textColor?: string;
  /** The place of the series among the others. */
  index?: number;
  /** The row belongs to the year before. */
  isPreviousYear?: boolean;
  /** The people behind an answer. */
  users?: string[];
  [detail: string]: unknown;
}

/** Rows or, for some displays, something else, such as a single figure. */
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
  /** The figures come from the semantic layer, and are not counted from records. */
  readonly isOfSemanticLayer?: boolean;
  /** The backend has a route of its own for these figures. */
  readonly isRemote?: boolean;
  /** Writes into the definition how the chart looks. */
  getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void;
  getAggregate(values: KpiFormValues, isPreviousYear?: boolean): KpiAggregate | null;
  /** Only for figures with a route of their own. All others return this function with the aggregate. */
  getMapTransform?(values: KpiFormValues): KpiMapTransform;
}
