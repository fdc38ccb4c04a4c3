import { Directive, Input, TemplateRef, inject } from '@angular/core';

/** Names a template that is passed to a component, which then picks it: `<ng-template template-name="footer">`. */
@Directive({ selector: '[template-name]' })
export class TemplateNameDirective {
  readonly template = inject<TemplateRef<unknown>>(TemplateRef);
  @Input('template-name') name = '';
}
