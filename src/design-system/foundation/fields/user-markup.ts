/** Markup that users and tenants wrote, within a template. What makes it safe loads when the first text holds any. */
import { noChange } from 'lit';
import { AsyncDirective, directive } from 'lit/async-directive.js';
import { unsafeHTML } from 'lit/directives/unsafe-html.js';

let sanitize: ((markup: string) => string) | undefined;

class UserMarkup extends AsyncDirective {
  private text?: string;

  override render(text: string): unknown {
    this.text = text;
    if (!/[<&]/.test(text)) return text;
    if (sanitize) return unsafeHTML(sanitize(text));
    void import('../helpers/markup').then(({ sanitizeMarkup }) => {
      sanitize = sanitizeMarkup;
      if (this.text === text) this.setValue(unsafeHTML(sanitize(text)));
    }, reportError);
    return noChange;
  }
}

export const userMarkup = directive(UserMarkup);
