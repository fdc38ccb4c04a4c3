/** What the form of a chart says need not reach its figures: some have no campaign, no store or no time. */
import { getKpiClass } from '../kpi-catalogue';
import type { ChartDefinition } from '../kpi-type';
import { getDates } from '../pipelines/date-buckets';
import { isPhotoStrip } from './definitions';

/** Whether the text, such as an id or a moment, stands in the question that the backend gets. */
export function asksFor(definition: ChartDefinition, text: string): boolean {
  const { kpiType = '', kpiFormValues: values } = definition;
  if (!values) return false;
  const question = isPhotoStrip(definition)
    ? [values['missionfields'], values.locationTags, getDates(values)]
    : getKpiClass(kpiType)?.getAggregate(values);
  return JSON.stringify(question ?? null).includes(text);
}
