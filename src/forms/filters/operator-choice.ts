/** How the chosen entries of a picker are meant: one of them, none of them, or all of them. */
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
