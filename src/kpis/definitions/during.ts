/** One time for all charts of a page. */
import { type DateRangeValue, dateRangeFilterFromValue } from '@design-system/foundation/helpers/date-filters';
import type { ChartDefinition } from '../kpi-type';
import { groupingFor } from '../pipelines/date-buckets';

/** The same chart of this time only, which its reader cannot change there. Without a period it stays as it is. */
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
