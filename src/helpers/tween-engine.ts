/** Plays what `timelines.ts` offers with the browser's own animations. */
import type { Keyframe as Step, Timeline, TimelineOptions, TweenTargets, TweenVars } from './timelines';

const EASES: Record<string, string> = {
  out: 'cubic-bezier(0.33, 1, 0.68, 1)',
  inOut: 'cubic-bezier(0.45, 0, 0.55, 1)',
  easeInQuad: 'cubic-bezier(0.11, 0, 0.5, 0)',
  easeOutQuad: 'cubic-bezier(0.5, 1, 0.89, 1)',
};
const OWN = /^(ease|delay|stagger|clear|attr|alpha)$/;
const SIZE = /^(width|height)$/;
const MOVE = /^([xyz]|[xyz]Percent|scale|rotate)$/;
/** Movements by keyframes leave the `transform` of an element as it is. */
const KEYFRAME_STYLES: Record<string, (value: number | string) => [string, string]> = {
  translateX: (value) => ['translate', `${inPixels(value)} 0`],
  translateY: (value) => ['translate', `0 ${inPixels(value)}`],
  rotateZ: (value) => ['rotate', value ? String(value).replace(/^0$/, '0deg') : '0deg'],
};

type Styles = Record<string, string>;
/** A part of a timeline. Its times are in milliseconds. */
interface Part {
  at: number;
  duration: number;
  element?: HTMLElement;
  /** The styles at the start, where they are given, and at the end. */
  start?: Styles;
  end?: Styles;
  /** The styles that the element keeps, where they differ from its last frame. */
  kept?: Styles;
  frames?: Keyframe[];
  easing?: string;
  onStart?: () => unknown;
  onUpdate?: (progress: number) => unknown;
  onComplete?: () => unknown;
}

const inPixels = (value: unknown): string => (typeof value === 'number' ? `${value}px` : String(value));
const listOf = (targets: TweenTargets): HTMLElement[] => (Array.isArray(targets) ? targets : [targets]);

/** The movements among the values as one transform. Movements that only `others` has are zero here. */
function transformOf(vars: TweenVars, others: TweenVars): string | undefined {
  const all = { ...vars, ...others };
  if (!Object.keys(all).some((name) => MOVE.test(name))) return undefined;
  const shift = ['x', 'y', 'z'].map((axis) =>
    `${axis}Percent` in vars ? `${vars[`${axis}Percent`]}%` : inPixels(vars[axis] ?? 0),
  );
  return [
    `translate3d(${shift.join()})`,
    'scale' in all ? `scale(${vars['scale'] ?? 1})` : '',
    'rotate' in all ? `rotate(${vars['rotate'] ?? '0deg'})` : '',
  ]
    .join(' ')
    .trim();
}

function stylesOf(vars: TweenVars, others: TweenVars): Styles {
  const styles: Styles = {};
  const transform = transformOf(vars, others);
  if (transform) styles['transform'] = transform;
  if (vars.alpha !== undefined)
    Object.assign(styles, { opacity: `${vars.alpha}`, visibility: vars.alpha ? 'inherit' : 'hidden' });
  for (const [name, value] of Object.entries(vars)) {
    if (OWN.test(name) || MOVE.test(name) || typeof value === 'function' || value === undefined) continue;
    styles[name] = name === 'opacity' ? String(value) : inPixels(value);
  }
  return styles;
}

/** No animation can move towards "auto": this answers the size that the element will have. */
function measuredSizes(element: HTMLElement, end: Styles): Styles {
  const sizes: Styles = {};
  for (const side of ['width', 'height'] as const) {
    if (end[side] !== 'auto') continue;
    const old = element.style[side];
    element.style[side] = 'auto';
    sizes[side] = `${element.getBoundingClientRect()[side]}px`;
    element.style[side] = old;
  }
  return sizes;
}

/** The animation that changes a style of an element now. The next one takes the style over from where it is. */
const running = new WeakMap<HTMLElement, Record<string, Animation | undefined>>();

