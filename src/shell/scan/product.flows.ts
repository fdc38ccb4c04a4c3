/*
 * Turns a product code into a page, a form or a question. `onCheckProductBatch` looks up the
 * product first and then its batches for the user's `locationRef`. Batches that are found go to a
 * grid, a known product without batches goes to the batch form, and an unknown code to the product
 * form. The lookup has three outcomes that must stay apart: a product, null for an unknown code,
 * and undefined once the user has been told that the product isn't here.
 */
import { Injectable, inject } from '@angular/core';
import { isCutOff } from '@core/data/failures';
import { type NewBatch, ProductBatchesService } from '@core/services/products/product-batches.service';
import { ProductsService } from '@core/services/products/products.service';
import { TranslateService } from '@core/services/translate.service';
import { SessionService } from '@core/session/session.service';
import { DialogService } from '@core/ui/dialog.service';
import type { FormPage } from '@forms/engine/form-options';
import type { Aisle } from '@models/aisle.model';
import type { ProductBatch } from '@models/product-batch.model';
import type { Product } from '@models/product.model';
import { firstValueFrom } from 'rxjs';
import { FormThenSave } from '../dialogs/form-then-save';
import { UtilsService } from '../utils/utils.service';

interface BatchAnswers {
  aisle?: Aisle | null;
  date?: string | Date | null;
  outOfStock?: string | null;
}

