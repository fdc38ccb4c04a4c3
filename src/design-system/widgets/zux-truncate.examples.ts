/*
 * Shows the two ways to shorten a text: cutting the markup after a number of characters or words,
 * and clamping the lines with CSS, which needs a narrow box around it to be seen.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-truncate';

/**
 * About 165 visible characters, so even the default limit of 150 cuts it.
 */
const TEXT =
  'The summer window goes up on Friday evening. Take a photo from outside, the whole window, no reflections. <b>Head office</b> answers within a day when something is missing.';

export default examples('zux-truncate', {
  'After some characters': () => html`
    <zux-truncate content=${TEXT} maxLength="60"></zux-truncate>
  `,
  'With a way to the rest': () => html`
    <zux-truncate content=${TEXT} maxLength="60" showEllipsisButton></zux-truncate>
    <br />
    <zux-truncate content=${TEXT} maxLength="12" byWords showEllipsisIcon></zux-truncate>
  `,
  'After some lines': () => html`
    <div style="width:240px">
      <zux-truncate>Summer window display in all stores of the region</zux-truncate>
      <br />
      <zux-truncate style="--max-lines:2" content=${TEXT}></zux-truncate>
    </div>
  `,
});
