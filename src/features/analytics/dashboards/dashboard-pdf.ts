/** Prints a dashboard. Its charts are drawn apart from the page, so that none of them has to be visible. */
import { Injectable, inject } from '@angular/core';
import type { DrawingsRequest } from '@contract/prints';
import { RequestService, succeeded } from '@core/data/request.service';
import { LogService } from '@core/services/log.service';
import { ConfigService } from '@core/services/config.service';
import { type ChartOptions, isChartEmpty } from '@design-system/charts/chart-options';
import { chartPicture } from '@design-system/charts/chart-pictures';
import { type ChartTable, chartTable } from '@design-system/charts/chart-table';
import { translateStoredText } from '@helpers/text';
import { textWidth } from '@helpers/text-width';
import { translateKey } from '@helpers/texts';
import { formatNumber } from '@helpers/format';
import { type TableColumn, createColumnDefs } from '@grid/table/columns';
import { groupsSheetOf, sheetOf } from '@grid/table/sheet';
import { periodOf, prepareCard } from '@kpis/card-controls';
import { ChartService, type PhotosConfig } from '@kpis/chart.service';
import type { Asker } from '@kpis/data/query-queue';
import type { TableConfig } from '@kpis/display/table';
import { gridStateOf } from '@kpis/elements/table-state';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { DashboardTab } from '@models/dashboard.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { mapPicture, photosPicture, within, write } from './pdf-pictures';
import { placesOf } from './places';

/** The size of a page, in the units of the drawing. */
const [WIDTH, HEIGHT] = [1200, 800];
const BAND = 60;
const TWO_COLUMNS = 'DASHBOARDPDFTWOCOLUMNS';
/** The heights of a line and of the head of a table. Only as many lines are printed as fit. */
const [LINE, HEAD] = [26, 70];

interface Part {
  width: number;
  height: number;
  draw(): Promise<string>;
}

