/** Charts about lessons: how many were finished, and with which results. */
import type { PipelineStage } from '@contract/wire';
import type { ChartType } from '@design-system/charts/chart-options';
import { type DateInput, dateDifference, parseDate, startOfUnit } from '@helpers/dates';
import { generateUniqueId } from '@helpers/ids';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { is } from '@models/filters';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';
import { dateBucket } from '../pipelines/date-buckets';
import { getChartDefinition } from './plain-chart';

const WEEK = 7;
const stages = (...list: object[]): PipelineStage[] => list as PipelineStage[];
const isFinished = { status: 'finished', finishedDate: { $type: 9 } };

/** The number of lessons in the last week, compared with the week before. */
export const getLessonsCompletedDelta2WeekChartDefinition = (): ChartDefinition => ({
  ...getChartDefinition({ title: 'LAST7DAYS', collectionName: 'lessons', timeScale: 'last30days' }),
  showAs: 'micro',
  microInfo: translateKey('COMPAREDTOPREVIOUSWEEK'),
  palette: 'palette0',
  aggregateOptions: stages(
    { $match: { type: 'lesson', ...isFinished } },
    { $group: { _id: dateBucket('finishedDate'), keys: { $addToSet: '$_id' }, value: { $sum: 1 } } },
    { $sort: { _id: 1 } },
  ),
  mapTransform: comparedWeeks,
});

/** The change is in whole per cent, and 100 if there were no lessons in the week before. */
function comparedWeeks(rows: KpiDataRow[]): { value: number; delta: number } {
  const today = startOfUnit(new Date(), 'day') as Date;
  const [current, previous] = [new Set<string>(), new Set<string>()];
  for (const { _id, keys } of rows) {
    const age = Math.round(dateDifference(today, parseDate(_id as string), 'day'));
    const week = age < WEEK ? current : age < 2 * WEEK ? previous : undefined;
    for (const key of keys ?? []) week?.add(key);
  }
  const delta = previous.size ? (current.size - previous.size) / previous.size : 1;
  return { value: current.size, delta: Math.round(100 * delta) };
}

/** Finished lessons of one learner or of all: by day for the last seven days, and by week for other periods. */
export function getCompletedLessonsChartDefinition(
  type: ChartType = 'column',
  period = 'last7days',
  ownerId?: string | null,
  title = 'USERACTIVE',
): ChartDefinition {
  const bucket = dateBucket('finishedDate', period === 'last7days' ? 'day' : 'week');
  return {
    ...getChartDefinition({
      title,
      collectionName: 'lessons',
      timeScale: period,
      filters: [ownerId ? [is('ownerRef', 'eq', ownerId)] : []],
    }),
    type,
    palette: 'paletteQuelm',
    aggregateOptions: stages(
      { $match: isFinished },
      { $group: { _id: bucket, date: { $max: '$finishedDate' }, keys: { $addToSet: '$_id' }, value: { $sum: 1 } } },
      // The lessons of a week are shown at the day of the last one.
      { $project: { _id: dateBucket('date'), keys: 1, value: 1 } },
      { $sort: { _id: 1 } },
    ),
  };
}

interface Answered {
  valid: number;
  unvalid: number;
  validOwnerRef: string[];
  unvalidOwnerRef: string[];
}

/**
 * How many people have answered each question correctly and how many wrongly, starting with the hardest. A press on a part
 * of a bar opens these people.
 */
export function getLessonQuestionsChartDefinition(
  title: string | undefined,
  questions: readonly { name: string; title?: string }[],
  answers: Record<string, Answered | undefined>,
): ChartDefinition {
  const asked = questions.flatMap(({ name, title: question = '' }) => {
    const answer = answers[name];
    const count = answer ? answer.valid + answer.unvalid : 0;
    return answer && count ? [{ ...answer, _id: translateStoredText(question), share: answer.valid / count }] : [];
  });
  const data = asked
    .sort((one, other) => one.share - other.share)
    .flatMap(({ _id, valid, unvalid, validOwnerRef, unvalidOwnerRef }): KpiDataRow[] => [
      { _id, serie: translateKey('CORRECTANSWERS'), value: valid, keys: validOwnerRef },
      { _id, serie: translateKey('WRONGANSWERS'), value: unvalid, keys: unvalidOwnerRef },
    ]);
  const look = { showAs: 'chart', stacked: 'percent', showValues: true, showLegend: true } as const;
  return { title, data, type: 'bar', collectionName: 'user', ...look };
}

/** The share of finished lessons that were passed, by month. */
export function getSuccessRateChartDefinition(
  descriptionId?: string | null,
  title = '',
  endDate?: DateInput,
  timescale?: string,
  type?: ChartType,
): ChartDefinition {
  const ofLesson = descriptionId ? [is('descriptionRef', 'inq', [{ _id: descriptionId, title }])] : [];
  const month = dateBucket('finishedDate', 'month');
  return {
    ...getChartDefinition({
      title,
      collectionName: 'lessons',
      customDateGrouping: 'month',
      timeScale: timescale,
      filters: [[is('type', 'eq', 'lesson'), ...ofLesson]],
    }),
    endDate,
    palette: 'palette0',
    unit: '%',
    legendValue: 'avg',
    ...(type && { type }),
    aggregateOptions: stages(
      { $match: isFinished },
      {
        $group: { _id: month, value: { $avg: { $cond: [{ $eq: ['$validated', true] }, 100, 0] } }, keys: { $addToSet: '$_id' } },
      },
      { $sort: { _id: 1 } },
    ),
  };
}

export interface ActiveUsersOptions {
  missionDescription?: { _id: string; title?: string } | null;
  type?: ChartType;
  showTimeSlider?: boolean;
  groupByCampaign?: boolean;
  showLegend?: boolean;
  amount?: number;
  timescale?: string;
  notsliding?: boolean;
  showAs?: string;
}

/** How many people have finished missions, for one campaign or for all. */
export function getUserActiveChartDefinition({ missionDescription, type, ...options }: ActiveUsersOptions = {}): ChartDefinition {
  const { showTimeSlider = false, groupByCampaign = false, showLegend = false, showAs = 'chart' } = options;
  const { amount = 1, timescale = 'week', notsliding = false } = options;
  return {
    _id: generateUniqueId(),
    title: missionDescription ? missionDescription.title : ' ',
    showLegend,
    kpi: true,
    kpiType: 'CampaignsTemporalUserKpi',
    kpiFormValues: {
      campaigns: missionDescription ? [missionDescription] : [],
      groupBy: 'GLOBAL',
      showValues: false,
      chartType: type,
      groupByCampaign,
      showAs,
      showTimeSlider,
      dates: { mode: 'dynamic', amount, timescale, notsliding },
      locked: true,
    },
  };
}