class WebTimeline implements Timeline {
  private readonly parts: Part[] = [];
  private readonly moved = new Set<HTMLElement>();
  private lastStart = 0;
  private length = 0;
  /** The animation that measures the time, followed by those of the styles. */
  private animations: Animation[] = [];
  private isBackwards = false;
  private timer?: ReturnType<typeof setTimeout>;
  private settle: () => void = () => undefined;
  readonly finished = new Promise<void>((resolve) => (this.settle = resolve));

  constructor(private readonly options: TimelineOptions) {}

  fromTo(targets: TweenTargets, seconds: number, from: TweenVars | null, to: TweenVars, position?: string): this {
    const elements = listOf(targets);
    const first = this.placeOf(position) + (to.delay ?? 0) * 1000;
    elements.forEach((element, index) => {
      const kept = stylesOf(to, from ?? {});
      for (const name of from ? Object.keys(stylesOf(from, to)) : []) kept[name] ??= name === 'opacity' ? '1' : '0px';
      const start = from ? stylesOf(from, to) : undefined;
      const end = { ...kept, ...measuredSizes(element, kept) };
      if (to.clear && 'transform' in kept) kept['transform'] = '';
      for (const [name, value] of Object.entries(to.attr ?? {})) element.setAttribute(name, String(value));
      this.addPart({
        at: first + index * (to.stagger ?? 0) * 1000,
        duration: seconds * 1000,
        element,
        start,
        end,
        kept,
        easing: EASES[to.ease ?? 'inOut'],
        onStart: index ? undefined : to.onStart,
        onUpdate: index ? undefined : to.onUpdate,
        onComplete: index === elements.length - 1 ? to.onComplete : undefined,
      });
      // An element that waits for its turn must show its start, not its end.
      if (!this.moved.has(element)) Object.assign(element.style, start);
      this.moved.add(element);
    });
    return this;
  }

  to(targets: TweenTargets, seconds: number, vars: TweenVars, position?: string): this {
    return this.fromTo(targets, seconds, null, vars, position);
  }

  keyframes(
    element: HTMLElement,
    property: string,
    values: (Step | number | string)[],
    duration: number,
    easing = 'linear',
  ): this {
    const styleOf = (value: number | string): Styles =>
      Object.fromEntries([KEYFRAME_STYLES[property]?.(value) ?? [property, String(value)]]);
    const steps = values.map((step) => (typeof step === 'object' ? step : undefined));
    const total = steps.reduce((sum, step) => sum + (step?.duration ?? 0), 0) || duration;
    let time = 0;
    const frames = values.map((step, index): Keyframe => {
      if (typeof step !== 'object') return styleOf(step);
      time += step.duration;
      const next = steps[index + 1];
      return { ...styleOf(step.value), offset: Math.min(time / total, 1), easing: EASES[next?.easing ?? ''] ?? 'linear' };
    });
    const last = values.at(-1);
    const end = last === undefined ? {} : styleOf(typeof last === 'object' ? last.value : last);
    return this.addPart({ at: 0, duration: total, element, frames, end, kept: end, easing: EASES[easing] ?? 'linear' });
  }

  add(timeline: Timeline, position?: string): this {
    const { parts, options, length } = timeline as WebTimeline;
    const at = this.placeOf(position) + (options.delay ?? 0) * 1000;
    this.addPart({ at, duration: length, onStart: options.onStart, onComplete: options.onComplete });
    for (const part of parts) this.parts.push({ ...part, at: part.at + at });
    return this;
  }

  play(): this {
    if (!this.animations.length) this.begin();
    else for (const animation of this.animations) animation.play();
    this.follow();
    return this;
  }

  pause(): this {
    clearTimeout(this.timer);
    for (const animation of this.animations) animation.pause();
    return this;
  }

  reverse(): this {
    if (!this.animations.length) this.begin();
    this.isBackwards = !this.isBackwards;
    for (const animation of this.animations) animation.reverse();
    this.follow();
    return this;
  }

  /** Elements stay as they are at this moment. */
  stop(): this {
    for (const { element, end = {} } of this.parts) if (element && this.animations.length) keepPresent(element, Object.keys(end));
    this.end();
    return this;
  }

  /** The start of a part whose `position` is relative to the parts before it. */
  private placeOf(position = '+=0'): number {
    if (position.startsWith('<<')) return this.lastStart;
    return Math.max(0, this.length + Number(position.replace('=', '')) * 1000);
  }

