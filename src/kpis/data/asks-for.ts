/** Not every choice in the form of a chart changes its figures: some charts ignore the campaign, the store or the period. */
import { getKpiClass } from '../kpi-catalogue';
import type { ChartDefinition } from '../kpi-type';
import { getDates } from '../pipelines/date-buckets';
import { isPhotoStrip } from './definitions';

/** Whether the query for the backend contains a text, such as an id or a date. */
export function asksFor(definition: ChartDefinition, text: string): boolean {
  const { kpiType = '', kpiFormValues: values } = definition;
  if (!values) return false;
  const question = isPhotoStrip(definition)
    ? [values['missionfields'], values.locationTags, getDates(values)]
    : getKpiClass(kpiType)?.getAggregate(values);
  return JSON.stringify(question ?? null).includes(text);
}
