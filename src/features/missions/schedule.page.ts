/*
 * Shows a date picker in a modal and hands the chosen value to whoever opened it. Each input event
 * overwrites one signal, which also feeds the picker. Saving closes the modal with that signal's
 * value, while cancelling ignores it and closes with null.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, signal } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import type { DateInput } from '@helpers/dates';
import '@design-system/widgets/zux-ion-content';
import '@forms/dates/zux-form-date-time';
import { BasePage } from '@shell/pages/base.page';
import { PageHeaderComponent } from '@shell/pages/page-header.component';

/** Asks for a date and time. Closes with the date, or with null. */
@Component({
  selector: 'app-schedule-page',
  host: { class: 'page' },
  imports: [PageHeaderComponent, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-page-header (closed)="onCancel()">
      {{ 'SCHEDULE' | translate }}
      <zux-button slot="end" fill="transparent" color="app-color" (click)="onSave()">
        {{ 'ZUVEXASAVE' | translate }}
      </zux-button>
    </app-page-header>
    <zux-ion-content class="page-body">
      <zux-form-date-time
        type="datetime-local"
        [ariaLabel]="'DATE' | translate"
        [value]="date()"
        [isSchedule]="true"
        [clearable]="false"
        (inputChanged)="onDateInputChanged($event)"
      />
    </zux-ion-content>
  `,
})
export class AppSchedulePageComponent extends BasePage {
  /**
   * Undefined until the first input, so the picker starts without a date.
   */
  readonly date = signal<DateInput | null | undefined>(undefined);

  protected onDateInputChanged({ detail }: CustomEvent<DateInput | null>): void {
    this.date.set(detail);
  }

  protected onSave(): void {
    // Saving before a date was chosen turns undefined into null, so the opener cannot tell this
    // from cancelling.
    void this.closeModal(this.date() ?? null);
  }

  protected onCancel(): void {
    void this.closeModal(null);
  }
}
