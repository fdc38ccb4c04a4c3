/** The small animations that elements and pages share, made with the tweens of `timelines.ts`. */
import { isWebHost } from './device';
import { readyTimelineFactory, tweenFrom, tweenFromTo } from './timelines';

/** "Enter" shows an element; any other text hides it. */
export type Direction = 'Enter' | 'Leave';

/**
 * A given 0 is kept; only a value that is no number gives way to the usual one.
 */
const seconds = (given: unknown, usual: number): number => (typeof given === 'number' ? given : usual);
/**
 * Both ends can come up: from 10 to 29 there are 20 values, so 0 to 19 is added to 10.
 */
const randomFrom = (low: number, high: number): number => low + Math.floor(Math.random() * (high - low + 1));

/** Moves one property while the element fades in or out. */
export function fadeTween(
  element: HTMLElement,
  property: string,
  from: number | string,
  to: number | string,
  direction: Direction,
  duration?: number,
): Promise<void> {
  const enters = direction === 'Enter';
  // Callers may write the axis in capitals, so "X" moves the property x.
  const name = property.toLowerCase();
  return tweenFromTo(
    element,
    seconds(duration, 0.5),
    { [name]: from },
    {
      [name]: to,
      // On entering, opacity equals the progress, 0.5 at half way; the final value is left to
      // onComplete.
      onUpdate: (progress) => {
        if (enters && progress < 1) element.style.opacity = String(progress);
      },
      onComplete: () => (element.style.opacity = enters ? '1' : '0'),
    },
  );
}

export function fadeElement(element: HTMLElement, direction: Direction, scaled = false, duration?: number): Promise<void> {
  const enters = direction === 'Enter';
  const [from, to] = enters ? [0, 1] : [1, 0];
  return tweenFromTo(
    element,
    seconds(duration, 0.5),
    { opacity: from, ...(scaled && { scale: 0.9 }) },
    { opacity: to, ...(scaled && { scale: to, clear: true }) },
  );
}

/** Opens an element to its present size, or closes it; sideways, it also slides. */
export function collapseElement(element: HTMLElement, axis: 'X' | 'Y', direction: Direction, duration?: number): Promise<void> {
  const isX = axis === 'X';
  // Measured before the tween starts, so the element must already be laid out at its open size.
  // One that isn't displayed measures 0 and would open to nothing.
  const size = isX ? element.clientWidth : element.clientHeight;
  const side = isX ? 'width' : 'height';
  // Sideways, an element 200 wide shuts to width 0 while x goes to 200, its former width.
  const shut = { [side]: 0, opacity: 0, ...(isX && { x: size }) };
  const open = { [side]: size, opacity: 1, ...(isX && { x: 0 }) };
  const [from, to] = direction === 'Enter' ? [shut, open] : [open, shut];
  return tweenFromTo(element, seconds(duration, isWebHost(element) ? 0.75 : 0.5), from, to);
}

/**
 * The two directions don't mirror each other: entering grows from 0.9 to 1, but leaving shrinks
 * from 1 down to 0.
 */
export function zoomTween(element: HTMLElement, direction: Direction, duration?: number): Promise<void> {
  const enters = direction === 'Enter';
  return tweenFromTo(
    element,
    seconds(duration, 0.35),
    { scale: enters ? 0.9 : 1 },
    {
      scale: enters ? 1 : 0,
      onUpdate: (progress) => {
        const opacity = enters ? progress : 1 - progress;
        // Full opacity is not written here; after entering, onComplete sets it.
        if (opacity !== 1) element.style.opacity = String(opacity);
      },
      onComplete: () => (element.style.opacity = enters ? '1' : '0'),
    },
  );
}

export const enterFromAbove = (element: HTMLElement): Promise<void> => tweenFrom(element, 0.5, { y: -10, opacity: 0 });
export const enterFromBelow = (element: HTMLElement): Promise<void> => tweenFrom(element, 0.5, { y: 10, opacity: 0 });

/** Lets the element grow and shrink once. Resolves with false where nothing may move. */
export async function pulseElement(element: HTMLElement | null | undefined, step = 0.125, scale = 1.075): Promise<boolean> {
  const create = readyTimelineFactory();
  if (!create) return false;
  if (element) {
    // The step serves three times: as the length of growing, as that of shrinking, and as the
    // offset given for the second tween.
    const line = create().to(element, step, { scale }).to(element, step, { scale: 1, opacity: 1 }, `+=${step}`);
    await line.play().finished;
  }
  // A missing element still gives true, since false is kept for the case that there is no timeline
  // factory.
  return true;
}

/** Lets a reaction, such as a heart, float up through the container and fade. */
export async function floatReactionIcon(
  container: HTMLElement | null | undefined,
  iconName: string,
  icon: (HTMLElement & { name?: string; color?: string }) | null | undefined,
): Promise<void> {
  const create = readyTimelineFactory();
  if (!create || !container || !icon) return;
  const width = container.clientWidth - 20 || 50;
  const height = container.clientHeight - 20 || 80;
  icon.name = iconName;
  icon.color = 'danger-light';
  // In a container 120 wide, width is 100 and the icon starts between 0 and 99 from the right
  // edge.
  icon.style.right = `${width - randomFrom(1, width)}px`;
  container.append(icon);
  // The random part varies how high the icon gets: in a container 180 high, height is 160 and the
  // end lies between 131 and 150.
  const end = { bottom: height - randomFrom(10, 29), x: 35, opacity: 0, ease: 'linear' as const };
  await create().fromTo(icon, 5, { bottom: 0, x: -50, opacity: 0.8 }, end).play().finished;
  // The caller's own icon element is used, not a copy, so it is taken out again once the animation
  // has finished.
  icon.remove();
}

/** Slides a panel over its page, or away. Resolves with whether it is hidden now, or with undefined where nothing may move. */
export async function animateSidePanelFullscreen(
  container: HTMLElement | null | undefined,
  panel: HTMLElement | null | undefined,
): Promise<boolean | undefined> {
  // False also stands for a missing container or panel, not only for a panel that is shown.
  if (!container || !panel) return false;
  const create = readyTimelineFactory();
  if (!create) return undefined;
  // The state is kept nowhere but in the panel's inline left. Without a value there, parseFloat
  // gives NaN, which is not below 0, so the panel counts as shown.
  const isHidden = (): boolean => parseFloat(panel.style.left) < 0;
  const away = -container.clientWidth;
  // With a container 300 wide, a shown panel goes from 0 to -300 and a hidden one from -300 to 0.
  const [panelFrom, panelTo] = isHidden() ? [away, 0] : [0, away];
  const [small, full] = [
    { scale: 0.98, opacity: 0 },
    { scale: 1, opacity: 1 },
  ];
  const [from, to] = isHidden() ? [small, full] : [full, small];
  await create().fromTo(panel, 0.3, { left: panelFrom }, { left: panelTo }).fromTo(container, 0.3, from, to, '<<').play()
    .finished;
  // A transform left on the container would make it the reference for fixed elements inside it, in
  // place of the window.
  container.style.transform = 'initial';
  // Asked again after the tween, as left has changed by then: a panel that ended at -300 is now
  // hidden, and the icon follows this new state.
  const hidden = isHidden();
  const icon = panel.querySelector<HTMLElement & { name?: string }>('.fullscreen-icon');
  if (icon) icon.name = hidden ? 'minimize-web' : 'maximize-web';
  return hidden;
}
