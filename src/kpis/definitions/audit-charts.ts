/** Charts about the audits of a store: the latest one compared with the one before, and each score over time. */
import { withPrimary } from '@models/form-definition/scorings';
import type { PipelineStage } from '@contract/wire';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { is } from '@models/filters';
import type { Scoring } from '@models/form-definition/definition';
import type { ChartDefinition, KpiDataRow } from '../kpi-type';

type Score = Pick<Scoring, 'title' | 'isActive'>;

/** A finished audit with its scores, in the order of its form. */
export interface Audit {
  _id?: string;
  extraScores?: Record<string, { title?: string; value?: number } | undefined> | null;
}

/** A campaign with repeated audits, and the latest two of the store. */
export interface AuditCampaign {
  _id: string;
  title?: string;
  finishedDate?: string | Date;
  scoring?: Score[] | null;
  audits: Audit[];
}

/** How many campaigns are shown, starting with the latest. */
const MOST_CAMPAIGNS = 5;
const SCORE = { title: '$$of.title', isActive: '$$of.isActive' };
const EXTRA_SCORES = { $ifNull: ['$$audit.extraScores', {}] };

/** Reads the audits of a store with a single query. Each row is an `AuditCampaign`; deleted campaigns are left out. */
export function auditsOfStore(locationId: string): ChartDefinition {
  const returns = [{ 'campaign.recurring': true }, { 'campaign.recurrenceType': { $in: ['recurring', 'permanent'] } }];
  const stages: PipelineStage[] = [
    { $project: { descriptionRef: 1, finishedDate: 1, extraScores: 1 } },
    { $sort: { finishedDate: -1 } },
    // Missions are grouped first, so that each campaign is looked up only once.
    { $group: { _id: '$descriptionRef', finishedDate: { $max: '$finishedDate' }, audits: { $push: '$$ROOT' } } },
    { $lookup: { from: 'missiondescription', localField: '_id', foreignField: '_id', as: 'campaign' } },
    { $unwind: '$campaign' },
    { $match: { $or: returns } },
    { $sort: { finishedDate: -1 } },
    { $limit: MOST_CAMPAIGNS },
    {
      $project: {
        finishedDate: 1,
        title: '$campaign.title',
        scoring: { $map: { input: { $ifNull: ['$campaign.scoring', []] }, as: 'of', in: SCORE } },
        audits: { $slice: [{ $filter: { input: '$audits', as: 'audit', cond: { $ne: [EXTRA_SCORES, {}] } } }, 2] },
      },
    },
  ];
  const filters = [[is('archived', 'neq', true), is('locationRef', 'inq', [locationId]), is('status', 'inq', ['finished'])]];
  return { _id: `audits-${locationId}`, collectionName: 'missions', filters, aggregateOptions: stages };
}

/** For each campaign, a chart that compares the latest two audits, if they have scores, and one for each active score. */
export const auditCharts = (campaigns: readonly AuditCampaign[], locationId: string): ChartDefinition[] =>
  campaigns.flatMap((campaign) => {
    const { _id, title, scoring, audits } = campaign;
    const latest = getAuditRadarChartDefinition(audits, title);
    const scores = withPrimary(scoring).filter(({ isActive }) => isActive);
    return [
      ...(latest.data?.length ? [{ ...latest, _id: `audit-${_id}-${locationId}` }] : []),
      ...scores.map((score) => getAuditScoreChartDefinition({ missiondescription: campaign, locationId, score })),
    ];
  });

/** `audits` starts with the latest one. */
export function getAuditRadarChartDefinition(audits: readonly Audit[], title?: string): ChartDefinition {
  const series = [
    { serie: translateKey('ZUVEXALAST'), color: 'var(--app-color)' },
    { serie: translateKey('PREVIOUS'), color: 'var(--stable)' },
  ];
  const rows = audits.slice(0, series.length).map(({ _id, extraScores }, at) =>
    Object.entries(extraScores ?? {}).map(([name, score]): KpiDataRow => ({
      _id: translateStoredText(score?.title ?? name),
      value: score?.value ?? null,
      ...series[at],
      keys: _id ? [_id] : [],
    })),
  );
  const axes = Math.max(0, ...rows.map(({ length }) => length));
  return {
    title,
    data: rows.flat().reverse(),
    type: axes > 2 ? 'radar' : 'column',
    collectionName: 'missions',
    showLegend: true,
    legendValue: 'avg',
    showValues: false,
    showLabelsY: false,
  };
}

export interface AuditScoreOptions {
  missiondescription: { _id: string; title?: string; scoring?: Score[] | null };
  locationId?: string;
  score: Score;
  amount?: number;
  timescale?: string;
  notsliding?: boolean;
}

/** One score of a store over time. */
export function getAuditScoreChartDefinition(options: AuditScoreOptions): ChartDefinition {
  const { missiondescription, locationId = '', score, amount = 1, timescale = 'year', notsliding = false } = options;
  const { _id, title = '', scoring } = missiondescription;
  const own = ({ title: name, isActive }: Score): Score => ({ title: name, isActive });
  return {
    _id: `score-${_id}-${score.title}-${locationId}`,
    title: `${translateStoredText(title)} - ${translateStoredText(score.title ?? '')}`,
    kpi: true,
    kpiType: 'MissionDatasKpi',
    colorByPoint: false,
    legendValue: 'avg',
    showLegend: true,
    showLabelsY: false,
    kpiFormValues: {
      accumulator: 'avg',
      groupBy: 'DATE',
      groupBySlider: 'year',
      showValues: true,
      chartType: 'column',
      dates: { mode: 'dynamic', amount, timescale, notsliding },
      missionscores: { selectedDescription: { _id, title, scoring: (scoring ?? [score]).map(own) }, scores: own(score) },
      locations: [{ _id: locationId }],
    },
  };
}
