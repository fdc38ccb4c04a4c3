/**
 * Sorting by dragging, with a finger, the mouse or the arrow keys, also from one list into another. Whatever was dragged
 * is back in its old place when the move is told: who hears of it changes the data, and the renderer draws the new order.
 */
import type SortableKit from 'sortablejs';

/** Places count the elements that can be sorted. */
export interface SortMove {
  element: HTMLElement;
  from: HTMLElement;
  to: HTMLElement;
  indexFrom: number;
  indexTo: number;
  /** Where the finger or the mouse let go; nothing for keys. */
  at?: { x: number; y: number };
}

export interface SortOptions {
  /** Selects the children of the list that can be sorted. */
  draggable: string;
  /**
   * Selects what is gripped within them; without it they are gripped anywhere. A grip for the keyboard takes the focus,
   * and one for the finger has the style `touch-action: none`.
   */
  handle?: string;
  /** A finger has to rest before it drags, since it also scrolls here. */
  restFirst?: boolean;
  /** Lists of one group exchange their elements. */
  group?: string;
  /** The others get copies of its elements, and it takes none. */
  isSource?: boolean;
  onStart?: (element: HTMLElement) => void;
  /** After so many milliseconds at another place it counts as dropped there, also when nobody hears how a drag ends. */
  dropsAfter?: number;
  /** Something is dragged over another place. */
  onMove?: () => void;
  onEnd?: () => void;
  onDrop: (move: SortMove) => void;
}

interface List extends SortOptions {
  list: HTMLElement;
}

const lists = new Set<List>();
const DIRECTIONS: Record<string, [x: number, y: number]> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

/** Lets the children of `element` be sorted until `destroy` is called. */
export function makeSortable(element: HTMLElement, options: SortOptions): { destroy(): void } {
  const list: List = { ...options, list: element };
  const onKey = (event: KeyboardEvent): void => moveByKey(list, event);
  let kit: SortableKit | undefined;
  lists.add(list);
  if (!options.isSource) element.addEventListener('keydown', onKey);
  void import('sortablejs').then(({ default: Sortable }) => {
    if (lists.has(list)) kit = startDragging(Sortable, list);
  }, reportError);
  return {
    destroy() {
      lists.delete(list);
      element.removeEventListener('keydown', onKey);
      kit?.destroy();
    },
  };
}

function startDragging(Sortable: typeof SortableKit, { list, ...options }: List): SortableKit {
  /** What followed the dragged element. */
  let next: Node | null = null;
  let resting: ReturnType<typeof setTimeout> | undefined;
  const drop = (): void => {
    if (Sortable.active === kit) (kit as SortableKit & EventListenerObject).handleEvent(new Event('dragend'));
  };
  const kit = Sortable.create(list, {
    group: options.isSource ? { name: options.group ?? '', pull: 'clone', put: false } : options.group,
    sort: !options.isSource,
    draggable: options.draggable,
    handle: options.handle,
    filter: '.disabled',
    preventOnFilter: false,
    animation: animationTime(),
    // The browser's own dragging knows no fingers and ends at a shadow root.
    forceFallback: true,
    fallbackTolerance: 1,
    ...(options.restFirst && { delay: 250, delayOnTouchOnly: true, touchStartThreshold: 5 }),
    // The styles of a shadow root do not reach the body.
    fallbackOnBody: !(list.getRootNode() instanceof ShadowRoot),
    scroll: scrollerOf(list) ?? true,
    onChoose: ({ item }) => {
      next = item.nextSibling;
      list.addEventListener('touchmove', keepPage, { passive: false });
    },
    onUnchoose: () => list.removeEventListener('touchmove', keepPage),
    onStart: ({ item }) => {
      if (Sortable.ghost) dressCopy(item, Sortable.ghost);
      options.onStart?.(item);
    },
    onMove: () => void options.onMove?.(),
    onChange() {
      clearTimeout(resting);
      if (options.dropsAfter) resting = setTimeout(drop, options.dropsAfter);
    },
    onEnd({ item, clone, from, to, oldDraggableIndex: indexFrom = 0, newDraggableIndex = 0, ...event }) {
      clearTimeout(resting);
      const target = from === to ? undefined : [...lists].find((other) => other.list === to);
      const indexTo = target ? placeAmong(item, target.draggable) : newDraggableIndex;
      // The copy that a source has put into the place of the dragged element.
      if (options.isSource) clone.remove();
      from.insertBefore(item, next);
      options.onEnd?.();
      const { clientX: x, clientY: y } = pointOf((event as { originalEvent?: Event }).originalEvent);
      if (from !== to || indexFrom !== indexTo) options.onDrop({ element: item, from, to, indexFrom, indexTo, at: { x, y } });
    },
  });
  return kit;
}

