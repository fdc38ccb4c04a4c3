import { CUSTOM_ELEMENTS_SCHEMA, Component, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import type { FormSettings } from '@forms/app/form-inputs';
import { FormDialogButtonsComponent } from './form-dialog-buttons.component';
import { BaseFormDynamicDialogPage } from './form-dialog.page';

@Component({
  selector: 'app-form-dynamic-dialog-page',
  imports: [AppFormDynamicComponent, FormDialogButtonsComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './form-dialog.web.html',
  styleUrl: './form-dialog.css',
})
export class FormDialogWebPageComponent extends BaseFormDynamicDialogPage {
  protected readonly buttonSize = 'medium';
  protected readonly isFullscreen = signal(false);

  protected override ownSettings(): FormSettings {
    const extraClass = [this.isFullscreen() && 'fullscreen', this.extraClass, this.modalCssClass()].filter(Boolean).join(' ');
    return { extraClass, forceToolbar: this.showSaveAsAdvancedFooter };
  }

  protected toggleSize(): void {
    this.isFullscreen.update((isFullscreen) => !isFullscreen);
    this.modalElement?.setFullscreen(this.isFullscreen());
  }

  protected override async confirmLeaving(): Promise<void> {
    const isLeaving = await this.dialog.confirm({ header: 'FORMISDIRTY', message: 'FORMISDIRTYCONFIRM' });
    if (isLeaving) await this.closeModal();
  }
}
