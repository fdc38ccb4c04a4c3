import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';

/** On the phone: the round button over the lower corner of a page, where something new begins. */
@Component({
  selector: 'app-create-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  // Messages stand above it.
  host: { 'data-keep-clear': '' },
  template: `
    <zux-button shape="circular" size="large" color="app-color" [attr.aria-label]="text() | translate">
      <zux-icon name="plus" />
    </zux-button>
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
  /** What begins: the key of a text. */
  readonly text = input.required<string>();
}
