/** Milliseconds for which a finger or the mouse has to rest on an element. */
const HOLD_MS = 1000;
/** Pixels by which a resting finger may move, as it trembles. */
const TREMOR = 4;

/** Calls `act` while the pointer is still down, and swallows the click that follows. */
export function onPressAndHold(element: HTMLElement, act: () => unknown): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { clientX: 0, clientY: 0 };
  let wasHeld = false;
  const end = (): void => clearTimeout(timer);
  const passive = { passive: true };
  element.addEventListener(
    'pointerdown',
    (event) => {
      event.stopPropagation();
      start = event;
      wasHeld = false;
      end();
      timer = setTimeout(() => {
        wasHeld = true;
        act();
      }, HOLD_MS);
    },
    passive,
  );
  element.addEventListener(
    'pointermove',
    ({ clientX, clientY }) => Math.hypot(clientX - start.clientX, clientY - start.clientY) > TREMOR && end(),
    passive,
  );
  for (const name of ['pointerup', 'pointercancel', 'pointerleave'] as const) element.addEventListener(name, end, passive);
  element.addEventListener(
    'click',
    (event) => {
      if (!wasHeld) return;
      wasHeld = false;
      event.stopPropagation();
      event.preventDefault();
    },
    true,
  );
}
