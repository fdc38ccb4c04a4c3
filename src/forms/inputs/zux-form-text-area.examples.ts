/*
 * Shows the text area in three groups: for typing, with buttons for the text, and locked.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import './zux-form-text-area';

/**
 * The line break makes at least two lines, so `autoInitialRows` has something to fit.
 */
const TEXT = 'The display stands since Monday.\nTwo posters are missing: the supplier brings them on Thursday.';
/**
 * Columns are at least 16rem wide and wrap when there is no room.
 */
const row = (content: unknown) => html`
  <div style="display:grid;grid-template-columns:repeat(auto-fit,minmax(16rem,1fr));gap:16px;align-items:start">${content}</div>
`;

/**
 * The inline actions have no handler, so their buttons appear but a click on them does nothing.
 */
export default examples('zux-form-text-area', {
  'To type into': () =>
    row(html`
      <zux-form-text-area placeholder="What should head office know?"></zux-form-text-area>
      <zux-form-text-area autoInitialRows .value=${TEXT}></zux-form-text-area>
      <zux-form-text-area required invalid placeholder="What should head office know?"></zux-form-text-area>
    `),
  'With something to do with the text': () =>
    row(html`
      <zux-form-text-area
        .value=${TEXT}
        .inlineActions=${[
          { text: 'COPY', icon: 'copy' },
          { text: 'DELETE', icon: 'delete', iconColor: 'danger' },
        ]}
      ></zux-form-text-area>
    `),
  'Disabled and readonly': () =>
    row(html`
      <zux-form-text-area disabled .value=${TEXT}></zux-form-text-area>
      <zux-form-text-area readonly .value=${TEXT}></zux-form-text-area>
    `),
});
