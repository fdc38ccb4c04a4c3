/** Touch gestures, also made with a mouse or a pen. */

export const gestureNames = {
  PAN: 'pan',
  PINCH: 'pinch',
  PRESS: 'press',
  ROTATE: 'rotate',
  SWIPE: 'swipe',
  TAP: 'tap',
} as const;
export type GestureName = (typeof gestureNames)[keyof typeof gestureNames];

const LEFT = 2;
const RIGHT = 4;
const UP = 8;
const DOWN = 16;

export const gestureDirections = { horizontal: LEFT | RIGHT, vertical: UP | DOWN, all: LEFT | RIGHT | UP | DOWN } as const;

export const isSwipeLeft = (direction: number): boolean => direction === LEFT;
export const isSwipeRight = (direction: number): boolean => direction === RIGHT;
export const isSwipeUp = (direction: number): boolean => direction === UP;
export const isSwipeDown = (direction: number): boolean => direction === DOWN;

/** What a gesture is at a moment, since its fingers went down. */
export interface GestureEvent {
  deltaX: number;
  deltaY: number;
  /** The way of the whole gesture, as one of four numbers; `isSwipeLeft` and the others tell which. */
  direction: number;
  /** How far two fingers have moved apart, 1 at the start, and by how many degrees they have turned. */
  scale: number;
  rotation: number;
  isFinal: boolean;
}

export interface GestureOptions {
  /** Called with each event of the gesture. */
  handleFn: (event: GestureEvent) => void;
  /** One of `gestureDirections`. Swipes and pans in other directions stay with the page. */
  direction?: number;
  /** How many pixels a movement needs before it counts as a gesture. */
  threshold?: number;
  /** In pixels per millisecond. */
  velocity?: number;
  /** How many milliseconds a press takes. */
  time?: number;
  /** The gestures that the browser still handles itself; by default those in other directions. */
  touchAction?: string;
}

/** Watches for a gesture on an element until `destroy` of the result is called. */
export function attachGesture(element: HTMLElement, gesture: GestureName, options: GestureOptions): { destroy(): void } {
  const { handleFn, direction = gestureDirections.all, threshold = 10, velocity = 0.3, time = 250, touchAction } = options;
  const others = { [gestureDirections.horizontal]: 'pan-y', [gestureDirections.vertical]: 'pan-x' };
  element.style.touchAction = touchAction ?? others[direction] ?? 'none';
  const listening = new AbortController();
  /** Where each finger went down, and where it is. */
  const fingers = new Map<number, { from: PointerEvent; now: PointerEvent }>();
  let isGoingOn = false;
  /** Whether only one finger has touched since the last one had left. */
  let isSingle = false;
  let pressTimer: ReturnType<typeof setTimeout> | undefined;

  const look = (isFinal: boolean): GestureEvent => {
    const [one, two] = [...fingers.values()];
    const x = one ? one.now.clientX - one.from.clientX : 0;
    const y = one ? one.now.clientY - one.from.clientY : 0;
    const [before, after] = [spanOf(one?.from, two?.from), spanOf(one?.now, two?.now)];
    const way = Math.abs(x) > Math.abs(y) ? (x < 0 ? LEFT : RIGHT) : y < 0 ? UP : DOWN;
    const turn = { scale: after.length / before.length, rotation: after.angle - before.angle };
    return { deltaX: x, deltaY: y, direction: x || y ? way : 0, isFinal, ...turn };
  };
  const isFar = ({ deltaX, deltaY }: GestureEvent): boolean => Math.hypot(deltaX, deltaY) >= threshold;

  const onDown = (event: PointerEvent): void => {
    if (event.pointerType === 'mouse' && event.button) return;
    fingers.set(event.pointerId, { from: event, now: event });
    isSingle = fingers.size === 1;
    clearTimeout(pressTimer);
    if (gesture === 'press' && fingers.size === 1)
      pressTimer = setTimeout(() => !isFar(look(false)) && handleFn(look(true)), time);
  };
  const onMove = (event: PointerEvent): void => {
    const finger = fingers.get(event.pointerId);
    if (!finger) return;
    finger.now = event;
    const seen = look(false);
    if (gesture === 'pan') isGoingOn ||= isFar(seen) && Boolean(seen.direction & direction);
    else isGoingOn = (gesture === 'pinch' || gesture === 'rotate') && fingers.size === 2;
    if (isGoingOn) handleFn(seen);
  };
  const onUp = (event: PointerEvent): void => {
    const finger = fingers.get(event.pointerId);
    if (!finger) return;
    clearTimeout(pressTimer);
    const seen = look(true);
    const took = event.timeStamp - finger.from.timeStamp;
    const isFast = Math.hypot(seen.deltaX, seen.deltaY) >= velocity * took;
    const isSwipe = gesture === 'swipe' && isFar(seen) && isFast && Boolean(seen.direction & direction);
    const isTap = gesture === 'tap' && !isFar(seen) && took <= time;
    // The browser takes a finger over when it scrolls by it: that is no gesture here.
    if (isGoingOn || (event.type === 'pointerup' && isSingle && (isSwipe || isTap))) handleFn(seen);
    isGoingOn = false;
    fingers.delete(event.pointerId);
  };

  const { signal } = listening;
  element.addEventListener('pointerdown', onDown, { signal });
  window.addEventListener('pointermove', onMove, { signal });
  for (const end of ['pointerup', 'pointercancel'] as const) window.addEventListener(end, onUp, { signal });
  return {
    destroy() {
      clearTimeout(pressTimer);
      listening.abort();
    },
  };
}

/** The distance between two fingers, and the angle of the line through them. */
function spanOf(one?: PointerEvent, two?: PointerEvent): { length: number; angle: number } {
  if (!one || !two) return { length: 1, angle: 0 };
  const [x, y] = [two.clientX - one.clientX, two.clientY - one.clientY];
  return { length: Math.hypot(x, y) || 1, angle: (Math.atan2(y, x) * 180) / Math.PI };
}
