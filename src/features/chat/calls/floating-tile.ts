/** Shows a call in a small window in the corner, while the user does something else. */
import type { DialogService } from '@core/ui/dialog.service';
import { closestAspectRatio } from '@helpers/image-size';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';

const MARGIN = 16;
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

export async function placeCall(
  modal: ZuxIonModal,
  dialog: DialogService,
  isFullScreen: boolean,
  { width, height, bottom = BOTTOM }: TileSize,
): Promise<void> {
  const others = [...(await dialog.modalGetOpened()).keys()].filter((id) => id !== modal.overlayId);
  // When nothing else is open, the call stays below everything that is opened later.
  if (others.length || isFullScreen)
    dialog.updateOverlayId(Math.max(0, ...others) + (isFullScreen ? 1 : FAR_ABOVE), modal.overlayId);
  const left = innerWidth - width - MARGIN;
  const top = innerHeight - height - bottom;
  await modal.expandFullScreen(isFullScreen, width, height, left, top);
  const points = [MARGIN, left].flatMap((x) => [MARGIN, top].map((y) => ({ left: x, top: y })));
  modal.toggleDraggable(!isFullScreen, { type: 'top,left', inertia: true, snap: { points } });
}
