import { Injectable, inject } from '@angular/core';
import { SessionService } from '@core/session/session.service';
import type { Contact } from '@models/contact.model';
import { EVERY_STORE, ofStore, storeFilterField } from './store-records';

/** The people to talk to in a store. */
@Injectable({ providedIn: 'root' })
export class ContactsService {
  private readonly session = inject(SessionService);

  getContactFilters = (locationId?: string | null) => ofStore('locationRef', locationId);
  getContactSorts = () => [{ colId: 'lastName', sort: 'asc' }];
  getContactAdvancedFiltersFields = storeFilterField;

  /** Fills in a new contact. With "all" the user picks the store in the form. */
  getContactBeforeCreateFn(locationId?: string | null) {
    return <T extends Partial<Contact>>(contact: T): T => {
      if (locationId && locationId !== EVERY_STORE) contact.locationRef = locationId;
      return Object.assign(contact, { ownerRef: this.session.user?._id });
    };
  }
}
