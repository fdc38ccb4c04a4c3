/** Does what `timelines.ts` offers with the animation library: seconds, plain property names, promises that always resolve. */
import { AnimationParams, Timeline as LibraryTimeline, createTimeline, utils } from 'animejs';
import type { Keyframe, Timeline, TimelineOptions, TweenTargets, TweenVars } from './timelines';

const EASES = { out: 'outCubic', inOut: 'inOutQuad', linear: 'linear' };
const AXES: Record<string, string> = { xPercent: 'x', yPercent: 'y', zPercent: 'z' };
const OWN = ['ease', 'delay', 'stagger', 'clear', 'attr', 'alpha', 'onStart', 'onUpdate', 'onComplete'];

const WITHOUT_UNIT = /^(x|y|z|scale[XYZ]?|rotate[XYZ]?|opacity)$/;

type Values = Record<string, number | string>;

/** "-=0.4" seconds, in the milliseconds that the library expects. */
const inMilliseconds = (position: string | undefined): string | undefined =>
  position?.replace(/[\d.]+/, (seconds) => String(Number(seconds) * 1000));

function valuesOf(vars: TweenVars): Values {
  const values: Values = { ...(vars.attr as Values) };
  if (vars.alpha !== undefined) values['opacity'] = vars.alpha;
  for (const [name, value] of Object.entries(vars)) {
    if (OWN.includes(name) || typeof value === 'function' || value === undefined) continue;
    if (name in AXES) values[AXES[name] as string] = `${value}%`;
    else values[name] = typeof value === 'number' && !WITHOUT_UNIT.test(name) ? `${value}px` : (value as number | string);
  }
  return values;
}

/** No tween can move towards "auto": this measures the size that the element will have, and moves to that. */
function measureAuto(targets: HTMLElement[], values: Values): void {
  for (const side of ['width', 'height'] as const) {
    if (values[side] !== 'auto') continue;
    const [first] = targets;
    if (!first) continue;
    const old = first.style[side];
    first.style[side] = 'auto';
    values[side] = `${first.getBoundingClientRect()[side]}px`;
    first.style[side] = old;
  }
}

const listOf = (targets: TweenTargets): HTMLElement[] => (Array.isArray(targets) ? targets : [targets]) as HTMLElement[];

class LibraryTimelineFace implements Timeline {
  private readonly line: LibraryTimeline;
  private settle: () => void = () => undefined;
  private clock?: ReturnType<typeof setTimeout>;
  private readonly moved = new Set<HTMLElement>();
  readonly finished = new Promise<void>((resolve) => (this.settle = resolve));

  constructor({ delay = 0, onStart, onComplete }: TimelineOptions) {
    this.line = createTimeline({
      autoplay: false,
      delay: delay * 1000,
      onBegin: () => onStart?.(),
      onComplete: () => {
        onComplete?.();
        this.end();
      },
    });
  }

  fromTo(targets: TweenTargets, seconds: number, from: TweenVars | null, to: TweenVars, position?: string): this {
    const elements = listOf(targets);
    const end = valuesOf(to);
    const start = from ? valuesOf(from) : {};
    const wasAuto = ['width', 'height'].filter((side) => end[side] === 'auto');
    measureAuto(elements, end);
    const steps: AnimationParams = {};
    for (const name of new Set([...Object.keys(start), ...Object.keys(end)])) {
      const last = end[name] ?? (name === 'scale' || name === 'opacity' ? 1 : 0);
      steps[name] = name in start ? [start[name], last] : last;
    }
    const hides = to.alpha !== undefined || from?.alpha !== undefined;
    const showOrHide = (): void => {
      if (hides) for (const element of elements) element.style.visibility = element.style.opacity === '0' ? 'hidden' : 'inherit';
    };
    elements.forEach((element, index) => {
      const isLast = index === elements.length - 1;
      const place = index ? `<<+=${(to.stagger ?? 0) * 1000}` : inMilliseconds(position);
      const tween: AnimationParams = {
        ...steps,
        duration: seconds * 1000,
        delay: (to.delay ?? 0) * 1000,
        ease: EASES[to.ease ?? 'inOut'],
        onBegin: () => !index && to.onStart?.(),
        onUpdate: (self: { progress: number }) => {
          showOrHide();
          if (!index) to.onUpdate?.(self.progress);
        },
        onComplete: () => {
          for (const side of wasAuto) element.style.setProperty(side, 'auto');
          if (to.clear) element.style.transform = '';
          if (isLast) to.onComplete?.();
        },
      };
      this.line.add(element, tween, place);
      // An element that waits for its turn must show its start, not its end.
      if (from && !this.moved.has(element)) utils.set(element, { ...start });
      this.moved.add(element);
    });
    showOrHide();
    return this;
  }

  to(targets: TweenTargets, seconds: number, vars: TweenVars, position?: string): this {
    return this.fromTo(targets, seconds, null, vars, position);
  }

  keyframes(
    target: HTMLElement,
    property: string,
    values: (Keyframe | number | string)[],
    duration: number,
    easing = 'linear',
  ): this {
    const libraryName = (name: string): string => name.replace(/^ease([A-Z])/, (_, letter: string) => letter.toLowerCase());
    const steps = values.map((step) =>
      typeof step === 'object' ? { to: step.value, duration: step.duration, ease: libraryName(step.easing) } : step,
    );
    this.line.add(target, { [property]: steps, duration, ease: libraryName(easing) } as AnimationParams, 0);
    return this;
  }

  add(timeline: Timeline, position?: string): this {
    this.line.sync((timeline as LibraryTimelineFace).line, inMilliseconds(position));
    return this;
  }

  play(): this {
    this.line.play();
    // The promise resolves even when the page is hidden and draws no frames, or when a later tween takes the properties over.
    clearTimeout(this.clock);
    this.clock = setTimeout(() => this.end(), this.line.duration + 250);
    return this;
  }

  pause(): this {
    clearTimeout(this.clock);
    this.line.pause();
    return this;
  }

  reverse(): this {
    this.line.reverse();
    return this;
  }

  stop(): this {
    this.line.cancel();
    this.end();
    return this;
  }

  private end(): void {
    clearTimeout(this.clock);
    this.settle();
  }
}

export const createLibraryTimeline = (options: TimelineOptions = {}): Timeline => new LibraryTimelineFace(options);
