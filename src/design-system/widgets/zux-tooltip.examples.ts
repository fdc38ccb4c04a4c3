/*
 * Shows `zux-tooltip` with its different triggers, in a colour, as a note and as a request for
 * access. Where `showOnCreate` is set, the box opens without any action. `hideOnClick` is bound
 * with a dot because it has no attribute.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../foundation/components/zux-button';
import '../foundation/components/zux-icon';
import './zux-avatar';
import './zux-tag';
import './zux-tooltip';

/**
 * The note has content, which would normally open it for reading; `forceEditable` makes it
 * writable at once. Its 16 characters of 25 leave 9 on the counter. The last example needs no
 * content, since `requestAccess` alone is enough for a box.
 */
export default examples('zux-tooltip', {
  'On the pointer, on focus, on a click': () => html`
    <div style="display:flex;gap:16px;padding:48px 0 8px">
      <zux-tooltip content="Loads the list <b>again</b>" placement="top" hoverable showOnCreate>
        <zux-button shape="circular" aria-label="Refresh"><zux-icon name="refresh" size="small"></zux-icon></zux-button>
      </zux-tooltip>
      <zux-tooltip content="Three stores have not answered yet." placement="right" clickable>
        <zux-tag color="danger">3 open</zux-tag>
      </zux-tooltip>
    </div>
  `,
  'In a colour': () => html`
    <div style="padding:0 0 48px">
      <zux-tooltip content="Validated" theme="success" placement="bottom" showOnCreate .hideOnClick=${false}>
        <zux-icon name="verified" color="success"></zux-icon>
      </zux-tooltip>
    </div>
  `,
  'A note': () => html`
    <div style="padding:24px 0 40px">
      <zux-tooltip
        editable
        forceEditable
        maxCharacters="25"
        content="Label is missing"
        placement="right"
        clickable
        showOnCreate
        .hideOnClick=${false}
      >
        <zux-button>Note</zux-button>
      </zux-tooltip>
    </div>
  `,
  'Whom to ask': () => html`
    <div style="padding:24px 0 40px">
      <zux-tooltip
        requestAccess
        .owner=${{ firstName: 'Léa', lastName: 'Moreau' }}
        placement="right"
        clickable
        showOnCreate
        .hideOnClick=${false}
      >
        <zux-button>Locked</zux-button>
      </zux-tooltip>
    </div>
  `,
});
