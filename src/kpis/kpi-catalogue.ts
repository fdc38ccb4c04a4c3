/** All kinds of figures, by the names that definitions use. */
import type { ChartType } from '@design-system/charts/chart-options';
import type { KpiType } from './kpi-type';
import { DatasetKpi } from './types/answers/dataset';
import { MissionDatasKpi } from './types/answers/mission-datas';
import { MissionPhotosKpi } from './types/answers/mission-photos';
import { CampaignsPivotTableKpi } from './types/answers/mission-table';
import { ChartIOKpi } from './types/outside-view';
import { LEARNING_KPIS } from './types/learning';
import { SalesDatasKpi } from './types/over-time/sales';
import { CampaignsTemporalLearningCurveKpi } from './types/over-time/learning-curve';
import { PaymentsTemporalKpi } from './types/over-time/payments';
import {
  ProductBatchDailyKpi,
  ProductBatchTemporalKpi,
  ProductBatchTimeSpentTemporalKpi,
} from './types/over-time/product-batches';
import {
  CampaignsTemporalPOSKpi,
  CampaignsTemporalUserKpi,
  CampaignsTemporalValidationKpi,
  CampaignsTemporalValidationPOSKpi,
} from './types/over-time/stores-and-people';
import { CampaignsTemporalProgressKpi } from './types/over-time/temporal-progress';
import { CampaignsMapKpi } from './types/points/mission-map';
import { CampaignsCorrelationDataKpi } from './types/points/two-answers';
import { CampaignsCorrelationPOSKpi } from './types/points/visits-and-results';
import { CampaignsFreqencyPOSKpi } from './types/points/visits-per-store';
import { CampaignsActivePOSKpi, CampaignsActiveValidationPOSKpi } from './types/progress/active-stores';
import { CampaignsProgressKpi } from './types/progress/campaigns-progress';
import { CampaignsConformityRelativeProgressKpi } from './types/progress/conformity-relative-progress';
import { CampaignsAuditProgressKpi, CampaignsDurationKpi } from './types/progress/scores-and-durations';
import { CampaignsTransformationRateKpi } from './types/progress/transformation-rate';
import { CampaignsConformityProgressKpi, CampaignsValidationProgressKpi } from './types/progress/validation-progress';
import { CubejsKpi } from './types/semantic-layer';
import { WorkflowClosedKpi, WorkflowOpenedKpi, WorkflowStatusKpi } from './types/workflows/requests';

/**
 * `column` stands in both lists, so joining them needs a step that drops the duplicate.
 * `getChartTypes` hands out these arrays without a copy, so changing a returned list in place
 * would change the choice for all kinds of that table.
 */
const CATEGORIES: ChartType[] = ['column', 'bar', 'pie', 'doughnut', 'treemap', 'radar'];
const MOMENTS: ChartType[] = ['column', 'areaspline', 'spline', 'line', 'area'];

/**
 * The shorthand makes each imported identifier the key, so renaming an import also changes the
 * name under which a definition finds its kind. The table in which a kind stands also decides
 * which types of charts are offered for it.
 */
const byCategory: Record<string, KpiType> = {
  CampaignsProgressKpi,
  CampaignsValidationProgressKpi,
  CampaignsConformityProgressKpi,
  CampaignsConformityRelativeProgressKpi,
  CampaignsActivePOSKpi,
  CampaignsActiveValidationPOSKpi,
  CampaignsTransformationRateKpi,
  CampaignsAuditProgressKpi,
  CampaignsDurationKpi,
  ProductBatchDailyKpi,
  CampaignsFreqencyPOSKpi,
  WorkflowStatusKpi,
  CubejsKpi,
};
const byMoment: Record<string, KpiType> = {
  CampaignsTemporalProgressKpi,
  CampaignsTemporalValidationKpi,
  CampaignsTemporalPOSKpi,
  CampaignsTemporalValidationPOSKpi,
  CampaignsTemporalUserKpi,
  CampaignsTemporalLearningCurveKpi,
  PaymentsTemporalKpi,
  ProductBatchTemporalKpi,
  ProductBatchTimeSpentTemporalKpi,
  SalesDatasKpi,
  WorkflowOpenedKpi,
  WorkflowClosedKpi,
};

/**
 * A plain object inherits names such as `constructor` and `toString`. Without the check, such a
 * name would return an inherited function instead of undefined.
 */
const ownIn = <T>(table: Record<string, T>, name: string): T | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined;

/**
 * These kinds can be grouped by categories as well as by dates, so they get the chart types of
 * both lists.
 */
const answers: Record<string, KpiType> = { MissionDatasKpi, DatasetKpi };
/** Kinds that are not drawn as charts, or only in one way. */
const others: Record<string, KpiType> = {
  ChartIOKpi,
  MissionPhotosKpi,
  CampaignsPivotTableKpi,
  CampaignsMapKpi,
  CampaignsCorrelationPOSKpi,
  CampaignsCorrelationDataKpi,
  ...LEARNING_KPIS,
};

/**
 * The tables are merged at each call, and a later one would win if a name stood in two of them.
 * `getChartTypes` looks into `byMoment` first instead, so a name should stand in one table only.
 */
export const getKpiClass = (name: string): KpiType | undefined =>
  ownIn({ ...byMoment, ...byCategory, ...answers, ...others }, name);

/** The types of charts that can show a kind of figures. */
export function getChartTypes(name?: string): ChartType[] {
  if (name && Object.hasOwn(byMoment, name)) return MOMENTS;
  // Six types of categories and five of moments share `column`, which leaves ten, and the word
  // cloud makes eleven. This list is a new array at each call.
  if (name && Object.hasOwn(answers, name)) return [...new Set([...CATEGORIES, ...MOMENTS, 'wordcloud' as const])];
  // A missing, empty or unknown name gives an empty list, and so does a kind from `others`, such
  // as `CampaignsMapKpi`.
  return name && Object.hasOwn(byCategory, name) ? CATEGORIES : [];
}
