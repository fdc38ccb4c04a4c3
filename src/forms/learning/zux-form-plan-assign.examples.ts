/*
 * Shows the field for assigning plans empty, filled in and read-only, the last two with the same
 * value.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import './zux-form-plan-assign';

/**
 * Bound with a dot as a property, since an attribute would turn the object into a string.
 */
const value = { plans: [{ _id: 'p', title: 'Safe and well' }], users: [{ _id: 'u', firstName: 'Ann', lastName: 'Smith' }] };

export default examples('zux-form-plan-assign', {
  Empty: () => html`
    <zux-form-plan-assign></zux-form-plan-assign>
  `,
  Answered: () => html`
    <zux-form-plan-assign .value=${value}></zux-form-plan-assign>
  `,
  'To read': () => html`
    <zux-form-plan-assign readonly .value=${value}></zux-form-plan-assign>
  `,
});
