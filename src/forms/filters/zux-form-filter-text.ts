/** Filters a list by a text that is equal to the value, or contained in it. */
import { html } from 'lit';
import { customElement } from 'lit/decorators.js';
import { TextFilterOperator } from '@helpers/filter-operators';
import { ZuxFilterField } from './filter-field';

@customElement('zux-form-filter-text')
export class ZuxFormFilterTextComponent extends ZuxFilterField<TextFilterOperator> {
  protected readonly operators = Object.values(TextFilterOperator);

  protected renderOperand(operator: TextFilterOperator, value: unknown) {
    return html`
      <div class="operand">${this.renderInput(operator, 'text', value)}</div>
    `;
  }
}
