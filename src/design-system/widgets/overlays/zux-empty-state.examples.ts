/*
 * Shows the pictures for empty pages in a grid, each with its name below.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import { emptyStatePictures } from './empty-state-pictures';
import './zux-empty-state';

/**
 * Several types may share a picture, so the `Set` shows each once. The picture's name is passed as
 * `type` and looked up again, so it must also be a key of the table to lead to itself.
 */
export default examples('zux-empty-state', {
  'All pictures': () => html`
    <div style="display:grid;grid-template-columns:repeat(auto-fill,minmax(160px,1fr));gap:16px;font-size:12px;text-align:center">
      ${[...new Set(Object.values(emptyStatePictures))].map(
        (type) => html`
          <div>
            <zux-empty-state type=${type} style="height:100px"></zux-empty-state>
            ${type}
          </div>
        `,
      )}
    </div>
  `,
});
