/** A form on the phone while head office changes it. */
import { Injectable, inject } from '@angular/core';
import { LiveMirror } from '@core/services/live-mirror';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import type { FormPage, FormType } from '@forms/engine/form-options';
import type { FormDefinition } from '@models/form-definition/definition';
import { UtilsService } from '@shell/utils/utils.service';
import { filter, firstValueFrom, share } from 'rxjs';

interface OpenForm {
  updateSlides?(slides: FormPage[]): void;
}

@Injectable({ providedIn: 'root' })
export class LiveFormFlows {
  private readonly mirror = inject(LiveMirror);
  private readonly utils = inject(UtilsService);

  async onShowFormCreatorLive(id: string): Promise<void> {
    const states = this.mirror.watch<FormDefinition>('formcreator', id).pipe(
      filter((form) => form !== undefined),
      share(),
    );
    const context: { modal?: ZuxIonModal } = {};
    const following = states.subscribe(({ slides }) => {
      const open = context.modal?.componentInstance as OpenForm | undefined;
      open?.updateSlides?.(slides as FormPage[]);
    });
    try {
      const { slides, title, type } = await firstValueFrom(states);
      await this.utils.showFormDynamic({
        data: {},
        options: {
          ...{ slides: slides as FormPage[], title, formType: type as FormType, noTenant: true },
          ...{ forceMobile: true, showSave: true, showRecap: false, hideSaveButton: true, disableCloseAlert: true },
        },
        currentModalContext: context,
      });
    } finally {
      following.unsubscribe();
    }
  }
}
