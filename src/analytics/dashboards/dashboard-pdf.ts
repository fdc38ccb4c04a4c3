/** A dashboard on paper. Its charts are drawn away from the page, so none of them has to be in sight. */
import { Injectable, inject } from '@angular/core';
import type { DrawingsRequest } from '@contract/prints';
import { RequestService, succeeded } from '@core/data/request.service';
import { ConfigService } from '@core/services/config.service';
import type { ChartOptions } from '@design-system/charts/chart-options';
import { chartPicture } from '@design-system/charts/chart-pictures';
import { type ChartTable, chartTable } from '@design-system/charts/chart-table';
import { escapeMarkup } from '@design-system/foundation/helpers/markup';
import { translateStoredText } from '@design-system/foundation/helpers/text';
import { translateKey } from '@design-system/foundation/helpers/texts';
import { numberText } from '@grid/table/cell-texts';
import { type TableColumn, createColumnDefs } from '@grid/table/columns';
import { groupsSheetOf, sheetOf } from '@grid/table/sheet';
import { ChartService } from '@kpis/chart.service';
import type { TableConfig } from '@kpis/display/table';
import { gridStateOf } from '@kpis/elements/table-state';
import type { ChartDefinition } from '@kpis/kpi-type';
import type { DashboardTab } from '@models/dashboard.model';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { placesOf } from './places';

/** Of a page, in the units of the drawing. */
const [WIDTH, HEIGHT] = [1200, 800];
const BAND = 60;
const TWO_COLUMNS = 'DASHBOARDPDFTWOCOLUMNS';
/** Of a table as much is printed as fits. */
const [LINE, HEAD] = [26, 70];

interface Part {
  width: number;
  height: number;
  draw(): Promise<string>;
}

const titleOf = (text = ''): string => translateStoredText(translateKey(text));
const write = (text: unknown, x: number, y: number, look = ''): string =>
  `<text x="${x}" y="${y}" font-family="Lato, sans-serif" font-size="14" ${look}>${escapeMarkup(String(text ?? ''))}</text>`;
const box = (width: number, height: number, content: string): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;
const FRAME = 'fill="#FFFFFF" stroke="#ccc"';

/** Its groups with their figures, or the latest missions. */
function missionsTable(definition: ChartDefinition, { fields, items, groups: usual }: TableConfig): ChartTable {
  const columns = createColumnDefs(fields);
  const { groups = [], figures = {}, columns: stored = [] } = gridStateOf(definition, usual) ?? {};
  const hidden = new Map(stored.map(({ colId, hide }) => [colId, hide]));
  const isShown = ({ id, hide }: TableColumn): boolean => groups.includes(id) || !(hidden.get(id) ?? hide);
  const sheet = groups.length
    ? groupsSheetOf(columns.filter(isShown), items, { groups, figures })
    : sheetOf(columns.filter(isShown), items);
  const write = (value: unknown): string => (typeof value === 'number' ? numberText(value) : String(value ?? ''));
  return {
    headers: sheet.columns.map(({ name, title }) => title ?? name),
    rows: sheet.data.map((row) => sheet.columns.map(({ name }) => write(row[name]))),
  };
}

/** Of a card that the page shows. */
export type PictureOf = (
  id: string | undefined,
  ...place: [width: number, height: number, x: number, y: number]
) => Promise<string | undefined>;

@Injectable({ providedIn: 'root' })
export class DashboardPdf {
  private readonly charts = inject(ChartService);
  private readonly config = inject(ConfigService);
  private readonly rq = inject(RequestService);
  private readonly utils = inject(UtilsService);
  private pictureOf: PictureOf = async () => '';

  async export(title: string, tabs: readonly DashboardTab[], shown: number, pictureOf: PictureOf): Promise<void> {
    this.pictureOf = pictureOf;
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
    this.utils.loading$.emit(true);
    try {
      const svg: string[] = [];
      for (const tab of allTabs ? tabs : [tabs[shown]]) svg.push(...(await this.pagesOf(tab, type === TWO_COLUMNS ? 2 : 1)));
      const body: DrawingsRequest = { filename: title, svg };
      const printed = await firstValueFrom(this.rq.post<{ publicUrl: string }>({ url: this.config.chartExportUrl, body }));
      await this.rq.downloadFile(`${title}.pdf`, 'application/pdf', succeeded(printed).publicUrl);
    } finally {
      this.utils.loading$.emit(false);
    }
  }

  /** Rows of charts are never cut. */
  private async pagesOf({ title, items }: DashboardTab, columns: number): Promise<string[]> {
    const places = new Map(placesOf(items ?? []).map(({ id, x, y }) => [id, [y, x]]));
    const placeOf = ({ definition }: { definition: ChartDefinition }): number[] => places.get(definition._id ?? '') ?? [0, 0];
    const inOrder = [...(items ?? [])].sort(
      (one, other) => placeOf(one)[0] - placeOf(other)[0] || placeOf(one)[1] - placeOf(other)[1],
    );
    const size = { width: WIDTH / columns, height: (HEIGHT - BAND) / columns };
    const parts = [this.band(titleOf(title)), ...inOrder.map(({ definition }) => this.partOf(definition, size))];
    const pages: string[] = [];
    let [content, x, y, row] = ['', 0, 0, 0];
    for (const part of parts) {
      if (x + part.width > WIDTH) [x, y, row] = [0, y + row, 0];
      if (y + part.height > HEIGHT) {
        pages.push(box(WIDTH, HEIGHT, content));
        [content, x, y, row] = ['', 0, 0, 0];
      }
      content += (await part.draw()).replace('<svg ', `<svg x="${x}" y="${y}" `);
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
    return { width, height, draw: () => this.draw(definition, width - 12, height - 12) };
  }

  /** Maps and photos are pictured where the page shows them; what is framed stands there with its title. */
  private async draw(definition: ChartDefinition, width: number, height: number): Promise<string> {
    const { showAs = 'chart' } = definition;
    const frame = `<rect width="${width}" height="${height}" ${FRAME}/>`;
    const named = frame + write(titleOf(definition.title), 16, 28, 'font-weight="700"');
    if (showAs === 'chartio') return box(width, height, named);
    if (showAs === 'map' || showAs === 'carousel') {
      const picture = await this.pictureOf(definition._id, width - 32, height - HEAD, 16, HEAD - 20);
      return box(width, height, named + (picture ?? ''));
    }
    const isTable = showAs === 'grid';
    const shown = isTable
      ? { ...definition, kpiFormValues: { ...definition.kpiFormValues, showAs: 'chart' }, showAs: 'chart' }
      : definition;
    const config = await this.charts.getKpiConfig(shown);
    if (showAs === 'micro') {
      const { value, title } = config as { value: string; title: string };
      return box(width, height, frame + write(value, 16, 60, 'style="font-size:36px;font-weight:900"') + write(title, 16, 90));
    }
    if (!isTable) return chartPicture(config as ChartOptions, titleOf(definition.title), width, height);
    const { headers, rows } = 'items' in config ? missionsTable(definition, config) : chartTable(config as ChartOptions);
    const lines = [headers, ...rows.slice(0, Math.floor((height - HEAD) / LINE))];
    const column = (width - 32) / (headers.length + 1);
    const cells = lines.flatMap((cells, line) =>
      cells.map((cell, at) => write(cell, at ? 16 + column * (at + 1) : 16, HEAD + line * LINE, line ? '' : 'font-weight="700"')),
    );
    return box(width, height, named + cells.join(''));
  }
}
