/**
 * Sorts elements by dragging, with a finger, the mouse or the arrow keys, also from one list into another. When the move
 * is reported, the dragged element is back in its old place: listeners change the data, and the page then draws the new
 * order.
 */
import type SortableKit from 'sortablejs';

/** A finished move. The indexes count only elements that can be sorted. */
export interface SortMove {
  element: HTMLElement;
  from: HTMLElement;
  to: HTMLElement;
  indexFrom: number;
  indexTo: number;
  /** Where the finger or mouse was released; missing after a move by keys. */
  at?: { x: number; y: number };
}

export interface SortOptions {
  /** A selector for the children of the list that can be sorted. */
  draggable: string;
  /**
   * A selector for the grips within these children; without it, they can be dragged anywhere. A grip for the keyboard must
   * be focusable, one for fingers needs the style `touch-action: none`.
   */
  handle?: string;
  /** A finger has to rest before it drags, as it also scrolls the list. */
  restFirst?: boolean;
  /** Elements can be moved between lists with the same group. */
  group?: string;
  /** Other lists get copies of this one's elements, and this one takes none. */
  isSource?: boolean;
  onStart?: (element: HTMLElement) => void;
  /**
   * After so many milliseconds over another place, the element counts as dropped there. For lists in which the end of a
   * drag can go unnoticed.
   */
  dropsAfter?: number;
  /** Called while something is dragged over another place. */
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
  /** The node behind the dragged element, before which it is put back. */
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
    // The browser's own dragging does not work with fingers, and ends at the border of a shadow root.
    forceFallback: true,
    fallbackTolerance: 1,
    ...(options.restFirst && { delay: 250, delayOnTouchOnly: true, touchStartThreshold: 5 }),
    // In the body, the dragged copy would lose the styles of its shadow root.
    fallbackOnBody: !(list.getRootNode() instanceof ShadowRoot),
    scroll: scrollersOf(list)[0] ?? true,
    onChoose: ({ item }) => {
      next = item.nextSibling;
      list.addEventListener('touchmove', keepPage, { passive: false });
    },
    onUnchoose: () => list.removeEventListener('touchmove', keepPage),
    onStart: ({ item }) => {
      if (Sortable.ghost) {
        layOver(item, Sortable.ghost);
        dressCopy(item, Sortable.ghost);
      }
      options.onStart?.(item);
    },
    onMove: () => void options.onMove?.(),
    onChange() {
      clearTimeout(resting);
      if (options.dropsAfter) resting = setTimeout(drop, options.dropsAfter);
    },
    onEnd({ item, clone, from, to, newDraggableIndex = 0, ...event }) {
      clearTimeout(resting);
      const target = from === to ? undefined : [...lists].find((other) => other.list === to);
      const indexTo = target ? placeAmong(item, target.draggable) : newDraggableIndex;
      // Removes the copy that stands in the place of the dragged element.
      if (options.isSource) clone.remove();
      from.insertBefore(item, next);
      // Counted only now, as the list may have been drawn anew during the drag.
      const indexFrom = placeAmong(item, options.draggable);
      options.onEnd?.();
      const { clientX: x, clientY: y } = pointOf((event as { originalEvent?: Event }).originalEvent);
      if (from !== to || indexFrom !== indexTo) options.onDrop({ element: item, from, to, indexFrom, indexTo, at: { x, y } });
    },
  });
  return kit;
}

/** The element under the finger is a copy, in which properties set by code are missing: this sets them. */
function dressCopy(element: Element, copy: Element): void {
  const copies = [copy, ...copy.querySelectorAll('*')];
  for (const [at, original] of [element, ...element.querySelectorAll('*')].entries()) {
    const { elementProperties } = original.constructor as { elementProperties?: Map<string, { state?: boolean }> };
    const given = [...(elementProperties ?? [])].filter(([, { state }]) => !state);
    const properties = original as unknown as Record<string, unknown>;
    Object.assign(copies[at], Object.fromEntries(given.map(([name]) => [name, properties[name]])));
  }
}

/** A page that can be swiped shifts the copy in it: the library looks for such elements only within the shadow root. */
function layOver(element: HTMLElement, copy: HTMLElement): void {
  // The style of the copy may enlarge it.
  copy.style.scale = '1';
  const [wrong, right] = [copy, element].map((each) => each.getBoundingClientRect());
  copy.style.scale = '';
  copy.style.left = `${parseFloat(copy.style.left) + right.left - wrong.left}px`;
  copy.style.top = `${parseFloat(copy.style.top) + right.top - wrong.top}px`;
}

/** While a finger drags something, the page must neither scroll nor reload. */
const keepPage = (event: TouchEvent): void => event.preventDefault();

/** The index among the children that this list can sort, as the dragged element may come from another kind of list. */
function placeAmong(element: HTMLElement, draggable: string): number {
  const siblings = Array.from(element.parentElement?.children ?? []);
  return siblings.slice(0, siblings.indexOf(element)).filter((sibling) => sibling.matches(draggable)).length;
}

const pointOf = (event?: Event): { clientX: number; clientY: number } =>
  (event as TouchEvent | undefined)?.changedTouches?.[0] ?? (event as MouseEvent);

/** The speed at which other elements of the client move, too. */
const animationTime = (): number => 150 * Number(getComputedStyle(document.documentElement).getPropertyValue('--motion') || 1);

const itemsOf = ({ list, draggable }: List): HTMLElement[] =>
  Array.from(list.children).filter((child): child is HTMLElement => child.matches(draggable));

/** An arrow key moves the element to the next place in its list; from the last place, or sideways, to the next list. */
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
  // By then the page may have drawn the element anew at its new place.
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

/** The areas that scroll around an element, the innermost first. */
export function scrollersOf(inside: HTMLElement): HTMLElement[] {
  const areas: HTMLElement[] = [];
  let element: Node | null = inside;
  while (element) {
    if (element instanceof HTMLElement && /auto|scroll/.test(getComputedStyle(element).overflowY)) areas.push(element);
    element = (element as Element).assignedSlot ?? (element instanceof ShadowRoot ? element.host : element.parentNode);
  }
  return areas;
}
