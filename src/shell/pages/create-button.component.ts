import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-icon-button';

/** The round button in the corner of a page on the phone, with which people create something. */
@Component({
  selector: 'app-create-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  // Toasts appear above the button.
  host: { 'data-keep-clear': '' },
  template: `
    <zux-icon-button icon="plus" size="large" color="app-color" [attr.aria-label]="text() | translate" fill="solid" />
  `,
  styles: `
    :host {
      position: absolute;
      z-index: 1;
      inset-block-end: var(--spacing-16);
      inset-inline-end: var(--spacing-16);
      display: flex;
    }
  `,
})
export class CreateButtonComponent {
  /** The key of the text that says what is created. */
  readonly text = input.required<string>();
}
