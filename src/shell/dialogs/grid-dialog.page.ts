/** A list in a dialog: to read, to choose records from it, or to describe records by a query. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, input, linkedSignal, output, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import type { EntityBase } from '@contract/wire';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import { compactList, isEmptyValue } from '@helpers/objects';
import { formatNumber } from '@helpers/format';
import type { ContextMenuButton } from '@design-system/foundation/overlays/overlay-options';
import type { WaitingScroll } from '@grid/state/grid-types';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-context-menu';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-avatar';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tag';
import '@forms/chrome/zux-form-footer';
import '@forms/inputs/zux-form-text-area';
import { AppGridComponent } from '../lists/app-grid.component';
import type { GridSettings, Row } from '../lists/grid-inputs';
import { BasePage, type TabChange } from '../pages/base.page';
import { CreateButtonComponent } from '../pages/create-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '../pages/page-header.component';
import type { EntityGridDialogOptions, GridDialogResult, GridDialogTab } from './grid-dialog.options';

@Component({
  selector: 'app-grid-dialog-page',
  imports: [AppGridComponent, CreateButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './grid-dialog.page.html',
  styleUrl: './grid-dialog.page.css',
})
export class GridDialogPage extends BasePage {
  readonly options = input<EntityGridDialogOptions>({});

  readonly selected = output<Row>();
  readonly emptyResults = output<boolean>();
  readonly tagsLoaded = output<unknown>();
  readonly calendarDateSelected = output<unknown>();
  readonly totalAvailable = output<number>();

  readonly grid = viewChild(AppGridComponent);
  protected readonly isWeb = this.coreConfig.isWeb();

  protected readonly tab = linkedSignal<GridDialogTab | undefined>(() => {
    const { tabs, selectedTabIndex = 0 } = this.options();
    return tabs?.[selectedTabIndex];
  });
  /** The settings of all tabs opened so far. A tab that lacks a setting keeps that of the tab before. */
  private readonly tabConfig = linkedSignal<GridDialogTab | undefined, NonNullable<GridDialogTab['updateConfig']>>({
    source: this.tab,
    computation: (tab, before) => ({ ...before?.value, ...definedOf(tab?.updateConfig) }),
  });
  /** How the list is displayed: the user can change stores to a map. */
  protected readonly displayType = linkedSignal(() => this.options().displayType);
  protected readonly extraText = linkedSignal(() => this.options().gridDialogExtraOptions?.extraTextAreaConfig?.text ?? '');

  protected readonly settings = computed<GridSettings>(() => {
    const options = this.options();
    const { items, initialSelectionQuery, returnQuery, hideSave, itemHandler, extraClass = '' } = options;
    const keep = this.tab()?.filterItemsFn;
    // Where records are chosen, a tap on a row chooses it.
    const forceSelect = options.forceSelect ?? !(hideSave || itemHandler);
    return {
      ...options,
      ...this.tabConfig(),
      items: items && keep ? items.filter(keep) : items,
      initialQuery: returnQuery ? reopened(initialSelectionQuery) : undefined,
      displayType: this.displayType(),
      isDialog: true,
      forceSelect,
      extraClass: `${extraClass} ${forceSelect ? 'force-select' : ''} dialog`.trim(),
    };
  });

  protected readonly extraActions = computed(() => {
    const actions = this.tabConfig().extraCreate ?? this.options().extraCreate ?? [];
    return actions.filter(({ isVisible }) => isVisible?.() ?? true);
  });

  /** Whether a plain record can be created. Lists with special ways to create one offer only these. */
  protected readonly canCreate = computed(() => {
    const { editable, showCreate } = this.options();
    return showCreate ?? (!!editable && !this.extraActions().length);
  });

  protected readonly isMap = computed(() => this.displayType() === 'card-map');

  protected get canShowMap(): boolean {
    const { showMapToggle = this.isWeb } = this.options();
    return showMapToggle && !!this.grid()?.isGeoLocEntity;
  }

  protected readonly exchange: ContextMenuButton[] = [
    { text: this.translate.get('IMPORT'), icon: 'import', handler: () => this.onImport() },
    {
      text: this.translate.get('EXPORT'),
      icon: 'export',
      subMenu: [
        { text: this.translate.get('EXCEL'), icon: 'file-excel', handler: () => this.onExport('xlsx') },
        { text: this.translate.get('CSV'), icon: 'file-csv', handler: () => this.onExport('csv') },
      ],
    },
  ];

  protected get title(): string {
    const { title = '', titlePrefix = '', hideTotal, keepSelection } = this.options();
    // On the web the list itself shows its number of rows.
    const total = (!this.isWeb && !hideTotal && !keepSelection && this.grid()?.total) || 0;
    const text = `${titlePrefix} ${title && this.translate.get(title)}`.trim();
    return total > 0 ? `${text} - ${formatNumber(total)}` : text;
  }

  /** The number of chosen rows, where a tag shows it; otherwise 0. */
  protected get tickedCount(): number {
    const { multiple, keepSelection, hideTotal } = this.options();
    return multiple && keepSelection && !hideTotal && this.isManualSelection() ? this.getTotalSelected() : 0;
  }

  getTotalSelected(): number {
    return this.grid()?.getTotalSelected() ?? 0;
  }

  isManualSelection(): boolean {
    return this.grid()?.isManualSelection() ?? false;
  }

  canSave(): boolean {
    const grid = this.grid();
    return !!grid && (!this.options().required || grid.hasSelection);
  }

  async onSave(): Promise<void> {
    const grid = this.grid();
    if (!grid || !this.canSave()) return;
    if (!this.options().returnQuery) return this.closeModal(grid.selection);
    this.setLoading(true);
    try {
      const result = await grid.getGridQuery();
      const total = await grid.countSelected().catch(() => 0);
      await this.closeModal({ ...result, total } satisfies GridDialogResult);
    } finally {
      this.setLoading(false);
    }
  }

  async onCancel(): Promise<void> {
    const { closeHandler } = this.options();
    if (closeHandler) return void closeHandler();
    return this.isModal() ? this.modalElement?.closeModal() : this.onCloseQuickview();
  }

  /** Asked by the modal before it closes: a text, and many ticks, would be lost. */
  isDirty(): boolean {
    const { hideSave, gridDialogExtraOptions: extra } = this.options();
    const isChoice = !hideSave || !!extra?.footerActions?.length;
    const isWritten = this.extraText() !== (extra?.extraTextAreaConfig?.text ?? '');
    return isWritten || (isChoice && this.grid()?.gridEl.choosing.isLaborious === true);
  }

  protected onSelected(item: Row): void {
    this.selected.emit(item);
    const { closeOnSelection, collectionName, itemHandler } = this.options();
    if (isEmptyValue(item)) return;
    if (closeOnSelection) return void this.closeModal(item);
    // In a list that is only read, a tap on a row opens the record. Other lists open it themselves.
    const { forceSelect, multiple, editable } = this.settings();
    if (!forceSelect && !multiple && !editable && !itemHandler && collectionName && this.utils.openerOf(collectionName))
      void this.utils.showEntityDetailById(collectionName, (item as EntityBase)._id, item);
  }

  override onTabSelected({ detail }: TabChange): void {
    const tab = this.options().tabs?.[detail?.nextIndex];
    if (tab) this.tab.set(tab);
  }

  async onCreate(event?: Event): Promise<void> {
    await this.grid()?.onCreate(event);
  }

  async onExport(format: 'xlsx' | 'csv'): Promise<void> {
    await this.grid()?.doExport(format);
  }

  async onImport(): Promise<void> {
    const { collectionName, importUrl } = this.options();
    await this.utils.importIntoList({ collectionName, importUrl });
  }

  onToggleMode(): void {
    this.displayType.set(this.isMap() ? 'card-list' : 'card-map');
  }

  /** Adds existing records, which the user chooses in another list. It opens again with his choice when they were not added. */
  async onAdd(initialSelectionQuery?: GridDialogResult): Promise<void> {
    const { addText = 'ZUVEXAADD', addFilters: filters, addFn, collectionName } = this.options();
    const picked = await this.utils.showEntityGrid({
      initialSelectionQuery,
      title: addText,
      collectionName,
      filters,
      showSearch: true,
      returnQuery: true,
      multiple: true,
      keepSelection: true,
      forceSelect: true,
      showSelectAll: true,
      required: true,
    });
    const chosen = (picked?.data ?? {}) as GridDialogResult;
    const grid = this.grid();
    if (chosen.query && grid && (await addFn?.(chosen.query, grid)) === false) await this.onAdd(chosen);
  }

  /**
   * For the actions below the list: does something with what was chosen, and closes the dialog without a result. After a
   * failure it stays open with all that was entered, and the answer is false.
   */
  async closeCurrentModal(act: (selection: Row, text: string) => Promise<unknown>): Promise<boolean> {
    const selection = await this.grid()?.gridEl.getGridSelection();
    const isDone = await this.busy(() => act(selection, this.extraText()).then(() => true));
    if (isDone) await this.closeModal();
    return !!isDone;
  }

  showExtraCreate(): boolean {
    return this.extraActions().length > 0;
  }

  shouldShowMore(): boolean {
    return this.extraActions().some(({ disabled }) => !disabled);
  }

  protected onShowMore(event: Event): void {
    const buttons = this.extraActions()
      .filter(({ disabled }) => !disabled)
      .map(({ text, cssClass, color, handler }) => ({ text: this.translate.get(text), cssClass, color, handler }));
    void this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  protected getFooterButtons() {
    const { footerActions = [] } = this.options().gridDialogExtraOptions ?? {};
    return footerActions
      .filter(({ isVisible }) => isVisible?.() ?? true)
      .map((action) => ({
        text: action.text(),
        color: action.color?.(),
        disabled: this.isLoading() || !!action.isDisabled?.(undefined, { getSelection: () => this.grid()?.selection }),
        handler: () => action.handler(undefined, this),
      }));
  }

  protected async onPull(event: Event): Promise<void> {
    const refresher = event.target as WaitingScroll & HTMLElement;
    await this.grid()?.pullToRefresh(refresher);
  }
}

/** The members with a value, so that a tab without a setting does not remove it. */
const definedOf = <T extends object>(record?: T): Partial<T> =>
  Object.fromEntries(Object.entries(record ?? {}).filter(([, value]) => value !== undefined)) as Partial<T>;

/** Restores a choice. In older results the ids stand only in the query. */
function reopened(result?: GridDialogResult | null): GridDialogResult | undefined {
  if (!result || isEmptyValue(result.query)) return result ? { ...result, mode: undefined } : undefined;
  const { where = {} } = result.query ?? {};
  const idsOf = (operator: 'inq' | 'nin'): string[] | undefined =>
    [where, ...compactList(where['and'] as object[])]
      .map((part) => (part as { _id?: Record<string, string[]> })._id?.[operator])
      .find(Array.isArray);
  return {
    ...result,
    selectiondIds: result.selectiondIds?.length ? result.selectiondIds : idsOf('inq'),
    selectionRemovedIds: result.selectionRemovedIds?.length ? result.selectionRemovedIds : idsOf('nin'),
  };
}
