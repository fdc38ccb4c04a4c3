/**
 * Shows the figures of a chart as a table, and stores how the user arranges it.
 *
 * @fires edited with the definition, which contains the new arrangement
 * @fires rowClick with the row, or with the records that it stands for
 */
import { html, nothing } from 'lit';
import { customElement, property, query } from 'lit/decorators.js';
import { createDebounced } from '@helpers/async';
import { getAtPath, isDeepEqual } from '@helpers/objects';
import { translateStoredText } from '@helpers/text';
import { translateKey } from '@helpers/texts';
import { baseStyles } from '@design-system/foundation/theme/base-styles';
import { css } from '@design-system/foundation/theme/css';
import { ZuxElement } from '@design-system/foundation/zux-element';
import type { GridState } from '@grid/table/grid-state';
import '@grid/table/zux-ag-grid';
import type { ZuxAgGridComponent } from '@grid/table/zux-ag-grid';
import type { FormField } from '@models/form-field';
import type { TableConfig, TableRow } from '../display/table';
import type { ChartDefinition } from '../kpi-type';
import { gridStateOf, storedState } from './table-state';

/** Milliseconds without a further change until the arrangement is reported. People usually change several things at once. */
const SETTLED = 1000;

@customElement('zux-pivot-table')
export class ZuxPivotTableComponent extends ZuxElement {
  static override styles = [
    baseStyles,
    css`
      :host {
        display: flex;
        flex: 1;
        width: 100%;
        height: 100%;
        min-height: 0;
      }
      zux-ag-grid {
        flex: 1;
        min-width: 0;
        height: 100%;
        border-radius: 0;
        box-shadow: none;
      }
    `,
  ];

  @property({ attribute: false }) config?: TableConfig | null;
  @property({ attribute: false }) definition: ChartDefinition = {};
  @property({ type: Boolean }) isFullScreen = false;
  @property() gridClass = '';
  @query('zux-ag-grid') private table?: ZuxAgGridComponent;
  private state?: GridState | null;
  private fields: FormField[] = [];
  private hasChanged = false;
  private readonly tellSoon = createDebounced(() => this.settle(), SETTLED);

  async exportCSV(fileName: string): Promise<void> {
    await this.table?.exportCSV(fileName);
  }

  async exportXLSX(fileName: string): Promise<void> {
    await this.table?.exportXLSX(fileName);
  }

  /** A picture of the visible rows, as a part of a larger SVG drawing. */
  async getSVG(width = 600, height = 400, x = 0, y = 0, margin = 0): Promise<string> {
    const { elementPicture } = await import('@design-system/charts/element-picture');
    return elementPicture(this, width, height, x, y, margin);
  }

  /** Shows or hides the panel in which columns are chosen. */
  toogleToolsPanel(): void {
    this.table?.toggleColumnsPanel();
  }

  /** Reports the changes since the last time. */
  settle(): void {
    const { hasChanged } = this;
    this.hasChanged = false;
    if (hasChanged) this.emit('edited', { ...this.definition });
  }

  /** Changes are also reported if the user leaves the page immediately. */
  override disconnectedCallback(): void {
    super.disconnectedCallback();
    this.settle();
  }

  protected override willUpdate(changed: Map<PropertyKey, unknown>): void {
    super.willUpdate(changed);
    if (!changed.has('config') && !changed.has('definition')) return;
    this.state = gridStateOf(this.definition, this.config?.groups);
    this.fields = this.named(this.config?.fields ?? []);
  }

  protected override render() {
    const { config, gridClass, state } = this;
    if (!config) return nothing;
    const isOfMissions = Boolean(config.groups);
    return html`
      <zux-ag-grid
        class=${gridClass}
        isComplete
        hasFilters
        .fields=${this.fields}
        .items=${config.items}
        .total=${config.items.length}
        .gridState=${state}
        ?hasTotal=${isOfMissions}
        ?hasView=${isOfMissions && this.isFullScreen}
        @recordsShown=${this.onShown}
        @gridStateChanged=${this.onArranged}
        @rowClicked=${this.onRow}
      ></zux-ag-grid>
    `;
  }

  /** The first column shows the groups, so their titles stand above it. */
  private named(fields: FormField[]): FormField[] {
    const groups = this.config?.groups ? (this.state?.groups ?? []) : [];
    const titles = groups.flatMap((id) => fields.find(({ name }) => name === id)?.title ?? []);
    const heading = titles.map((text) => translateStoredText(translateKey(text))).join(' · ');
    const [first, ...others] = fields;
    return heading ? [{ ...first, columnDefinition: { ...first.columnDefinition, heading } }, ...others] : fields;
  }

  private onArranged(event: CustomEvent<GridState>): void {
    event.stopPropagation();
    const { definition } = this;
    const stored = storedState(event.detail);
    if (Object.entries(stored).every(([name, value]) => isDeepEqual(getAtPath(definition, name), value))) return;
    Object.assign(definition, stored);
    this.hasChanged = true;
    this.tellSoon();
  }

  /** In a chart's table, a row contains the rows that were counted. In a table of missions, it is a mission itself. */
  private onRow(event: CustomEvent<TableRow>): void {
    event.stopPropagation();
    this.emit('rowClick', this.config?.groups ? [event.detail] : event.detail);
  }

  private onShown(event: CustomEvent<{ records: TableRow[]; title?: string }>): void {
    event.stopPropagation();
    const { records, title: name } = event.detail;
    if (records.length) this.emit('rowClick', { keys: records.map(({ _id }) => _id), name });
  }
}
