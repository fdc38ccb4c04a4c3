/*
 * Builds the charts for the answers to a question or for the values of a score. askedIn finds out
 * which one is meant, and getAggregate picks the matching Source with its collection, dates and
 * references. The pipeline first puts answer and date on the records, then getGroups groups them
 * by date, by category or by answer, and the map transform words the rows. Look, grouping and
 * sorting all rely on isByDate, so that they agree.
 */
import type { PipelineStage } from '@contract/wire';
import { FormFieldType } from '@helpers/field-types';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, KpiAggregate, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { groupedByCategory } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { type DatedBy, dateBucket, groupingOf } from '../../pipelines/date-buckets';
import { RECORD_DATES } from '../../pipelines/record-dates';
import { lookUpRecord } from '../../pipelines/with-archive';
import { BaseKpi, sortedByName } from '../base-kpi';
import { countedOnly } from '../progress/campaigns-progress';
import { UNANSWERED, answerRows, isNumber } from './answer-rows';
import { type Asked, answerPath, askedIn, isOfLesson } from './asked';

const BY_DATE = ['DATE', 'ZUVEXADATE'];
const BY_STORE = ['LOCATIONTYPE', 'LOCATIONTAGS', 'HIERARCHY', ...BY_DATE];
const FREE_TEXTS: (string | undefined)[] = [FormFieldType.text, FormFieldType.textarea];

/**
 * CAMPAIGN counts as ungrouped here, but getGroups still forms categories for it when the chart is
 * about a question.
 */
const isAll = (groupBy?: string | null): boolean => !groupBy || groupBy === 'GLOBAL' || groupBy === 'CAMPAIGN';

/**
 * Whether the chart goes by date, and not by answers or stores. Scores have no answers by which they could be grouped, so
 * without another grouping, they go by date.
 */
export function isByDate(values: KpiFormValues): boolean {
  // A score with CAMPAIGN goes by date, for example, while a question with GLOBAL does not, even
  // if groupByDate is set.
  const { groupBy, groupByDate } = values;
  if (BY_DATE.includes(groupBy ?? '')) return true;
  return askedIn(values).score ? isAll(groupBy) : !groupBy && groupByDate === true;
}

/** The answers to one question, or the values of one score. */
export class MissionDatasKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const { field, score } = askedIn(values);
    const { chartType, groupBy } = values;
    super.getChartDefinition(values, definition);
    const groupByDate = isByDate(values);
    // A chosen chart type prevents the word cloud, but not the bars for numbers by LOCATIONTYPE.
    const isText = !chartType && FREE_TEXTS.includes(field?.type) && !groupByDate;
    const isBar = isNumber(field) && groupBy === 'LOCATIONTYPE';
    // For averages, a period without answers is a gap, not a 0.
    if (groupByDate && !values.accumulator && (score || isNumber(field))) definition.legendValue = 'avg';
    // With categories, a pie has no room for the answers of each one.
    const usual = groupByDate ? 'areaspline' : isAll(groupBy) ? 'pie' : 'column';
    const type = chartType ?? definition.type ?? usual;
    Object.assign(definition, {
      groupByDate,
      groupByCampaign: groupByDate,
      collectionName: isOfLesson(askedIn(values)) ? 'user' : 'missions',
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
    // The filter gets the campaign of the question or score, and not the campaigns in the form
    // values.
    const campaigns = campaign ? [campaign] : [];
    const collection = score ? SCORES : isOfLesson(askedIn(values)) ? LESSONS : ANSWERS;
    const filters = missionFilters(
      { dates, customDates, groupBySlider, locations, locationTags, userTags, campaigns },
      { ...collection.refs, ...collection.dates, isPreviousYear },
    );
    const answer = score ? scorePath(score) : answerTo(field);
    // True if the answer is a figure to be summed or averaged. Records without one are then
    // dropped by $unwind, so that a count does not include them. For other answers they are kept,
    // and grouped as UNANSWERED.
    const isCounted = Boolean(score) || isNumber(field);
    return {
      collectionName: collection.name,
      filters,
      mapTransform: this.getMapTransform(values),
      aggregateOptions: [
        // Only missions are judged, answers are not.
        ...(score ? countedOnly(values) : []),
        { $addFields: { answer, date: dateBucket(collection.dates, groupingOf(values)) } },
        // If several choices are possible, each of them counts.
        { $unwind: { path: '$answer', preserveNullAndEmptyArrays: !isCounted } },
        ...this.getGroups(values, collection, isCounted),
      ],
    };
  }

  private static getGroups(values: KpiFormValues, collection: Source, isCounted: boolean): PipelineStage[] {
    const { field, score } = askedIn(values);
    // Scores of 60, 80 and 100 give 240 as a sum, 3 as a count and 80 by default.
    const figure =
      values.accumulator === 'sum' || values.accumulator === 'count'
        ? { $sum: values.accumulator === 'sum' ? '$answer' : 1 }
        : { $avg: '$answer' };
    const keys = { $addToSet: collection.key };
    const name = { $literal: score?.title ?? field?.title ?? '' };
    // This has to come before the categories, as the stages in place keep only the answer and the
    // fields for grouping, and drop the date.
    if (isByDate(values)) {
      const title = isCounted ? name : { $ifNull: ['$answer', UNANSWERED] };
      return [
        { $group: { _id: { date: '$date', title }, value: isCounted ? figure : { $sum: 1 }, keys } },
        { $sort: { _id: 1 } },
      ];
    }
    // Both expressions in the last $addFields read the incoming document, so a single stage can
    // swap key and series. answerRows depends on the swap, as it looks for UNANSWERED in the key.
    if (values.groupBy && values.groupBy !== 'GLOBAL') {
      return [
        ...collection.place,
        ...(isCounted
          ? [{ $match: { answer: { $ne: null } } }, ...groupedByCategory(values, '', '$answer', values.accumulator)]
          : [
              ...groupedByCategory(values, { $ifNull: ['$answer', UNANSWERED] }),
              { $addFields: { _id: '$serie', serie: '$_id' } },
            ]),
      ];
    }
    // Only questions get here, since scores without a grouping go by date. Numbers are counted and
    // not averaged: 5, 5 and 8 give a 2 for the answer 5 and a 1 for the answer 8.
    return [
      { $group: { _id: { $ifNull: ['$answer', UNANSWERED] }, value: { $sum: 1 }, keys } },
      { $addFields: { serie: name } },
      { $sort: { _id: 1 } },
    ];
  }

  static getMapTransform(values: KpiFormValues): KpiMapTransform {
    const { field, score } = askedIn(values);
    const { groupBy, numberPrecision } = values;
    const hasCategories = !isByDate(values) && groupBy && groupBy !== 'GLOBAL';
    return (rows) => {
      // This looks at the series only. Rows with UNANSWERED as their key are dropped by
      // answerRows, whatever this setting says.
      const asked = values['ignoreNA'] ? rows.filter(({ serie }) => serie !== UNANSWERED) : rows;
      const shown = answerRows(asked, { field, numberPrecision });
      // Figures have their category in the key, other answers have it in the series. Without
      // categories, the order from $sort is kept.
      return hasCategories ? sortedByName(shown, score || isNumber(field) ? '_id' : 'serie') : shown;
    };
  }
}

