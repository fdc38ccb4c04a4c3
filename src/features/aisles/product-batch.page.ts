/*
 * Shows the batches of one aisle in two lists, what is due today and the whole inventory, and lets
 * the user act on them. The aisle comes from the address or, when that names none, from a picker;
 * only then does the base class go on to load it. The settings of both lists are computed, and
 * those of the inventory follow the aisle and the chosen sort order. A changed batch goes through
 * `updateGrids`, which keeps both lists up to date without reading them again.
 */
import type { PagedResult } from '@core/data/broker-options';
import type { FormField } from '@models/form-field';
import { CUSTOM_ELEMENTS_SCHEMA, Component, computed, signal, viewChild, viewChildren } from '@angular/core';
import { StoredTextPipe } from '@core/services/stored-text.pipe';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import '@design-system/foundation/components/zux-loader';
import type { EntityAction } from '@helpers/actions';
import { batchState } from '@helpers/batch-rules';
import '@design-system/widgets/lists/zux-ion-refresher';
import '@design-system/widgets/overlays/zux-failure';
import '@design-system/widgets/overlays/zux-progress-bar';
import '@design-system/widgets/tabs/zux-tabs';
import '@design-system/widgets/zux-ion-content';
import type { Aisle } from '@models/aisle.model';
import { is } from '@models/filters';
import type { ProductBatch } from '@models/product-batch.model';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import type { GridSettings } from '@shell/lists/grid-inputs';
import '@design-system/foundation/components/zux-icon-button';
import { PageHeaderComponent } from '@shell/pages/page-header.component';
import { firstValueFrom } from 'rxjs';
import { ProductBatchScanPageBase } from './daily-control.page';

/**
 * The look shared by the out-of-stock action in both lists. Each list adds its own condition and
 * handler.
 */
const MISSING = { text: 'OUTOFSTOCK', icon: 'out-of-stock-product', color: 'light-to-dark', cssClass: 'bg-dark-to-light' };

