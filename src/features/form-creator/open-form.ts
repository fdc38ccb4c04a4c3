/** The form that is open in the creator: the page and its sections all work on the same draft. */
import { Injectable, inject, signal } from '@angular/core';
import { TranslateService } from '@core/services/translate.service';
import { DialogService } from '@core/ui/dialog.service';
import type { CreatorDraft } from '@forms/creator/creator-draft';
import type { ZuxFormCreatorComponent } from '@forms/creator/zux-form-creator';

@Injectable()
export class OpenForm {
  private readonly dialog = inject(DialogService);
  private readonly translate = inject(TranslateService);
  readonly draft = signal<CreatorDraft | undefined>(undefined);
  /** The element in which the author works, once it is drawn. */
  creator: () => ZuxFormCreatorComponent | undefined = () => undefined;

  async tellSaved(isSaved: boolean, kind = this.draft()?.form.type ?? 'MISSION'): Promise<void> {
    const type = this.translate.get(kind.toUpperCase());
    await this.dialog.toast({
      message: this.translate.get(isSaved ? 'SAVESUCCESSFUL' : 'SAVEUNSUCCESSFUL', { type }),
      ...(!isSaved && { icon: 'warning' }),
      position: 'top',
      duration: isSaved ? 2000 : 5000,
      showBackdrop: false,
      closable: false,
      cssClass: 'form-creator',
    });
  }
}
