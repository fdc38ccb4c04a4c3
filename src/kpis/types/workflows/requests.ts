/** Charts about requests: how many were opened and closed over time, and at which step the others wait. */
import type { PipelineStage } from '@contract/wire';
import { columnTitle } from '@grid/modes/board-columns';
import type { WorkflowStep } from '@models/form-definition/definition';
import { currentStep } from '@models/form-definition/workflow-place';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { missionFilters } from '../../pipelines/conditions';
import { lookUpCampaign } from '../../pipelines/with-archive';
import { OTHERS } from '../../pipelines/categories';
import { BaseKpi, nameOfCategory } from '../base-kpi';
import { CampaignsTemporalProgressKpi, bucketOf, hasDate } from '../over-time/temporal-progress';

/** If no campaign was chosen, only requests count, and no other missions. */
const REQUESTS = ({ campaigns, campaignTags }: KpiFormValues): PipelineStage[] =>
  campaigns?.length || campaignTags?.length ? [] : [{ $match: { hasWorkflow: true } }];

/** Requests have titles of their own, so the title of their campaign is used. */
const campaignOf = (ref: string): PipelineStage[] => lookUpCampaign(ref, 'campaign');
/**
 * The lookup leaves an array. `OTHERS` stands in if it is empty or the campaign has no title.
 */
const titleOfCampaign = { $ifNull: [{ $arrayElemAt: ['$campaign.title', 0] }, OTHERS] };

/**
 * Counts requests for each period, with a line for each campaign title unless `groupBy` is
 * 'GLOBAL'. The filter and the periods both read `this.dateField`, so a subclass moves the whole
 * chart to another date by overriding that field.
 */
export class WorkflowOpenedKpi extends CampaignsTemporalProgressKpi {
  /**
   * Without the wider type, this readonly field would have the literal type '_ect', and the
   * subclass could not set another name.
   */
  protected static override readonly dateField: string = '_ect';

  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    // Must come before the call to the parent, so that it already finds the grouping by week. A
    // grouping that was chosen is kept.
    if (!values.customDates) values.customDateGrouping ??= 'week';
    super.getChartDefinition(values, definition);
    definition.groupByCampaign = values.groupBy !== 'GLOBAL';
    definition.stacked = values.stacked ?? definition.stacked ?? 'normal';
  }

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    // `_id` is not listed, but `$project` keeps it, and the keys are collected from it later.
    return [{ $project: { date: bucketOf(this.dateField, values), descriptionRef: 1 } }];
  }

  static override getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const isTogether = values.groupBy === 'GLOBAL';
    const _id = isTogether ? '$date' : { date: '$date', campaign: '$descriptionRef' };
    // Titles can be joined only after counting, when few rows are left. If two campaigns with the
    // same title have 3 and 2 requests in a week, they become one row with the value 5, whose
    // `keys` hold one list for each campaign.
    const named = [
      ...campaignOf('_id.campaign'),
      { $addFields: { _id: { date: '$_id.date', title: titleOfCampaign } } },
      // Campaigns with the same title are one line.
      { $group: { _id: '$_id', value: { $sum: '$value' }, keys: { $push: '$keys' } } },
    ];
    const { dateField } = this;
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { dateField, withUndated: false, isPreviousYear }),
      aggregateOptions: [
        ...REQUESTS(values),
        ...this.getInitialProject(values),
        { $group: { _id, value: { $sum: 1 }, keys: { $addToSet: '$_id' } } },
        ...(isTogether ? [] : named),
        { $project: { value: 1, keys: 1 } },
        { $sort: { _id: 1 } },
      ],
      mapTransform: this.getMapTransform(values),
    };
  }
}

/**
 * The same chart by the date of finishing, for finished requests only.
 */
export class WorkflowClosedKpi extends WorkflowOpenedKpi {
  protected static override readonly dateField = 'finishedDate';

  static override getInitialProject(values: KpiFormValues): PipelineStage[] {
    // The match must come first, as the projection of the parent drops `status` and the date. That
    // projection still uses 'finishedDate', because `this` remains the subclass in a call through
    // `super`.
    return [{ $match: { status: 'finished', ...hasDate(this.dateField) } }, ...super.getInitialProject(values)];
  }
}

