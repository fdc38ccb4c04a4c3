/** One time for all charts of a page. */
import { type DateRangeValue, dateRangeFilterFromValue } from '@design-system/foundation/helpers/date-filters';
import { dateDifference } from '@design-system/foundation/helpers/dates';
import type { ChartDefinition, DateGrouping } from '../kpi-type';

/** So many points are read at a glance. */
const MOST_DAYS = 14;
const MOST_WEEKS = 92;

/** The same chart of this time only, which its reader cannot change there. Without a period it stays as it is. */
export function during(definition: ChartDefinition, period?: Partial<DateRangeValue> | null): ChartDefinition {
  const { kpiFormValues: values } = definition;
  const { startDate, endDate } = dateRangeFilterFromValue(period as DateRangeValue | null);
  if (!values || !(startDate || endDate)) return definition;
  const days = dateDifference(endDate ?? new Date(), startDate ?? new Date(0), 'day');
  const customDateGrouping: DateGrouping = days > MOST_WEEKS ? 'month' : days > MOST_DAYS ? 'week' : 'day';
  const dates: DateRangeValue = { mode: 'calendar', startDate, endDate };
  const kpiFormValues = {
    ...values,
    dates,
    groupBySlider: null,
    showTimeSlider: false,
    ...('customDateGrouping' in values && { customDateGrouping }),
  };
  return { ...definition, kpiFormValues };
}
