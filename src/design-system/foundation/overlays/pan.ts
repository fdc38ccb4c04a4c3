/** Follows a finger or the mouse from the press to the release. */

export interface Pan {
  x: number;
  y: number;
  isFinal: boolean;
  /** When the finger was there: a busy device tells of several moves at once. */
  time: number;
}

/** A press that moves less than this is a tap. */
const SHAKE = 8;

/**
 * Calls `moved` with the way since the press. `accepts` may refuse a pan by its first movement. Returns the function
 * that ends the following.
 */
export function followPan(
  element: HTMLElement,
  moved: (pan: Pan) => void,
  accepts: (pan: Pan) => boolean = () => true,
): () => void {
  let pressed: AbortController | undefined;

  const onPress = (press: PointerEvent): void => {
    if (!press.isPrimary || press.button !== 0) return;
    pressed?.abort();
    pressed = new AbortController();
    let isPanning = false;

    const onMove = (event: PointerEvent): void => {
      if (event.pointerId !== press.pointerId) return;
      const isFinal = event.type !== 'pointermove';
      const pan = { x: event.clientX - press.clientX, y: event.clientY - press.clientY, isFinal, time: event.timeStamp };
      if (!isPanning && !isFinal && Math.hypot(pan.x, pan.y) >= SHAKE) {
        isPanning = accepts(pan);
        if (!isPanning) return pressed?.abort();
        // What lies under the pointer at its release is not clicked.
        element.setPointerCapture(event.pointerId);
      }
      if (isPanning) moved(pan);
      if (isFinal) pressed?.abort();
    };
    // The browser would let the page run on after the finger, and take the next tap for the one that stops it.
    const onTouch = (event: TouchEvent): void => {
      if (isPanning && event.cancelable) event.preventDefault();
    };
    element.addEventListener('touchmove', onTouch, { passive: false, signal: pressed.signal });
    // The pointer may leave the element before it has moved far enough.
    for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const) {
      window.addEventListener(type, onMove, { signal: pressed.signal });
    }
  };

  element.addEventListener('pointerdown', onPress);
  return () => {
    pressed?.abort();
    element.removeEventListener('pointerdown', onPress);
  };
}

/** Lets a box be pushed away to the right. `gone` answers false when it is to come back. */
export function followSwipeAway(box: HTMLElement, gone: () => boolean): () => void {
  const move = ({ x, isFinal }: Pan): void => {
    box.style.translate = `${Math.max(x, 0)}px`;
    if (isFinal && (x < box.offsetWidth / 4 || !gone())) box.style.translate = '';
  };
  return followPan(box, move, ({ x, y }) => x > Math.abs(y));
}
