/** Products to be recognised, in a row on the drawn shelf. The first tap on a product finds it, the next one loses it. */
import type { TargetOptions } from './scene';
import { BOARD_PITCH, SHELF, boardAt } from './shelf';

/** The file that describes the targets of a set. */
export interface TargetCollection {
  mode: 'image' | 'object';
  targets: { name: string; image: string }[];
}

/** In plane units. */
const [SIZE, GAP] = [0.235, 0.05];
/** The board on which the products stand, and the distance from which they are seen first. */
const BOARD = 2;
const DISTANCE = 0.85;
/** The height of a target: one unit for a photo, and three for a product, which stands on its point of origin. */
const HEIGHTS = { image: 1, object: 3 };

export class TargetRow {
  readonly element = document.createElement('div');
  /** The position of the camera that shows the first products, and the beginning of the next one. */
  readonly home: { x: number; y: number; distance: number };
  private readonly places = new Map<string, HTMLElement>();
  private readonly found = new Set<string>();

  static async read(address: string, options: TargetOptions): Promise<TargetRow> {
    const answer = await fetch(address);
    if (!answer.ok) throw new Error(`${answer.status} ${answer.statusText}`.trim());
    const { mode, targets } = (await answer.json()) as TargetCollection;
    // The pictures lie beside the file that names them.
    const images = targets.map(({ name, image }) => ({ name, image: new URL(image, answer.url).href }));
    return new TargetRow({ mode, targets: images }, options);
  }

  private constructor(
    { mode, targets }: TargetCollection,
    private readonly options: TargetOptions,
  ) {
    const width = targets.length * (SIZE + GAP) + GAP;
    const foot = boardAt(BOARD);
    this.element.className = 'scene-row';
    Object.assign(this.element.style, {
      width: `calc(var(--unit) * ${Math.max(width, SHELF.width)})`,
      height: `calc(var(--unit) * ${BOARD_PITCH - 0.07})`,
      gap: `calc(var(--unit) * ${GAP})`,
      translate: `-50% calc(var(--unit) * ${-foot} - 100%)`,
    });
    for (const { name, image } of targets) this.element.append(this.makeTarget(name, image, mode));
    this.home = { x: Math.min(0, -width / 2 + SIZE + 1.5 * GAP), y: foot + SIZE / 2 - 0.1, distance: DISTANCE };
  }

  /** The element in which figures on a target are drawn. */
  placeOf(name: string): HTMLElement | undefined {
    return this.places.get(name);
  }

  /** Finds or loses the target at this place. True when there was one. */
  tap(left: number, top: number): boolean {
    const target = document.elementFromPoint(left, top)?.closest<HTMLElement>('.scene-target');
    const name = target && this.element.contains(target) ? target.dataset['name'] : undefined;
    if (name === undefined) return false;
    this.toggle(name);
    return true;
  }

  remove(): void {
    this.element.remove();
  }

  private toggle(name: string): void {
    const { most, onFound, onLost } = this.options;
    if (this.found.delete(name)) return onLost(name);
    if (this.found.size >= most) return;
    this.found.add(name);
    onFound(name);
  }

  private makeTarget(name: string, image: string, mode: TargetCollection['mode']): HTMLElement {
    const target = Object.assign(document.createElement('button'), { type: 'button', className: 'scene-target' });
    const size = `calc(var(--unit) * ${SIZE})`;
    Object.assign(target.style, { width: size, height: size });
    target.dataset['name'] = target.ariaLabel = name;
    target.append(Object.assign(new Image(), { src: image, alt: '', draggable: false }));
    // Only for the keyboard: touches come through `tap`, since the scene knows whether they were meant to move the shelf.
    target.addEventListener('click', ({ detail }) => detail === 0 && this.toggle(name));
    const place = Object.assign(document.createElement('div'), { className: 'scene-place' });
    const isThing = mode === 'object';
    place.style.top = isThing ? '100%' : '50%';
    // The unit for the figures on this target.
    place.style.setProperty('--unit', `${(SIZE * 500) / HEIGHTS[isThing ? 'object' : 'image']}px`);
    target.append(place);
    this.places.set(name, place);
    return target;
  }
}