  private addPart(part: Part): this {
    this.parts.push(part);
    this.lastStart = part.at;
    this.length = Math.max(this.length, part.at + part.duration);
    return this;
  }

  private begin(): void {
    const { length, options } = this;
    const wait = (options.delay ?? 0) * 1000;
    const clock = new Animation(new KeyframeEffect(null, null, { delay: wait, duration: length }));
    const known = new Set<HTMLElement>();
    this.animations = [clock];
    for (const { element, start, end = {}, frames, at, duration, easing } of this.parts) {
      if (!element) continue;
      const timing = { delay: wait + at, duration, endDelay: length - at - duration, easing };
      const fill = known.has(element) ? 'forwards' : 'both';
      for (const name of Object.keys(end)) {
        const others = running.get(element) ?? {};
        const former = others[name];
        const isTakenOver = former && !this.animations.includes(former);
        // No animation can start from "auto" either.
        if (isTakenOver || (!start && SIZE.test(name) && !known.has(element))) keepPresent(element, [name]);
        if (isTakenOver) former.cancel();
        const steps = frames ?? [...(start && name in start ? [{ [name]: start[name] }] : []), { [name]: end[name], offset: 1 }];
        const animation = element.animate(steps as Keyframe[], { ...timing, fill });
        running.set(element, { ...others, [name]: animation });
        this.animations.push(animation);
      }
      known.add(element);
    }
    clock.play();
  }

  /** Calls the callbacks of the timeline and of its parts at their times, until the end. */
  private follow(): void {
    const [clock] = this.animations;
    const wait = (this.options.delay ?? 0) * 1000;
    const self: Part = { at: 0, duration: this.length, onStart: this.options.onStart, onComplete: this.options.onComplete };
    const waiting = new Set(
      [self, ...this.parts].filter(({ onStart, onUpdate, onComplete }) => onStart ?? onUpdate ?? onComplete),
    );
    const begun = new Set<Part>();
    const tellUntil = (time: number): void => {
      for (const part of [...waiting].sort((one, other) => one.at - other.at)) {
        if (time < part.at) continue;
        if (!begun.has(part)) part.onStart?.();
        begun.add(part);
        const progress = part.duration ? Math.min(1, (time - part.at) / part.duration) : 1;
        part.onUpdate?.(progress);
        if (progress === 1 && waiting.delete(part) && part !== self) part.onComplete?.();
      }
    };
    const finish = (): void => {
      if (this.animations[0] !== clock) return;
      this.rest();
      if (!this.isBackwards) tellUntil(this.length);
      this.end();
      self.onComplete?.();
    };
    const tick = (): void => {
      if (this.animations[0] !== clock || clock?.playState !== 'running') return;
      if (!this.isBackwards) tellUntil(Math.min(Number(clock.currentTime) - wait, this.length - 1));
      requestAnimationFrame(tick);
    };
    clock?.finished.then(finish, () => undefined);
    requestAnimationFrame(tick);
    // A page in the background draws no frames.
    clearTimeout(this.timer);
    this.timer = setTimeout(finish, wait + this.length + 250);
  }

  /** Gives the elements the styles that they keep. */
  private rest(): void {
    for (const { element, start, kept } of this.isBackwards ? [...this.parts].reverse() : this.parts) {
      const styles = (this.isBackwards ? start : kept) ?? {};
      const own = running.get(element as HTMLElement) ?? {};
      // Another timeline may have taken a style over.
      for (const name of Object.keys(styles))
        if (this.animations.includes(own[name] as Animation)) element?.style.setProperty(cssName(name), styles[name] as string);
    }
  }

  private end(): void {
    clearTimeout(this.timer);
    for (const animation of this.animations) animation.cancel();
    this.animations = [];
    this.settle();
  }
}

const cssName = (name: string): string => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);

/** Writes the present values of moving styles to the element, so that it stays where it is without its animation. */
function keepPresent(element: HTMLElement, names: string[]): void {
  const now = getComputedStyle(element);
  for (const name of names.map(cssName)) element.style.setProperty(name, now.getPropertyValue(name));
}

export const createTimeline = (options: TimelineOptions = {}): Timeline => new WebTimeline(options);
