/** Shows a modal as a window that floats over the page, such as a call that goes on: its size, its place, and dragging it. */
import { play } from './modal-animations';
import { Pan, followPan } from './pan';

export interface WindowPoint {
  left: number;
  top: number;
}

export interface DragOptions {
  type?: string;
  /** A window that is released during a quick movement glides on. */
  inertia?: boolean;
  /** The places at which the window can rest; it goes to the nearest one. */
  snap?: { points: WindowPoint[] };
}

export interface WindowSize {
  width?: number | 'auto';
  height?: number;
  left?: number;
  top?: number;
}

const LIMIT = 'calc(100% - 2 * 3.5rem)';

/** Changes the box within a quarter of a second to the whole screen, or to a window with this size and place. */
export async function resizeBox(box: HTMLElement, fullscreen: boolean, size: WindowSize, webHeight: string): Promise<void> {
  box.classList.remove('full-screen-important');
  const from = geometry(box);
  Object.assign(box.style, {
    margin: '0',
    right: 'auto',
    bottom: 'auto',
    minHeight: '0',
    maxWidth: 'none',
    ...(fullscreen
      ? { top: '0', left: '0', width: '100%', height: '100%', maxHeight: '100%', borderRadius: '0' }
      : windowStyle(size, webHeight)),
  });
  await play(box, [from, geometry(box)], 0.25);
  if (fullscreen) box.classList.add('full-screen-important');
}

const windowStyle = (
  { width = 840, height, left = 0, top = 56 }: WindowSize,
  webHeight: string,
): Partial<CSSStyleDeclaration> => ({
  top: `${top}px`,
  left: `${left}px`,
  width: typeof width === 'number' ? `${width}px` : width,
  height: height ? `${height}px` : webHeight,
  maxHeight: height ? `${height}px` : LIMIT,
  borderRadius: '8px',
});

function geometry({ offsetLeft, offsetTop, offsetWidth, offsetHeight }: HTMLElement): Keyframe {
  return { left: `${offsetLeft}px`, top: `${offsetTop}px`, width: `${offsetWidth}px`, height: `${offsetHeight}px` };
}

/** Makes the box follow the pointer. The returned function ends that. */
export function makeDraggable(box: HTMLElement, options: DragOptions): () => void {
  let start: WindowPoint | undefined;
  let last = { x: 0, y: 0, time: 0 };
  let speed = { x: 0, y: 0 };

  return followPan(box, ({ x, y, isFinal, time }: Pan) => {
    start ??= { left: box.offsetLeft, top: box.offsetTop };
    if (!isFinal) {
      const passed = Math.max(time - last.time, 1);
      speed = last.time ? { x: (x - last.x) / passed, y: (y - last.y) / passed } : speed;
      last = { x, y, time };
      return place(box, { left: start.left + x, top: start.top + y });
    }
    const carried = options.inertia && time - last.time < 50 ? 150 : 0;
    const rest = { left: start.left + x + speed.x * carried, top: start.top + y + speed.y * carried };
    const from = { left: box.style.left, top: box.style.top };
    place(box, nearest(rest, options.snap?.points) ?? rest);
    void play(box, [from, {}], 0.25, { easing: 'ease-out' });
    start = undefined;
    last = { x: 0, y: 0, time: 0 };
    speed = { x: 0, y: 0 };
  });
}

/** Moves the box to this place, but never out of sight. */
function place(box: HTMLElement, { left, top }: WindowPoint): void {
  const area = box.offsetParent ?? document.documentElement;
  const within = (value: number, room: number): number => Math.max(0, Math.min(value, Math.max(room, 0)));
  box.style.left = `${within(left, area.clientWidth - box.offsetWidth)}px`;
  box.style.top = `${within(top, area.clientHeight - box.offsetHeight)}px`;
}

function nearest(point: WindowPoint, points: WindowPoint[] = []): WindowPoint | undefined {
  const distance = ({ left, top }: WindowPoint): number => Math.hypot(left - point.left, top - point.top);
  return [...points].sort((one, other) => distance(one) - distance(other))[0];
}
