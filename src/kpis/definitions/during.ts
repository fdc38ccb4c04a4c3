/** Limits all charts of a page to the same period. */
import { type DateRangeValue, dateRangeFilterFromValue } from '@helpers/date-filters';
import type { ChartDefinition } from '../kpi-type';
import { groupingFor } from '../pipelines/date-buckets';

/** A copy of the chart for the given period, without tabs to choose another one. Without a period, the chart stays as it is. */
export function during(definition: ChartDefinition, period?: Partial<DateRangeValue> | null): ChartDefinition {
  const { kpiFormValues: values } = definition;
  const { startDate, endDate } = dateRangeFilterFromValue(period as DateRangeValue | null);
  if (!values || !(startDate || endDate)) return definition;
  const dates: DateRangeValue = { mode: 'calendar', startDate, endDate };
  const kpiFormValues = {
    ...values,
    dates,
    customDates: null,
    groupBySlider: null,
    showTimeSlider: false,
    ...('customDateGrouping' in values && { customDateGrouping: groupingFor({ startDate, endDate }) }),
  };
  return { ...definition, kpiFormValues };
}
