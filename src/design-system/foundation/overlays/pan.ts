/** Follows a finger or the mouse from the press to the release. */

export interface Pan {
  x: number;
  y: number;
  isFinal: boolean;
}

/**
 * Calls `moved` with the way since the press, once it is longer than a shaky tap. `accepts` may refuse a pan by its
 * first movement. Returns the function that ends the following.
 */
export function followPan(
  element: HTMLElement,
  moved: (pan: Pan) => void,
  accepts: (pan: Pan) => boolean = () => true,
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let start: { id: number; x: number; y: number } | undefined;
  let panning = false;

  const wayOf = (event: PointerEvent, isFinal: boolean): Pan => ({
    x: event.clientX - (start?.x ?? 0),
    y: event.clientY - (start?.y ?? 0),
    isFinal,
  });
  const end = (event: PointerEvent): void => {
    if (event.pointerId !== start?.id) return;
    if (panning) moved(wayOf(event, true));
    start = undefined;
    panning = false;
  };

  element.addEventListener(
    'pointerdown',
    (event) => {
      if (event.isPrimary && event.button === 0) start = { id: event.pointerId, x: event.clientX, y: event.clientY };
    },
    { signal },
  );
  element.addEventListener(
    'pointermove',
    (event) => {
      if (event.pointerId !== start?.id) return;
      const pan = wayOf(event, false);
      if (!panning) {
        if (Math.hypot(pan.x, pan.y) < 8) return;
        if (!accepts(pan)) {
          start = undefined;
          return;
        }
        panning = true;
        // From here on the pointer is followed outside the element too, and its release is no click.
        element.setPointerCapture(event.pointerId);
      }
      moved(pan);
    },
    { signal },
  );
  element.addEventListener('pointerup', end, { signal });
  element.addEventListener('pointercancel', end, { signal });
  return () => listening.abort();
}

/** Lets a box be pushed away to the right. `gone` answers false when it is to come back. */
export function followSwipeAway(box: HTMLElement, gone: () => boolean): () => void {
  const move = ({ x, isFinal }: Pan): void => {
    box.style.translate = `${Math.max(x, 0)}px`;
    if (isFinal && (x < box.offsetWidth / 4 || !gone())) box.style.translate = '';
  };
  return followPan(box, move, ({ x, y }) => x > Math.abs(y));
}
