import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { ProceduresService } from '@core/data/procedures.service';
import { CoreConfigService } from '@core/services/core-config.service';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { deepCopy } from '@helpers/objects';
import { translateKey } from '@helpers/texts';
import { wholeAddress } from '@helpers/whole-address';
import type { Dashboard, DashboardTab } from '@models/dashboard.model';
import type { Photo } from '@models/photo.model';
import { type Observable, firstValueFrom, from, map, switchMap } from 'rxjs';
import { encodeTabs } from './dashboards/stored-form';
import { decodeChart } from './data/definitions';
import { ChartNotes } from './data/chart-notes';
import { type DataRequest, KpiDataService } from './data/kpi-data.service';
import { getCalendarConfig } from './display/calendar';
import { getChartConfig } from './display/chart';
import { type FigureConfig, type MapConfig, getMapConfig, getMicroConfig } from './display/other-displays';
import { getNumberFormat } from './display/labels';
import { getMissionTable, isMissionTable } from './display/mission-table';
import { palette0 } from './display/palettes';
import { type TableConfig, getGridConfig } from './display/table';
import { getKpiClass } from './kpi-catalogue';
import type { ChartDefinition, KpiData, KpiDataRow } from './kpi-type';
import { MOST_POINTS, MOST_RECORDS } from './pipelines/latest';

/** A view of an outside service. */
export interface ViewConfig {
  url: string;
  showAs: 'chartio';
}
export interface PhotosConfig {
  photos: Photo[];
  photosCount: number;
}
/** What a card shows. Which kind it is depends on `showAs` in the definition. */
export type KpiConfig = (ChartOptions | TableConfig | MapConfig | FigureConfig | PhotosConfig | ViewConfig) & {
  /** A sentence that the user has to know to understand the chart. */
  note?: string;
};

/** A dashboard has the icon of its first chart. The icons are in the forms for charts, which otherwise load with the editor. */
export async function iconOf(tabs?: readonly DashboardTab[]): Promise<{ icon?: string }> {
  const kpiType = tabs?.[0]?.items?.[0]?.definition.kpiType;
  const forms = kpiType && (await import('./kpi-forms').catch(() => undefined));
  const icon = forms && forms.KPIS[kpiType]?.icon;
  return icon ? { icon } : {};
}

/** Turns definitions into charts, tables, maps and figures. */
@Injectable({ providedIn: 'root' })
export class ChartService {
  readonly palette0 = palette0;
  readonly getChartConfig = getChartConfig;
  readonly getKpiClass = getKpiClass;
  readonly decodeChart = decodeChart;
  private readonly broker = inject(BrokerService);
  private readonly procedures = inject(ProceduresService);
  private readonly coreConfig = inject(CoreConfigService);
  private readonly data = inject(KpiDataService);
  private readonly notes = inject(ChartNotes);

  /** Throws an error if the data can't be read. */
  async getKpiConfig(definition: ChartDefinition, request: DataRequest = {}): Promise<KpiConfig> {
    const { custom, chartConfig } = definition;
    if (custom) return parsed(custom);
    if (chartConfig) return chartConfig as KpiConfig;
    const view = await this.getView(definition);
    if (view) return view;
    const about = request.withNotes ? this.notes.aboutSources(definition) : undefined;
    const data = await this.data.getKpiFinalData(definition, request);
    const note = (await about) ?? noteOnLength(definition, data);
    return { ...this.getDisplay(definition, data), ...(note && { note }) };
  }

  /** Adds to the definition how the chart looks, and to which collection the records behind it belong. */
  prepare(definition: ChartDefinition): void {
    this.data.prepare(definition);
  }

  /** The ids of the records behind some points. */
  getPointKeys(definition: ChartDefinition, points: readonly Partial<KpiDataRow>[]): Promise<string[]> {
    return this.data.getPointKeys(definition, points);
  }

  /** The next reading of a chart asks the backend for its figures. */
  expire(definitionId?: string): void {
    this.data.expire(definitionId);
  }

  clone(definition: ChartDefinition): ChartDefinition {
    return deepCopy(definition);
  }

