/*
 * Opens the aisle page, the product batch page and the aisle form on demand, and hands back what
 * each closed with. Both page components are imported only when they are opened, then go through
 * one private helper that marks them as modal. Opening by id reads the record first and then joins
 * the path for a known aisle. The form goes through `FormThenSave` instead, with defaults taken
 * from the store.
 */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { CoreConfigService } from '@core/services/core-config.service';
import { SessionService } from '@core/session/session.service';
import { DialogService, type ModalOptions } from '@core/ui/dialog.service';
import { modalAnimations } from '@helpers/modal-animation';
import type { DismissDetail } from '@design-system/foundation/overlays/overlay';
import type { FormPage } from '@forms/engine/form-options';
import type { Aisle } from '@models/aisle.model';
import type { Location } from '@models/location.model';
import { FormThenSave } from '@shell/dialogs/form-then-save';
import { firstValueFrom } from 'rxjs';

/** In days, for stores that have not set it. */
const STOCK_DELAY = 10;

/** Opens the pages and forms of aisles: their missions, the best-before dates on their shelves, and their settings. */
@Injectable({ providedIn: 'root' })
export class AisleFlows {
  private readonly broker = inject(BrokerService);
  private readonly dialog = inject(DialogService);
  private readonly session = inject(SessionService);
  private readonly formThenSave = inject(FormThenSave);
  private readonly isWeb = inject(CoreConfigService).isWeb();

  /** `gridContext` is the list from which the page is opened. */
  async showAisleDialog(
    title: string | undefined,
    aisleRef: string,
    locationRef?: string | null,
    gridContext?: object,
    isDevice?: boolean,
  ): Promise<DismissDetail | null> {
    const { AisleDetailPageComponent: component } = await import('./aisle.page');
    const closeIcon = this.isWeb ? 'close' : 'left';
    return this.open({ component, isDevice, data: { title, aisleRef, locationRef, gridContext, closeIcon } });
  }

  async showAisleDialogById(id: string): Promise<DismissDetail | null> {
    const aisle = await firstValueFrom(this.broker.getById<Aisle>('aisles', id));
    // Thrown rather than returned, because null is already a possible result of the dialog.
    if (!aisle) throw new Error('RECORDISGONE');
    return this.showAisleDialog(aisle.title, aisle._id, aisle.locationRef);
  }

  /** With `productbatchId`, the question about this batch opens at once. */
  async showProductBatchPage(aisleRef: string, productbatchId?: string): Promise<DismissDetail | null> {
    const { ProductBatchPageComponent: component } = await import('./product-batch.page');
    return this.open({ component, data: { aisleRef, productbatchId } });
  }

  /** Users without a store choose one in the form. Null when the form was closed. */
  async showAisleUpsert(
    aisle?: Partial<Aisle> | null,
    location: Location | null | undefined = this.session.user?.location as Location | undefined,
  ): Promise<EntityBase | null> {
    // The store carries its defaults under the same field names as an aisle, hence the cast. Null
    // passed as `location` stays null, since only undefined falls back to the user's store; all
    // four values are then undefined.
    const { withdrawalDelay, markdownDelay, quickInventory, stockDelay } = (location ?? {}) as Partial<Aisle>;
    // With `||`, a store delay of 0 also becomes 10, while 7 stays 7.
    const usual = { withdrawalDelay, markdownDelay, quickInventory, stockDelay: stockDelay || STOCK_DELAY };
    // The defaults apply only when no `aisle` is given; even a partial one is passed on as it is.
    return this.formThenSave.saveRecord('aisles', {
      data: aisle ?? { ...(location && { location, locationRef: location._id }), ...usual },
      options: {
        collectionName: 'Aisle',
        title: aisle?._id ? 'ZUVEXAEDIT' : 'CREATENEWAISLE',
        showSaveAsFooter: true,
        // Hides the store field once the store is known. Pages and fields are copied, so the
        // form's own definition is not changed.
        slidesTransform: (pages: FormPage[]) =>
          pages.map((page) => ({
            ...page,
            items: page.items?.map((field) => (field.name === 'location' && location ? { ...field, forceHidden: true } : field)),
          })),
      },
    });
  }

  /**
   * `isModal` is spread after the caller's data, so a caller cannot switch it off.
   */
  private open(options: ModalOptions): Promise<DismissDetail | null> {
    return this.dialog.modal({
      ...options,
      data: { ...options.data, isModal: true },
      ...modalAnimations('X', true),
    });
  }
}
