/**
 * The daily control of an aisle: what is due today, and a question about each product that is scanned. It goes on from product to product
 * until the user stops, and reads nothing again in between.
 */
import { Directive, computed, inject, signal } from '@angular/core';
import { NoConnection } from '@core/data/failures';
import { ProductBatchesService } from '@core/services/products/product-batches.service';
import { loadElement } from '@design-system/element-registry';
import { labelled } from '@helpers/format';
import { menuEntry } from '@helpers/actions';
import { Latest } from '@helpers/async';
import { batchState } from '@helpers/batch-rules';
import { isZebraDevice } from '@helpers/device';
import { FormFieldType } from '@helpers/field-types';
import { loadAhead } from '@helpers/load-ahead';
import { modalAnimationName } from '@helpers/modal-animation';
import { sameCodes } from '@helpers/product-codes';
import { asTitle } from '@helpers/texts';
import { scanBarcode } from '@design-system/foundation/overlays/media-viewers';
import { isSeen } from '@design-system/foundation/overlays/overlay-focus';
import { dismissTopModal, presentModal } from '@design-system/foundation/overlays/presenters';
import '@design-system/widgets/overlays/zux-barcode';
import '@design-system/widgets/overlays/zux-modal';
import { elementOf } from '@forms/engine/field-elements';
import type { FormQuestion } from '@forms/engine/form-options';
import type { Aisle } from '@models/aisle.model';
import type { ProductBatch } from '@models/product-batch.model';
import type { Product } from '@models/product.model';
import type { FormDialogAction, FormDialogOptions } from '@shell/dialogs/form-dialog-options';
import { loadFormDialog } from '@shell/dialogs/form-dialog.flows';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { BasePage, type TabChange } from '@shell/pages/base.page';
import { firstValueFrom } from 'rxjs';
import { type ControlAnswers, type ControlOutcome, OUT_OF_STOCK, controlOf, missingOutcome, outcomeOf } from './controls';
import { progressOf, sorted, withBatch } from './day-list';

/** The role with which a question closes when the user does not want to go on. */
const STOP = 'stop';

const { productbatch, date, selectbuttons } = FormFieldType;

/** Loaded ahead: otherwise the first code that is scanned would have to wait for the form. */
const loadControls = (): Promise<unknown> =>
  Promise.all([
    loadFormDialog(),
    ...[productbatch, date, selectbuttons].map((type) => loadElement(elementOf({ type } as FormQuestion).tag)),
  ]);

/** The code that the product has now. Without a network only the copy in the batch is there. */
const referenceOf = ({ product, productReference }: ProductBatch): string | undefined => product?.reference ?? productReference;

@Directive()
export abstract class ProductBatchScanPageBase extends BasePage {
  // Inputs
  readonly aisleRef = signal<string | undefined>(undefined);
  /** The question about this batch opens at once. */
  readonly productbatchId = signal<string | undefined>(undefined);
  /** Whether to begin with a scan. */
  readonly creationMode = signal(false);

  protected readonly aisle = signal<Aisle | undefined>(undefined);
  protected readonly isInit = signal(false);
  /** Why there is nothing to show. */
  protected readonly problem = signal<'RECORDISGONE' | 'ERROR' | undefined>(undefined);
  /** The batches that are due today or were dealt with today; undefined until they have loaded. */
  protected readonly day = signal<ProductBatch[] | undefined>(undefined);
  protected readonly progress = computed(() => progressOf(this.day() ?? []));
  protected readonly canEditAisle = this.isAdmin || this.authentication.isStoreManager();
  /** Such a device has a reader of its own, so the camera is not used. */
  protected readonly isZebra = isZebraDevice();
  protected readonly productBatches = inject(ProductBatchesService);
  private readonly formThenSave = inject(FormThenSave);
  /** Without a loader, which would keep people from scanning. On another day, other batches are due. */
  private readDay = (): Promise<void> => Promise.resolve();
  private readonly opening = new Latest();
  /** A code that was scanned before the aisle had loaded. */
  private earlyCode?: string;

