/** A stored text in the user's language. */
import { customElement, property } from 'lit/decorators.js';
import { translateStoredText } from '@helpers/text';
import { ZuxElement } from '../../foundation/zux-element';

@customElement('zux-polyglot')
export class ZuxPolyglot extends ZuxElement {
  @property() text?: string | null;

  protected override render() {
    // Null and undefined become an empty string, so the helper gets a string in every case. Its
    // result is rendered directly, without an element around it.
    return translateStoredText(this.text ?? '');
  }
}
