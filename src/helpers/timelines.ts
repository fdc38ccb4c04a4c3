/**
 * Animates elements. The code for it loads on first use. While animations are off, elements get their final state at once,
 * so that callers need not care. Durations are in seconds.
 */
import { once } from './async';

export interface TweenVars {
  [style: string]: unknown;
  x?: number | string;
  y?: number | string;
  xPercent?: number;
  yPercent?: number;
  /** An opacity that also hides the element while it is 0. */
  alpha?: number;
  attr?: Record<string, number | string>;
  /** "out" for elements that slide in, "inOut" for all other movements. */
  ease?: 'out' | 'inOut' | 'linear';
  delay?: number;
  /** Seconds between the starts of two targets. */
  stagger?: number;
  /** Removes the inline transform at the end. */
  clear?: boolean;
  onStart?: () => void;
  /** Called with the progress, from 0 to 1. */
  onUpdate?: (progress: number) => void;
  onComplete?: () => void;
}

export type TweenTargets = HTMLElement | HTMLElement[];

export interface TimelineOptions {
  delay?: number;
  onStart?: () => void;
  onComplete?: () => void;
}

/** `position` is relative to the end of what was added before ("+=0.2", "-=0.4"); "<<" starts together with the tween before. */
export interface Timeline {
  to(targets: TweenTargets, seconds: number, vars: TweenVars, position?: string): this;
  fromTo(targets: TweenTargets, seconds: number, from: TweenVars, to: TweenVars, position?: string): this;
  add(timeline: Timeline, position?: string): this;
  play(): this;
  pause(): this;
  reverse(): this;
  stop(): this;
  /** Resolves when the timeline has played to its end or was stopped. */
  readonly finished: Promise<void>;
}

export type TimelineFactory = (options?: TimelineOptions) => Timeline;

const AXIS = /^([xyz])(Percent)?$/;

let switchedOff = false;
let factory: TimelineFactory | undefined;

/** Whether animations are off, by the client's switch or because the system asks for less motion. */
export const animationsDisabled = (): boolean =>
  switchedOff || Boolean(globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches);

/** The client's switch for animations, for example in low-power mode. The elements' style sheets follow it, too. */
export function disableAnimations(off: boolean): void {
  switchedOff = off;
  document.documentElement.classList.toggle('no-motion', off);
}

/** Resolves with the function that makes timelines, or with undefined when their code can't be loaded. */
export const getTimelineFactory = (): Promise<TimelineFactory | undefined> => loadFactory().catch(() => undefined);
const loadFactory = once(async () => (factory = (await import('./tween-engine')).createTimeline));

/**
 * The function that makes timelines, if animations are on and its code has loaded. Otherwise that starts loading for the
 * next time.
 */
export function readyTimelineFactory(): TimelineFactory | undefined {
  if (animationsDisabled()) return undefined;
  if (!factory) void getTimelineFactory();
  return factory;
}

/** Sets values on the element at once: translations as one transform, all others as inline styles and attributes. */
export function applyTransformStyles(element?: HTMLElement | null, vars?: TweenVars): Promise<void> | undefined {
  if (!element || !vars) return undefined;
  const shift: Record<string, string> = {};
  for (const [name, value] of Object.entries(vars)) {
    if (typeof value === 'function') continue;
    const axis = AXIS.exec(name);
    if (name === 'attr' && value && typeof value === 'object') {
      for (const [attribute, text] of Object.entries(value)) element.setAttribute(attribute, String(text));
    } else if (axis) {
      shift[axis[1] as string] = `${value}${axis[2] ? '%' : 'px'}`;
    } else {
      const property = name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
      element.style.setProperty(property, typeof value === 'number' ? `${value}px` : String(value));
    }
  }
  if (Object.keys(shift).length) {
    element.style.transform = `translate3d(${shift['x'] ?? '0px'}, ${shift['y'] ?? '0px'}, ${shift['z'] ?? '0px'})`;
  }
  return Promise.resolve();
}

/** Runs one tween. Its final state is set at once where nothing may move, and where the code would have to load first. */
async function run(targets: TweenTargets, seconds: number, from: TweenVars | null, to: TweenVars): Promise<void> {
  const elements = Array.isArray(targets) ? targets : [targets];
  const create = readyTimelineFactory();
  if (!create) {
    to.onStart?.();
    for (const element of elements) void applyTransformStyles(element, to);
    to.onComplete?.();
    return;
  }
  const line = create();
  if (from) line.fromTo(elements, seconds, from, to);
  else line.to(elements, seconds, to);
  await line.play().finished;
}

export const tweenFromTo = (target: HTMLElement, seconds: number, from: TweenVars, to: TweenVars): Promise<void> =>
  run(target, seconds, from, to);

export const tweenTo = (targets: TweenTargets, seconds: number, vars: TweenVars): Promise<void> =>
  run(targets, seconds, null, vars);

/** Animates from the given values to the present state of the element. With animations off, the element stays as it is. */
export async function tweenFrom(target: HTMLElement, seconds: number, vars: TweenVars): Promise<void> {
  if (animationsDisabled()) return;
  const { ease, delay, stagger, onStart, onUpdate, onComplete, ...from } = vars;
  const style = getComputedStyle(target);
  const now = Object.fromEntries(
    Object.keys(from).map((name) => [name, AXIS.test(name) ? 0 : name === 'scale' ? 1 : style.getPropertyValue(name)]),
  );
  const options = { ease, delay, stagger, onStart, onUpdate, onComplete };
  await run(target, seconds, from, { ...now, ...options, clear: true });
}

/** Sets values on the element without an animation. */
export const tweenSet = (target: HTMLElement, vars: TweenVars): Promise<void> => run(target, 0, null, vars);
