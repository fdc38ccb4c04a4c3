/** Touch gestures, also made with a mouse or a pen. */
import type Hammer from '@egjs/hammerjs';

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

export interface GestureOptions {
  /** Called with each event of the gesture. */
  handleFn: (event: HammerInput) => void;
  /** One of `gestureDirections`; swipes and pans of other directions are left to the page. */
  direction?: number;
  /** Pixels or degrees before the gesture counts. */
  threshold?: number;
  /** Pixels per millisecond. */
  velocity?: number;
  pointers?: number;
  /** Milliseconds that a press takes. */
  time?: number;
  touchAction?: string;
}

/** Follows a gesture on an element until the answer's `destroy` is called. */
export function attachGesture(element: HTMLElement, gesture: GestureName, options: GestureOptions): { destroy(): void } {
  let manager: HammerManager | undefined;
  let isEnded = false;
  void import('@egjs/hammerjs').then(({ default: library }) => {
    if (isEnded) return;
    const { handleFn, touchAction = 'compute', ...settings } = options;
    const given = Object.entries(settings).filter(([, value]) => value !== undefined);
    const recognizer = new (recognizerOf(library, gesture))(Object.fromEntries(given));
    manager = new library.Manager(element, { touchAction, recognizers: [] });
    manager.add(recognizer);
    manager.on(gesture, (event) => {
      // A finger that rests for a moment before it lifts has no direction of its own any more.
      if (gesture === gestureNames.SWIPE) event.direction = event.offsetDirection;
      handleFn(event);
    });
  });
  return {
    destroy() {
      isEnded = true;
      manager?.destroy();
    },
  };
}

function recognizerOf(library: typeof Hammer, gesture: GestureName) {
  const { Pan, Pinch, Press, Rotate, Swipe, Tap } = library;
  return { pan: Pan, pinch: Pinch, press: Press, rotate: Rotate, swipe: Swipe, tap: Tap }[gesture];
}
