/** Shows a form on a real phone while head office designs it. */
import { Injectable, inject } from '@angular/core';
import { LiveMirror } from '@core/services/live-mirror';
import { LogService } from '@core/services/log.service';
import { DialogService } from '@core/ui/dialog.service';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { FormPage, FormType } from '@forms/engine/form-options';
import type { FormDefinition } from '@models/form-definition/definition';
import { UtilsService } from '@shell/utils/utils.service';
import { firstValueFrom, share } from 'rxjs';

/**
 * Watches the form that another device publishes and opens it in a modal. Subscribing comes first,
 * so that changes arriving while the modal opens are remembered in `latest`. Once the modal is
 * there, each state calls `updateSlides` on its component.
 */
interface OpenForm {
  updateSlides?(slides: FormPage[]): void;
}

@Injectable({ providedIn: 'root' })
export class LiveFormFlows {
  private readonly mirror = inject(LiveMirror);
  private readonly utils = inject(UtilsService);
  private readonly dialog = inject(DialogService);
  private readonly log = inject(LogService);

  async onShowFormCreatorLive(id: string): Promise<void> {
    // Shared, because there are two subscribers: the one that follows and `firstValueFrom`. They
    // use one connection to the mirror.
    const states = this.mirror.watch<FormDefinition>('formcreator', id).pipe(share());
    let latest: FormDefinition | undefined;
    let modal: ZuxIonModal | undefined;
    // Does nothing until the modal exists and its component has `updateSlides`.
    const show = (): void => (modal?.componentInstance as OpenForm | undefined)?.updateSlides?.(latest?.slides as FormPage[]);
    const following = states.subscribe({
      next: (form) => {
        // A state without a form keeps the last one on the screen.
        latest = form ?? latest;
        show();
      },
      error: (error: unknown) => this.log.error('The form of the other device is not seen here.', error),
    });
    try {
      // The first state decides: without a form there is nothing to open, and the user gets a
      // message.
      const form = await firstValueFrom(states);
      // The user may have scanned the photo of an old code.
      if (!form) return void (await this.dialog.alert('ERROR', 'FORMPREVIEWCLOSED', 'rejected', 'danger'));
      const { slides, title, type } = form;
      await this.utils.showFormDynamic({
        data: {},
        options: {
          slides: slides as FormPage[],
          title,
          formType: type as FormType,
          noTenant: true,
          forceMobile: true,
          showSave: true,
          showRecap: false,
          hideSaveButton: true,
          disableCloseAlert: true,
        },
        currentModalContext: {
          set modal(opened: ZuxIonModal) {
            modal = opened;
            // The form may have changed while it was opening here.
            void opened.onDidPresent(show);
          },
        },
      });
    } finally {
      // Also reached after the message and after a failure, so the connection does not outlive
      // this call.
      following.unsubscribe();
    }
  }
}
