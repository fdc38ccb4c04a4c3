/** The datasets of the tenant, and the rows of one of them. */
import { CUSTOM_ELEMENTS_SCHEMA, Component, type OnInit, computed, inject, input, signal, viewChild } from '@angular/core';
import { CustomModelsService, datasetFiles } from '@core/services/custom-models.service';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import { menuEntry } from '@helpers/actions';
import { getSlideFields } from '@helpers/conditions/field-value';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import { escapeMarkup } from '@helpers/markup';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-tooltip';
import type { ColumnMenuBuilder } from '@grid/table/column-head';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import { ModelRegistry } from '@models';
import type { CustomModel } from '@models/custom-model.model';
import { customModelDisplayTypes } from '@models/form-definition/display-types';
import type { FormField } from '@models/form-field';
import { getFieldIcon } from '@models/shared/field-catalogue';
import { NotAcceptable } from '@shell/dialogs/form-then-save';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { followDeleted } from '@shell/lists/deleted-records';
import type { GridSettings } from '@shell/lists/grid-inputs';
import { BasePage } from '@shell/pages/base.page';
import { FullscreenButtonComponent } from '@shell/pages/fullscreen-button.component';
import '@design-system/foundation/components/zux-icon-button';
import { lateCode } from '@shell/pages/late-code';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { DatasetExchange } from './dataset-exchange.service';

type Pages = { items: FormField[] }[];
type Draft = Partial<CustomModel> & { document?: File | File[] | null };

const SHEETS = ['csv', 'xls', 'xlsx'];

