/**
 * The second click of a double one is meant for what was there at the first. Rows move up meanwhile, windows open and
 * close, buttons come and go: what stands in that place by then hears nothing of it.
 */

/**
 * Milliseconds within which two clicks are one double click. Later ones are meant, also those at the same place. A busy device
 * tells of them late, so what counts is when the finger came down.
 */
const PAUSE = 400;
/** Pixels between two taps of a finger that mean the same place. Phones don't count taps, as browsers do clicks. */
const REACH = 24;
/** Clicked as a whole, whatever of it is drawn anew. */
const WHOLE = 'a, button, input, select, textarea, label, summary, [tabindex], [role="row"]';

interface Click {
  at: number;
  x: number;
  y: number;
  clicked?: EventTarget;
}

let last: Partial<Click> = {};
let second: Event | undefined;

/** Holds for the whole window. */
export const guardSecondClicks = (): void => window.addEventListener('click', onClick, true);

/** For what closes without a click in this window, such as a camera page: the second one would reach what lies below. */
export const ignoreSecondClick = (): void => void (last = { at: performance.now() });

/**
 * Whether what happens right now comes of the second click on the same thing: what is done once, such as a decision, is
 * done already.
 */
export const isSecondClick = (): boolean => !!second?.eventPhase;

function onClick(event: MouseEvent): void {
  // Keys press what has the focus.
  if (!event.detail) return;
  const { timeStamp: at, clientX: x, clientY: y } = event;
  const path = event.composedPath();
  const clicked = path.find((target) => target instanceof Element && target.matches(WHOLE)) ?? path[0];
  const isSecond = at - (last.at ?? -PAUSE) < PAUSE && isSamePlace(event);
  second = isSecond ? event : undefined;
  if (isSecond && clicked !== last.clicked) {
    event.stopPropagation();
    event.preventDefault();
    last = { ...last, at };
  } else last = { at, x, y, clicked };
}

function isSamePlace(event: MouseEvent): boolean {
  if ((event as Partial<PointerEvent>).pointerType === 'mouse') return event.detail > 1;
  const { x = event.clientX, y = event.clientY } = last;
  return Math.hypot(event.clientX - x, event.clientY - y) < REACH;
}
