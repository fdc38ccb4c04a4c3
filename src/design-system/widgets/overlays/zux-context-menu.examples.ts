/*
 * Shows the context menu in two ways: as a list of actions behind an icon button, and as a list of
 * choices that can be ticked. The first example also places a `zux-ion-modal-controller` on the
 * page beside the menu.
 */
import { html } from 'lit';
import { examples } from '@design-system/testing/examples';
import '../../foundation/components/zux-button';
import '../../foundation/components/zux-icon';
import type { ContextMenuButton } from '../../foundation/overlays/overlay-options';
import '../../foundation/overlays/zux-ion-modal-controller';
import './zux-context-menu';

/**
 * Covers a sub-menu, a disabled entry, a toggle and separators. No entry has a handler, so
 * choosing one just closes the menu, and the toggle is drawn as on each time.
 */
const actions: ContextMenuButton[] = [
  { text: 'Edit', icon: 'edit' },
  { text: 'Share', icon: 'share', subMenu: [{ text: 'By e-mail' }, { text: 'As a link' }] },
  { text: 'Archive', icon: 'folder', disabled: true },
  { text: 'Dark theme', isToggle: true, selectedFn: () => true, separator: true },
  { text: 'Delete', icon: 'delete', iconColor: 'danger', separator: true },
];

/**
 * In the second example `index < 2` marks Store and Due and leaves Score unmarked.
 */
export default examples('zux-context-menu', {
  'What can be done': () => html`
    <zux-ion-modal-controller></zux-ion-modal-controller>
    <zux-context-menu .contentButtons=${actions} style="width:max-content">
      <zux-button shape="circular" fill="transparent" color="ink" aria-label="Actions">
        <zux-icon name="more"></zux-icon>
      </zux-button>
    </zux-context-menu>
  `,
  'Several choices': () => html`
    <zux-context-menu
      style="width:max-content"
      dialogTitle="Columns"
      subDialogTitle="Shown in the list"
      multipleSelection
      .contentButtons=${['Store', 'Due', 'Score'].map((text, index) => ({ text, selected: index < 2 }))}
    >
      <zux-button>Columns</zux-button>
    </zux-context-menu>
  `,
});
