/*
 * Draws the header twice around the same bar, with its lower line and with that line removed by
 * `no-border`.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-header';
import './zux-navbar';

export default examples('zux-header', {
  'With its line, and without': () => html`
    <zux-header><zux-navbar .centerTitle=${false}>Missions</zux-navbar></zux-header>
    <br />
    <zux-header class="no-border"><zux-navbar .centerTitle=${false}>Missions</zux-navbar></zux-header>
  `,
});
