/**
 * The figures of one campaign in one period. Each opened campaign has an object of its own, so late answers for another campaign are not
 * mixed in. When one figure cannot be read, the others are still shown.
 */
import { inject, signal } from '@angular/core';
import type { CampaignStats } from '@contract/campaigns';
import { LogService } from '@core/services/log.service';
import { MissionDescriptionsService } from '@core/services/missions/missiondescriptions.service';
import { MissionsService } from '@core/services/missions/missions.service';
import { dateRangeFilterFromValue } from '@helpers/date-filters';
import { KpiDataService } from '@kpis/data/kpi-data.service';
import type { KpiDataRow } from '@kpis/kpi-type';
import { nameOf } from '@kpis/types/base-kpi';
import type { MissionDescription } from '@models/mission-description.model';
import { firstValueFrom } from 'rxjs';
import { type Period, chartsOf, storeStates } from './campaign-charts';
import type { StoreState } from './campaign-places';

/** The chart that counts the stores in each state. */
const CHART_OF: Record<StoreState, string> = {
  VISITED: 'CampaignsActivePOSKpi',
  NOTVISITED: 'CampaignsActivePOSKpi',
  VALIDATED: 'CampaignsActiveValidationPOSKpi',
  REJECTED: 'CampaignsActiveValidationPOSKpi',
  TOBEVALIDATED: 'CampaignsActiveValidationPOSKpi',
};
const STORE_CHARTS = [...new Set(Object.values(CHART_OF))];

export class CampaignFigures {
  readonly stats = signal<CampaignStats | undefined>(undefined);
  readonly stores = signal<Partial<Record<StoreState, number>>>({});
  /** The average of the main score. */
  readonly score = signal<number | undefined>(undefined);
  private readonly missiondescriptions = inject(MissionDescriptionsService);
  private readonly missions = inject(MissionsService);
  private readonly charts = inject(KpiDataService);
  private readonly log = inject(LogService);
  private reading = 0;

  constructor(
    private readonly campaign: MissionDescription,
    private readonly period: Period,
  ) {}

  /** Reads all figures at the same time. `stats` may have been requested before. */
  async read(stats = this.askStats()): Promise<void> {
    const number = ++this.reading;
    const take = async <Answer>(asked: Promise<Answer>, show: (answer: Answer) => void): Promise<void> => {
      try {
        const answer = await asked;
        // Otherwise a later request has already brought newer figures.
        if (number === this.reading) show(answer);
      } catch (error) {
        // The former figures stay. No stores here would say that none is late.
        this.log.error('A figure of a campaign is missing.', error);
      }
    };
    await Promise.all([
      take(stats, (found) => this.stats.set(found)),
      ...(this.campaign.scoring?.length ? [take(this.askScore(), (score) => this.score.set(score))] : []),
      ...STORE_CHARTS.map((chart) => take(this.askStores(chart), (rows) => this.takeStores(chart, rows))),
    ]);
  }

  /** Requests the first chart of the summary while the page is still being drawn. */
  readChartAhead(): void {
    this.charts.readAhead(chartsOf(this.campaign, this.period).completion, true);
  }

  /** The ids of the stores that are in this state now. */
  async storesIn(state: StoreState): Promise<string[]> {
    const definition = storeStates(this.campaign, CHART_OF[state], this.period);
    return this.charts.getPointKeys(definition, [{ _id: nameOf(state) }]);
  }

  private async askStats(): Promise<CampaignStats | undefined> {
    const { startDate, endDate } = dateRangeFilterFromValue(this.period);
    const dates = { ...(startDate && { startDate }), ...(endDate && { endDate }) };
    const [found] = await firstValueFrom(this.missiondescriptions.getStats([this.campaign._id], dates));
    return found?.campaignStats;
  }

  private askScore(): Promise<number | undefined> {
    const { startDate: gte, endDate: lte } = dateRangeFilterFromValue(this.period);
    const finishedDate = { ...(gte && { gte }), ...(lte && { lte }) };
    return firstValueFrom(this.missions.getCampaignScore(this.campaign._id, gte || lte ? { finishedDate } : {}));
  }

  private async askStores(chart: string): Promise<KpiDataRow[]> {
    const rows = await this.charts.getKpiFinalData(storeStates(this.campaign, chart, this.period), { force: true });
    return Array.isArray(rows) ? rows : [];
  }

  private takeStores(chart: string, rows: KpiDataRow[]): void {
    const states = (Object.keys(CHART_OF) as StoreState[]).filter((state) => CHART_OF[state] === chart);
    // The names of the rows are in the reader's language.
    const counted = states.map((state) => [state, rows.find(({ _id }) => _id === nameOf(state))?.value ?? 0]);
    this.stores.update((stores) => ({ ...stores, ...Object.fromEntries(counted) }));
  }
}
