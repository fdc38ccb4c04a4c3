import { deepCopy } from '@helpers/objects';
import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate } from '../kpi-type';
import { dateBucket } from '../pipelines/date-buckets';
import { setTimescale } from '../pipelines/timescale';

/** The query for a definition that contains its own collection, filters and stages. Undefined if it would read a whole collection. */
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
  // A copy, since `setTimescale` adds conditions. They would otherwise pile up with every run.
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
