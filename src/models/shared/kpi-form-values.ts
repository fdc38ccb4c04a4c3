import type { DateFilter, DateRangeValue } from '@helpers/date-filters';
import type { TagGroup } from '../tag-group.model';

/** The length of time for which one point of a chart stands. */
export type DateGrouping = 'hour' | 'day' | 'week' | 'month' | 'year';

/** The periods between which people can switch on a card. */
export type TimeTab = 'day' | 'week' | 'month' | '3months' | '6months' | 'year';

type Level = TagGroup | null;

/** The settings of a figure, as far as several kinds of figures share them. */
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
  /** Counts rejected missions for each reason. */
  useReasonKey?: boolean;

  // How the result is grouped
  groupBy?: string | null;
  tagGroup1?: Level;
  tagGroup2?: Level;
  tagGroup3?: Level;
  tagGroup4?: Level;
  /** The level of the hierarchy that is shown, counted from 1. */
  levelSlider?: number;
  groupBySlider?: TimeTab | null;
  customDateGrouping?: DateGrouping | null;
  groupByCampaign?: boolean;
  showTimeSlider?: boolean;

  // How the result is shown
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

  /** The filter of the dashboard does not apply to this chart or, with the other setting, its dates don't. */
  locked?: boolean;
  lockedDate?: boolean;

  /** For a view of another service: its name. */
  provider?: string;
  dashboardId?: string;

  [field: string]: unknown;
}
