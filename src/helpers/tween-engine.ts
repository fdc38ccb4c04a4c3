/** Plays what `timelines.ts` offers with the browser's own animations. */
import type { Timeline, TimelineOptions, TweenTargets, TweenVars } from './timelines';

const EASES = { out: 'cubic-bezier(0.33, 1, 0.68, 1)', inOut: 'cubic-bezier(0.45, 0, 0.55, 1)', linear: 'linear' };
const OWN = /^(ease|delay|stagger|clear|attr|alpha)$/;
const MOVE = /^([xy](Percent)?|scale)$/;

type Styles = Record<string, string>;

/** How an element moves. All times are in milliseconds. */
interface Move {
  at: number;
  duration: number;
  element: HTMLElement;
  frames: Keyframe[];
  easing: string;
  /** The styles that the element has at the start, and those that it keeps at the end. */
  start: Styles;
  kept: Styles;
}

/** Is called in each frame with the progress, and for the last time with 1. */
interface Cue {
  at: number;
  duration: number;
  call: (progress: number) => unknown;
}

/** Movements of the same styles take each other's place. */
const idOf = (styles: Styles): string => `tween of ${Object.keys(styles).join()}`;
const inPixels = (value: unknown): string => (typeof value === 'number' ? `${value}px` : String(value));

function stylesOf(vars: TweenVars): Styles {
  const styles: Styles = {};
  if (Object.keys(vars).some((name) => MOVE.test(name))) {
    const [x, y] = ['x', 'y'].map((axis) =>
      `${axis}Percent` in vars ? `${vars[`${axis}Percent`]}%` : inPixels(vars[axis] ?? 0),
    );
    styles['transform'] = `translate(${x}, ${y}) scale(${vars['scale'] ?? 1})`;
  }
  if (vars.alpha !== undefined)
    Object.assign(styles, { opacity: `${vars.alpha}`, visibility: vars.alpha ? 'inherit' : 'hidden' });
  for (const [name, value] of Object.entries(vars)) {
    if (OWN.test(name) || MOVE.test(name) || typeof value === 'function' || value === undefined) continue;
    styles[name] = name === 'opacity' ? String(value) : inPixels(value);
  }
  return styles;
}

/** The present width and height, where the styles change them: no animation moves from or to "auto". */
function sizesOf(element: HTMLElement, styles: Styles): Styles {
  const { width, height } = getComputedStyle(element);
  return { ...('width' in styles && { width }), ...('height' in styles && { height }) };
}

/** The sizes that the element will have where the styles say "auto". */
function sizesWith(element: HTMLElement, styles: Styles): Styles {
  if (!Object.values(styles).includes('auto')) return {};
  const { width, height } = element.style;
  Object.assign(element.style, { width: styles['width'] ?? width, height: styles['height'] ?? height });
  const sizes = sizesOf(element, styles);
  Object.assign(element.style, { width, height });
  return sizes;
}

/** Ends the animation, and the element stays as it is at this moment. */
function halt(animation: Animation): void {
  try {
    animation.commitStyles();
  } catch {
    // The element has left the page.
  }
  animation.cancel();
}

class WebTimeline implements Timeline {
  private readonly moves: Move[] = [];
  private readonly cues: Cue[] = [];
  private lastStart = 0;
  private length = 0;
  /** One that measures the time, and one for each movement. */
  private animations: Animation[] = [];
  private isForwards = true;
  private waiting = new Set<Cue>();
  private timer?: ReturnType<typeof setTimeout>;
  private settle: () => void = () => undefined;
  readonly finished = new Promise<void>((resolve) => (this.settle = resolve));

  constructor(private readonly options: TimelineOptions) {
    this.addCue(0, 0, options.onStart);
  }

  fromTo(targets: TweenTargets, seconds: number, from: TweenVars | null, to: TweenVars, position?: string): this {
    const duration = seconds * 1000;
    const first = this.placeOf(position) + (to.delay ?? 0) * 1000;
    let at = first;
    for (const element of [targets].flat()) {
      const kept = stylesOf(to);
      const isMoved = this.moves.some((move) => move.element === element);
      // The new movement begins where another one has brought the element.
      const id = idOf(kept);
      for (const animation of element.getAnimations()) if (animation.id === id) halt(animation);
      const start = from ? stylesOf(from) : isMoved ? {} : sizesOf(element, kept);
      const end = { ...kept, ...sizesWith(element, kept), offset: 1 };
      if (to.clear && 'transform' in kept) kept['transform'] = '';
      for (const [name, value] of Object.entries(to.attr ?? {})) element.setAttribute(name, String(value));
      // An element that waits for its turn must show its start, not its end.
      if (!isMoved) Object.assign(element.style, start);
      const frames = [{ ...start, offset: 0 }, end];
      this.moves.push({ at, duration, element, frames, start, kept, easing: EASES[to.ease ?? 'inOut'] });
      at += (to.stagger ?? 0) * 1000;
    }
    const last = at - (to.stagger ?? 0) * 1000;
    this.addCue(first, 0, to.onStart);
    this.addCue(first, duration, to.onUpdate);
    this.addCue(last + duration, 0, to.onComplete);
    return this.extend(last, duration);
  }

