/*
 * Shows the recap card in the states a page can have: done, partly done, refused, locked and
 * untouched. The locked and untouched examples pass no step, so they rely on the card's default
 * one. Only the first passes users, which makes it the one with avatars; only the second has a
 * subtitle.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-recap-step';

const users = [
  { firstName: 'Jeanne', lastName: 'Arnoux' },
  { firstName: 'Sonia', lastName: 'Belkacem' },
];

export default examples('zux-form-recap-step', {
  'Done, with colleagues': () => html`
    <zux-form-recap-step
      .stepNumber=${1}
      mainTitle="Arrival"
      .step=${{ valid: true, validityPercentage: 100 }}
      .users=${users}
    ></zux-form-recap-step>
  `,
  'On the way': () => html`
    <zux-form-recap-step
      .stepNumber=${2}
      mainTitle="The window"
      subTitle="From outside, before the store opens"
      .step=${{ valid: null, validityPercentage: 40 }}
    ></zux-form-recap-step>
  `,
  Refused: () => html`
    <zux-form-recap-step
      .stepNumber=${3}
      mainTitle="In the store"
      .step=${{ valid: false, validityPercentage: 0 }}
    ></zux-form-recap-step>
  `,
  Locked: () => html`
    <zux-form-recap-step .stepNumber=${4} mainTitle="What the manager adds" locked></zux-form-recap-step>
  `,
  Untouched: () => html`
    <zux-form-recap-step .stepNumber=${5} mainTitle="Stock"></zux-form-recap-step>
  `,
});
