/** The forms of customers. They need many parts of the client, so they are only loaded when somebody registers. */
import { Injectable, inject } from '@angular/core';
import { QueueApi } from '@core/services/locations/queue-api';
import { LogService } from '@core/services/log.service';
import { addToDate } from '@helpers/dates';
import type { Location } from '@models/location.model';
import { WaitlistVisitCreate } from '@models/waitlist-visit-create.model';
import { WaitlistVisitFind } from '@models/waitlist-visit-find.model';
import type { FormDialogOptions } from '@shell/dialogs/form-dialog-options';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom } from 'rxjs';
import { askCustomers } from './registration';

type Entered = Record<string, unknown>;
/**
 * Free slots are requested from now until this many days later.
 */
const DAYS_AHEAD = 14;

@Injectable({ providedIn: 'root' })
export class RegistrationForms {
  private readonly utils = inject(UtilsService);
  private readonly api = inject(QueueApi);
  private readonly log = inject(LogService);
  /**
   * Shared by all forms, so the questions are loaded once, even if the customer opens several
   * forms.
   */
  private prepared?: Promise<unknown>;

  /** Loads the questions that the company has added, and their texts. */
  prepare(tenantRef?: string): Promise<unknown> {
    this.prepared ??= this.utils
      .registerModelsForClient(tenantRef, true)
      .then(() => this.utils.syncTranslations(true, tenantRef))
      .catch((error: unknown) => {
        // Forgetting the failed attempt lets the next form try again. The promise still resolves,
        // so the current form opens without the company's questions.
        this.prepared = undefined;
        this.log.error('The questions of the company do not load.', error);
      });
    return this.prepared;
  }

  async register(store: Location, data: Entered): Promise<Entered | null> {
    const now = new Date();
    const isOnlyNow = data['type'] === 'joinwaitlist';
    // Somebody who joins the queue now needs no slot. If the request for slots fails, the list is
    // empty as well, and the form opens without a suggested one.
    const slots = isOnlyNow
      ? []
      : await firstValueFrom(this.api.getAvailableSlots(store._id, now, addToDate(now, 'day', DAYS_AHEAD))).catch(() => []);
    const entered = await this.ask(store, data, {
      collectionName: WaitlistVisitCreate,
      title: 'ZUVEXAREGISTER',
      saveText: 'CONFIRM',
      formType: 'waitlist',
      showWizard: true,
      slidesTransform: askCustomers(store, data['type'], slots[0]),
    });
    // Answers replace the values the form began with, and values it does not return, such as the
    // type, are carried over. A closed form gives null.
    return entered && { ...data, ...entered };
  }

  find(store: Location, data: Entered): Promise<Entered | null> {
    // Only these two are passed on, so other kept answers do not get into the search form.
    const { phone, email } = data;
    return this.ask(
      store,
      { phone, email },
      {
        collectionName: WaitlistVisitFind,
        title: 'LETUSKNOWYOUREHERE',
        saveText: 'SIGNIN',
        showSaveAsFooter: true,
      },
    );
  }

  private async ask(store: Location, data: Entered, options: FormDialogOptions): Promise<Entered | null> {
    // These are defaults: options of the particular form are spread after them and win.
    const look = { noTenant: true, showCopyright: !store['waitlistWhitelabel'], disableCloseAlert: true };
    const answer = await this.utils.showFormDynamic({ data, options: { ...look, ...options }, topLeftIcon: 'close' });
    // A dialog that closes without data gives null, which callers take as cancelled.
    return (answer?.data as Entered | null | undefined) ?? null;
  }
}