/** The answer to a range consists of two numbers, of which the lower one counts. Older answers are a single number. */
function answerTo(field?: FormField): unknown {
  // A range from 10 to 20 gives 10. It has to be reduced before $unwind, which would make two
  // answers of the list.
  const answer = `$${answerPath(field?.name ?? '')}`;
  return field?.type === FormFieldType.range ? { $cond: [{ $isArray: answer }, { $arrayElemAt: [answer, 0] }, answer] } : answer;
}

/**
 * Extra scores are found by their title: Order is read from $extraScores.Order.value.
 */
const scorePath = ({ title = '', isActive }: NonNullable<Asked['score']>): string =>
  isActive ? '$score.value' : `$extraScores.${title}.value`;

interface Source {
  name: string;
  /**
   * Serves both the filter and the buckets, so that a record is drawn at the date by which it was
   * selected.
   */
  dates: DatedBy;
  /** The field with the ids of the records that open behind a point. */
  key: string;
  refs: { campaignRef: string; userRef: string };
  /** Adds the fields by which an answer can be grouped. */
  place: PipelineStage[];
}

/**
 * $lookup leaves a list in found. If it is empty, the field is missing from the result.
 */
const foundIn = (ref: string): object => ({ $arrayElemAt: [`$found.${ref}`, 0] });

/**
 * localField takes a name without the dollar sign, so $missionRef becomes missionRef. With the key
 * as _id, an answer carries the id of its mission instead of its own.
 */
function placeOfMission(key: string): PipelineStage[] {
  const refs = ['locationRef', 'title', 'locationTypeRef', 'descriptionRef'].map((ref) => [ref, foundIn(ref)]);
  return [
    { $lookup: { from: 'missions', localField: key.slice(1), foreignField: '_id', as: 'found' } },
    { $project: { _id: key, answer: 1, ...Object.fromEntries(refs) } },
  ];
}

/**
 * LESSONS spreads this object and keeps its refs, so a change to them applies to lessons as well.
 */
const ANSWERS: Source = {
  name: 'missiondatas',
  dates: RECORD_DATES.missiondatas,
  key: '$missionRef',
  refs: { campaignRef: 'missiondescriptionRef', userRef: 'userRef' },
  place: placeOfMission('$missionRef'),
};
const SCORES: Source = {
  name: 'missions',
  dates: RECORD_DATES.missions,
  key: '$_id',
  refs: { campaignRef: 'descriptionRef', userRef: 'ownerRef' },
  place: placeOfMission('$_id'),
};
/** Answers in lessons belong to a learner with a store, and not to a mission. */
const LESSONS: Source = {
  ...ANSWERS,
  name: 'lessondatas',
  dates: RECORD_DATES.lessondatas,
  key: '$ownerRef',
  place: [
    ...lookUpRecord('locations', 'locationRef', 'found'),
    { $project: { _id: '$ownerRef', answer: 1, locationRef: 1, locationTypeRef: foundIn('typeRef') } },
  ],
};
