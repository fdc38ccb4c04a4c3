/*
 * Shows the list at the left and uses the section at the right as the host for whatever opens.
 * Both ways into that section go through this class: makeRoom is handed to the grid to clear it
 * before a record is shown, and onCreate passes it on for the new form. While nothing is open, it
 * shows a placeholder for the kind.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, ElementRef, viewChild } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/widgets/overlays/zux-empty-state';
import '@design-system/widgets/zux-header';
import '@design-system/widgets/zux-ion-content';
import '@design-system/widgets/zux-navbar';
import '@design-system/widgets/people/zux-welcome-banner';
import '@forms/chrome/zux-form-footer';
import { AppGridComponent } from '@shell/lists/app-grid.component';
import { splitLeftStyles } from '@shell/pages/split-left';
import { StoreRecordsPage } from './store-records.page';

/** Contacts or notes on the web: the list at the left, and the open record beside it. */
@Component({
  selector: 'store-records-page',
  host: { class: 'page split-left' },
  imports: [AppGridComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <section class="list">
      <zux-header>
        <zux-navbar class="main" [centerTitle]="false">{{ kind.title | translate }}</zux-navbar>
      </zux-header>
      <zux-ion-content class="page-body">
        <app-grid [settings]="settings" [modalHost]="detail" [beforeShowReadonlyFormFn]="makeRoom" />
      </zux-ion-content>
      <zux-form-footer [buttons]="footer" />
    </section>
    <section #detail class="detail">
      <zux-empty-state [type]="kind.picture" />
      <zux-welcome-banner
        [mainText]="kind.placeholder"
        [subText]="'WEBSUBPLACEHOLDER' | translate: { item: kind.title | translate }"
      />
    </section>
  `,
  styles: splitLeftStyles,
})
export class StoreRecordsWebPageComponent extends StoreRecordsPage {
  /**
   * The text is translated once, when the page is created. The handler is an arrow function, so it
   * reads the detail section only on a click, although that field is declared further down.
   */
  protected readonly footer = [
    { text: this.translate.get(this.kind.createText), color: 'app-color', handler: () => this.onCreate() },
  ];
  /**
   * Being required, it throws if read before the view exists, so it may be used only in functions
   * that run later, as below.
   */
  private readonly detail = viewChild.required<ElementRef<HTMLElement>>('detail');

  /** Closes the record that is open beside the list. When it stays, the other one does not open. */
  protected readonly makeRoom = async <Record>(record: Record): Promise<Record | null> =>
    (await this.dialog.leave(this.detail().nativeElement)) ? record : null;

  private async onCreate(): Promise<void> {
    const host = this.detail().nativeElement;
    // Asks for the store every time, also for users who have one, and shows the question in the
    // detail section. Without an answer nothing is created.
    const store = await this.utils.getLocationRef(null, false, host);
    if (store) await this.kind.create(store, host);
  }
}
