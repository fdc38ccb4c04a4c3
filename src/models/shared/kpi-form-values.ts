import type { DateFilter, DateRangeValue } from '@design-system/foundation/helpers/date-filters';
import type { TagGroup } from '../tag-group.model';

/** How much time one point of a chart stands for. */
export type DateGrouping = 'hour' | 'day' | 'week' | 'month' | 'year';

/** The time that a card offers with one tap. */
export type TimeTab = 'day' | 'week' | 'month' | '3months' | '6months' | 'year';

type Level = TagGroup | null;

/** What the form of a kind of figure asks for, so far as several kinds share it. */
export interface KpiFormValues {
  kpiType?: string;
  title?: string;
  description?: string;

  // What is counted
  campaigns?: { _id: string; title?: string }[] | null;
  campaignTags?: string[] | null;
  missionType?: string | null;
  locations?: { _id: string }[] | null;
  locationTags?: string[] | null;
  userTags?: string[] | null;
  dates?: DateRangeValue | null;
  customDates?: DateFilter | DateRangeValue | null;
  useCreationDate?: boolean;
  validatedOnly?: boolean;
  ignoreRejected?: boolean;
  showValidationStatus?: boolean;
  /** Rejected missions are told apart by the reason. */
  useReasonKey?: boolean;

  // By what
  groupBy?: string | null;
  tagGroup1?: Level;
  tagGroup2?: Level;
  tagGroup3?: Level;
  tagGroup4?: Level;
  /** The level that is shown, from 1. */
  levelSlider?: number;
  groupBySlider?: TimeTab | null;
  customDateGrouping?: DateGrouping | null;
  groupByCampaign?: boolean;
  showTimeSlider?: boolean;

  // How it looks
  showAs?: string;
  chartType?: string;
  stacked?: string | null;
  showValues?: boolean;
  showLegend?: boolean;
  accumulator?: string;
  pointPadding?: number;
  numberPrecision?: number;
  pieInnerSize?: number;
  xAxisTitle?: string;
  yAxisTitle?: string;

  /** The filter of the whole dashboard leaves it, or its dates, alone. */
  locked?: boolean;
  lockedDate?: boolean;

  /** Of a view of an outside service. */
  provider?: string;
  dashboardId?: string;

  [field: string]: unknown;
}
