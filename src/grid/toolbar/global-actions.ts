/** A bar with the actions for all selected rows. It stays visible above the end of the list. */
import { nothing } from 'lit';
import { lateElement } from '@design-system/cards/late-element';
import { isWebHost } from '@helpers/device';
import { buildActionButton } from '@helpers/actions';
import { translateKey } from '@helpers/texts';
import type { ToastExtraButton } from '@design-system/foundation/overlays/overlay-options';
import type { ZuxGridComponent } from '../zux-grid';

/**
 * Builds the toast with the actions for the selected rows, or nothing outside the web, outside
 * selection mode or without actions. The visibility test and the building of each button use the
 * same chosen records, and a button that clears the selection comes last.
 */
export function renderGlobalActions(grid: ZuxGridComponent) {
  const { choosing, globalActions, showGlobalActions } = grid;
  const { count, entries } = choosing;
  // Only a count of exactly 0 hides the bar. An undefined count passes and leads to the message
  // that everything is chosen.
  if (!isWebHost(grid) || !choosing.isSelectionMode || !showGlobalActions || !globalActions?.length || count === 0)
    return nothing;
  const chosen = grid.chosenRecords?.() ?? entries;
  const buttons = globalActions
    .filter(({ isVisible }) => !isVisible || isVisible(chosen))
    .map((action): ToastExtraButton => {
      const { text, icon, iconColor, cssClass, handler } = buildActionButton(action, chosen);
      // The toast button takes functions rather than plain values. Icon, colour and class are
      // spread in only when set, so an absent one leaves no key behind.
      return {
        text: () => text ?? '',
        handler: () => handler?.(),
        ...(icon && { icon: () => icon }),
        ...(iconColor && { color: () => iconColor }),
        ...(cssClass && { cssClass: () => cssClass }),
      };
    });
  const close = {
    icon: () => 'cross',
    text: () => 'CLOSE',
    cssClass: () => 'hide-tooltip-text',
    handler: () => grid.clearSelection(true),
  };
  return lateElement('zux-toast', {
    className: 'bg-light-to-dark global-actions',
    message:
      count === undefined
        ? translateKey('EVERYTHINGCHOSEN')
        : translateKey(count === 1 ? 'SELECTEDITEMSSINGLE' : 'SELECTEDITEMS', { n: '' }).trim(),
    count,
    selection: entries,
    extraButtons: [...buttons, close],
  });
}
