/** Short movements by name, as keyframes. Durations are in milliseconds here. */
import { Keyframe, readyTimelineFactory } from './timelines';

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

const steps = (values: (number | string)[], share: number, duration = DURATION): Keyframe[] =>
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

/** Plays a preset on an element. `finished` resolves at its end, or at once where nothing may move. */
export function playNamedAnimation(name: string, element: HTMLElement, options?: PresetOptions): { finished: Promise<void> } {
  const { duration = DURATION, easing, ...properties } = animationByName(name, options);
  const line = readyTimelineFactory()?.();
  for (const [property, values] of Object.entries(properties)) {
    if (Array.isArray(values)) line?.keyframes(element, property, values, duration, easing);
  }
  return { finished: line ? line.play().finished : Promise.resolve() };
}
