/** Where a menu opens beside its anchor. */
import { isWebHost } from '@helpers/device';

export interface ContextMenuPosition {
  /** The free height on the chosen side. */
  height: number;
  left: number;
  top: number;
  placement: 'below' | 'above';
}

/** A menu with less room than this gets a maximum height. */
const FULL_HEIGHT = 408;

/**
 * Opens the menu on the side with more room, whatever the caller prefers. On the desktop it also opens towards the middle
 * of the window.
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

/** The maximum height for a menu with little room; undefined where there is enough. */
export function cappedHeight(room: number): string | undefined {
  return room < FULL_HEIGHT ? `${room - 16}px` : undefined;
}
