/** Opens the list of a picker: as a panel below the field on the desktop, as a sheet on the phone. */
import { isWebHost } from '@helpers/device';
import { modalAnimationName } from '@helpers/modal-animation';
import { computeContextMenuPosition, presentInTurn, presentModal } from '@design-system/foundation/overlays/presenters';
import type { ZuxFormAutocompleteDialog } from './zux-form-autocomplete-dialog';

/** The greatest height and the smallest width of the panel, in pixels. */
const PANEL_HEIGHT = 400;
const LEAST_WIDTH = 240;
/** Records are shown as cards, which need more width than plain options. */
const WIDTH_OF_RECORDS = 480;

/**
 * Resolves when the list is closed, with the choice if there is one. On the desktop the dialog has already reported each
 * choice by its events.
 */
export async function showPicker(dialog: ZuxFormAutocompleteDialog, anchor: HTMLElement): Promise<unknown> {
  const isWeb = isWebHost(anchor);
  if (isWeb) placeBelow(dialog, anchor);
  const motion = isWeb ? 'fade' : 'slideY';
  const seconds = isWeb ? 0.1 : undefined;
  // prettier-ignore
  const outcome = await presentModal(
    dialog, isWeb ? {} : { half: true }, isWeb ? 'context-menu' : null, `${motion}EnterAnimation`, `${motion}LeaveAnimation`,
    !isWeb, true, null, undefined, false, false, seconds, seconds, false,
    () => void dialog.setFocus(),
  );
  return dialog.gridIsExpanded ? showExpanded(dialog) : outcome?.data;
}

/** Shows the same list over the whole page. It also reports each choice by events before it is closed. */
async function showExpanded(dialog: ZuxFormAutocompleteDialog): Promise<unknown> {
  dialog.removeAttribute('style');
  const motion = (phase: 'Enter' | 'Leave'): string => modalAnimationName(phase, 'Y');
  const outcome = await presentInTurn(() => presentModal(dialog, {}, 'fullscreen', motion('Enter'), motion('Leave'), true));
  dialog.gridIsExpanded = false;
  dialog.emit('hasExpandedClosed', true);
  return outcome.data;
}

function placeBelow(dialog: ZuxFormAutocompleteDialog, anchor: HTMLElement): void {
  const width = Math.max(anchor.getBoundingClientRect().width, dialog.listsRecords ? WIDTH_OF_RECORDS : LEAST_WIDTH);
  const { left, top, height } = computeContextMenuPosition(anchor, 'below', dialog, width);
  Object.assign(dialog.style, {
    left: `${left}px`,
    top: `${top}px`,
    width: `${width}px`,
    maxHeight: `${Math.min(PANEL_HEIGHT, height - 16)}px`,
  });
}
