/** What differs between contacts and notes. Everything else about their lists is the same. */
import { Injectable, inject } from '@angular/core';
import type { EntityBase } from '@contract/wire';
import type { SortModel } from '@core/data/broker-options';
import { ContactsService } from '@core/services/contacts.service';
import { NotesService } from '@core/services/notes.service';
import type { Filters, FormField } from '@models';
import { UtilsService } from '@shell/utils/utils.service';

/**
 * The lists, pages and widgets take their texts and functions from here, so a difference between
 * the two kinds belongs in this interface and not in a condition at the caller.
 */
export interface RecordKind {
  collectionName: 'contacts' | 'notes';
  /** Translation keys: for the list, for one record, and for a new one. */
  title: string;
  formTitle: string;
  createText: string;
  emptyText: string;
  placeholder: string;
  /** The picture in an empty list. */
  picture: string;
  /**
   * Filters for one store. Callers without a store pass undefined, except for the list of every
   * store, which uses null as its filters and does not call this.
   */
  getFilters(locationId?: string | null): Filters | null;
  getSorts(): SortModel;
  /**
   * Callers pass true when the list is not limited to one store.
   */
  getAdvancedFiltersFields(hasSeveralStores?: boolean): FormField[] | null;
  /**
   * Returns a function that prepares a new record for the store. StoreRecordFlows applies it to an
   * empty object to get the first data of the form.
   */
  getBeforeCreateFn(locationId?: string | null): <Entity extends object>(record: Entity) => Entity;
  /** Who may edit a record. If missing, everybody who can read it. */
  mayEdit?: (record: EntityBase) => boolean;
  /**
   * Resolves to the saved record, or to null if there is none. The host is the element that the
   * form is to open in, such as the right half of the web page.
   */
  create(locationId?: string | null, host?: Element | null): Promise<EntityBase | null>;
  showAll(locationId?: string | null, isDevice?: boolean): Promise<unknown>;
}

/**
 * Holds one fixed description for each kind. Creating and listing go through UtilsService instead
 * of StoreRecordFlows, because StoreRecordFlows injects this class and a direct injection back
 * would be circular. The property names contacts and notes are also the values of kind in the
 * route data, so they must be changed together.
 */
@Injectable({ providedIn: 'root' })
export class RecordKinds {
  private readonly utils = inject(UtilsService);
  private readonly contactsService = inject(ContactsService);
  private readonly notesService = inject(NotesService);

  /**
   * Has no mayEdit, so its list settings carry no edit or delete rule.
   */
  readonly contacts: RecordKind = {
    collectionName: 'contacts',
    title: 'CONTACTS',
    formTitle: 'CONTACT',
    createText: 'NEWCONTACT',
    picture: 'contact',
    emptyText: 'CONTACTEMPTY',
    placeholder: 'CONTACTPLACEHOLDER',
    getFilters: (id) => this.contactsService.getContactFilters(id),
    getSorts: () => this.contactsService.getContactSorts(),
    getAdvancedFiltersFields: (hasSeveralStores) => this.contactsService.getContactAdvancedFiltersFields(hasSeveralStores),
    getBeforeCreateFn: (id) => this.contactsService.getContactBeforeCreateFn(id),
    create: (id, host) => this.utils.showContactCreate(id, host),
    showAll: (id, isDevice) => this.utils.showContacts(id, isDevice),
  };

  /**
   * mayEdit is fetched while this class is being constructed, unlike the other functions, which
   * call the service only when used. The injected services must therefore stay above this field.
   */
  readonly notes: RecordKind = {
    collectionName: 'notes',
    title: 'NOTES',
    formTitle: 'ZUVEXANOTE',
    createText: 'NEWNOTE',
    picture: 'note',
    emptyText: 'NOTEEMPTY',
    placeholder: 'NOTEPLACEHOLDER',
    getFilters: (id) => this.notesService.getNoteFilters(id),
    getSorts: () => this.notesService.getNoteSorts(),
    getAdvancedFiltersFields: (hasSeveralStores) => this.notesService.getNoteAdvancedFiltersFields(hasSeveralStores),
    getBeforeCreateFn: (id) => this.notesService.getNoteBeforeCreateFn(id),
    mayEdit: this.notesService.getNoteAllowEditFn() as (record: EntityBase) => boolean,
    create: (id, host) => this.utils.showNoteCreate(id, host),
    showAll: (id, isDevice) => this.utils.showNotes(id, isDevice),
  };
}