const titleOf = (text = ''): string => translateStoredText(translateKey(text));
/** As much of a text as its column has room for. */
function fitting(text: string, room: number, isBold: boolean): string {
  const widthOf = (part: string): number => textWidth(part, `${isBold ? 700 : 400} 14px Lato, sans-serif`);
  if (widthOf(text) <= room) return text;
  let end = text.length;
  while (end && widthOf(`${text.slice(0, end).trimEnd()}…`) > room) end--;
  return `${text.slice(0, end).trimEnd()}…`;
}
const box = (width: number, height: number, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;
const empty = (width: number, height: number): string =>
  `<rect width="${width}" height="${height}" fill="#FFFFFF" stroke="#ccc"/>`;
/** The heading of a chart, with the period that it covers: on paper, nothing else shows that. */
const headingOf = (definition: ChartDefinition): string =>
  [titleOf(definition.title), periodOf(definition)].filter(Boolean).join(' · ');
const named = (definition: ChartDefinition, width: number, height: number): string =>
  empty(width, height) + write(fitting(headingOf(definition), width - 32, true), 16, 28, 'font-weight="700"');
const PATIENCE = 40_000;
/** Maps and photos take longer to load, so charts ask for their figures after them. */
const AFTER_PICTURES: Asker = { isInSight: () => false, isGone: () => false };

/** The table of a chart of missions: its groups with their figures, or the latest missions. */
function missionsTable(definition: ChartDefinition, { fields, items, groups: usual }: TableConfig): ChartTable {
  const columns = createColumnDefs(fields);
  const { groups = [], figures = {}, columns: stored = [] } = gridStateOf(definition, usual) ?? {};
  const hidden = new Map(stored.map(({ colId, hide }) => [colId, hide]));
  const isShown = ({ id, hide }: TableColumn): boolean => groups.includes(id) || !(hidden.get(id) ?? hide);
  const sheet = groups.length
    ? groupsSheetOf(columns.filter(isShown), items, { groups, figures })
    : sheetOf(columns.filter(isShown), items);
  const write = (value: unknown): string => (typeof value === 'number' ? formatNumber(value) : String(value ?? ''));
  return {
    headers: sheet.columns.map(({ name, title }) => title ?? name),
    rows: sheet.data.map((row) => sheet.columns.map(({ name }) => write(row[name]))),
  };
}

@Injectable({ providedIn: 'root' })
export class DashboardPdf {
  private readonly charts = inject(ChartService);
  private readonly config = inject(ConfigService);
  private readonly rq = inject(RequestService);
  private readonly utils = inject(UtilsService);
  private readonly log = inject(LogService);

  async export(title: string, tabs: readonly DashboardTab[], shown: number): Promise<void> {
    const answer = await this.utils.showFormDynamic({
      data: { type: TWO_COLUMNS },
      options: {
        collectionName: 'DashboardPdfOptions',
        title: 'ZUVEXAPDF',
        saveText: 'DOWNLOAD',
        showSaveAsFooter: true,
        noTenant: true,
      },
    });
    if (!answer?.data) return;
    const { type, allTabs } = answer.data;
    await this.utils.whileLoading(async () => {
      const chosen = allTabs ? tabs : [tabs[shown]];
      const pages = await Promise.all(chosen.map((tab) => this.pagesOf(tab, type === TWO_COLUMNS ? 2 : 1)));
      const svg = pages.flat();
      const body: DrawingsRequest = { filename: title, svg };
      const printed = await firstValueFrom(this.rq.post<{ publicUrl: string }>({ url: this.config.chartExportUrl, body }));
      await this.rq.downloadFile(`${title}.pdf`, 'application/pdf', succeeded(printed).publicUrl);
    });
  }

  /** The pages of a tab. A row of charts is never cut by the end of a page. */
  private async pagesOf({ title, items }: DashboardTab, columns: number): Promise<string[]> {
    const places = new Map(placesOf(items ?? []).map(({ id, x, y }) => [id, [y, x]]));
    const placeOf = ({ definition }: { definition: ChartDefinition }): number[] => places.get(definition._id ?? '') ?? [0, 0];
    const inOrder = [...(items ?? [])].sort(
      (one, other) => placeOf(one)[0] - placeOf(other)[0] || placeOf(one)[1] - placeOf(other)[1],
    );
    const size = { width: WIDTH / columns, height: (HEIGHT - BAND) / columns };
    const parts = [this.band(titleOf(title)), ...inOrder.map(({ definition }) => this.partOf(definition, size))];
    // All charts ask for their figures at the same time.
    const drawings = await Promise.all(parts.map((part) => part.draw()));
    const pages: string[] = [];
    let [content, x, y, row] = ['', 0, 0, 0];
    for (const [at, part] of parts.entries()) {
      if (x + part.width > WIDTH) [x, y, row] = [0, y + row, 0];
      if (y + part.height > HEIGHT) {
        pages.push(box(WIDTH, HEIGHT, content));
        [content, x, y, row] = ['', 0, 0, 0];
      }
      content += drawings[at].replace('<svg ', `<svg x="${x}" y="${y}" `);
      x += part.width;
      row = Math.max(row, part.height);
    }
    return [...pages, box(WIDTH, HEIGHT, content)];
  }

  private band(title: string): Part {
    const text = write(title, 0, 38, 'style="font-size:22px;font-weight:900"');
    return { width: WIDTH, height: BAND, draw: async () => box(WIDTH, BAND, text) };
  }

  private partOf(definition: ChartDefinition, { width, height }: { width: number; height: number }): Part {
    if (definition.type === 'header') return this.band(titleOf(definition.title));
    return { width, height, draw: () => this.drawOrTell(definition, width - 12, height - 12) };
  }

  /** Draws a chart, or says that it failed: the others are still printed. */
  private async drawOrTell(definition: ChartDefinition, width: number, height: number): Promise<string> {
    try {
      return await within(this.draw(definition, width, height), PATIENCE);
    } catch (error) {
      this.log.error(`"${definition.title}" is missing on paper.`, error);
      const text = write(translateKey('CHARTNOTAVAILABLE'), 16, HEAD);
      return box(width, height, named(definition, width, height) + text);
    }
  }

  /** Draws a chart. For pages of other services, only the title is printed. */
  private async draw(definition: ChartDefinition, width: number, height: number): Promise<string> {
    // On paper, nobody could tell figures of some minutes ago from new ones.
    this.charts.expire(definition._id ?? '');
    // The kind of the chart decides how it is shown.
    this.charts.prepare(definition);
    // Like its card, which may never have been shown: without a chosen period it covers a year.
    prepareCard(definition);
    const { showAs = 'chart', kpiType } = definition;
    const frame = named(definition, width, height);
    if (showAs === 'chartio' || kpiType === 'ChartIOKpi') return box(width, height, frame);
    if (showAs === 'map' || showAs === 'carousel' || kpiType === 'MissionPhotosKpi') {
      const config = await this.charts.getKpiConfig(definition);
      const area = { x: 16, y: HEAD - 20, width: width - 32, height: height - HEAD };
      const isMap = 'markers' in config;
      const picture = isMap ? await mapPicture(config, area) : await photosPicture(config as PhotosConfig, area);
      return box(width, height, frame + picture);
    }
    const isTable = showAs === 'grid';
    const shown = isTable
      ? { ...definition, kpiFormValues: { ...definition.kpiFormValues, showAs: 'chart' }, showAs: 'chart' }
      : definition;
    const config = await this.charts.getKpiConfig(shown, { asker: AFTER_PICTURES });
    if (showAs === 'micro') {
      const { value, title } = config as { value: string; title: string };
      return box(
        width,
        height,
        empty(width, height) + write(value, 16, 60, 'style="font-size:36px;font-weight:900"') + write(title, 16, 90),
      );
    }
    if (!('items' in config) && isChartEmpty(config as ChartOptions)) {
      return box(width, height, frame + write(translateKey('NOFIGURES'), 16, HEAD));
    }
    if (!isTable) return chartPicture(config as ChartOptions, headingOf(definition), width, height);
    const { headers, rows } = 'items' in config ? missionsTable(definition, config) : chartTable(config as ChartOptions);
    const room = Math.floor((height - HEAD) / LINE);
    // When not all rows fit, the last line says how many are missing.
    const shownRows = rows.length > room ? rows.slice(0, room - 1) : rows;
    const left = rows.length - shownRows.length;
    const lines = [headers, ...shownRows, ...(left ? [[translateKey('ANDSOMANYMORE', { smart_count: left })]] : [])];
    const column = (width - 32) / (headers.length + 1);
    // The first column is twice as wide, as it has the names.
    const cells = lines.flatMap((cells, line) =>
      cells.map((cell, at) => {
        const text = fitting(String(cell ?? ''), cells.length > 1 ? (at ? column : 2 * column) - 12 : Infinity, !line);
        return write(text, at ? 16 + column * (at + 1) : 16, HEAD + line * LINE, line ? '' : 'font-weight="700"');
      }),
    );
    return box(width, height, frame + cells.join(''));
  }
}
