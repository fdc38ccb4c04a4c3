/** A finger, or the mouse, that rests on an element. */
const HOLD_MS = 1000;
/** A finger that rests trembles. */
const TREMOR = 4;

/** `act` comes while the pointer is still down; the tap that would follow is swallowed. */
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
