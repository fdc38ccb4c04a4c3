import { deepCopy } from '@design-system/foundation/helpers/objects';
import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate } from '../kpi-type';
import { dateBucket } from '../pipelines/date-buckets';
import { setTimescale } from '../pipelines/timescale';

/** What a chart asks for that says itself what it reads; nothing where it would read a whole collection. */
export function plainAggregate(definition: ChartDefinition): KpiAggregate | undefined {
  const {
    collectionName = 'missions',
    groupByDate,
    dateField = 'finishedDate',
    timescale,
    endDate,
    customDateGrouping,
    mapTransform,
  } = definition;
  const stages = (definition.aggregateOptions ?? []) as PipelineStage[];
  // Each run narrows a copy, or the next one would end where this one began.
  const filters = deepCopy(definition.filters ?? []);
  if (!groupByDate) {
    return stages.length || filters.length ? { collectionName, filters, aggregateOptions: stages, mapTransform } : undefined;
  }
  const narrowed = filters.length ? filters : [[]];
  setTimescale(narrowed, timescale, dateField, endDate);
  if (stages.length) return { collectionName, filters: narrowed, aggregateOptions: stages, mapTransform };
  const date = dateBucket(dateField, customDateGrouping);
  const _id = definition.groupByCampaign ? { date, title: '$title' } : date;
  const counted = { $group: { _id, value: { $sum: 1 }, keys: { $addToSet: '$_id' } } };
  return { collectionName, filters: narrowed, aggregateOptions: [{ $match: { [dateField]: { $type: 9 } } }, counted] };
}