  /**
   * Stores only the given fields, so that other people's changes to the rest are kept. Returns the whole dashboard as it is then. With
   * `basedOn`, the `_lmt` of the dashboard that the user has seen, it fails with "DASHBOARDCHANGED" when others have saved it since.
   */
  saveDashboard(dashboard: Partial<Dashboard> & { basedOn?: Dashboard['_lmt'] }): Observable<Dashboard | null> {
    const { tabs } = dashboard;
    const saving = from(iconOf(tabs)).pipe(
      switchMap((icon) => {
        const stored = { ...dashboard, ...icon, ...(tabs && { tabs: encodeTabs(tabs) }) };
        return dashboard._id
          ? this.broker.patch('dashboards', stored).pipe(map(() => dashboard._id as string))
          : this.broker.create('dashboards', stored).pipe(map(({ _id }) => _id));
      }),
    );
    return saving.pipe(switchMap((id) => this.broker.getById<Dashboard>('dashboards', id)));
  }

  /** Stores a new dashboard that already has an id, so that sending it twice does not make two. */
  createDashboard(dashboard: Partial<Dashboard> & { _id: string }): Observable<Dashboard | null> {
    const tabs = encodeTabs(dashboard.tabs ?? []);
    const saving = from(iconOf(tabs)).pipe(
      switchMap((icon) => this.broker.createOrReplace('dashboards', { ...dashboard, ...icon, tabs })),
    );
    return saving.pipe(switchMap(() => this.broker.getById<Dashboard>('dashboards', dashboard._id)));
  }

  deleteDashboard(id: string): Observable<unknown> {
    return this.broker.delete('dashboards', id);
  }

  /** The address of a view at the outside service, as a page or as a PDF. It is valid for a few minutes. */
  getTableauUrl(path: string, asPdf = false): Observable<string> {
    return this.procedures.call('getTableauUrl', { path, asPdf, device: this.coreConfig.isWeb() ? 'desktop' : 'phone' });
  }

  private getDisplay(definition: ChartDefinition, data: KpiData): KpiConfig {
    if (isMissionTable(data)) return getMissionTable(definition, data);
    const rows = Array.isArray(data) ? data : [];
    switch (definition.showAs) {
      case 'map':
        return getMapConfig(definition, rows);
      case 'micro':
        return getMicroConfig(definition, data);
      case 'calendar':
        return getCalendarConfig(definition, rows);
      case 'grid':
        return getGridConfig(definition, rows);
      case 'carousel': {
        const { data: photos = [], count = 0 } = data as { data?: Photo[]; count?: number };
        return { photos, photosCount: count };
      }
      default:
        return getChartConfig(definition, rows);
    }
  }

  /** The address of an outside view: the one in the form or, for Tableau, a new one that is valid for a few minutes. */
  private async getView(definition: ChartDefinition): Promise<KpiConfig | undefined> {
    const { showAs, kpiFormValues: { provider, dashboardId, showAs: chosen } = {} } = definition;
    if (definition.kpiType === 'ChartIOKpi' && !dashboardId) {
      definition.showAs = 'chartio';
      return { url: '', showAs: 'chartio', note: translateKey('VIEWNOTCHOSEN') };
    }
    if (!dashboardId || ![showAs, chosen].includes('chartio')) return undefined;
    definition.showAs = 'chartio';
    const url = provider === 'Tableau' ? await firstValueFrom(this.getTableauUrl(dashboardId)) : wholeAddress(dashboardId);
    if (!url || !/^https?:\/\//i.test(url)) throw new Error(`This is no address of a page: ${url}`);
    return { url, showAs: 'chartio' };
  }
}

/** Tells the user if only the latest records are shown. Tables and maps with all of them would be too much for a phone. */
function noteOnLength({ kpiType }: ChartDefinition, data: KpiData): string | undefined {
  const most = MOST[kpiType ?? ''];
  const isCut = isMissionTable(data) ? data.isCut : Array.isArray(data) && data.length >= (most ?? Infinity);
  return most && isCut ? latestOnly(most) : undefined;
}

export const latestOnly = (most: number): string =>
  translateKey('LATESTRECORDSONLY', { count: getNumberFormat({ numberPrecision: 0 })(most) });

const MOST: Record<string, number | undefined> = {
  CampaignsPivotTableKpi: MOST_RECORDS,
  CampaignsMapKpi: MOST_RECORDS,
  CampaignsCorrelationDataKpi: MOST_POINTS,
};

function parsed(custom: string): ChartOptions {
  try {
    const options = JSON.parse(custom) as ChartOptions;
    return { ...options, series: Array.isArray(options.series) ? options.series : [] };
  } catch {
    return { series: [] };
  }
}