/** Opens scanned products: their batches in the store, a new batch, or a product that is still unknown. */
@Injectable({ providedIn: 'root' })
export class ProductFlows {
  private readonly batches = inject(ProductBatchesService);
  private readonly dialog = inject(DialogService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly products = inject(ProductsService);
  private readonly session = inject(SessionService);
  private readonly translate = inject(TranslateService);
  private readonly utils = inject(UtilsService);

  findProduct({ reference, catalog }: { reference: string; catalog?: string }): Promise<Product | null> {
    return firstValueFrom(this.batches.findProductByReference(reference, catalog));
  }

  async findProducts(ids: string[]): Promise<{ data: Product[] }> {
    return { data: await this.products.findProducts(ids) };
  }

  async onCheckProductBatch(reference: string): Promise<unknown> {
    const product = await this.findProduct({ reference }).catch((error: unknown) => this.tellOfMissingProduct(reference, error));
    // The strict comparison lets null pass, as an unknown code must still reach `createProduct`.
    // Undefined comes from `tellOfMissingProduct`, which has already shown its alert. With
    // `!product` every unknown code would end here in silence.
    if (product === undefined) return null;
    const { locationRef } = this.session.user ?? {};
    // A known product is searched for by its own `reference`, or by the scanned text if it has
    // none. A scanned "123" without a product is still searched for as "123", so batches can turn
    // up even then.
    const { _id = '', reference: code = reference } = product ?? {};
    const found = await firstValueFrom(this.batches.findProductBatchByReference(_id, locationRef, false, code));
    if (found.length) return this.showBatches(found);
    return product ? this.showProductBatchCreate(product) : this.createProduct(reference);
  }

  /** A product that is not on the device may exist, so nobody is asked to create it. Other failures go on to the caller. */
  async tellOfMissingProduct(reference: string, error: unknown): Promise<undefined> {
    if (!isCutOff(error)) throw error;
    const message = [this.translate.get('PRODUCTNOTHERE', { reference })];
    await this.dialog.alert('PRODUCT', message, 'offline');
  }

  async showProductBatchCreate(product?: Product | null): Promise<ProductBatch | null> {
    if (!product) return null;
    const { locationRef } = this.session.user ?? {};
    const form = {
      data: { productBatch: { product, isNew: true, aisle: null, aisleRef: null }, showOutOfStock: true },
      options: {
        collectionName: 'ProductBatchCreation',
        title: 'CREATE',
        showSaveAsFooter: true,
        slidesTransform: (pages: FormPage[]) => forAnyAisle(pages, locationRef),
      },
      topLeftIcon: 'left',
    };
    // Kept outside the callback, so that the id from a first run is used again if the callback
    // runs once more for the same form. If `idOfEntered` fails, it stays undefined and the next
    // run asks again.
    let _id: string | undefined;
    return this.formThenSave.open<ProductBatch, BatchAnswers>(form, async ({ aisle, date, outOfStock }) => {
      _id ??= await this.batches.idOfEntered({ aisleRef: aisle?._id, product, date });
      // Any other answer, null included, counts as in stock and leaves `outOfStockInitialDate`
      // null.
      const isOutOfStock = outOfStock === 'OUTOFSTOCK';
      const batch: NewBatch = {
        _id,
        product,
        location: aisle?.location,
        aisleRef: aisle?._id,
        date,
        isOutOfStock,
        outOfStockInitialDate: isOutOfStock ? new Date() : null,
      };
      return this.batches.addNewProductBatch(batch);
    });
  }

  private async showBatches(batches: ProductBatch[]): Promise<unknown> {
    // The same product may be in several aisles, so each batch shows its aisle.
    const items = batches.map((batch) => ({ ...batch, aisleTitle: batch.aisle?.title }));
    const picked = await this.utils.showEntityGrid({
      collectionName: 'productbatch',
      title: 'PRODUCTBARTCHESFOUNDEDINAISLES',
      items,
      forceLocal: true,
      multiple: false,
      readonly: true,
      closeOnSelection: true,
      saveText: 'ZUVEXAOK',
    });
    const batch = picked?.data as ProductBatch | undefined;
    // Nothing opens when no batch was picked or when the picked one has no `aisleRef`, as the page
    // is addressed by both ids.
    return batch?.aisleRef ? this.utils.showProductBatchPage(batch.aisleRef, batch._id) : undefined;
  }

  /**
   * Returns null both when the user declines and when the form ends without a saved product.
   */
  private async createProduct(reference: string): Promise<unknown> {
    const question = [this.translate.get('ADDNEWPRODUCTCONFIRM', { reference })];
    if (!(await this.dialog.confirm({ header: 'PRODUCT', message: question }))) return null;
    const form = {
      data: { reference, tags: ['created_by_store_manager'] },
      options: { collectionName: 'ProductCreation', title: 'CREATE' },
      topLeftIcon: 'left',
    };
    const product = await this.formThenSave.saveRecord('products', form);
    if (!product) return null;
    const message = `${this.translate.get('PRODUCTCREATED')} : ${String(product['title'] ?? '')}`;
    // Not awaited, so the caller gets the product without waiting for the toast to close.
    void this.dialog.toast({
      message,
      icon: 'check',
      cssClass: 'app-color',
      closable: true,
      closeButtonText: 'ZUVEXAOK',
    });
    return product;
  }
}

/**
 * Adapts the form for new batches when it is not opened from an aisle: it asks for an aisle of the store, and the date is
 * optional.
 */
function forAnyAisle(pages: FormPage[], locationRef?: string): FormPage[] {
  // Without a `locationRef` this is falsy and spreads to nothing, so the aisle field keeps the
  // filters it came with. With "L1" they are replaced by a single condition, `locationRef` eq
  // "L1".
  const ofStore = locationRef && { filters: [[{ field: 'locationRef', operator: { _id: 'eq' }, value: locationRef }]] };
  const changes: Record<string, object> = {
    aisle: { forceHidden: false, ...ofStore },
    date: { required: false, autofocus: false },
  };
  // Copies pages and fields instead of changing them, as the caller's definition may be in use
  // elsewhere. `changes` is spread last so that it wins over the field's own settings; fields
  // other than `aisle` and `date` stay as they are.
  return pages.map((page) => ({ ...page, items: page.items?.map((field) => ({ ...field, ...changes[field.name] })) }));
}
