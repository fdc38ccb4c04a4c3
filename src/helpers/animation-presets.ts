/** Short movements by name, as keyframes. Durations are in milliseconds here. */
import { animationsDisabled } from './timelines';

/** A step of a movement. */
interface Step {
  value: number | string;
  duration: number;
  easing: string;
}

export interface PresetOptions {
  [name: string]: unknown;
  duration?: number;
  /** Whether the element appears (true) or disappears. */
  open?: boolean;
  /** For vertical slides: from below instead of from above. */
  up?: boolean;
  direction?: 'top' | 'right' | 'bottom' | 'left';
  distance?: number | string;
  targetOpacity?: number;
}

export interface AnimationPreset {
  [property: string]: unknown;
  duration?: number;
  easing?: string;
  offset?: number;
}

const DURATION = 500;

const steps = (values: (number | string)[], share: number, duration = DURATION): Step[] =>
  values.map((value) => ({ value, duration: duration * share, easing: 'easeInQuad' }));

export const shakeAnimation = (options: PresetOptions = {}): AnimationPreset => ({
  offset: 300,
  translateX: steps(['-15%', '20%', '-7%', '5%', '-3%', '0%'], 0.15, options.duration),
  rotateZ: steps(['-5deg', '3deg', '-3deg', '2deg', '-1deg', '0'], 0.15, options.duration),
  ...options,
});

export const wiggleAnimation = (options: PresetOptions = {}): AnimationPreset => ({
  offset: 300,
  translateX: steps([...Array.from({ length: 9 }, (_, index) => (index % 2 ? '10px' : '-10px')), '0'], 0.1, options.duration),
  ...options,
});

export function slideAnimation(options: PresetOptions = {}): AnimationPreset {
  const { direction, distance = 0, open } = options;
  if (!direction || !['top', 'right', 'bottom', 'left'].includes(direction)) return {};
  const sign = direction === 'bottom' || direction === 'right' ? -1 : 1;
  const far = typeof distance === 'number' ? sign * distance || 0 : `${sign < 0 ? '-' : ''}${distance}`;
  const property = direction === 'top' || direction === 'bottom' ? 'translateY' : 'translateX';
  return { [property]: open ? [far, 0] : [0, far], easing: 'linear', duration: 100, ...options };
}

/** Slides an element in from above or, with `up`, from below; out on the same way. */
const slideVerticalAnimation = (options: PresetOptions = {}): AnimationPreset => {
  const far = options.distance ?? (options.up ? '100%' : '-100%');
  return { translateY: options.open ? [far, 0] : [0, far], easing: 'easeOutQuad', duration: DURATION, ...options };
};

const backgroundFadeAnimation = (options: PresetOptions = {}): AnimationPreset => {
  const full = options.targetOpacity ?? 1;
  return { opacity: options.open ? [0, full] : [full, 0], easing: 'linear', duration: DURATION, ...options };
};

const PRESETS: Record<string, (options?: PresetOptions) => AnimationPreset> = {
  shake: shakeAnimation,
  wiggle: wiggleAnimation,
  slide: slideAnimation,
  slide_vertical: slideVerticalAnimation,
  background_fade: backgroundFadeAnimation,
  /** For a bar that stays at the upper edge. */
  sticky_up: (options) => slideVerticalAnimation({ ...options, up: false }),
};

/** The preset with this name; an empty one for an unknown name. */
export const animationByName = (name: string, options: PresetOptions = {}): AnimationPreset =>
  Object.hasOwn(PRESETS, name) ? (PRESETS[name]?.(options) ?? {}) : {};

const EASES: Record<string, string> = {
  easeInQuad: 'cubic-bezier(0.11, 0, 0.5, 0)',
  easeOutQuad: 'cubic-bezier(0.5, 1, 0.89, 1)',
};

/** The `transform` of the element stays as it is. */
function styleOf(property: string, value: number | string): Record<string, string> {
  const length = typeof value === 'number' ? `${value}px` : value;
  if (property === 'translateX') return { translate: `${length} 0` };
  if (property === 'translateY') return { translate: `0 ${length}` };
  if (property === 'rotateZ') return { rotate: value === '0' ? '0deg' : String(value) };
  return { [property]: String(value) };
}

async function move(element: HTMLElement, property: string, values: (Step | number | string)[], timing: AnimationPreset) {
  const steps = values.map((value) => (typeof value === 'object' ? value : { value, duration: 0, easing: '' }));
  const total = steps.reduce((sum, { duration }) => sum + duration, 0);
  let time = 0;
  const frames = steps.map(({ value, duration, easing }): Keyframe => {
    time += duration;
    return { ...styleOf(property, value), ...(total && { offset: Math.min(1, time / total), easing: EASES[easing] }) };
  });
  await element.animate(frames, { duration: total || timing.duration, easing: EASES[timing.easing ?? ''] }).finished;
  const last = steps.at(-1);
  if (last) Object.assign(element.style, styleOf(property, last.value));
}

/** Plays a preset on an element. `finished` resolves at its end, or at once where nothing may move. */
export function playNamedAnimation(name: string, element: HTMLElement, options?: PresetOptions): { finished: Promise<unknown> } {
  const { duration = DURATION, easing, ...properties } = animationByName(name, options);
  const moves = Object.entries(properties).map(([property, values]) =>
    Array.isArray(values) && !animationsDisabled() ? move(element, property, values, { duration, easing }) : undefined,
  );
  return { finished: Promise.all(moves) };
}
