/** Asks the author of a request for the store, and for the aisle if needed, before all other questions. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import { BrokerService } from '@core/data/broker.service';
import { TranslateService } from '@core/services/translate.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { SessionService } from '@core/session/session.service';
import { FormFieldType } from '@helpers/field-types';
import { generateUniqueId } from '@helpers/ids';
import type { FormData, FormPage, FormQuestion } from '@forms/engine/form-options';
import { firstValueFrom } from 'rxjs';
import { is, oneOf } from '@models/filters';

/**
 * `locationRef` outranks a store that is already answered. `aisleRef` fills in an aisle even if
 * `forceAisle` is off, but only `forceAisle` adds the question.
 */
interface Given {
  locationRef?: string;
  aisleRef?: string;
  forceAisle: boolean;
  aislesTags?: string[];
}

/**
 * `ask` changes `pages` and `data` in place and returns nothing. Call it once for a form, since a
 * second call would add the questions again.
 */
@Injectable({ providedIn: 'root' })
export class RequestPlace {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);
  private readonly authentication = inject(AuthenticationService);
  private readonly translate = inject(TranslateService);

  /** Puts these questions before the others on the first page, with the answers that are already known. */
  async ask(pages: FormPage[], data: FormData, given: Given, enterStore: (store: EntityBase | null) => void): Promise<void> {
    const { user } = this.session;
    const known = (data['location'] as { value?: EntityBase } | undefined)?.value;
    const own = user?.['location'] as EntityBase | undefined;
    // The first id that is present wins: with B given and A already answered, the store is B.
    const id = given.locationRef ?? known?._id ?? (user?.['locationRef'] as string | undefined);
    // An answered store with the wanted id is used without reading it again. If reading yields
    // nothing, the user's own store steps in, provided it has that same id.
    const store =
      known?._id === id ? known : id ? ((await this.read('locations', id)) ?? (own?._id === id ? own : undefined)) : own;
    // Without a store, `enterStore` is not called here, and the question stays open.
    if (store?._id) {
      data['location'] = { value: store };
      enterStore(store);
    }
    // The condition on the store must stay first, because `onChange` below replaces it by
    // position.
    const aisles = [is('locationRef', 'eq', store?._id), ...(given.aislesTags?.length ? [oneOf('tags', given.aislesTags)] : [])];
    // Without a store no filters are passed, so no aisle is searched for.
    const aisle = await this.findAisle(given, store && aisles);
    if (aisle) data['aisle'] = { value: aisle };

    // Staff of a store cannot change it, but only once it was found: a required question that is
    // empty and locked could not be answered.
    const isStaff = Boolean(own?._id ?? user?.['locationRef']) && this.authentication.hasRole('store');
    const shared = { required: true, bypassPermissions: true, hidden: false } as Partial<FormQuestion>;
    const aisleField = {
      name: 'aisle',
      title: this.translate.get('AISLE'),
      type: FormFieldType.autocomplete,
      collectionName: 'aisles',
      ...shared,
      filters: [aisles],
    } as FormQuestion;
    const storeField = {
      name: 'location',
      title: this.translate.get('ZUVEXASTORE'),
      type: FormFieldType.location,
      showMap: true,
      ...shared,
      readonly: isStaff && Boolean(store?._id),
      // Also runs when the store is cleared, and then passes on null.
      onChange: (value: EntityBase | null, data: Record<string, unknown>) => {
        enterStore(value);
        // Swaps the store and keeps the tags: after a change from A to B, the filter asks for
        // aisles of B with the same tags.
        aisleField.filters = [[is('locationRef', 'eq', value?._id), ...aisles.slice(1)]] as FormQuestion['filters'];
        // It belongs to the former store.
        data['aisle'] = null;
      },
    };
    const fields = given.forceAisle ? [storeField, aisleField] : [storeField];
    // With no pages at all, the questions get a page of their own.
    const [first] = pages;
    if (first) first.items = [...fields, ...first.items];
    else pages.push({ _id: generateUniqueId(), title: this.translate.get('ZUVEXASTORE'), items: fields });
  }

  private async findAisle({ aisleRef, forceAisle }: Given, filters?: object[]): Promise<EntityBase | undefined> {
    // A given aisle is read by its id, without checking the store or the tags.
    if (aisleRef) return this.read('aisles', aisleRef);
    if (!forceAisle || !filters) return undefined;
    const query = { collectionName: 'aisles', filters: [filters], limit: 1 } as Parameters<BrokerService['getAll']>[0];
    // A failed search counts as no aisle found, so the form still opens.
    const found = await firstValueFrom(this.broker.getAll(query)).catch(() => null);
    const { count, data } = (found ?? { count: 0, data: [] }) as { count: number; data: EntityBase[] };
    // Only a sole match is filled in. With a count of 0 or 3, the user has to choose.
    return count === 1 ? data[0] : undefined;
  }

  /** Nothing if the device is offline or the record was deleted: the user then chooses himself. */
  private async read(collectionName: string, id: string): Promise<EntityBase | undefined> {
    // `firstValueFrom` rejects on an error and also if the stream ends without a value; both
    // become undefined here.
    return (await firstValueFrom(this.broker.getById(collectionName, id)).catch(() => null)) ?? undefined;
  }
}
