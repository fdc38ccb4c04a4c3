import type { PipelineStage } from '@contract/wire';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { groupedByCategory } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { dateBucket, groupingOf } from '../../pipelines/date-buckets';
import { RECORD_DATES } from '../../pipelines/record-dates';
import { BaseKpi } from '../base-kpi';
import { judgedOnly } from '../progress/campaigns-progress';
import { UNANSWERED, answerRows, isNumber } from './answer-rows';
import { type Asked, answerPath, askedIn } from './asked';

const BY_DATE = ['DATE', 'ZUVEXADATE'];
const BY_STORE = ['LOCATIONTYPE', 'LOCATIONTAGS', 'HIERARCHY', ...BY_DATE];
const FREE_TEXTS: (string | undefined)[] = [FormFieldType.text, FormFieldType.textarea];

const isAll = (groupBy?: string | null): boolean => !groupBy || groupBy === 'GLOBAL' || groupBy === 'CAMPAIGN';

/** Over time, or by what the answers or their stores are. Scores have no answers to be parted by. */
export function isByDate(values: KpiFormValues): boolean {
  const { groupBy, groupByDate } = values;
  if (BY_DATE.includes(groupBy ?? '')) return true;
  return askedIn(values).score ? isAll(groupBy) : !groupBy && groupByDate === true;
}

/** What people have answered to one question, or how they have scored. */
export class MissionDatasKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const { field, score } = askedIn(values);
    const { chartType, groupBy } = values;
    super.getChartDefinition(values, definition);
    const groupByDate = isByDate(values);
    const isText = !chartType && FREE_TEXTS.includes(field?.type) && !groupByDate;
    const isBar = isNumber(field) && groupBy === 'LOCATIONTYPE';
    // Between averages is no zero.
    if (groupByDate && !values.accumulator && (score || isNumber(field))) definition.legendValue = 'avg';
    const type = chartType ?? definition.type ?? (groupByDate ? 'areaspline' : 'pie');
    Object.assign(definition, {
      groupByDate,
      groupByCampaign: groupByDate,
      collectionName: 'missions',
      showDelta: values['showDelta'] === true,
      stacked: values.stacked ?? 'normal',
      palette: definition.palette ?? 'palette0',
      type: isText ? 'wordcloud' : isBar ? 'bar' : type,
      colorByPoint: !BY_STORE.includes(groupBy ?? '') && !groupByDate,
    });
  }

  static getAggregate(values: KpiFormValues, isPreviousYear = false): KpiAggregate | null {
    const { campaign, field, score } = askedIn(values);
    if (!field && !score) return null;
    const { dates, customDates, groupBySlider, locations, locationTags, userTags } = values;
    const campaigns = campaign ? [campaign] : [];
    const collection = score ? SCORES : ANSWERS;
    const filters = missionFilters(
      { dates, customDates, groupBySlider, locations, locationTags, userTags, campaigns },
      { ...collection.refs, ...collection.dates, isPreviousYear },
    );
    const answer = score ? scorePath(score) : answerTo(field);
    const isCounted = Boolean(score) || isNumber(field);
    return {
      collectionName: collection.name,
      filters,
      mapTransform: this.getMapTransform(values),
      aggregateOptions: [
        // Answers are not judged, missions are.
        ...(score ? judgedOnly(values) : []),
        { $addFields: { answer, date: dateBucket(collection.dates, groupingOf(values)) } },
        // Each choice of several counts.
        { $unwind: { path: '$answer', preserveNullAndEmptyArrays: !isCounted } },
        ...this.getGroups(values, collection, isCounted),
      ],
    };
  }

  private static getGroups(values: KpiFormValues, collection: typeof ANSWERS, isCounted: boolean): PipelineStage[] {
    const { field, score } = askedIn(values);
    const figure =
      values.accumulator === 'sum' || values.accumulator === 'count'
        ? { $sum: values.accumulator === 'sum' ? '$answer' : 1 }
        : { $avg: '$answer' };
    const keys = { $addToSet: collection.mission };
    const name = { $literal: score?.title ?? field?.title ?? '' };
    if (isByDate(values)) {
      const title = isCounted ? name : { $ifNull: ['$answer', UNANSWERED] };
      return [
        { $group: { _id: { date: '$date', title }, value: isCounted ? figure : { $sum: 1 }, keys } },
        { $sort: { _id: 1 } },
      ];
    }
    if (values.groupBy && values.groupBy !== 'GLOBAL') {
      const ofMission = (ref: string) => ({ $arrayElemAt: [`$mission.${ref}`, 0] });
      return [
        { $lookup: { from: 'missions', localField: collection.mission.slice(1), foreignField: '_id', as: 'mission' } },
        {
          $project: {
            _id: collection.mission,
            answer: 1,
            locationRef: ofMission('locationRef'),
            title: ofMission('title'),
            locationTypeRef: ofMission('locationTypeRef'),
            descriptionRef: ofMission('descriptionRef'),
          },
        },
        ...(isCounted
          ? [{ $match: { answer: { $ne: null } } }, ...groupedByCategory(values, '', '$answer', values.accumulator)]
          : [
              ...groupedByCategory(values, { $ifNull: ['$answer', UNANSWERED] }),
              { $addFields: { _id: '$serie', serie: '$_id' } },
            ]),
      ];
    }
    return [
      { $group: { _id: { $ifNull: ['$answer', UNANSWERED] }, value: { $sum: 1 }, keys } },
      { $addFields: { serie: name } },
      { $sort: { _id: 1 } },
    ];
  }

  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    const { field } = askedIn(values);
    const { numberPrecision } = values;
    return (rows) =>
      answerRows(values['ignoreNA'] ? rows.filter(({ serie }) => serie !== UNANSWERED) : rows, { field, numberPrecision });
  }
}

/** Of a range, which is two numbers, the lower one counts; older ones have a single number. */
function answerTo(field?: FormField): unknown {
  const answer = `$${answerPath(field?.name ?? '')}`;
  return field?.type === FormFieldType.range ? { $cond: [{ $isArray: answer }, { $arrayElemAt: [answer, 0] }, answer] } : answer;
}

const scorePath = ({ title = '', isActive }: NonNullable<Asked['score']>): string =>
  isActive ? '$score.value' : `$extraScores.${title}.value`;

const ANSWERS = {
  name: 'missiondatas',
  dates: RECORD_DATES.missiondatas,
  mission: '$missionRef',
  refs: { campaignRef: 'missiondescriptionRef', userRef: 'userRef' },
};
const SCORES: typeof ANSWERS = {
  name: 'missions',
  dates: RECORD_DATES.missions,
  mission: '$_id',
  refs: { campaignRef: 'descriptionRef', userRef: 'ownerRef' },
};
