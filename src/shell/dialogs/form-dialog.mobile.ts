/*
 * The dialog page for phones: it supplies a template, large buttons and the way to ask before
 * leaving. Saving, the menu and the check for changes stay in the base class, whose `onCancel`
 * calls `confirmLeaving` once it finds that a question is due.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-loader';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-navbar';
import { AppFormDynamicComponent } from '@forms/app/app-form-dynamic';
import '@design-system/foundation/components/zux-icon-button';
import { FormDialogButtonsComponent } from './form-dialog-buttons.component';
import { BaseFormDynamicDialogPage } from './form-dialog.page';

@Component({
  selector: 'app-form-dynamic-dialog-page',
  imports: [AppFormDynamicComponent, FormDialogButtonsComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './form-dialog.mobile.html',
  styleUrl: './form-dialog.css',
  host: { class: 'phone' },
})
export class FormDialogMobilePageComponent extends BaseFormDynamicDialogPage {
  protected readonly buttonSize = 'large';

  /**
   * The base class spreads this last, so a key returned here would override the caller's.
   */
  protected override ownSettings(): object {
    return {};
  }

  /**
   * Closing hangs on the handler of the one entry.
   */
  protected override async confirmLeaving(event?: Event): Promise<void> {
    await this.offer([{ text: this.translate.get('DISCARD'), icon: 'delete', handler: () => this.closeModal() }], event);
  }
}
