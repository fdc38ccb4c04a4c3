/** The checks of dates on the shelves of a store: how much was done each day, how long it took, and what is due today. */
import type { PipelineStage } from '@contract/wire';
import { type ShelfBatch, batchState, isTreatedToday } from '@helpers/batch-rules';
import { endOfUnit, startOfUnit } from '@helpers/dates';
import { translateKey } from '@helpers/texts';
import { type Filters, oneOf } from '@models/filters';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { withDates } from '../../pipelines/conditions';
import { getDates } from '../../pipelines/date-buckets';
import { CampaignsProgressKpi } from '../progress/campaigns-progress';
import { CampaignsTemporalProgressKpi, bucketOf } from './temporal-progress';

/**
 * Milliseconds in 24 hours, the unit in which MongoDB adds numbers to dates.
 */
const DAY = 86_400_000;

/**
 * An empty list of aisles counts as no choice: there is no condition on them then, and the whole
 * store is covered.
 */
const ofStore = ({ locationRef, aisleIds }: KpiFormValues, ...more: Filters[number]): Filters => [
  [
    oneOf('locationRef', [locationRef]),
    ...((aisleIds as string[] | undefined)?.length ? [oneOf('aisleRef', aisleIds as string[])] : []),
    ...more,
  ],
];

/** How many of the due batches were checked each day: as two columns, or as a percentage. */
export class ProductBatchTemporalKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    const { useRatio } = values;
    // Set after the base class, which has already written its own collection and choice of series.
    // `groupByCampaign` is on for the two columns because getMapTransform gives each row a title,
    // just as rows by campaign have one.
    Object.assign(definition, {
      collectionName: 'productbatchdailydata',
      groupByCampaign: !useRatio,
      unit: useRatio ? '%' : undefined,
      ...(useRatio ? { type: 'areaspline', legendValue: 'avg' } : { type: 'column', legendValue: 'sum' }),
      // The columns are not stacked, as the due batches include the checked ones.
      stacked: null,
    });
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    // With `useGlobalTotal`, the stored `total` becomes the part and `productbatchTotal` the
    // whole. getMapTransform picks its titles by the same flag, so both pairs must be changed
    // together.
    const [total, value] = values['useGlobalTotal'] ? ['$productbatchTotal', '$total'] : ['$total', '$treated'];
    return [{ $project: { date: bucketOf('date', values), total, value } }];
  }

  static override getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    // Runs after the $group, so it divides the sums of a bucket and doesn't average daily shares:
    // 1 of 1 and 0 of 9 give 10, not 50. A total of 0 gives 0, since $divide fails on a zero
    // divisor.
    const share = { $multiply: [100, { $cond: [{ $eq: ['$total', 0] }, 0, { $divide: ['$value', '$total'] }] }] };
    return {
      collectionName: 'productbatchdailydata',
      filters: withDates(ofStore(values), getDates(values, isPreviousYear), { dateField: 'date', withUndated: false }),
      aggregateOptions: [
        ...this.getInitialProject(values),
        { $group: { _id: '$date', value: { $sum: '$value' }, total: { $sum: '$total' } } },
        ...(values['useRatio'] ? [{ $project: { value: share } }] : []),
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  static override getMapTransform(values: KpiFormValues): KpiMapTransform {
    const series = (rows: KpiDataRow[], title: string, color: string, valueOf: (row: KpiDataRow) => number | null) =>
      rows.map((row) => ({ _id: { date: row._id as string, title: translateKey(title) }, value: valueOf(row), color }));
    const [part, whole] = values['useGlobalTotal'] ? ['PRODUCTBATCHTOTAL', 'ONTHESHELVES'] : ['CONTROLLED', 'PRODUCTBATCHTOTAL'];
    // A ratio is already one value for each bucket and passes unchanged. Otherwise each row is
    // used twice, first for the part and then for the whole: a bucket with 4 of 10 gives one row
    // with 4 and one with 10.
    return (rows) =>
      values['useRatio']
        ? rows
        : [
            ...series(rows, part, 'var(--app-color)', ({ value }) => value),
            ...series(rows, whole, 'var(--stable)', ({ total }) => total as number),
          ];
  }
}

/** How much time people have spent on the checks. */
export class ProductBatchTimeSpentTemporalKpi extends CampaignsTemporalProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    Object.assign(definition, { collectionName: 'productbatch', type: 'areaspline' });
  }

  static override getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    // Only batches with `archived` set to true add their time, in the bucket of their
    // `treatedDate`.
    const isDone = { field: 'archived', operator: { _id: 'eq' }, value: true };
    return {
      collectionName: 'productbatch',
      filters: withDates(ofStore({ locationRef: values['locationRef'] }, isDone), getDates(values, isPreviousYear), {
        dateField: 'treatedDate',
        withUndated: false,
      }),
      aggregateOptions: [
        { $project: { date: bucketOf('treatedDate', values), timeSpent: 1 } },
        { $group: { _id: '$date', value: { $sum: '$timeSpent' }, keys: { $addToSet: '$_id' } } },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }
}