/** The requests of one campaign that wait at the same step, or in the same column of a board. */
interface Waiting {
  _id: { campaign?: string; stepId?: string | null; columnId?: string | null };
  value: number;
  keys?: string[];
  title: string;
  /**
   * Missing if the campaign was not found or has no workflow.
   */
  steps?: WorkflowStep[];
  columns?: { _id: string; title: string }[];
}

/** The step or column in which requests wait, and its position among the others. */
function placeOf({ _id, steps, columns }: Waiting): { title?: string; at: number } {
  // A campaign with columns is placed by its column alone, and its steps are ignored.
  if (columns?.length) {
    const at = columns.findIndex((column) => column._id === _id.columnId);
    // For an unknown column `at` is -1, and `columns[-1]` is undefined, so the title is left out.
    return { title: columns[at] && columnTitle(columns[at].title), at };
  }
  const step = currentStep({ workflowState: { stepId: _id.stepId ?? undefined } }, steps);
  // `indexOf` compares by identity, so it relies on `currentStep` returning an element of `steps`
  // and not a copy.
  return { title: step?.title, at: step && steps ? steps.indexOf(step) : -1 };
}

/**
 * Shows how many unfinished requests wait at each step or column, with the campaign as the series.
 * The pipeline groups by ids only. Names and order are worked out in the transform, from the steps
 * and columns of the campaign.
 */
export class WorkflowStatusKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.type = values.chartType ?? definition.type ?? 'bar';
    definition.stacked = values.stacked ?? definition.stacked ?? 'normal';
    Object.assign(definition, { collectionName: 'missions', groupByDate: false });
  }

  /**
   * Grouping before the lookup means that a campaign is joined once for each group, not for each
   * request. `$nin` also lets requests without a status through.
   */
  static getAggregate(values: KpiFormValues): KpiAggregate {
    return {
      collectionName: 'missions',
      filters: missionFilters(values, { dateField: '_ect' }),
      aggregateOptions: [
        ...REQUESTS(values),
        { $match: { status: { $nin: ['finished', 'archived'] } } },
        {
          $group: {
            _id: { campaign: '$descriptionRef', stepId: '$workflowState.stepId', columnId: '$kanbanColumnId' },
            value: { $sum: 1 },
            keys: { $addToSet: '$_id' },
          },
        },
        ...campaignOf('_id.campaign'),
        {
          $project: {
            value: 1,
            keys: 1,
            title: titleOfCampaign,
            steps: { $arrayElemAt: ['$campaign.workflow.steps', 0] },
            columns: { $arrayElemAt: ['$campaign.kanbanColumns', 0] },
          },
        },
      ],
      mapTransform: this.getMapTransform(),
    };
  }

  /** Sorted in the order of the steps. Steps that were deleted from the campaign come last, without their name. */
  static getMapTransform(): KpiMapTransform {
    return (rows) => {
      // Points are merged by the names shown, not by ids. If 2 requests wait at one deleted step
      // and 3 at another of the same campaign, they form one point with the value 5. A merged
      // point keeps the place of its first row.
      const points = new Map<string, { row: KpiDataRow; place: number }>();
      for (const waiting of rows as unknown as Waiting[]) {
        const { title, value, keys } = waiting;
        const { title: step, at } = placeOf(waiting);
        const [name, serie] = [nameOfCategory(step ?? OTHERS), nameOfCategory(title)];
        // Left at -1, unknown steps would be sorted to the front.
        const place = at < 0 ? Infinity : at;
        const known = points.get(`${serie}/${name}`) ?? { row: { _id: name, serie, value: 0, keys: [] }, place };
        known.row.value = (known.row.value ?? 0) + value;
        known.row.keys = [...(known.row.keys ?? []), ...(keys ?? [])];
        points.set(`${serie}/${name}`, known);
      }
      // For two unknown places, Infinity minus Infinity is NaN, which `|| 0` turns into a tie. The
      // sort is stable, so tied points keep the order in which they were first met.
      return [...points.values()].sort((one, other) => one.place - other.place || 0).map(({ row }) => row);
    };
  }
}