/** The best-before dates in one aisle: a list of what is due today, and one of everything that is there. */
@Component({
  selector: 'product-batch-page',
  host: { class: 'page' },
  imports: [AppGridComponent, PageHeaderComponent, StoredTextPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './product-batch.page.html',
  styleUrl: './product-batch.page.css',
})
export class ProductBatchPageComponent extends ProductBatchScanPageBase {
  private readonly grids = viewChildren(AppGridComponent);
  /**
   * Undefined as long as the template does not show the inventory, so calls on it need `?.`.
   */
  private readonly inventory = viewChild<AppGridComponent>('inventory');
  /** Whether the inventory is sorted by date, the earliest first, rather than by place. */
  protected readonly isInventoryDateEnable = signal(false);

  /**
   * `dailyActions` is set further down in the class. That works because a computed runs only when
   * it is first read, after the fields are set.
   */
  protected readonly dailySettings = computed<GridSettings>(() => ({
    forceLocal: true,
    entityType: 'productbatch',
    collectionName: 'productbatch',
    displayType: 'card-list',
    emptyState: 'productbatch',
    emptyStateDescription: 'PRODUCTBATCHTODAYSALERTSEMPTY',
    showSearch: false,
    hideTags: true,
    secondaryActions: this.dailyActions,
  }));

  /**
   * Must not be read before the aisle is there, since `aisle._id` is used at once. Sorting by date
   * also filters out batches without a date, which would have no place in that order.
   */
  protected readonly inventorySettings = computed<GridSettings>(() => {
    const { productBatches } = this;
    const aisle = this.aisle() as Aisle;
    const byDate = this.isInventoryDateEnable();
    const inAisle = [is('aisleRef', 'inq', [aisle._id]), is('archived', 'neq', true)];
    return {
      collectionName: 'productbatch',
      displayType: 'card-list',
      heading: this.translate.get('INVENTORY'),
      emptyState: 'aisles',
      emptyStateDescription: 'PRODUCTBATCHAISLEINSTRUCTION',
      filters: [[...inAisle, ...(byDate ? [is('date', 'neq', null)] : [])]],
      sorts: byDate ? productBatches.getProductBatchSorts() : productBatches.getProductBatchInventorySorts(),
      advancedFiltersFields: [
        ...productBatches.getProductBatchAdvancedFiltersFields().filter(({ name }) => name !== 'treatedDate'),
        // Finished batches are archived, and not in this list. All others are in the same place.
        ...['treatedDate', 'aisle', 'location'].map((name) => ({ name, filterable: false }) as FormField),
      ],
      // Without a network the device knows batches without their aisle.
      mapTransform: (page: PagedResult<ProductBatch>) => ({ ...page, data: page.data.map((batch) => ({ ...batch, aisle })) }),
      beforeCreateFn: productBatches.getProductBatchBeforeCreateFn(aisle._id, aisle.location),
      showFilters: true,
      showSearch: true,
      showInnerTotal: true,
      hideTags: true,
      allowDelete: true,
      // A tap opens the control, not the form of the record.
      editable: true,
      disableEdit: true,
      forceSelect: true,
      secondaryActions: this.inventoryActions,
    };
  });

  private readonly dailyActions: EntityAction<ProductBatch>[] = [
    {
      text: 'SHOWBARCODE',
      icon: 'scan',
      color: 'light',
      cssClass: 'bg-stable',
      handler: (batch) => this.onShowBarCode(batch),
    },
    {
      ...MISSING,
      // Only with a delay: without one, nobody would be reminded to look for the product again.
      isVisible: ({ archived }) => !archived && this.hasStockDelay,
      handler: (batch) => this.onOutOfStock(batch),
    },
  ];

  /**
   * Offered only for batches that are far from due.
   */
  private readonly inventoryActions: EntityAction<ProductBatch>[] = [
    {
      ...MISSING,
      isVisible: (batch) => this.hasStockDelay && this.isFarFromDue(batch),
      handler: (batch) => this.onMissingInInventory(batch),
    },
  ];

  /**
   * An address reported while `followAddress` is still being called only stores the two ids. Once
   * `isLater` is set, a new address also loads its aisle, so moving from one aisle to another on
   * the same page works. A modal does not follow the address.
   */
  override ngOnInit(): void {
    let isLater = false;
    if (!this.isModal()) {
      this.followAddress(['aisleRef', 'productbatchId'], ({ aisleRef, productbatchId }) => {
        this.aisleRef.set(aisleRef);
        this.productbatchId.set(productbatchId);
        if (isLater) void this.initAisle();
      });
    }
    isLater = true;
    super.ngOnInit();
  }

  /**
   * The refresher is handed on only after the inventory has been read again, so it is not
   * completed too early.
   */
  override async onMultiplePullToRefresh(refresher?: { complete(): unknown }): Promise<void> {
    if (this.selectedTab()?.value === 'inventory') await this.inventory()?.refresh();
    await super.onMultiplePullToRefresh(refresher);
  }

  /**
   * The picker opens only when no aisle is known. When nothing is picked, the method ends before
   * the base class would load an aisle that does not exist.
   */
  protected override async initAisle(): Promise<void> {
    if (!this.aisleRef() && !(await this.chooseAisle())) {
      // When the user has gone to another page meanwhile, this one stays as it is.
      if (this.isModal() || this.location.path().startsWith(this.routeUrl)) this.onClose();
      return;
    }
    await super.initAisle();
  }

  protected onClose(): void {
    if (this.isModal()) void this.closeModal();
    else this.goBack();
  }

  /**
   * Waits for the control to end, then clears the selection in both lists, whichever the batch was
   * tapped in.
   */
  protected async onSelect(batch: ProductBatch): Promise<void> {
    await this.onProductBatchSelect(batch);
    for (const grid of this.grids()) grid.clearSelection(true);
  }

  protected onToggleDateFilter(): void {
    this.isInventoryDateEnable.update((isEnabled) => !isEnabled);
  }

  /**
   * An archived batch has to go, because the filter of the inventory excludes it. Others are put
   * in with the aisle attached, as `mapTransform` does for loaded rows.
   */
  protected override updateGrids(batch: ProductBatch): void {
    super.updateGrids(batch);
    const inventory = this.inventory();
    if (batch.archived) inventory?.remove(batch);
    else inventory?.insert({ ...batch, aisle: this.aisle() });
  }

  /** Whether the batch expires later than both delays reach, so that no question about it is due. */
  private isFarFromDue(batch: ProductBatch): boolean {
    // Both places for a location are set to null, so `batchState` judges without the settings of
    // the store. These come in with the return below: a valid batch in an aisle without
    // `markdownDelay`, or with a delay of 0, counts as far from due only if `isMarkdownFixed` is
    // false.
    const aisle = this.aisle();
    if (batch.isOutOfStock || batchState({ ...batch, aisle: { ...aisle, location: null }, location: null }) !== 'valid')
      return false;
    return Boolean(aisle?.markdownDelay) || !this.isMarkdownFixed;
  }

  /**
   * The lists change only after the update has come back; if it fails, they stay as they were.
   * What was saved is spread last, so its values win over the local ones.
   */
  private async onMissingInInventory(batch: ProductBatch): Promise<void> {
    const missing = { ...batch, isOutOfStock: true, outOfStockInitialDate: new Date() };
    await this.actOnce(async () => {
      this.updateGrids({ ...missing, ...(await firstValueFrom(this.productBatches.updateProductBatch(missing, batch))) });
    }, batch._id);
  }

  /** Lets the user choose an aisle, when the page was opened by an address without one. */
  private async chooseAisle(): Promise<boolean> {
    const picked = await this.utils.showEntityGrid({
      collectionName: 'aisles',
      title: 'AISLES',
      filters: this.productBatches.getProductBatchAisleFilters(),
      multiple: false,
      hideSave: true,
      closeOnSelection: true,
      emptyState: 'aisles',
    });
    // `data` may be one record, an array or missing, and `flat` brings these to one form: `[[A]]`
    // and `[A]` both give A, while `[undefined]` and `[[]]` give undefined. In the last two cases
    // `aisleRef` is emptied and the answer is false.
    const [aisle] = [picked?.data].flat() as (Aisle | undefined)[];
    this.aisleRef.set(aisle?._id);
    return Boolean(aisle);
  }
}
