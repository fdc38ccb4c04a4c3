/** Gives catalogue fields the products that the device has stored, so that scanned products are found without a network. */
import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { NetworkService } from '@core/services/network.service';
import { FormFieldType } from '@helpers/field-types';
import { catalogIdOf } from '@forms/engine/field-elements';
import type { FormQuestion } from '@forms/engine/form-options';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import { type Subscription, firstValueFrom, startWith } from 'rxjs';

type Catalogue = FormQuestion & { catalog?: unknown; products?: unknown[] };

/**
 * Typed as `unknown[]` so that `includes` accepts the type of any field.
 */
const OF_PRODUCTS: unknown[] = [FormFieldType.catalog, FormFieldType.pricecheck];

@Injectable({ providedIn: 'root' })
export class ProductsAtHand {
  private readonly broker = inject(BrokerService);
  private readonly network = inject(NetworkService);

  /** Does this whenever the network is lost while the form is open. */
  follow(form: ZuxFormDynamic): Subscription {
    // `startWith` runs the check at once on subscribing, so a form that is opened offline does not
    // wait for the next change. The caller owns the subscription and has to end it with the form.
    return this.network.connectionChange$.pipe(startWith(undefined)).subscribe(() => {
      if (this.network.isOffline()) void this.bring(form);
    });
  }

  private async bring(form: ZuxFormDynamic): Promise<void> {
    const fields = (form.slides ?? []).flatMap(({ items }) => items as Catalogue[]);
    // Fields that have products are left alone, even if their list is empty, so losing the network
    // again does not load them a second time.
    for (const field of fields.filter(({ type, products }) => OF_PRODUCTS.includes(type) && !products)) {
      const id = catalogIdOf(field.catalog);
      // A field without a catalogue id gets no filter, so its query is not narrowed to one
      // catalogue.
      const filters = id ? [[{ field: 'catalogRef', operator: { _id: 'eq' }, value: id }]] : [];
      const query = { collectionName: 'products', filters, limit: -1, noCount: true as const };
      field.products = await firstValueFrom(this.broker.getAllOffline(query));
      // Awaited within the loop, so the fields are filled and refreshed one after the other.
      await form.forceFieldUpdate(field);
    }
  }
}
