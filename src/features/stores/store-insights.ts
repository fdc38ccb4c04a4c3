/** Loads the figures of a store: its health score, the tenant's charts, and its audits. The page of the store and "My store" use it. */
import { Injectable, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { HealthscoreReport } from '@contract/stores';
import { isCutOff } from '@core/data/failures';
import { LocationsService } from '@core/services/locations/locations.service';
import type { StoreFigure } from '@core/services/locations/store-lists';
import { LogService } from '@core/services/log.service';
import { NetworkService } from '@core/services/network.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { loadChartLibrary } from '@design-system/charts/zux-chart';
import { loadAhead } from '@helpers/load-ahead';
import { type AuditCampaign, auditCharts, auditsOfStore } from '@kpis/definitions/audit-charts';
import { figuresOfStore, getLocationKpiChartDefinition } from '@kpis/definitions/store-charts';
import { prepareCard } from '@kpis/card-controls';
import { KpiDataService } from '@kpis/data/kpi-data.service';
import type { ChartDefinition, KpiDataRow } from '@kpis/kpi-type';
import type { Location } from '@models/location.model';
import type { LocationKpiDefinition } from '@models/location-kpi.model';
import { filter, firstValueFrom } from 'rxjs';

type Store = Pick<Location, '_id' | 'kpiData'>;

const MOST_IN_SIGHT = 3;

/** Each page has an instance of its own. */
@Injectable()
export class StoreInsights {
  private readonly locations = inject(LocationsService);
  private readonly data = inject(KpiDataService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly log = inject(LogService);
  private readonly permissions = this.authentication.getPermissions();

  readonly canViewScore = this.permissions.canViewHealthscore;
  readonly charts = signal<ChartDefinition[]>([]);
  readonly properties = signal<StoreFigure[]>([]);
  /** One entry for each of several numbers of days. Null if there is no score, undefined until it is loaded. */
  readonly scores = signal<HealthscoreReport | null | undefined>(undefined);
  /** The translation key of the message that is shown instead of the score. */
  readonly whyNoScore = signal('NOHEALTHSCORE');
  readonly evolutions = computed(() => (this.scores() ?? []).flatMap(({ evolution }) => evolution ?? []));
  readonly isLoaded = signal(false);
  /** The translation key of the message that is shown where a store has no charts. */
  readonly whyNoFigures = (this.session.tenant?.['locationKpis'] as unknown[] | undefined)?.length
    ? 'NOSTOREFIGURES'
    : 'NOKEYFIGURESCHOSEN';
  private storeId?: string;

  constructor() {
    const back$ = inject(NetworkService).connectionChange$.pipe(filter((isOffline) => !isOffline && this.scores() === null));
    back$.pipe(takeUntilDestroyed()).subscribe(() => void this.initHealthScore());
  }

  /** If the store has changed, removes the figures of the former one first. */
  async load(store: Store): Promise<void> {
    if (store._id !== this.storeId) {
      this.storeId = store._id;
      this.charts.set([]);
      this.scores.set(undefined);
      this.isLoaded.set(false);
    }
    this.setStore(store);
    await Promise.all([this.initCharts(), this.initHealthScore()]);
    if (store._id === this.storeId) this.isLoaded.set(true);
  }

  /** The record of the store may be loaded later than its figures. */
  setStore(store: Store): void {
    if (store._id === this.storeId) {
      this.properties.set(this.locations.getLocationProperties(store).filter(({ value }) => value !== null));
    }
  }

  async initCharts(force = false): Promise<void> {
    const id = this.storeId;
    if (!id) return;
    const [kpis, audits] = await Promise.all([this.getKpiCharts(id, force), this.read<AuditCampaign>(auditsOfStore(id), force)]);
    if (id !== this.storeId) return;
    const charts = [...kpis, ...auditCharts(audits ?? [], id)];
    // The user may have chosen another period for a chart: then it stays as it is.
    const known = new Map(this.charts().map((chart) => [chart._id, chart]));
    this.charts.set(charts.map((chart) => (chart.kpi && known.get(chart._id)) || chart));
    // The user may open the tab with the charts next.
    if (charts.length) loadAhead(loadChartLibrary);
    if (!force) loadAhead(async () => id === this.storeId && this.readAhead());
  }

  /** Loads the figures of the first charts before the user opens their tab, or while it is being drawn. */
  readAhead(): void {
    for (const chart of this.charts().slice(0, MOST_IN_SIGHT)) {
      prepareCard(chart);
      this.data.readAhead(chart);
    }
  }

  /** The charts that the tenant has defined for stores, if this store has figures for them. */
  async getKpiCharts(id: string, force = false): Promise<ChartDefinition[]> {
    const all = (this.session.tenant?.['locationKpis'] ?? []) as LocationKpiDefinition[];
    const kpis = this.permissions.canViewInsight ? all.filter(({ category }) => category !== 'healthscore') : [];
    if (!kpis.length) return [];
    const figures = await this.read(figuresOfStore(id), force);
    // If that cannot be found out, all charts are shown, and each one says so itself.
    const measured = figures ? kpis.filter(({ category }) => figures.some(({ _id }) => _id === category)) : kpis;
    return measured.map((kpi) => getLocationKpiChartDefinition(kpi, [{ _id: id }]));
  }

  /** If loading fails, only the charts that need these data are missing. */
  private async read<Row = KpiDataRow>(definition: ChartDefinition, force: boolean): Promise<Row[] | undefined> {
    try {
      return (await this.data.getData(definition, { force })) as Row[];
    } catch (error) {
      this.log.error('Part of the figures of the store cannot be read.', error);
      return undefined;
    }
  }

  async initHealthScore(): Promise<void> {
    const id = this.storeId;
    if (!id || !this.canViewScore) return;
    let why = 'NOHEALTHSCORE';
    const report = await firstValueFrom(this.locations.getHealthscore(id)).catch((error: unknown) => {
      this.log.error('The score of the store cannot be read.', error);
      why = isCutOff(error) ? 'LISTNEEDSNETWORK' : 'UNKNOWN_ERROR';
      // The score that is already shown stays.
      return this.scores() ?? null;
    });
    const hasScore = typeof report?.[0]?.healthscore?.today === 'number';
    if (id !== this.storeId) return;
    this.whyNoScore.set(why);
    this.scores.set(hasScore ? report : null);
  }
}
