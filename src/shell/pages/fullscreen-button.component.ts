import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { TranslatePipe } from '@core/services/translate.pipe';
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';

/** Gives a page on the desktop the place of the menu, and the menu its place back. */
@Component({
  selector: 'app-fullscreen-button',
  imports: [TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <zux-button
      shape="circular"
      fill="transparent"
      color="ink"
      [attr.aria-label]="(isExpanded() ? 'LEAVEFULLSCREEN' : 'FULLSCREEN') | translate"
    >
      <zux-icon [name]="isExpanded() ? 'minimize-web' : 'maximize-web'" />
    </zux-button>
  `,
  styles: ':host { display: inline-flex }',
})
export class FullscreenButtonComponent {
  readonly isExpanded = input.required<boolean>();
}
