/**
 * The named animations by which modals appear and disappear. They change the properties `translate` and `scale`, so that a
 * `transform` that places the element stays in force, and so that the browser can run them beside the page's code.
 */
import { animationsDisabled } from '@helpers/timelines';

/** All names that `enterAnimation` and `leaveAnimation` can have. */
export type ModalAnimation =
  | `slide${'X' | 'Y'}${'Enter' | 'Leave'}${'' | 'Reverse' | 'Expand'}Animation`
  | `${'fade' | 'scale'}${'Enter' | 'Leave'}Animation`;

export interface ModalAnimationOptions {
  /** In seconds; by default 0.3 to appear and 0.25 to disappear. */
  duration?: number;
  /** The modal grows a little while it fades in. */
  scaled?: boolean;
}

const NAME = /^(slide[XY]|fade|scale)(Enter|Leave)(Reverse|Expand)?Animation$/;

/** Plays a named animation on the element. Resolves when it has ended; at once when animations are off or the name is unknown. */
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

/** The state of the element before it appears, and after it has disappeared. */
function awayState(effect: string, variant: string | undefined, scaled: boolean): Keyframe {
  if (effect === 'fade') return scaled ? { opacity: 0, scale: 0.9 } : { opacity: 0 };
  if (effect === 'scale') return { opacity: 0, scale: 0.9 };
  const isX = effect === 'slideX';
  if (variant === 'Expand') return { opacity: 0, scale: isX ? '0 1' : '1 0' };
  // Sideways, modals come from where lines begin, or reversed from where they end; vertically, from below, or reversed from above.
  const fromEnd = isX ? (variant === 'Reverse') !== (document.dir === 'rtl') : variant !== 'Reverse';
  const distance = fromEnd ? '100%' : '-100%';
  return { translate: isX ? `${distance} 0` : `0 ${distance}` };
}

/** Plays keyframes on an element. A page in the background draws no frames, so there a timer ends the animation. */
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
