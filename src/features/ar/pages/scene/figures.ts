/** Draws the figures of a scene as elements. The style `--unit` of the element around them is the length of one plane unit. */
import type { Figure, PlanePoint } from './scene';

type FigureOf<Kind extends Figure['kind']> = Extract<Figure, { kind: Kind }>;

export function makeFigure(figure: Figure, onError: (error: Error) => void): HTMLElement {
  const drawn = document.createElement('div');
  drawn.className = `scene-figure ${figure.kind}`;
  drawn.dataset['key'] = figure.key;
  fitFigure(drawn, figure);
  if (figure.kind === 'circle') drawn.style.background = figure.colour;
  if (figure.kind === 'picture') drawn.append(pictureOf(figure, onError));
  if (figure.kind === 'box') drawn.innerHTML = boxOf(figure);
  if (figure.kind === 'drawing') {
    drawn.innerHTML = `<svg viewBox="${figure.viewBox}" preserveAspectRatio="none">${figure.svg}</svg>`;
  }
  return drawn;
}

/** Gives a figure its size and place. */
export function fitFigure(drawn: HTMLElement, figure: Figure): void {
  const [width, height] = figure.kind === 'circle' ? [2 * figure.radius, 2 * figure.radius] : [figure.width, figure.height];
  Object.assign(drawn.style, { width: units(width), height: units(height) });
  drawn.style.opacity = String(figure.opacity ?? 1);
  drawn.style.zIndex = String(figure.layer ?? 0);
  if (figure.kind === 'drawing') drawn.style.rotate = `${-(figure.angle ?? 0)}deg`;
  placeAt(drawn, figure);
}

/** Whether a drawing has only another size or place, as while one of its ends is dragged. */
export const isRefitted = (one: Figure, other: Figure): boolean =>
  one.kind === 'drawing' && other.kind === 'drawing' && one.svg === other.svg && one.viewBox === other.viewBox;

export function placeAt(drawn: HTMLElement, { x, y }: PlanePoint): void {
  drawn.style.translate = `calc(${units(x)} - 50%) calc(${units(-y)} - 50%)`;
}

const units = (length: number): string => `calc(var(--unit) * ${length})`;

function pictureOf({ source }: FigureOf<'picture'>, onError: (error: Error) => void): HTMLImageElement {
  const picture = Object.assign(new Image(), { src: source, alt: '', draggable: false });
  picture.onerror = () => onError(new Error(source));
  return picture;
}

/**
 * A box, drawn as if seen a little from above and from the right, wherever the device is. So the shelf stays a single surface, which moves
 * as smoothly with twenty boxes as without any.
 */
function boxOf({ width, height, depth, colour }: FigureOf<'box'>): string {
  const [right, up] = [depth * 0.5, depth * 0.35];
  const [w, h] = [width, height];
  const face = (points: string, opacity: number): string => `<path d="${points}z" fill="${colour}" fill-opacity="${opacity}"/>`;
  return `<svg viewBox="0 0 ${w} ${h}" stroke="${colour}" stroke-width="${w * 0.014}" stroke-linejoin="round">${[
    face(`M${right} ${-up}h${w}v${h}h${-w}`, 0),
    face(`M0 0h${w}v${h}h${-w}`, 0.22),
    face(`M0 0l${right} ${-up}h${w}l${-right} ${up}`, 0.4),
    face(`M${w} 0l${right} ${-up}v${h}l${-right} ${up}`, 0.55),
  ].join('')}</svg>`;
}
