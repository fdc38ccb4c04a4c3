/** Lets the user choose whether records must have one, none, or all of the entries that were chosen in a picker. */
import { lateElement } from '@design-system/cards/late-element';
import { html } from 'lit';
import { operatorLabel } from './filter-captions';

export function renderOperatorChoice(
  options: readonly string[],
  value: string | undefined,
  choose: (event: CustomEvent<string>) => unknown,
) {
  const labels = options.map(
    (operator, index) => html`
      <span slot=${index}>${operatorLabel(operator)}</span>
    `,
  );
  const radio = { flow: 'column', size: 'medium', options, value: value ?? options[0] };
  return html`
    <div class="form-radio-container" @inputChanged=${choose}>${lateElement('zux-form-radio', radio, { content: labels })}</div>
  `;
}
