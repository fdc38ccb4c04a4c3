import { dateRangeFromPreset } from '@helpers/date-filters';
import type { DateInput } from '@helpers/dates';
import type { Filters } from '@models/filters';

/** Limits the first group of filters to a named period, such as "last30days" or, with `previous`, to the one before it. */
export function setTimescale(
  filters: Filters,
  timescale: string | null | undefined,
  dateField: string,
  endDate?: DateInput | null,
  previous = false,
): void {
  if (!timescale) return;
  const [start, end] = dateRangeFromPreset(timescale, endDate, undefined, false, previous);
  filters[0] ??= [];
  filters[0].push(
    { field: dateField, operator: { _id: 'gte' }, value: start },
    { field: dateField, operator: { _id: 'lte' }, value: end },
  );
}