/** What follows the finger is a copy, which lacks all that its elements were given by properties. */
function dressCopy(element: Element, copy: Element): void {
  const copies = [copy, ...copy.querySelectorAll('*')];
  for (const [at, original] of [element, ...element.querySelectorAll('*')].entries()) {
    const { elementProperties } = original.constructor as { elementProperties?: Map<string, { state?: boolean }> };
    const given = [...(elementProperties ?? [])].filter(([, { state }]) => !state);
    const properties = original as unknown as Record<string, unknown>;
    Object.assign(copies[at], Object.fromEntries(given.map(([name]) => [name, properties[name]])));
  }
}

/** A finger that carries something neither scrolls the page nor pulls it down to reload it. */
const keepPage = (event: TouchEvent): void => event.preventDefault();

/** Lists may sort other elements than the one that was dragged in. */
function placeAmong(element: HTMLElement, draggable: string): number {
  const siblings = Array.from(element.parentElement?.children ?? []);
  return siblings.slice(0, siblings.indexOf(element)).filter((sibling) => sibling.matches(draggable)).length;
}

const pointOf = (event?: Event): { clientX: number; clientY: number } =>
  (event as TouchEvent | undefined)?.changedTouches?.[0] ?? (event as MouseEvent);

/** The kit moves elements as fast as all others move. */
const animationTime = (): number => 150 * Number(getComputedStyle(document.documentElement).getPropertyValue('--motion') || 1);

const itemsOf = ({ list, draggable }: List): HTMLElement[] =>
  Array.from(list.children).filter((child): child is HTMLElement => child.matches(draggable));

/** Within a list an arrow goes to the next place; at its end, and across it, to the next list. */
function moveByKey(from: List, event: KeyboardEvent): void {
  const way = DIRECTIONS[event.key];
  const grip = event.target as HTMLElement;
  const element = itemsOf(from).find((item) => item.contains(grip));
  if (!way || !element || event.defaultPrevented || !grip.matches(from.handle ?? from.draggable)) return;
  event.preventDefault();
  const items = itemsOf(from);
  const indexFrom = items.indexOf(element);
  const beside = items[indexFrom + way[0] + way[1]] as HTMLElement | undefined;
  const isWithin = beside && liesTowards(element, beside, way);
  const to = isWithin ? from : nextList(from, way);
  if (!to) return;
  const indexTo = isWithin ? items.indexOf(beside) : way[1] < 0 ? itemsOf(to).length : way[1] > 0 ? 0 : indexFrom;
  const place = Math.min(indexTo, itemsOf(to).length);
  from.onDrop({ element, from: from.list, to: to.list, indexFrom, indexTo: place });
  // The element may have been drawn anew, at its new place.
  requestAnimationFrame(() => {
    const moved = itemsOf(to)[place] as HTMLElement | undefined;
    const grips = from.handle ? Array.from(moved?.querySelectorAll<HTMLElement>(from.handle) ?? []) : [moved];
    grips.find((element) => (element?.tabIndex ?? -1) >= 0)?.focus();
  });
}

const middleOf = (element: HTMLElement): [x: number, y: number] => {
  const { left, top, width, height } = element.getBoundingClientRect();
  return [left + width / 2, top + height / 2];
};

function liesTowards(from: HTMLElement, to: HTMLElement, [x, y]: [number, number]): boolean {
  const [[fromX, fromY], [toX, toY]] = [middleOf(from), middleOf(to)];
  const [across, down] = [toX - fromX, toY - fromY];
  return across * x + down * y > 0 && (x ? Math.abs(across) >= Math.abs(down) : Math.abs(down) >= Math.abs(across));
}

function nextList(from: List, way: [number, number]): List | undefined {
  const [x, y] = middleOf(from.list);
  const distance = ({ list }: List): number => Math.hypot(middleOf(list)[0] - x, middleOf(list)[1] - y);
  return [...lists]
    .filter(
      (other) =>
        other !== from && !other.isSource && from.group && other.group === from.group && liesTowards(from.list, other.list, way),
    )
    .sort((a, b) => distance(a) - distance(b))[0];
}

/** What scrolls an element when something is dragged to its edge. */
export function scrollerOf(list: HTMLElement): HTMLElement | undefined {
  let element: Node | null = list;
  while (element) {
    if (element instanceof HTMLElement && /auto|scroll/.test(getComputedStyle(element).overflowY)) return element;
    element = (element as Element).assignedSlot ?? (element instanceof ShadowRoot ? element.host : element.parentNode);
  }
  return undefined;
}
