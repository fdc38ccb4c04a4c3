/*
 * Hands `examples` three templates of the field: without a value, filled with the sample
 * `TARGETS`, and with the same targets shown for reading only.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { TARGETS } from '@design-system/testing/incentives';
import './zux-form-incentive-targets';

export default examples('zux-form-incentive-targets', {
  Empty: () => html`
    <zux-form-incentive-targets></zux-form-incentive-targets>
  `,
  Answered: () => html`
    <zux-form-incentive-targets .value=${TARGETS}></zux-form-incentive-targets>
  `,
  'To read': () => html`
    <zux-form-incentive-targets readonly .value=${TARGETS}></zux-form-incentive-targets>
  `,
});
