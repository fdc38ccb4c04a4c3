/** Moves an element by finger, mouse or pen. Only the element's transform changes: listeners decide on release what the new place means. */
import { scrollersOf } from './sortable';
import { animationsDisabled } from './timelines';

/** How many pixels an element may be moved from its own place, in each direction. */
export interface DragLimits {
  minX: number;
  maxX: number;
  minY: number;
  maxY: number;
}

type Listener = (handle: DragHandle) => void;

export interface DragHandleOptions {
  /** The area that the element must not leave: another element, or limits that are read when a drag begins. */
  bounds?: Element | (() => DragLimits | undefined);
  type?: 'x,y' | 'x' | 'y';
  cursor?: string;
  /** With `false`, the dragged element stays below those that cover it. */
  isRaised?: boolean;
  /** Scrolls the areas around the element when the pointer comes to the edge of what is seen of them. */
  autoScroll?: boolean;
  /** Called when the element was pressed and released without being moved. */
  onClick?: Listener;
  onPress?: Listener;
  onDragStart?: Listener;
  onDrag?: Listener;
  onDragEnd?: Listener;
  onRelease?: Listener;
}

/** Pixels of movement below which a press is no drag, as fingers tremble. */
export const TOLERANCE = 3;
/** Pixels from its edge within which an area scrolls. */
const EDGE = 40;
const SCROLL_STEP = 8;
const ANYWHERE: DragLimits = { minX: -Infinity, maxX: Infinity, minY: -Infinity, maxY: Infinity };

const clamp = (value: number, from: number, to: number): number => Math.max(from, Math.min(value, Math.max(from, to)));

/** How many pixels an element is moved from its own place at the moment. */
export function shiftOf(element: Element): { x: number; y: number } {
  const { e: x, f: y } = new DOMMatrixReadOnly(getComputedStyle(element).transform);
  return { x, y };
}

/** How much larger than its own size an element is seen, as in an enlarged photo. Its own size is known in whole pixels only. */
function enlargementOf(element: HTMLElement | null): number {
  const [seen, own] = [element?.getBoundingClientRect().width ?? 0, element?.offsetWidth ?? 0];
  return own && Math.abs(seen - own) >= 1 ? seen / own : 1;
}

export class DragHandle {
  x = 0;
  y = 0;
  private isOn = true;
  private isDragging = false;
  private start = { x: 0, y: 0, pointerX: 0, pointerY: 0 };
  /** How many pixels on the screen are one of the element's own. */
  private scale = 1;
  private pointer = { x: 0, y: 0 };
  private limits = ANYWHERE;
  /** The areas that scroll around the element, and where they began. The bounds don't move with those that lie within them. */
  private scrollers: { area: HTMLElement; began: number; isInBounds: boolean }[] = [];
  private frame = 0;
  private drag?: AbortController;
  private readonly listeners = new AbortController();

  constructor(
    readonly target: HTMLElement,
    private readonly options: DragHandleOptions,
  ) {
    // A finger that starts here drags this element; it must not scroll the page.
    target.style.touchAction = 'none';
    target.style.cursor = options.cursor ?? 'grab';
    target.addEventListener('pointerdown', (event) => this.press(event), { signal: this.listeners.signal });
  }

  /** Whether the two elements overlap by a share of the smaller one ("30%"), or by this many pixels in each direction. */
  hitTest(other: Element | null | undefined, threshold: string | number = 0): boolean {
    if (!other) return false;
    const [a, b] = [this.target.getBoundingClientRect(), other.getBoundingClientRect()];
    const width = Math.min(a.right, b.right) - Math.max(a.left, b.left);
    const height = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
    if (width <= 0 || height <= 0) return false;
    if (typeof threshold === 'number') return width >= threshold && height >= threshold;
    return width * height >= (parseFloat(threshold) / 100) * Math.min(a.width * a.height, b.width * b.height);
  }

  enable(): void {
    this.isOn = true;
    this.target.style.touchAction = 'none';
  }

  disable(): void {
    this.isOn = false;
    this.target.style.touchAction = '';
    this.release();
  }

  kill(): void {
    this.disable();
    this.listeners.abort();
    this.target.style.cursor = '';
  }

  private press(event: PointerEvent): void {
    if (!this.isOn || this.drag || event.button) return;
    this.drag = new AbortController();
    const { signal } = this.drag;
    const { target, options } = this;
    Object.assign(this, shiftOf(target));
    this.scale = enlargementOf(target.parentElement);
    this.pointer = { x: event.clientX, y: event.clientY };
    this.start = { x: this.x, y: this.y, pointerX: event.clientX, pointerY: event.clientY };
    this.limits = this.findLimits();
    const { bounds } = options;
    const around = bounds instanceof HTMLElement ? scrollersOf(bounds).filter((area) => area !== bounds) : undefined;
    this.scrollers = (options.autoScroll ? scrollersOf(target) : []).map((area) => ({
      area,
      began: area.scrollTop,
      isInBounds: around?.includes(area) === false,
    }));
    // Listens on the window, as the element may lose the pointer or be drawn anew under it.
    const isSame = (other: PointerEvent): boolean => other.pointerId === event.pointerId;
    window.addEventListener('pointermove', (move) => isSame(move) && this.follow(move), { signal });
    window.addEventListener('pointerup', (end) => isSame(end) && this.release(true), { signal });
    window.addEventListener('pointercancel', (end) => isSame(end) && this.release(), { signal });
    // Dragging must not select text, except in an element in which somebody writes.
    if (!target.isContentEditable) window.addEventListener('selectstart', (select) => select.preventDefault(), { signal });
    options.onPress?.(this);
  }

