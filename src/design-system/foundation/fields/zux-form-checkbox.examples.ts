/*
 * Shows the checkbox as a question in a line, as a readonly answer and as a mark without text. The
 * import of `./zux-form-checkbox` is needed for its side effect: it registers the tag that the
 * templates use.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-checkbox';

/**
 * Stacks the boxes in one column of at most 480px, so that long headers wrap.
 */
const column = (content: unknown) => html`
  <div style="display:grid;gap:8px;max-width:480px">${content}</div>
`;

/**
 * Values are bound with `.value` to arrive as real booleans. In the readonly group, `false` gives
 * the cross, while the box without a value gives the faded circle.
 */
export default examples('zux-form-checkbox', {
  'Questions of a form': () =>
    column(html`
      <zux-form-checkbox type="line" header="The shop window is clean"></zux-form-checkbox>
      <zux-form-checkbox
        type="line"
        header="The price cards stand beside every basket, also at the till"
        help="Head office reads it every evening."
        .value=${true}
      ></zux-form-checkbox>
      <zux-form-checkbox type="line" header="The lights are on" required invalid></zux-form-checkbox>
      <zux-form-checkbox type="line" header="Closed today" disabled .value=${true}></zux-form-checkbox>
    `),
  'Answered yes, no, and not at all': () =>
    column(html`
      <zux-form-checkbox readonly type="line" header="The shop window is clean" .value=${true}></zux-form-checkbox>
      <zux-form-checkbox readonly type="line" header="The lights are on" .value=${false}></zux-form-checkbox>
      <zux-form-checkbox readonly type="line" header="The garland hangs"></zux-form-checkbox>
    `),
  'The mark alone': () => html`
    <zux-form-checkbox aria-label="Lyon" .value=${true}></zux-form-checkbox>
    <zux-form-checkbox aria-label="Grenoble"></zux-form-checkbox>
    <zux-form-checkbox aria-label="Annecy" size="small" .value=${true}></zux-form-checkbox>
  `,
});
