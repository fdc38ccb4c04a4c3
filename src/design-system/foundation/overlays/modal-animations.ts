/**
 * The named ways in which a modal comes and goes. They move the individual properties `translate` and `scale`, so
 * that a transform which places the element stays in force, and run off the page's thread.
 */
import { animationsDisabled } from '../helpers/timelines';

/** Every name of an animation that `enterAnimation` and `leaveAnimation` know. */
export type ModalAnimation =
  | `slide${'X' | 'Y'}${'Enter' | 'Leave'}${'' | 'Reverse' | 'Expand'}Animation`
  | `${'fade' | 'scale'}${'Enter' | 'Leave'}Animation`;

export interface ModalAnimationOptions {
  /** Seconds; without it 0.3 in and 0.25 out. */
  duration?: number;
  /** Comes a little closer while it fades in. */
  scaled?: boolean;
}

const NAME = /^(slide[XY]|fade|scale)(Enter|Leave)(Reverse|Expand)?Animation$/;

/** Plays a named animation on the element; resolves when it has ended, at once when animations are off or the name is unknown. */
export function playModalAnimation(
  element: HTMLElement,
  name: string | null = '',
  options: ModalAnimationOptions = {},
): Promise<void> {
  const [, effect, phase, variant] = (NAME.exec(name ?? '') ?? []) as [unknown, string?, ('Enter' | 'Leave')?, string?];
  if (!effect || !phase) return Promise.resolve();
  const away = awayState(effect, variant, options.scaled ?? false);
  const duration = options.duration ?? (phase === 'Enter' ? 0.3 : 0.25);
  return phase === 'Enter'
    ? play(element, [away, {}], duration, { easing: 'cubic-bezier(0.16, 1, 0.3, 1)' })
    : play(element, [{}, away], duration, { easing: 'cubic-bezier(0.32, 0, 0.67, 0)', fill: 'forwards' });
}

/** How the element looks while it is away. */
function awayState(effect: string, variant: string | undefined, scaled: boolean): Keyframe {
  if (effect === 'fade') return scaled ? { opacity: 0, scale: 0.9 } : { opacity: 0 };
  if (effect === 'scale') return { opacity: 0, scale: 0.9 };
  const isX = effect === 'slideX';
  if (variant === 'Expand') return { opacity: 0, scale: isX ? '0 1' : '1 0' };
  // Sideways it comes from the start of the line, reversed from its end; upright from below, reversed from above.
  const fromEnd = isX ? (variant === 'Reverse') !== (document.dir === 'rtl') : variant !== 'Reverse';
  const distance = fromEnd ? '100%' : '-100%';
  return { translate: isX ? `${distance} 0` : `0 ${distance}` };
}

/** Plays keyframes on an element. A page in the background draws no frames, so the clock ends them there. */
export async function play(
  element: HTMLElement,
  frames: Keyframe[],
  seconds: number,
  options?: KeyframeAnimationOptions,
): Promise<void> {
  if (animationsDisabled() || !seconds) return;
  const animation = element.animate(frames, { duration: seconds * 1000, easing: 'ease-in-out', ...options });
  let timer = 0;
  const late = new Promise((resolve) => (timer = window.setTimeout(resolve, seconds * 1000 + 100)));
  await Promise.race([animation.finished.catch(() => undefined), late]);
  clearTimeout(timer);
}