  private follow(event: PointerEvent): void {
    this.pointer = { x: event.clientX, y: event.clientY };
    const { pointerX, pointerY } = this.start;
    if (!this.isDragging) {
      if (Math.hypot(event.clientX - pointerX, event.clientY - pointerY) < TOLERANCE) return;
      this.isDragging = true;
      if (this.options.isRaised !== false) this.target.style.zIndex = '1000';
      this.options.onDragStart?.(this);
      this.scrollAtEdge();
    }
    this.move();
  }

  private move(): void {
    const { type = 'x,y' } = this.options;
    const { x, y, pointerX, pointerY } = this.start;
    const { minX, maxX, minY, maxY } = this.limits;
    const { scale } = this;
    let down = this.pointer.y - pointerY;
    // Bounds that don't scroll along with the element come nearer to its end.
    let shift = 0;
    for (const { area, began, isInBounds } of this.scrollers) {
      down += area.scrollTop - began;
      if (isInBounds) shift += area.scrollTop - began;
    }
    if (type !== 'y') this.x = clamp(x + (this.pointer.x - pointerX) / scale, minX, maxX);
    if (type !== 'x') this.y = clamp(y + down / scale, minY + shift / scale, maxY + shift / scale);
    this.target.style.transform = `translate3d(${this.x}px, ${this.y}px, 0px)`;
    this.options.onDrag?.(this);
  }

  private release(isDone = false): void {
    if (!this.drag) return;
    this.drag.abort();
    this.drag = undefined;
    cancelAnimationFrame(this.frame);
    const wasDragged = this.isDragging;
    this.isDragging = false;
    if (wasDragged) {
      this.target.style.zIndex = '';
      swallowClick();
      this.options.onDragEnd?.(this);
    } else if (isDone) this.options.onClick?.(this);
    this.options.onRelease?.(this);
  }

  private findLimits(): DragLimits {
    const { bounds } = this.options;
    if (!bounds) return ANYWHERE;
    if (typeof bounds === 'function') return bounds() ?? ANYWHERE;
    const [frame, box] = [bounds.getBoundingClientRect(), this.target.getBoundingClientRect()];
    const { x, y, scale } = this;
    return {
      minX: x + (frame.left - box.left) / scale,
      maxX: x + (frame.right - box.right) / scale,
      minY: y + (frame.top - box.top) / scale,
      maxY: y + (frame.bottom - box.bottom) / scale,
    };
  }

  private scrollAtEdge(): void {
    if (!this.scrollers.length) return;
    const boxes = this.scrollers.map(({ area }) => area.getBoundingClientRect());
    const top = Math.max(...boxes.map((box) => box.top));
    const bottom = Math.min(...boxes.map((box) => box.bottom));
    const step = this.pointer.y < top + EDGE ? -SCROLL_STEP : this.pointer.y > bottom - EDGE ? SCROLL_STEP : 0;
    // An area that is at its end leaves it to the one around it.
    const hasScrolled = ({ area }: { area: HTMLElement }): boolean => {
      const before = area.scrollTop;
      area.scrollTop += step;
      return area.scrollTop !== before;
    };
    if (step && this.scrollers.some(hasScrolled)) this.move();
    this.frame = requestAnimationFrame(() => this.scrollAtEdge());
  }
}

/** Browsers send a click after a drag, to whatever lies under the pointer then. This one is dropped. */
export function swallowClick(): void {
  const swallow = (event: Event): void => event.stopPropagation();
  window.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => window.removeEventListener('click', swallow, { capture: true }));
}

const handles = new WeakMap<Element, DragHandle>();

export function createDragHandle(element: HTMLElement, options: DragHandleOptions = {}): DragHandle {
  handles.get(element)?.kill();
  const handle = new DragHandle(element, options);
  handles.set(element, handle);
  return handle;
}

/** The drag handle of an element, for example to stop it from being moved. */
export const dragHandleOf = (element: Element): DragHandle | undefined => handles.get(element);

/** Puts a dragged element back to its own place. People see it glide there, unless `isSeen` is false. */
export function putBack({ target }: DragHandle, isSeen = true): void {
  const { transform } = target.style;
  target.style.transform = '';
  if (isSeen && !animationsDisabled()) {
    target.animate([{ transform }, { transform: 'none' }], { duration: 200, easing: 'ease-out' });
  }
}
