import type { PipelineStage } from '@contract/wire';
import { FormFieldType } from '@design-system/foundation/helpers/field-types';
import type { Scoring } from '@models/form-definition/definition';
import { withPrimary } from '@models/form-definition/scorings';
import type { FormField } from '@models/form-field';
import type { ChartDefinition, KpiAggregate, KpiDataRow, KpiFormValues, KpiMapTransform } from '../../kpi-type';
import { KpiGridHelper } from '../../kpi-grid-helper';
import { groupedByCategory } from '../../pipelines/categories';
import { missionFilters } from '../../pipelines/conditions';
import { dateBucket, groupingOf } from '../../pipelines/date-buckets';
import { BaseKpi, nameOf } from '../base-kpi';

/** What was chosen in the form: a question of a campaign, or one of its scores. */
interface Asked {
  campaign?: { _id: string };
  field?: FormField;
  score?: { title?: string; isActive?: boolean };
}

interface Chosen {
  selectedDescription?: { _id: string; scoring?: Scoring[] } | null;
  fields?: FormField | FormField[];
  scores?: Asked['score'] | Asked['score'][];
}

const BY_DATE = ['DATE', 'ZUVEXADATE'];
const BY_STORE = ['LOCATIONTYPE', 'LOCATIONTAGS', 'HIERARCHY', ...BY_DATE];
const FREE_TEXTS: (string | undefined)[] = [FormFieldType.text, FormFieldType.textarea];
const NUMBERS: (string | undefined)[] = [FormFieldType.number, 'formula'];
const UNANSWERED = 'n/a';

export function askedIn(values: KpiFormValues): Asked {
  const [answers, scores] = [values['missionfields'], values['missionscores']] as (Chosen | undefined)[];
  const [field, chosen] = [[answers?.fields].flat()[0], [scores?.scores].flat()[0]];
  // The one that counts need not be marked as such.
  const score = withPrimary(scores?.selectedDescription?.scoring).find(({ title }) => title === chosen?.title) ?? chosen;
  return { campaign: (score ? scores : answers)?.selectedDescription ?? undefined, field, score };
}

const isByDate = ({ groupBy, groupByDate }: KpiFormValues): boolean =>
  BY_DATE.includes(groupBy ?? '') || (!groupBy && groupByDate === true);

