import { CUSTOM_ELEMENTS_SCHEMA, Component, input } from '@angular/core';
import { IconButtonComponent } from './icon-button.component';

/** Gives a page on the desktop the place of the menu, and the menu its place back. */
@Component({
  selector: 'app-fullscreen-button',
  imports: [IconButtonComponent],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <app-icon-button
      [icon]="isExpanded() ? 'minimize-web' : 'maximize-web'"
      [text]="isExpanded() ? 'LEAVEFULLSCREEN' : 'FULLSCREEN'"
    />
  `,
  styles: ':host { display: inline-flex }',
})
export class FullscreenButtonComponent {
  readonly isExpanded = input.required<boolean>();
}
