/** Milliseconds for which a finger or the mouse has to rest on an element. */
const HOLD_MS = 1000;
/** Pixels by which a resting finger may move, as it trembles. */
const TREMOR = 4;

const ONCE = { capture: true, once: true };
const swallow = (event: Event): void => {
  event.stopPropagation();
  event.preventDefault();
};

/** Calls `act` while the pointer is still down, and swallows the click that follows: it may hit what has opened under the finger. */
export function onPressAndHold(element: HTMLElement, act: () => unknown): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let start = { clientX: 0, clientY: 0 };
  const end = (): void => clearTimeout(timer);
  const passive = { passive: true };
  element.addEventListener(
    'pointerdown',
    (event) => {
      event.stopPropagation();
      start = event;
      end();
      timer = setTimeout(() => {
        addEventListener('click', swallow, ONCE);
        addEventListener('pointerdown', () => removeEventListener('click', swallow, ONCE), ONCE);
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
}
