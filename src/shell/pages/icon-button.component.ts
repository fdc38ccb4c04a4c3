import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';

/** A round button in the head of a page or dialog: to go back, to open a menu, or for a single action. */
@Component({
  selector: 'app-icon-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-button shape="circular" fill="transparent" [color]="color()" [attr.aria-label]="text() | translate">
      <zux-icon [name]="icon()" />
    </zux-button>
  `,
  styles: ':host { display: inline-flex }',
})
export class IconButtonComponent {
  readonly icon = input<string | null>();
  /** The key of the text for people who can't see the icon. */
  readonly text = input.required<string>();
  readonly color = input('ink');
}