  to(targets: TweenTargets, seconds: number, vars: TweenVars, position?: string): this {
    return this.fromTo(targets, seconds, null, vars, position);
  }

  add(timeline: Timeline, position?: string): this {
    const { moves, cues, options, length } = timeline as WebTimeline;
    const at = this.placeOf(position) + (options.delay ?? 0) * 1000;
    this.moves.push(...moves.map((move) => ({ ...move, at: move.at + at })));
    this.cues.push(...cues.map((cue) => ({ ...cue, at: cue.at + at })));
    this.addCue(at + length, 0, options.onComplete);
    return this.extend(at, length);
  }

  play(): this {
    return this.run('play');
  }

  pause(): this {
    clearTimeout(this.timer);
    for (const animation of this.animations) animation.pause();
    return this;
  }

  reverse(): this {
    return this.run('reverse');
  }

  /** Elements stay as they are at this moment. */
  stop(): this {
    this.animations.forEach(halt);
    this.end();
    return this;
  }

  /** The start of a part whose `position` is relative to the parts before it. */
  private placeOf(position = '+=0'): number {
    if (position.startsWith('<<')) return this.lastStart;
    return Math.max(0, this.length + Number(position.replace('=', '')) * 1000);
  }

  private extend(at: number, duration: number): this {
    this.lastStart = at;
    this.length = Math.max(this.length, at + duration);
    return this;
  }

  private addCue(at: number, duration: number, call?: (progress: number) => unknown): void {
    if (call) this.cues.push({ at, duration, call });
  }

  private begin(): void {
    const { length, moves, options } = this;
    const delay = (options.delay ?? 0) * 1000;
    this.waiting = new Set(this.cues);
    this.isForwards = true;
    this.animations = [new Animation(new KeyframeEffect(null, null, { delay, duration: length }))];
    for (const [index, { element, frames, at, duration, easing, kept }] of moves.entries()) {
      const isFirst = moves.findIndex((move) => move.element === element) === index;
      // All take the same time in total, so that they can also run backwards together.
      const times = { delay: delay + at, duration, endDelay: length - at - duration };
      const animation = element.animate(frames, { ...times, easing, fill: isFirst ? 'both' : 'forwards' });
      animation.id = idOf(kept);
      this.animations.push(animation);
    }
  }

  private run(how: 'play' | 'reverse'): this {
    if (!this.animations.length) this.begin();
    for (const animation of this.animations) animation[how]();
    if (how === 'reverse') this.isForwards = !this.isForwards;
    const [clock] = this.animations as [Animation];
    const delay = (this.options.delay ?? 0) * 1000;
    const finish = (): void => {
      if (this.animations[0] !== clock) return;
      this.rest();
      if (this.isForwards) this.tell(this.length);
      this.end();
      this.options.onComplete?.();
    };
    const follow = (): void => {
      if (clock.playState === 'finished') finish();
      if (clock.playState !== 'running') return;
      if (this.isForwards) this.tell(Number(clock.currentTime) - delay);
      requestAnimationFrame(follow);
    };
    requestAnimationFrame(follow);
    // A page in the background draws no frames.
    clearTimeout(this.timer);
    this.timer = setTimeout(finish, delay + this.length + 250);
    return this;
  }

  private tell(time: number): void {
    for (const cue of this.waiting) {
      if (time < cue.at) continue;
      const progress = cue.duration ? Math.min(1, (time - cue.at) / cue.duration) : 1;
      if (progress === 1) this.waiting.delete(cue);
      cue.call(progress);
    }
  }

  /** Gives the elements the styles that they keep, unless another timeline moves them by now. */
  private rest(): void {
    const moves = this.moves.filter((_, index) => this.animations[index + 1]?.playState !== 'idle');
    for (const { element, start, kept } of this.isForwards ? moves : moves.reverse())
      Object.assign(element.style, this.isForwards ? kept : start);
  }

  private end(): void {
    clearTimeout(this.timer);
    for (const animation of this.animations) animation.cancel();
    this.animations = [];
    this.settle();
  }
}

export const createTimeline = (options: TimelineOptions = {}): Timeline => new WebTimeline(options);
