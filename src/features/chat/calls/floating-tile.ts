/** Shows a call in a small window in the corner, while the user does something else. */
import type { DialogService } from '@core/ui/dialog.service';
import { closestAspectRatio } from '@helpers/image-size';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';

const MARGIN = 16;
const CORNER = `${MARGIN}px`;
/** Leaves room for the box of chats. */
const BOTTOM = 55;
const [LANDSCAPE, PORTRAIT] = [1.3, 0.75];
/** Keeps the window above everything that is opened later. */
const FAR_ABOVE = 1000;

export interface TileSize {
  width: number;
  height: number;
  /** The room that is left below the window. */
  bottom?: number;
}

/** So small that the page of a phone can still be read, with the sum and the button at its end. */
export const STAMP: TileSize = { width: 110, height: 146, bottom: 156 };

/** The size of the window for the picture of `track`, which is shown large. */
export function tileSize(track?: MediaStreamTrack, windowWidth = innerWidth): TileSize {
  const most = Math.min(400, windowWidth - 2 * MARGIN);
  const { width = 0, height = 0, aspectRatio } = track?.getSettings() ?? {};
  if (!width || !height) return { width: most, height: (most * 3) / 4 };
  const ratio = closestAspectRatio(width, height, [LANDSCAPE, PORTRAIT]);
  const wide = ratio === PORTRAIT ? Math.min(320, most) : most;
  return { width: wide, height: Math.round(wide / (aspectRatio || ratio)) };
}

/** Shows the call on the whole screen, or above everything in its corner. */
export async function placeCall(modal: ZuxIonModal, dialog: DialogService, isFullScreen: boolean, size: TileSize): Promise<void> {
  const others = [...(await dialog.modalGetOpened()).keys()].filter((id) => id !== modal.overlayId);
  dialog.updateOverlayId(Math.max(0, ...others) + (isFullScreen ? 1 : FAR_ABOVE), modal.overlayId);
  if (!isFullScreen) return placeTile(modal, size);
  await modal.expandFullScreen(true);
  modal.toggleDraggable(false);
}

/** Also when the window has changed: the small call then stays in the corner to which it was dragged. */
export async function placeTile(modal: ZuxIonModal, { width, height: wanted, bottom = BOTTOM }: TileSize): Promise<void> {
  const { left: x, top: y } = modal.dialogElement?.style ?? {};
  const height = Math.min(wanted, innerHeight - bottom - MARGIN);
  const left = innerWidth - width - MARGIN;
  const top = innerHeight - height - bottom;
  const points = [MARGIN, left].flatMap((x) => [MARGIN, top].map((y) => ({ left: x, top: y })));
  modal.toggleDraggable(true, { type: 'top,left', inertia: true, snap: { points } });
  await modal.expandFullScreen(false, width, height, x === CORNER ? MARGIN : left, y === CORNER ? MARGIN : top);
}