  override ngOnInit(): void {
    super.ngOnInit();
    this.utils.loadFlowsAhead('showFormDynamic', 'tellOfMissingProduct');
    loadAhead(loadControls);
    this.hearReader(true);
    this.addSubscription(this.utils.navigationEnded$, (page) => this.hearReader(page === this || this.isModal()));
    this.addSubscription(this.utils.zebranScanned$, (code) => this.onZebraScanSuccess(code));
    this.tabs.set([
      { title: this.translate.get('TODAY'), value: 'daily' },
      { title: this.translate.get('INVENTORY'), value: 'inventory' },
    ]);
    this.initSelectedTab();
    this.readDay = this.keepRead([], () => {
      // Without a network, the list is as the user has left it. It is read as soon as there is one.
      if (this.day() && this.network.isOffline()) throw new NoConnection('productbatch');
      return this.updateDailyData();
    });
    void this.initAisle();
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.hearReader(false);
  }

  /** While this page is open, it takes the codes of the built-in reader. Otherwise they open the products themselves. */
  private hearReader(isHere: boolean): void {
    this.session.isProductBatchAisleOpened = isHere;
  }

  // The aisle and its day

  protected async initAisle(): Promise<void> {
    const isLatest = this.opening.start();
    this.problem.set(undefined);
    try {
      const aisleRef = this.aisleRef();
      const aisle = aisleRef ? await firstValueFrom(this.productBatches.getAisle(aisleRef)) : null;
      if (!isLatest()) return;
      if (!aisle) return this.problem.set('RECORDISGONE');
      this.aisle.set(aisle);
      await this.updateDailyData();
      if (!isLatest()) return;
      this.isInit.set(true);
    } catch (error) {
      this.log.error('The aisle does not open.', error);
      if (isLatest()) this.problem.set('ERROR');
      return;
    }
    // A dialog would not open while this page is still moving in.
    await this.dialog.whenFree();
    const [earlyCode, batchId, isCreating] = [this.earlyCode, this.productbatchId(), this.creationMode()];
    // Each of these happens only once: the aisle is read again after it was changed.
    this.earlyCode = undefined;
    this.productbatchId.set(undefined);
    this.creationMode.set(false);
    if (batchId) return this.onProductBatchCheckById(batchId);
    if (earlyCode) await this.onFindProduct(earlyCode);
    else if (isCreating && !this.isZebra) await this.onDailyScan();
  }

  async updateDailyData(): Promise<void> {
    const aisle = this.aisle();
    if (!aisle) return;
    const { productBatches } = this;
    const filters = productBatches.getProductBatchFilters(aisle._id, aisle, this.isMarkdownFixed, aisle.locationRef);
    const batches = await firstValueFrom(productBatches.getAll(filters, productBatches.getProductBatchSorts()));
    if (aisle._id !== this.aisle()?._id) return;
    this.day.set(sorted(batches.map((batch) => ({ ...batch, aisle }))));
  }

  override onTabSelected(event: TabChange): void {
    super.onTabSelected(event);
    if (this.selectedTab()?.value === 'daily') void this.readDay();
  }

  async onMultiplePullToRefresh(refresher?: { complete(): unknown }): Promise<void> {
    await this.readDay();
    await refresher?.complete();
  }

  protected get isMarkdownFixed(): boolean {
    return this.aisle()?.location?.disableMarkdownDragging === true;
  }

  protected get hasStockDelay(): boolean {
    return Number(this.aisle()?.stockDelay ?? 0) > 0;
  }

  /** Moves a batch to its place in the list. */
  protected updateGrids(batch: ProductBatch): void {
    this.day.update((day) => day && withBatch(day, { ...batch, aisle: this.aisle() }));
  }

  // Scanning

  /** Scans one product after the other, until the user stops. */
  async onDailyScan(): Promise<void> {
    let code = await scanBarcode();
    while (code && (await this.onFindProduct(code)) && !this.isZebra) code = await scanBarcode();
  }

