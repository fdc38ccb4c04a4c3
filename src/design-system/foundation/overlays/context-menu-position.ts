/** Where a menu opens beside its anchor. */
import { isWebHost } from '../helpers/device';

export interface ContextMenuPosition {
  /** Room on the chosen side. */
  height: number;
  left: number;
  top: number;
  placement: 'below' | 'above';
}

/** A list that has less room than this is capped. */
const FULL_HEIGHT = 408;

/**
 * The side with more room, whichever the caller would prefer. On the desktop the menu is also shifted so that it
 * opens towards the middle of the window.
 */
export function computeContextMenuPosition(
  anchor: Element,
  _preferred: 'below' | 'above' = 'below',
  menuElement?: HTMLElement | null,
  neededWidth = 184,
): ContextMenuPosition {
  const { left, top, width, height, bottom } = anchor.getBoundingClientRect();
  const below = window.innerHeight - bottom;
  const placement = below < top ? 'above' : 'below';
  const isRightAligned = window.innerWidth - left < neededWidth;
  if (menuElement && isWebHost(anchor)) {
    menuElement.style.transform = `translate(${isRightAligned ? -100 : 0}%, ${placement === 'above' ? -100 : 0}%)`;
  }
  return {
    height: placement === 'above' ? top : below,
    left: isRightAligned ? left + width : left,
    top: placement === 'above' ? top - 2 : top + height + 2,
    placement,
  };
}

/** The height that a list may take where the room is short; nothing where it is not. */
export function cappedHeight(room: number): string | undefined {
  return room < FULL_HEIGHT ? `${room - 16}px` : undefined;
}
