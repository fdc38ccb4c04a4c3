/** Offers to use the typed text as a new value, if the list has no such entry. */
import { html, nothing } from 'lit';
import '@design-system/foundation/components/zux-button';
import { isWebHost } from '@helpers/device';
import { translateKey } from '@helpers/texts';
import type { ZuxGridComponent } from '../zux-grid';

/** With this many results or more, the new value is not offered. */
const FEW = 6;

export function renderAddNewTag(grid: ZuxGridComponent) {
  const { forceAddNewTag, allowCustomTag, addNewTagText, entityType, model, searchText, shown } = grid;
  const isKnown = shown.some((item) => [item, item._id, item.title, item.email].includes(searchText));
  const isOffered = forceAddNewTag || (allowCustomTag && shown.length < FEW && !isKnown);
  const text = forceAddNewTag ? addNewTagText : searchText;
  if (!isOffered || !text) return nothing;
  const [description, button] =
    entityType === 'emails'
      ? ['NEWEMAILFOUNDDESCRIPTION', 'ADDNEWEMAIL']
      : model?.id === 'memos'
        ? ['NEWTASKFOUNDDESCRIPTION', 'ADD']
        : ['NEWVALUEFOUNDDESCRIPTION', 'ADDAPPROVE'];
  const isWeb = isWebHost(grid);
  return html`
    <div class="empty-new-tag ${isWeb ? '' : 'add-tag-mobile'}">
      <div class="text-container">${translateKey(description)}</div>
      <zux-button color="app-color" size=${isWeb ? 'medium' : 'large'} @click=${() => grid.emit('addNewTagPressed', text)}>
        ${translateKey(button)}
      </zux-button>
    </div>
  `;
}
