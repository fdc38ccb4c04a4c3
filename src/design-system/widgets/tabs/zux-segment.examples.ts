/*
 * Draws the segment in its three sizes over one shared pair of answers, and once with four fields.
 * There `initialIndex` is 2, and since indexes count from 0, Month is the chosen one.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-segment';

const answers = [
  { label: 'Correct', icon: 'check' },
  { label: 'Incorrect', icon: 'close' },
];
const weeks = ['Day', 'Week', 'Month', 'Year'].map((label) => ({ label }));

export default examples('zux-segment', {
  Sizes: () =>
    (['small', 'medium', 'large'] as const).map(
      (size) => html`
        <zux-segment style="max-width:400px;margin-bottom:16px" size=${size} .values=${answers}></zux-segment>
      `,
    ),
  'The third of four': () => html`
    <zux-segment style="max-width:400px" initialIndex="2" .values=${weeks}></zux-segment>
  `,
});