type Batch = ShelfBatch & { _id: string; status?: string; aisle: { title?: string } };

/** The batches of each aisle that have to be marked down or withdrawn today, and those that are done. `batchState` decides what is due. */
export class ProductBatchDailyKpi extends CampaignsProgressKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    Object.assign(definition, { collectionName: 'productbatch', type: 'column', stacked: 'normal' });
  }

  /**
   * Concerns today, whatever period the form holds. It returns single batches instead of groups,
   * because whether one is due is only known once getMapTransform has called batchState.
   */
  static override getAggregate(values: KpiFormValues): KpiAggregate {
    const [start, end] = [startOfUnit(new Date(), 'day'), endOfUnit(new Date(), 'day')];
    // $max skips missing delays, and the 0 is used when both are missing. With delays of 3 and 10
    // days, open batches dated up to 11 days after the end of today are loaded.
    const delay = { $max: ['$aisle.withdrawalDelay', '$aisle.markdownDelay', 0] };
    // One day more, as some days have 25 hours.
    const latest = { $add: [end, { $multiply: [{ $add: [delay, 1] }, DAY] }] };
    const mayBeDue = { $and: [{ $ne: ['$archived', true] }, { $lte: ['$date', latest] }] };
    // Open batches and those treated since the start of today are picked before the lookups, so
    // fewer records are joined. The delays are only known once the aisle is joined, hence the
    // second match. The $unwind of the aisle drops batches without one, which lets getMapTransform
    // read `batch.aisle` without a check.
    return {
      collectionName: 'productbatch',
      filters: ofStore({ locationRef: values['locationRef'] }),
      aggregateOptions: [
        { $match: { $or: [{ archived: { $ne: true } }, { treatedDate: { $gte: start } }] } },
        { $lookup: { from: 'aisles', localField: 'aisleRef', foreignField: '_id', as: 'aisle' } },
        { $unwind: '$aisle' },
        { $match: { $expr: { $or: [{ $eq: ['$archived', true] }, mayBeDue] } } },
        // The store is needed, as some stores mark batches down on the first day only.
        { $lookup: { from: 'locations', localField: 'locationRef', foreignField: '_id', as: 'location' } },
        { $unwind: { path: '$location', preserveNullAndEmptyArrays: true } },
        {
          $project: {
            date: 1,
            archived: 1,
            treatedDate: 1,
            status: 1,
            isOutOfStock: 1,
            location: { disableMarkdownDragging: '$location.disableMarkdownDragging' },
            aisle: { title: '$aisle.title', withdrawalDelay: '$aisle.withdrawalDelay', markdownDelay: '$aisle.markdownDelay' },
          },
        },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }

  static override getMapTransform(values: KpiFormValues): KpiMapTransform {
    const { status = 'all' } = values;
    // 'all' covers just the two states that call for work, so a batch in another state is left
    // out.
    const isAsked = (state: unknown): boolean =>
      status === 'all' ? state === 'markdown' || state === 'withdrawal' : state === status;
    const coloured = super.getMapTransform(values);
    return (rows, definition) => {
      const groups = new Map<string, KpiDataRow & { value: number; keys: string[] }>();
      for (const batch of rows as unknown as Batch[]) {
        const isDone = batch.archived === true;
        // A finished batch goes by its stored status, an open one by what batchState says now.
        const state = isDone ? batch.status : batchState(batch);
        if (!isAsked(state) || (isDone && !isTreatedToday(batch))) continue;
        const { title = '' } = batch.aisle;
        const serie = isDone ? 'treated' : String(state);
        // Aisles are told apart by title, so two with the same title share their columns. Done
        // batches go to 'treated', whether they were marked down or withdrawn.
        const group = groups.get(`${title}/${serie}`) ?? { _id: title, serie, value: 0, keys: [] };
        group.value++;
        group.keys.push(batch._id);
        groups.set(`${title}/${serie}`, group);
      }
      const byAisle = [...groups.values()].sort((one, other) => String(one._id).localeCompare(String(other._id)));
      return coloured(byAisle, definition);
    };
  }
}
