/** Stands in the place of a form that somebody has sent: the next person with the same link reads no answers of others. */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import '@design-system/widgets/overlays/zux-failure';

@Component({
  selector: 'app-answered-link',
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: '<zux-failure text="LINKANSWERED" picture="todos" isFinal style="margin-top: 20vh" />',
})
export class AnsweredLinkComponent {}