@Component({
  selector: 'app-dataset-page',
  host: { class: 'page', style: '--page-edge: var(--spacing-24)' },
  imports: [AppFormDynamicComponent, AppGridComponent, FullscreenButtonComponent, PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './dataset.page.html',
  styles: `
    .bar {
      display: flex;
      align-items: center;
      padding-inline: var(--spacing-24) var(--spacing-16);
      background: var(--surface);
    }
    .bar > zux-tabs {
      flex: 1;
    }
    .chooser {
      display: block;
      width: 16rem;
      margin-inline-start: var(--spacing-08);
    }
  `,
})
export class AppDatasetPageComponent extends BasePage implements OnInit {
  readonly hideHeader = input(false);
  /**
   * Goes into the filters of the list and of the chooser, and beforeCreateFn writes it to a new
   * dataset. When it is unset, the draft gets no such key.
   */
  readonly customAppRef = input<string>();

  protected readonly hasForm = lateCode(() => import('@forms/app/app-form-dynamic'));
  protected readonly selectedCustomModel = signal<CustomModel | undefined>(undefined);
  /**
   * Fields can stand in the slides or directly in the dataset, and one in either place is enough.
   * Without a chosen dataset the result is false.
   */
  protected readonly hasFields = computed(() => {
    const { slides, fields } = this.selectedCustomModel() ?? {};
    return getSlideFields(slides).length > 0 || !!fields?.length;
  });
  protected readonly isManaging = computed(() => this.selectedTab()?.value === 'manage');
  /**
   * Switches the grid between the list of datasets and the rows of the chosen one. The function
   * runs only when the value is read, so it can use datasetSettings although that is initialised
   * further down.
   */
  protected readonly selectedGridConfig = computed<GridSettings>(() =>
    this.isManaging()
      ? { ...this.datasetSettings, filters: this.datasets.getInventoryFilters(this.customAppRef()) }
      : this.itemSettings(this.selectedCustomModel()),
  );
  /**
   * Depends on the chosen dataset, so the form follows when a dataset is opened from the list.
   */
  protected readonly chooser = computed(() => ({
    data: { customModel: this.selectedCustomModel() },
    scrollable: false,
    focusForm: false,
    extraClass: 'inline-row',
    formDefinition: [
      {
        name: 'customModel',
        type: FormFieldType.autocomplete,
        collectionName: 'custommodels',
        placeholder: 'SELECTDATASET',
        clearable: false,
        hideLabel: true,
        filters: this.datasets.getInventoryFilters(this.customAppRef()),
      },
    ],
  }));

  private readonly datasets = inject(CustomModelsService);
  private readonly exchange = inject(DatasetExchange);
  private readonly grid = viewChild.required(AppGridComponent);
  /** The spreadsheet that the user has chosen for a new dataset. */
  private currentDocument?: File;
  /**
   * Set by beforeCreateFn and cleared by beforeUpsertFn. While it is true, withSheet adds the
   * upload field.
   */
  private isCreating = false;

  /**
   * Initialisers run in the order of declaration, so the injected datasets must stay above this
   * object. Its hooks pass data on through the page: currentDocument carries the file from
   * beforeSaveFn to onCreate.
   */
  private readonly datasetSettings: GridSettings = {
    mainColumnHeader: 'DATASET',
    collectionName: 'custommodels',
    displayType: 'card-list',
    editable: true,
    forceSelect: true,
    showFilters: true,
    showSearch: true,
    hideTags: true,
    deleteConfirm: 'DELETEDATASETCONFIRM',
    emptyState: 'inventory',
    emptyStateDescription: 'DATASETEMPTY',
    sorts: this.datasets.getInventorySorts(),
    advancedFiltersFields: this.datasets.getInventoryAdvancedFiltersFields(),
    hiddenFields: ['extends', 'allowInventory'],
    secondaryActions: [
      this.action('DESIGN', 'form', (dataset) => this.onDesign(dataset)),
      this.action('APPEARANCE', 'eye', (dataset) => this.onAppearance(dataset)),
      this.action('IMPORTFIELDS', 'upload', (dataset) => this.onImportFields(dataset)),
      this.action('EXPORTFIELDS', 'download', (dataset) => this.exchange.exportFields(dataset)),
    ],
    slidesTransform: (pages: Pages) => this.withSheet(pages),
    beforeCreateFn: (data: Draft) => {
      this.isCreating = true;
      const customAppRef = this.customAppRef();
      // An empty list counts as no group, because its length is 0, and the creation groups of the
      // session take its place.
      const group = data.group?.length ? data.group : this.session.getCreationGroups();
      return { ...data, group, ...(customAppRef && { customAppRef }) };
    },
    beforeUpsertFn: (dataset: CustomModel) => {
      this.isCreating = false;
      return dataset;
    },
    // Separates the file from the draft, so that it does not become part of the saved dataset. A
    // dataset without a name gets a generated one.
    beforeSaveFn: ({ document, ...dataset }: Draft, source?: Draft) => {
      const name = dataset.name || generateUniqueId();
      // A name that the registry already has is refused, unless the source has an _ect. The name
      // ends up in a message, hence the escaping.
      if (!source?._ect && ModelRegistry.hasModel(name))
        throw new NotAcceptable(this.translate.get('CUSTOMMODELNAMEERROR', { name: escapeMarkup(name) }));
      // Brings all forms of the value down to one file or undefined: null becomes an empty list, a
      // single file a list of one, and of several files the first is taken. Each save overwrites
      // the file of the one before.
      this.currentDocument = [document ?? []].flat()[0];
      return { ...dataset, name };
    },
    // The tab “Data” shows the same dataset.
    afterUpsertFn: (saved: CustomModel) => {
      // Merged rather than replaced, so that properties missing from the saved record keep their
      // known values.
      if (saved._id === this.selectedCustomModel()?._id) this.selectedCustomModel.update((known) => ({ ...known, ...saved }));
    },
    ...followDeleted('custommodels', this.broker, (gone) => {
      // Without this the data tab would go on showing a dataset that is gone. With undefined,
      // itemSettings asks the user to choose one.
      if (gone.some(({ _id }) => _id === this.selectedCustomModel()?._id)) this.selectedCustomModel.set(undefined);
      return this.datasets.forget(gone);
    }),
  };

  override ngOnInit(): void {
    super.ngOnInit();
    // isManaging compares the selected tab with 'manage', and setActiveTab is called with both
    // values, so they must change together.
    this.tabs.set([
      { title: this.translate.get('MANAGE'), value: 'manage' },
      { title: this.translate.get('ZUVEXADATA'), value: 'data' },
    ]);
    this.initSelectedTab();
  }

  /**
   * On the data tab this adds a row through the grid. On the manage tab it creates a dataset and
   * then continues with the chosen spreadsheet or, without one, with the form creator.
   */
  protected async onCreate(event: Event): Promise<void> {
    if (!this.isManaging()) return void (await this.grid().onCreate(event));
    const start = { allowInventory: true, preventAutonaming: true };
    const dataset = (await this.grid().onCreate(event, start, 'CREATENEWDATASET')) as CustomModel | undefined;
    if (!dataset) return;
    // The file is copied and the field emptied before the import starts, so that it cannot be used
    // for a second dataset.
    const { currentDocument } = this;
    this.currentDocument = undefined;
    if (currentDocument) return this.onImportDataset(dataset, currentDocument);
    await this.onDesign(dataset);
  }

  /**
   * Only on the manage tab is a selected row a dataset. On the data tab it is a record, which must
   * not replace the chosen dataset.
   */
  protected onSelected(row: CustomModel | undefined): void {
    if (this.isManaging()) void this.onDatasetSelect(row);
  }

  protected async onDatasetSelect(dataset?: CustomModel): Promise<void> {
    if (!dataset?._id) return;
    // Somebody else may have made or changed it since this client has read the datasets.
    await this.datasets.registerListed(dataset);
    // The dataset is set before the tab changes, so that the data tab starts with the right
    // settings.
    this.selectedCustomModel.set(dataset);
    if (this.isManaging()) this.setActiveTab('data');
  }

  /**
   * Compares ids, since the form may hand over another object for the same dataset. Choosing the
   * open one again, or nothing while nothing is open, does no work.
   */
  protected onCustomModelSelected({ customModel }: { customModel?: CustomModel }): void {
    if (!this.isManaging() && customModel?._id !== this.selectedCustomModel()?._id) void this.onDatasetSelect(customModel);
  }

  protected async onShowMore(event: Event): Promise<void> {
    const dataset = this.selectedCustomModel();
    if (!dataset) return;
    // Wraps an action so that the page goes to the manage tab first. takeIn updates the list in
    // the grid only while that tab is active.
    const managing = (act: (dataset: CustomModel) => unknown) => () => {
      this.setActiveTab('manage');
      return act(dataset);
    };
    const files = [
      menuEntry('EXCEL', 'file-excel', () => this.grid().doExport('xlsx')),
      menuEntry('CSV', 'file-csv', () => this.grid().doExport('csv')),
    ];
    const buttons = [
      menuEntry(
        'DESIGN',
        'form',
        managing((one) => this.onDesign(one)),
      ),
      {
        ...menuEntry(
          'APPEARANCE',
          'eye',
          managing((one) => this.onAppearance(one)),
        ),
        hasDivider: true,
      },
      { text: this.translate.get('EXPORT'), icon: 'download', subMenu: files },
      menuEntry('IMPORT', 'upload', () => this.onImport(dataset)),
    ];
    // No await may come before this line: the browser resets currentTarget once the event has been
    // dispatched, and the menu needs the element.
    await this.dialog.actionsheet({ buttons }, event.currentTarget as Element, event);
  }

  /**
   * The result of the form creator is not used here. The dataset is looked up by its id
   * afterwards, and if it is not found, the page stays as it is.
   */
  private async onDesign(dataset: CustomModel): Promise<void> {
    await this.utils.showFormCreatorCustomModel(dataset);
    const known = this.datasets.getAll().find(({ _id }) => _id === dataset._id);
    if (known) this.takeIn(known);
  }

  private async onAppearance(dataset: CustomModel): Promise<void> {
    this.takeIn(await this.utils.showCustomModelAppearance(dataset));
  }

  private async onImportFields(dataset: CustomModel): Promise<void> {
    const changed = await this.exchange.importFields(dataset);
    if (changed) this.takeIn(changed);
  }

  /**
   * Opens the dataset once the sheet has filled it. If nothing comes back, the new dataset is
   * taken out of the grid again.
   */
  private async onImportDataset(dataset: CustomModel, file: File): Promise<void> {
    const filled = await this.exchange.fillFromSheet(dataset, file);
    if (filled) await this.onDatasetSelect(filled);
    else this.grid().remove(dataset);
  }

  private async onImport(dataset: CustomModel): Promise<void> {
    const answer = await this.utils.showImportFileForm('custommodelinstances', 'ROWS');
    const file = answer?.data?.document;
    if (file) await this.exchange.importRows(dataset, file);
  }

  /** The menu of a column also lets the user change its field. */
  private readonly getGridColumnCustomActions: ColumnMenuBuilder = ({ column, defaultItems }) => {
    const { fieldDefinition: field } = column.colDef;
    const dataset = this.selectedCustomModel();
    // Columns whose field is not in the slides of the dataset keep the default menu, since there
    // is no field to change.
    const isOwn = dataset?.slides?.some(({ items }) => items.some(({ name }) => name === field.name));
    if (!dataset || !isOwn) return defaultItems;
    const icon = getFieldIcon(field);
    const change = { text: this.translate.get('FIELDCHANGETYPE'), icon, handler: () => void this.changeField(dataset, field) };
    // The last default entry gets a divider and the new entry follows: [a, b] becomes [a, b with
    // divider, change]. The entry is copied, so the defaults themselves stay untouched.
    return [...defaultItems.slice(0, -1), ...defaultItems.slice(-1).map((item) => ({ ...item, hasDivider: true })), change];
  };

  /**
   * A cancelled dialog changes nothing. Otherwise the new dataset is taken in first, then the grid
   * renews its model, and only then its rows.
   */
  private async changeField(dataset: CustomModel, field: FormField): Promise<void> {
    const changed = await this.utils.showCustomModelField(dataset, field);
    if (!changed) return;
    this.takeIn(changed);
    await this.grid().refreshModel();
    // Choices in the rows may have other names now.
    await this.grid().refresh();
  }

  /** Shows the changed dataset in the list and on the page. */
  private takeIn(dataset: CustomModel): void {
    if (this.isManaging()) this.grid().update(dataset);
    // The copy matters: a signal ignores a value that is identical to its present one, so a
    // dataset changed in place would not reach the computed settings.
    if (this.selectedCustomModel()?._id === dataset._id) this.selectedCustomModel.set({ ...dataset });
  }

  /** Lets the user add a spreadsheet to a new dataset. Its columns become the fields. */
  private withSheet(pages: Pages): Pages {
    // The name 'document' must match the property that beforeSaveFn takes out. The upload goes on
    // the first page only, and allowInventory is left out of all pages, as onCreate sets it
    // itself.
    const sheet = { name: 'document', type: FormFieldType.documentuploader, title: 'DATASETSHEET', extensions: SHEETS };
    return pages.map((page, at) => ({
      ...page,
      items: [...page.items.filter(({ name }) => name !== 'allowInventory'), ...(this.isCreating && !at ? [sheet] : [])],
    }));
  }

  private itemSettings(chosen?: CustomModel): GridSettings {
    // A dataset without fields is treated as none for the columns and filters, but chosen still
    // decides which empty text appears.
    const dataset = this.hasFields() ? chosen : undefined;
    // With a dataset, the rows are those whose custommodelRef is its id. Without one, the filter
    // asks for records that have no _id, so that the grid stays empty.
    const ofDataset = dataset ? { operator: { _id: 'eq' }, value: dataset._id } : { operator: { _id: 'exists' }, value: false };
    const displayTypes = dataset?.appearance ? customModelDisplayTypes('web', dataset) : [];
    const ways = displayTypes.length ? displayTypes : ['card-list'];
    // The form creator has named the field that is the title of the rows.
    const [title = 'title'] = [dataset?.appearance?.title ?? []].flat() as string[];
    // The title may be one name or a list, and the first counts; with none, the rows are sorted by
    // 'title'. The empty text tells three cases apart: no rows yet, no fields yet, which also
    // offers a button to the form creator, and no dataset chosen. The Set keeps card-grid from
    // appearing twice when the appearance already names it.
    return {
      mainColumnHeader: 'ITEMS',
      collectionName: dataset?.name ?? 'custommodelinstances',
      editable: !!dataset,
      showFilters: true,
      showSearch: true,
      hideTags: true,
      emptyState: 'inventory',
      keepValueFields: ['location'],
      emptyStateDescription: dataset ? 'DATASETWITHOUTROWS' : chosen ? 'DATASETWITHOUTFIELDS' : 'SELECTDATASET',
      ...(chosen && !dataset && { emptyStateButtonText: 'DESIGN', emptyStateHandler: () => this.onDesign(chosen) }),
      filters: [[{ field: dataset ? 'custommodelRef' : '_id', ...ofDataset }]],
      sorts: [{ colId: title, sort: 'asc' }],
      ...(dataset && { displayTypes: [...new Set([...ways, 'card-grid'])], showExport: true }),
      ...(dataset && {
        exportUrl: datasetFiles(dataset).exportUrl,
        exportFileName: dataset.title,
      }),
      getGridColumnCustomActions: this.getGridColumnCustomActions,
    };
  }

  /**
   * The text is a function, so it is translated when it is asked for and not when the page is
   * constructed. The action type is the key in small letters, as in 'importfields'.
   */
  private action(text: string, icon: string, handler: (dataset: CustomModel) => unknown) {
    const look = { icon, cssClass: 'bg-stable light-to-dark', iconColor: 'light-to-dark' };
    return { actionType: text.toLowerCase(), text: () => this.translate.get(text), ...look, handler };
  }
}