  protected async onZebraScanSuccess(code: string): Promise<void> {
    if (!this.isInit()) return void (this.earlyCode ??= code);
    await this.dialog.whenFree();
    // An open question stays open, so that a half-given answer is not lost.
    if (isSeen(this.el.nativeElement)) await this.onFindProduct(code);
  }

  protected async onManualSelectProduct(): Promise<void> {
    const product = {
      name: 'product',
      type: FormFieldType.autocomplete,
      collectionName: 'products',
      required: true,
      title: 'PRODUCTBATCHSELECTPRODUCT',
      placeholder: 'SELECTPRODUCT',
      translate: true,
    };
    const answer = await this.utils.showFormDynamic({
      data: {},
      options: {
        title: 'SELECTPRODUCT',
        saveText: 'ZUVEXAOK',
        showSaveAsFooter: true,
        noTenant: true,
        slides: [{ title: '', items: [product] }] as FormDialogOptions['slides'],
      },
    });
    const { reference } = (answer?.data?.['product'] ?? {}) as Partial<Product>;
    if (reference && (await this.onFindProduct(reference)) && !this.isZebra) await this.onDailyScan();
  }

  /**
   * Finds the product with this code and asks about it. Codes that are scanned until the question is answered are ignored. True when the
   * user wants to scan the next one.
   */
  async onFindProduct(code: string, isSilent = false): Promise<boolean> {
    if (!this.aisle()) return false;
    return (await this.actOnce(() => this.control(code, isSilent).finally(() => this.setLoading(false)))) === true;
  }

  private async control(code: string, isSilent: boolean): Promise<boolean> {
    // The device may lack the product, and still have read the batch.
    const isScanned = (batch: ProductBatch): boolean => sameCodes(code).includes(referenceOf(batch) ?? '') && !batch.archived;
    const shown = this.network.isOffline() && this.day()?.find(isScanned);
    if (shown) return this.showControl(shown, false);
    this.setLoading(true);
    const finding = firstValueFrom(this.productBatches.findProductByReference(code));
    const product = await finding.catch((error: unknown) => {
      this.setLoading(false);
      return this.utils.tellOfMissingProduct(code, error);
    });
    if (product === undefined) return false;
    const aisle = this.aisle() as Aisle;
    const { _id = '', reference = code } = product ?? {};
    const batches = await firstValueFrom(
      this.productBatches.findProductBatchByReference(_id, aisle.locationRef, false, reference),
    );
    this.setLoading(false);
    const own = batches.find(({ aisleRef }) => aisleRef === aisle._id);
    // What is left of a deleted product still has to leave the shelf.
    const found = product ?? own?.product;
    if (!found) return (await this.showInvalidProductDialog(code)) && this.control(code, isSilent);
    if (!isSilent) this.tell('PRODUCTFOUND', found.title);
    if (own) return this.showControl({ ...own, product: found }, false);
    const other = batches[0]?.aisle?.title ?? '';
    const question = [this.translate.get('PRODUCTBATCHCREATECONFIRM', { aisle: other })];
    if (batches.length && !(await this.dialog.confirm({ header: 'PRODUCTBATCH', message: question }))) return false;
    return aisle.quickInventory ? this.addUndated(found) : this.showCreate(found);
  }

  /** Offers to add an unknown product. True when that was done. */
  private async showInvalidProductDialog(code: string): Promise<boolean> {
    const header = [labelled(this.translate.get('REFERENCE'), code)];
    const message = [this.translate.get('ADDNEWPRODUCTCONFIRM', { reference: code })];
    if (!(await this.dialog.confirm({ header, message }))) return false;
    const form = {
      data: { reference: code, tags: ['created_by_store_manager'] },
      options: { collectionName: 'ProductCreation', title: 'CREATE' },
      topLeftIcon: 'left',
    };
    return Boolean(await this.formThenSave.saveRecord('products', form));
  }

  // New batches

  private async addUndated(product: Product): Promise<boolean> {
    this.setLoading(true);
    await this.add(product, {});
    return true;
  }

