/**
 * The second click of a double click is meant for what was there at the first one. Meanwhile rows may have moved, windows
 * opened or closed, buttons appeared: an element that stands in that place now must not get the second click.
 */

/**
 * Milliseconds within which two clicks are one double click; later ones are intended, also at the same place. A busy
 * device delivers clicks late, so the time at which the finger came down counts.
 */
const PAUSE = 400;
/** Two taps within so many pixels are at the same place. Needed as phones don't count taps, while browsers count clicks of a mouse. */
const REACH = 24;
/** Elements that count as one thing, even when parts of them are drawn anew between the clicks. */
const WHOLE = 'a, button, input, select, textarea, label, summary, [tabindex], [role="row"]';

interface Click {
  at: number;
  x: number;
  y: number;
  clicked?: EventTarget;
}

let last: Partial<Click> = {};
let second: Event | undefined;

/** Protects the whole window. */
export const guardSecondClicks = (): void => window.addEventListener('click', onClick, true);

/** For pages that close without a click in this window, such as the camera's: the second click would hit what lies below. */
export const ignoreSecondClick = (): void => void (last = { at: performance.now() });

/**
 * Whether the current event is the second click on the same element. For things that are done once, such as a decision:
 * the first click has done them.
 */
export const isSecondClick = (): boolean => !!second?.eventPhase;

function onClick(event: MouseEvent): void {
  // Clicks that come from the keyboard: they always hit the focused element.
  if (!event.detail) return;
  const { timeStamp: at, clientX: x, clientY: y } = event;
  const path = event.composedPath();
  const clicked = path.find((target) => target instanceof Element && target.matches(WHOLE)) ?? path[0];
  // A tap on a label also clicks its field, as part of the same click.
  if (last.clicked instanceof HTMLLabelElement && last.clicked.control === clicked) return;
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