/** What people have answered to one question, or how they have scored. */
export class MissionDatasKpi extends BaseKpi {
  static override getChartDefinition(values: KpiFormValues, definition: ChartDefinition): void {
    const { field, score } = askedIn(values);
    const { chartType, groupBy } = values;
    super.getChartDefinition(values, definition);
    const byScore = Boolean(score) && (!groupBy || groupBy === 'GLOBAL' || groupBy === 'CAMPAIGN');
    const groupByDate = isByDate(values) || byScore;
    const isText = !chartType && FREE_TEXTS.includes(field?.type) && !groupByDate;
    const isBar = NUMBERS.includes(field?.type) && groupBy === 'LOCATIONTYPE';
    const type = chartType ?? definition.type ?? (groupByDate ? 'areaspline' : 'pie');
    Object.assign(definition, {
      ...{ groupByDate, groupByCampaign: groupByDate, collectionName: 'missions', showDelta: values['showDelta'] === true },
      ...{ stacked: values.stacked ?? 'normal', palette: definition.palette ?? 'palette0' },
      ...{ type: isText ? 'wordcloud' : isBar ? 'bar' : type, colorByPoint: !BY_STORE.includes(groupBy ?? '') && !groupByDate },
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
      { ...collection.refs, dateField: collection.date, withUndated: false, isPreviousYear },
    );
    const answer = score ? scorePath(score) : `$${(field?.name ?? '').replace(/\.value$/, '')}.value`;
    const isNumber = Boolean(score) || NUMBERS.includes(field?.type);
    return {
      ...{ collectionName: collection.name, filters, mapTransform: this.getMapTransform(values) },
      aggregateOptions: [
        { $addFields: { answer, date: dateBucket(collection.date, groupingOf(values)) } },
        // Each choice of several counts.
        { $unwind: { path: '$answer', preserveNullAndEmptyArrays: !isNumber } },
        ...this.getGroups(values, collection, isNumber),
      ],
    };
  }

  private static getGroups(values: KpiFormValues, collection: typeof ANSWERS, isNumber: boolean): PipelineStage[] {
    const { field, score } = askedIn(values);
    const figure =
      values.accumulator === 'sum' || values.accumulator === 'count'
        ? { $sum: values.accumulator === 'sum' ? '$answer' : 1 }
        : { $avg: '$answer' };
    const keys = { $addToSet: collection.mission };
    const name = { $literal: score?.title ?? field?.title ?? '' };
    const byDate = isByDate(values) || (Boolean(score) && ['GLOBAL', 'CAMPAIGN', ''].includes(values.groupBy ?? ''));
    if (byDate) {
      const title = isNumber ? name : { $ifNull: ['$answer', UNANSWERED] };
      return [{ $group: { _id: { date: '$date', title }, value: isNumber ? figure : { $sum: 1 }, keys } }, { $sort: { _id: 1 } }];
    }
    if (values.groupBy && values.groupBy !== 'GLOBAL') {
      const ofMission = (ref: string) => ({ $arrayElemAt: [`$mission.${ref}`, 0] });
      return [
        { $lookup: { from: 'missions', localField: collection.mission.slice(1), foreignField: '_id', as: 'mission' } },
        {
          $project: {
            ...{ _id: collection.mission, answer: 1, locationRef: ofMission('locationRef'), title: ofMission('title') },
            ...{ locationTypeRef: ofMission('locationTypeRef'), descriptionRef: ofMission('descriptionRef') },
          },
        },
        ...(isNumber
          ? [{ $match: { answer: { $ne: null } } }, ...groupedByCategory(values, '', '$answer')]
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
    const colours =
      (field as { valuesColor?: { key: unknown; value?: string; color?: string }[] } | undefined)?.valuesColor ?? [];
    const colourOf = (answer: unknown): string | undefined => {
      const own = colours.find(({ key }) => key === answer);
      return own?.color ?? own?.value ?? (typeof answer === 'boolean' ? KpiGridHelper.getColor(answer)?.value : undefined);
    };
    const { numberPrecision = 2 } = values;
    const rounded = (value: unknown): number => Number((Number(value) || 0).toFixed(numberPrecision));
    return (rows) =>
      rows
        .filter(({ _id, serie }) => _id !== UNANSWERED && !(values['ignoreNA'] && serie === UNANSWERED))
        .map((row): KpiDataRow => {
          const { _id } = row;
          const isParted = typeof _id === 'object' && _id !== null && 'title' in _id;
          const answer: unknown = isParted ? _id.title : _id;
          const color = colourOf(answer) ?? colourOf(row.serie);
          return {
            ...row,
            _id: isParted ? { ..._id, title: textOf(answer) } : textOf(answer),
            serie: row.serie ? textOf(row.serie) : undefined,
            ...(color && { color }),
            value: rounded(row.value),
          };
        });
  }
}

const textOf = (answer: unknown): string =>
  nameOf(answer === true ? 'ZUVEXATRUE' : answer === false ? 'FALSE' : ((answer as { title?: string } | null)?.title ?? answer));

const scorePath = ({ title = '', isActive }: NonNullable<Asked['score']>): string =>
  isActive ? '$score.value' : `$extraScores.${title}.value`;

const ANSWERS = {
  ...{ name: 'missiondatas', date: 'date', mission: '$missionRef' },
  refs: { campaignRef: 'missiondescriptionRef', userRef: 'userRef' },
};
const SCORES: typeof ANSWERS = {
  ...{ name: 'missions', date: 'finishedDate', mission: '$_id' },
  refs: { campaignRef: 'descriptionRef', userRef: 'ownerRef' },
};