  private async showCreate(product: Product): Promise<boolean> {
    const aisle = this.aisle() as Aisle;
    let _id: string | undefined;
    const save = async ({ date: entered, outOfStock }: ControlAnswers): Promise<void> => {
      const date = entered ?? new Date();
      // Whoever corrects the date after a failure still means the same batch.
      _id ??= await this.productBatches.idOfEntered({ aisleRef: aisle._id, product, date });
      await this.add(product, { _id, date, isOutOfStock: outOfStock === OUT_OF_STOCK });
    };
    return this.ask(
      'ProductBatchCreation',
      { productBatch: { product, isNew: true, aisle, aisleRef: aisle._id }, showOutOfStock: this.hasStockDelay },
      save,
      { title: 'CREATE' },
    );
  }

  private async add(
    product: Product,
    { isOutOfStock = false, ...more }: { _id?: string; date?: string | Date; isOutOfStock?: boolean },
  ): Promise<void> {
    const aisle = this.aisle() as Aisle;
    const place = { location: aisle.location ?? { _id: aisle.locationRef }, aisleRef: aisle._id };
    const outOfStockInitialDate = isOutOfStock ? new Date() : null;
    const batch = { ...more, product, ...place, isOutOfStock, outOfStockInitialDate };
    this.updateGrids({ ...(await this.productBatches.addNewProductBatch(batch)), product });
    this.tell('PRODUCTBATCHCREATED', product.title);
  }

  // Controls

  /** A batch was chosen in a list. One that is done opens to be read only, unless the company allows changes. */
  async onProductBatchSelect(batch: ProductBatch): Promise<void> {
    const canEdit = this.session.tenant?.['allowProductBatchDirectEditing'] === true;
    if (canEdit && batch.archived) {
      if ((await this.onFindProduct(String(referenceOf(batch)), true)) && !this.isZebra) await this.onDailyScan();
      return;
    }
    await this.onProductBatchCheck(batch, !canEdit);
  }

  async onProductBatchCheck(batch: ProductBatch | undefined, readonly = false): Promise<void> {
    if (!batch || !this.aisle()) return;
    const goesOn = await this.actOnce(() => this.showControl(batch, readonly));
    if (goesOn && !this.isZebra) await this.onDailyScan();
  }

  private async onProductBatchCheckById(id: string): Promise<void> {
    const known = this.day()?.find(({ _id }) => _id === id);
    const batch = known ?? (await firstValueFrom(this.broker.getById<ProductBatch>('productbatch', id))) ?? undefined;
    await this.onProductBatchCheck(batch, batch?.archived === true);
  }

  private async showControl(chosen: ProductBatch, readonly: boolean): Promise<boolean> {
    const [given] = await this.productBatches.withRelated([chosen]);
    const batch = { ...given, aisle: this.aisle() };
    const start = { state: batchState(batch), begun: Date.now() };
    const { collectionName, data } = controlOf(batch, start.state, this.hasStockDelay);
    const save = (answers: ControlAnswers) => this.write(given, outcomeOf(batch, answers, start));
    return this.ask(collectionName, data, save, { title: 'PRODUCTBATCH', readonly });
  }

  /** Stores a control. The follower comes first: after a break in between, the next control of the batch writes the same two records. */
  private async write(before: ProductBatch, { batch, next }: ControlOutcome): Promise<void> {
    const [{ product, location }] = await this.productBatches.withRelated([before]);
    const aisle = this.aisle();
    // Somebody else may have dealt with the batch before: its follower must not be written over.
    const now =
      next && !this.network.isOffline() && (await firstValueFrom(this.broker.getById<ProductBatch>('productbatch', batch._id)));
    if (now && now.archived) {
      this.updateGrids({ ...batch, ...now, product });
      return this.tell('PRODUCTBATCHTREATED', product?.title);
    }
    if (next && product) {
      const place = { product, aisleRef: aisle?._id, location: aisle?.location ?? location ?? { _id: batch.locationRef } };
      this.updateGrids({ ...(await this.productBatches.addNewProductBatch({ ...next, ...place })), product });
    }
    this.updateGrids({ ...batch, ...(await firstValueFrom(this.productBatches.updateProductBatch(batch, before))), product });
    this.tell('PRODUCTBATCHUPDATED', product?.title);
  }

