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
  /** One of `gestureDirections`. Swipes and pans in other directions stay with the page. */
  direction?: number;
  /** How many pixels or degrees a movement needs before it counts as a gesture. */
  threshold?: number;
  /** In pixels per millisecond. */
  velocity?: number;
  pointers?: number;
  /** How many milliseconds a press takes. */
  time?: number;
  touchAction?: string;
}

/** Watches for a gesture on an element until `destroy` of the result is called. */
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
      // When a finger rests for a moment before it lifts, the last movement has no direction: that of the whole gesture counts.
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
