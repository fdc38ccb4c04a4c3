/** Follows a finger or the mouse from press to release. */

export interface Pan {
  x: number;
  y: number;
  isFinal: boolean;
  /** The time at which the finger was there, as a busy device reports several moves at once. */
  time: number;
}

/** A press that moves by fewer pixels is a tap. */
const SHAKE = 8;

/**
 * Calls `moved` with the distance from the press. `accepts` can refuse a pan by its first movement. The returned function
 * ends the following.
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
        // No element under the pointer gets a click when it is released.
        element.setPointerCapture(event.pointerId);
      }
      if (isPanning) moved(pan);
      if (isFinal) pressed?.abort();
    };
    // Otherwise the browser would let the page scroll on after the finger, and take the next tap as the one that stops it.
    const onTouch = (event: TouchEvent): void => {
      if (isPanning && event.cancelable) event.preventDefault();
    };
    element.addEventListener('touchmove', onTouch, { passive: false, signal: pressed.signal });
    // The pointer may leave the element before the movement counts as a pan.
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

/** Lets a box be swiped away to the right. `gone` returns false when the box must come back. */
export function followSwipeAway(box: HTMLElement, gone: () => boolean): () => void {
  const move = ({ x, isFinal }: Pan): void => {
    box.style.translate = `${Math.max(x, 0)}px`;
    if (isFinal && (x < box.offsetWidth / 4 || !gone())) box.style.translate = '';
  };
  return followPan(box, move, ({ x, y }) => x > Math.abs(y));
}