  /** Asks about a batch. "Next" saves and goes on to the next product, "Save" only saves. True for "Next". */
  private async ask(
    collectionName: string,
    data: object,
    save: (answers: ControlAnswers) => Promise<void>,
    { title, readonly = false }: { title: string; readonly?: boolean },
  ): Promise<boolean> {
    const { isZebra } = this;
    const saveAndStop: FormDialogAction = {
      text: () => this.translate.get('ZUVEXASAVE'),
      color: () => (isZebra ? 'app-color' : 'stable'),
      ...(!isZebra && { fill: () => 'outline', cssClass: () => 'surface' }),
      handler: (answers, page) => page.closeModal(answers, STOP),
    };
    const leave: FormDialogAction = {
      text: () => this.translate.get('ZUVEXAOK'),
      color: () => 'app-color',
      isDisabled: () => false,
      handler: (_, page) => page.closeModal(),
    };
    const form = {
      data,
      options: {
        collectionName,
        title,
        readonly,
        showSaveAsFooter: true,
        hideSaveButton: isZebra || readonly,
        saveText: 'ZUVEXANEXT',
        footerButtons: [readonly ? leave : saveAndStop],
        // No animation, so that people who scan many products need not wait.
        enterAnimation: 'none',
      },
      topLeftIcon: 'left',
    };
    if (readonly) {
      await this.utils.showFormDynamic(form);
      return false;
    }
    const goesOn = await this.formThenSave.open<boolean, ControlAnswers>(form, async (answers, role) => {
      await save(answers);
      return role !== STOP;
    });
    return goesOn === true;
  }

  // Further actions

  /** Notes a product as missing, without asking anything. */
  protected async onOutOfStock(batch: ProductBatch): Promise<void> {
    const state = batchState(batch);
    await this.actOnce(() => this.write(batch, missingOutcome(batch, { state, begun: Date.now() })), batch._id);
  }

  protected async onShowBarCode(batch: ProductBatch): Promise<void> {
    const barcode = Object.assign(document.createElement('zux-barcode'), { value: referenceOf(batch) });
    Object.assign(barcode.style, { height: '10rem', margin: '2rem 1rem' });
    const page = Object.assign(document.createElement('zux-modal'), {
      heading: batch.product?.title ?? batch.productTitle ?? '',
    });
    page.append(barcode);
    page.addEventListener('closed', () => void dismissTopModal(undefined, page));
    await presentModal(page, null, null, modalAnimationName('Enter', 'X', true), modalAnimationName('Leave', 'X', true));
  }

  protected async onEditAisle(): Promise<void> {
    const aisle = this.aisle();
    if (aisle && (await this.utils.showAisleUpsert(aisle, aisle.location))) await this.initAisle();
  }

  private async onShowCode(): Promise<void> {
    const aisle = this.aisle();
    if (aisle) await this.utils.showHistoryCode(aisle, 'aisle');
  }

  protected async onShowMore(): Promise<void> {
    await this.dialog.actionsheet({
      heading: asTitle(this.aisle()?.title) || 'AISLE',
      buttons: [
        menuEntry('SCANMANUALLY', 'scan', () => void this.onDailyScan()),
        menuEntry('SELECTPRODUCT', 'search-product', () => void this.onManualSelectProduct()),
        menuEntry('CODEFORVISITORS', 'qr-code', () => void this.onShowCode()),
        ...(this.canEditAisle ? [menuEntry('EDITAISLE', 'pen', () => void this.onEditAisle())] : []),
      ],
    });
  }

  private tell(text: string, product?: string): void {
    const message = labelled(this.translate.get(text), product ?? '');
    void this.dialog.createToast({ message, icon: 'check', position: 'top', showCloseButton: false, duration: 1500 });
  }
}
