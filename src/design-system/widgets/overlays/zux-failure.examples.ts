/*
 * Shows the failure element in three states: with its default text and picture, small within a
 * card, and final, where the button to try again is missing.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-failure';

export default examples('zux-failure', {
  'Nobody knows why': () => html`
    <zux-failure></zux-failure>
  `,
  'Within a card': () => html`
    <zux-failure size="small" text="The figures cannot be loaded at the moment."></zux-failure>
  `,
  'There is no such thing': () => html`
    <zux-failure isFinal picture="locations" text="This store does not exist any more."></zux-failure>
  `,
});
