/** An incentive with its ranking, and what the user can do with it. */
import { Directive, inject, signal, viewChild } from '@angular/core';
import { type SalesBreakdownItem, IncentivesService } from '@core/services/incentives/incentives.service';
import { asUTC } from '@design-system/charts/chart-dates';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { parseDate } from '@helpers/dates';
import { IncentiveStatus } from '@helpers/incentive-types';
import { incentiveStatus } from '@helpers/incentive-status';
import { formatIncentiveValue, incentiveResults } from '@helpers/incentives';
import type { Incentive } from '@models/incentive.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { CustomDataLoader, GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import type { Back } from '@shell/pages/standing-pages';
import { firstValueFrom } from 'rxjs';
import { IncentiveUtilsService } from './incentive-utils.service';

const DAY = { type: 'datetime', tickInterval: 86_400_000, labels: { format: '{value:%e %b}' } } as const;

@Directive()
export abstract class IncentiveDetailPageBase extends BasePage {
  readonly incentive = signal<Incentive | null>(null);
  protected readonly kpiChartConfig = signal<ChartOptions>({ series: [] });
  protected readonly salesBreakdown = signal<SalesBreakdownItem[]>([]);
  /** The text that is shown in place of an incentive that is not there, or could not be read. */
  protected readonly problem = signal<string | undefined>(undefined);
  protected readonly incentives = inject(IncentivesService);
  protected readonly incentiveUtils = inject(IncentiveUtilsService);
  protected readonly grid = viewChild(AppGridComponent);
  /** The incentive with its products, loaded ahead: the user may be offline when he reports sales. */
  protected withProducts?: Incentive;
  /** The participants whose sales the chart shows. An empty list means all of them. */
  protected abstract chartedParticipants(incentive: Incentive): string[];

  /** Grows with each request, so that answers to earlier requests can be ignored. */
  private round = 0;
  private id = '';

  /** Loads the names of the participants only for the part of the ranking that the user sees. */
  private readonly leaderBoardDataLoader: CustomDataLoader = async ({ currentPage, pageSize }) => {
    const incentive = this.incentive();
    if (!incentive) return { data: [], total: 0 };
    const ranked = [...incentiveResults(incentive)].sort(([, one], [, other]) => one.position - other.position);
    const page = ranked.slice(currentPage * pageSize, (currentPage + 1) * pageSize);
    const ids = page.map(([id]) => id);
    const people = ids.length ? await firstValueFrom(this.incentives.readParticipants(incentive._id, ids)) : new Map<string, object>(); // prettier-ignore
    const data = page.map(([_id, { position, isWinner, textResult }]) => ({
      _id,
      position,
      isWinner,
      textResult,
      participant: people.get(_id),
    }));
    return { data, total: ranked.length };
  };

  protected readonly ranking: GridSettings = {
    customDataLoader: this.leaderBoardDataLoader,
    displayType: 'card-incentive-rank',
    emptyState: 'podium',
    entityType: 'incentives',
    hideToolbar: true,
    hideTotal: true,
  };

  protected get isKeeper(): boolean {
    const incentive = this.incentive();
    return incentive !== null && this.incentiveUtils.isKeeper(incentive, this.authentication.hasRoles(['admin', 'clientadmin']));
  }

  protected isIn(...states: IncentiveStatus[]): boolean {
    const incentive = this.incentive();
    return incentive !== null && states.includes(incentiveStatus(incentive) as IncentiveStatus);
  }

  protected async load(id: string): Promise<void> {
    if (this.incentive()?._id !== id) this.forget();
    this.id = id;
    const round = ++this.round;
    const found = await firstValueFrom(this.incentives.getById(id)).catch((error: unknown) => {
      this.log.error('An incentive was not read.', error);
      return undefined;
    });
    if (round !== this.round) return;
    const isShown = found || this.incentive()?._id === id;
    this.problem.set(isShown ? undefined : found === null ? 'INCENTIVENOTFOUND' : 'ERROR');
    if (found) await this.show(found);
  }

  /** Removes the incentive at once when another one is opened, with all that was loaded for it. */
  protected forget(): void {
    this.round++;
    this.id = '';
    this.incentive.set(null);
    this.problem.set(undefined);
    this.withProducts = undefined;
    this.kpiChartConfig.set({ series: [] });
    this.salesBreakdown.set([]);
  }

  /** Other participants may have reported sales meanwhile. */
  protected override onBack({ isOld, written }: Back): void {
    if (isOld || written.has('incentives')) void this.refresh();
  }

  async refresh(): Promise<void> {
    if (this.id) await this.load(this.id);
  }

  /** Loads the ranking first. The charts follow, because the backend has to add up their figures. */
  private async show(incentive: Incentive): Promise<void> {
    this.incentive.set(incentive);
    await this.grid()?.refresh();
    const isCurrent = (): boolean => this.incentive() === incentive;
    try {
      const days = await firstValueFrom(this.incentives.getSalesByDate(incentive, this.chartedParticipants(incentive)));
      if (isCurrent()) this.kpiChartConfig.set(this.chartOf(incentive, days));
      const joined = await this.incentives.fetchProducts(incentive);
      if (isCurrent()) this.withProducts = joined;
      if (!this.coreConfig.isWeb()) return;
      const breakdown = await firstValueFrom(this.incentives.getSalesBreakdown(joined));
      if (isCurrent()) this.salesBreakdown.set(breakdown);
    } catch (error) {
      this.log.error('The sales of an incentive were not read.', error);
    }
  }

  private chartOf({ unit, isUnitCurrency }: Incentive, sales: { _id: string; value: number }[]): ChartOptions {
    const data = sales.map(({ _id, value }) => [asUTC(parseDate(_id)), value] as [number, number]);
    return {
      chart: { type: 'column' },
      xAxis: DAY,
      useUTC: true,
      legend: { enabled: false },
      tooltip: { formatter: ({ y }) => formatIncentiveValue(y, unit, isUnitCurrency, false) },
      series: data.length ? [{ name: this.translate.get('TOTALSALES'), color: 'var(--app-color)', data }] : [],
    };
  }
}
