import { Injectable, inject } from '@angular/core';
import { BrokerService } from '@core/data/broker.service';
import { SessionService } from '@core/session/session.service';
import type { Note } from '@models/note.model';
import { EVERY_STORE, ofStore, storeFilterField } from './store-records';

/** Notes that people write about a store. */
@Injectable({ providedIn: 'root' })
export class NotesService {
  private readonly broker = inject(BrokerService);
  private readonly session = inject(SessionService);

  getNoteFilters = (locationId?: string | null) => ofStore('notableRef', locationId);
  getNoteSorts = () => this.broker.getDefaultSorts();
  getNoteAdvancedFiltersFields = storeFilterField;

  /** Fills in a new note. With "all" the user picks the store in the form. */
  getNoteBeforeCreateFn(locationId?: string | null) {
    return <T extends Partial<Note>>(note: T): T => {
      if (locationId !== EVERY_STORE) note.notableRef = locationId ?? undefined;
      const { user: owner } = this.session;
      return Object.assign(note, { notableType: 'locations', ownerRef: owner?._id, owner });
    };
  }

  /** Whether the user may change and delete a note. */
  getNoteAllowEditFn() {
    return (note: Note): boolean => note._acl?.creator === this.session.userId || this.broker.isOfflineEntity(note);
  }
}
