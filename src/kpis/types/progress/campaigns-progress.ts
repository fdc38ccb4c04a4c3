import type { PipelineStage } from '@contract/wire';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { KpiGridHelper } from '../../kpi-grid-helper';
import { lookUpCampaign } from '../../pipelines/with-archive';
import { groupedByCategory } from '../../pipelines/categories';
import { COUNTED, missionFilters } from '../../pipelines/conditions';
import { dateFieldOf } from '../answers/states';
import { BaseKpi, nameOfCategory, nameOfState, sortedByName } from '../base-kpi';

/** The fields of a mission that are needed to group it by category. */
export const MISSION = { descriptionRef: 1, locationRef: 1, locationTypeRef: 1, title: 1 };

/**
 * Adds the campaign, which says whether its missions are judged. Missions of deleted campaigns are kept, but visits are
 * left out, as they have no campaign.
 */
export const WITH_CAMPAIGN: PipelineStage[] = [
  { $match: { descriptionRef: { $ne: null } } },
  ...lookUpCampaign('descriptionRef', 'missiondescription'),
  { $unwind: { path: '$missiondescription', preserveNullAndEmptyArrays: true } },
];

type Branch = readonly [condition: unknown, state: unknown];
/** The state of the first condition that is true. */
export const stateBy = (branches: readonly Branch[], otherwise: unknown): unknown =>
  branches.reduceRight((rest, [condition, state]) => ({ $cond: [condition, state, rest] }), otherwise);

export const isEqual = (field: string, value: unknown): object => ({ $eq: [`$${field}`, value] });

export const rejectedState = ({ useReasonKey }: KpiFormValues): unknown =>
  useReasonKey ? { $ifNull: ['$unvalidatedReasonKey', 'other'] } : 'rejected';

/** How many missions of the chosen campaigns are in which state. */
export class CampaignsProgressKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    super.getChartDefinition(values, definition);
    definition.type = values.chartType ?? definition.type ?? 'column';
    definition.stacked = values.stacked ?? definition.stacked ?? 'normal';
    definition.collectionName = 'missions';
    definition.groupByDate = false;
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate {
    const dateField = dateFieldOf(values);
    return this.getAggregateGroupBy(values, missionFilters(values, { dateField, isPreviousYear }));
  }

  /** Groups the records that come out of `head` by category. */
  static getAggregateGroupBy(
    values: KpiFormValues,
    filters: KpiAggregate['filters'],
    head = this.getInitialProject(values),
    collectionName = 'missions',
  ): KpiAggregate {
    const aggregateOptions = [...head, ...groupedByCategory(values)];
    return { collectionName, filters, aggregateOptions, mapTransform: this.getMapTransform(values) };
  }

  static getInitialProject(values: KpiFormValues): PipelineStage[] {
    if (values.showValidationStatus) {
      const judged = stateBy(
        [
          [isEqual('status', 'archived'), 'pausedmission'],
          [isEqual('validated', true), 'validated'],
          [isEqual('validated', false), rejectedState(values)],
          [
            isEqual('status', 'finished'),
            stateBy([[isEqual('missiondescription.withoutValidation', true), 'finished']], 'tobevalidated'),
          ],
        ],
        'available',
      );
      return [...judgedOnly(values), ...WITH_CAMPAIGN, { $project: { ...MISSION, status: judged } }];
    }
    const now = new Date().toISOString();
    const due = { $toDate: { $ifNull: ['$duedate', now] } };
    const status = stateBy(
      [
        [isEqual('status', 'archived'), 'pausedmission'],
        [isEqual('status', 'finished'), 'finished'],
        [{ $lt: [due, { $toDate: now }] }, 'late'],
      ],
      'available',
    );
    return [...countedOnly(values), { $project: { ...MISSION, finishedDate: 1, status } }];
  }

  static getMapTransform(_values: KpiFormValues): KpiMapTransform {
    return (rows) => {
      const shown = rows.map(inColour);
      return shown.some(({ serie }) => serie) ? sortedByName(shown) : shown;
    };
  }
}

/** Leaves out missions that were rejected and published again, which charts of verdicts count. */
export const countedOnly = (values: KpiFormValues): PipelineStage[] => [COUNTED, ...judgedOnly(values)];

export function judgedOnly({ validatedOnly, ignoreRejected }: KpiFormValues): PipelineStage[] {
  if (validatedOnly) return [{ $match: { validated: true } }];
  return ignoreRejected ? [{ $match: { validated: { $ne: false } } }] : [];
}

/** Adds the colour and the place of the state. */
function inColour(row: KpiDataRow): KpiDataRow {
  const { value: color, textValue: textColor, index } = KpiGridHelper.getColor(row.serie ?? row._id) ?? {};
  const key = row._id === null || row._id === '' ? row._id : row.serie ? nameOfCategory(row._id) : nameOfState(row._id);
  return { ...row, _id: key, ...(row.serie && { serie: nameOfState(row.serie) }), ...(color && { color, textColor, index }) };
}
