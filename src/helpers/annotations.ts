/**
 * Notes on a picture: numbered dots with a text each, and text boxes. Their places are stored relative to the picture's
 * size, so that they stand at the same spot however large it is drawn. How far a note has been dragged or brought forward
 * is known only while it is edited.
 */
import { contrastColorName, themeColorValue } from './colors';
import { dragHandleOf, shiftOf } from './drag-handle';
import { generateUniqueId } from './ids';
import { words } from './words';
import { animationsDisabled } from './timelines';

export interface Shift {
  x: number;
  y: number;
}

export interface PhotoAnnotation {
  _id?: string;
  type?: 'dot' | 'text';
  /** The text of a text box or a dot. A dot without one still waits for it. */
  text?: string;
  /**
   * The top left corner, in percent of the picture. Dots have the same size on small and large pictures, so the corner
   * does not tell where their middle is: that is stored, too. Older records lack it.
   */
  coords?: { percentX?: number; percentY?: number; middleX?: number; middleY?: number };
  /** Set where `coords` are percentages. Older records have fractions of 1, in three other fields. */
  isNewVersion?: boolean;
  percentX?: number;
  percentY?: number;
  percent_x?: number;
  percent_y?: number;
  width_height_ratio?: number;
  styles?: {
    backgroundColor?: string;
    textColor?: string;
    fontSize?: number | string;
    textAlignment?: string;
    width?: number | string;
    responsive?: boolean;
  };
  /** Only for the editor, never stored. */
  _local?: { transform?: { current?: Shift; previous?: Shift }; isFocusing?: boolean; isDeleted?: boolean };
}

export interface AnnotationLook {
  imageSize?: { width?: number };
  /** The picture is a preview: large text is drawn smaller. */
  isScaledUp?: boolean;
  /** The size of a dot in pixels, here and where it was placed. */
  dotSize?: number;
  placedDotSize?: number;
}

/** What dots use of a tooltip. */
interface Tip extends Element {
  getInstance?(): Promise<{ state: { isVisible: boolean; isDestroyed: boolean }; show(): void; hide(): void } | undefined>;
  content?: unknown;
  forceEditable?: boolean;
}

export const DOT_SIZE = 40;
export const TEXT_SIZE = 24;
const PREVIEW_TEXT_SIZE = 15;
const MOVE_TIME = 250;
const NOWHERE: Shift = { x: 0, y: 0 };

/** The plain text of a note: dots hold markup, text boxes plain text. */
export const annotationText = ({ type, text }: PhotoAnnotation): string => (type === 'dot' ? words(text) : (text ?? ''));

export const isEmptyAnnotation = (annotation?: PhotoAnnotation | null): boolean => !annotation?.text;
export const isDeletedAnnotation = (annotation?: PhotoAnnotation | null): boolean => Boolean(annotation?._local?.isDeleted);
export const isFocusedAnnotation = (annotation?: PhotoAnnotation | null): boolean => Boolean(annotation?._local?.isFocusing);
export const isActiveAnnotation = (annotation?: PhotoAnnotation | null): boolean =>
  !isEmptyAnnotation(annotation) && !isDeletedAnnotation(annotation);

const isDot = (annotation: PhotoAnnotation): boolean => annotation.type === 'dot';
const currentShift = (annotation?: PhotoAnnotation | null): Shift => annotation?._local?.transform?.current ?? NOWHERE;

export function findAnnotationElement(id: string | undefined, container?: ParentNode | null): HTMLElement | null {
  return (id && container?.querySelector<HTMLElement>(`[id="${CSS.escape(id)}"]`)) || null;
}

/** Where the pointer or first finger is, in pixels from the element's top left corner. */
export function pointerPosition(event: MouseEvent | TouchEvent | undefined, element: Element): Shift | undefined {
  const point = event && ('touches' in event ? (event.touches[0] ?? event.changedTouches[0]) : event);
  if (!point) return undefined;
  const { left, top } = element.getBoundingClientRect();
  return { x: point.clientX - left, y: point.clientY - top };
}

/** Stores the place at which the annotation's element stands. Later drags start from there. */
export function updateAnnotationCoords(
  annotation?: PhotoAnnotation | null,
  container?: HTMLElement | null,
): PhotoAnnotation | null {
  const element = findAnnotationElement(annotation?._id, container);
  if (!annotation || !container || !element) return null;
  const frame = container.getBoundingClientRect();
  const box = element.getBoundingClientRect();
  // An annotation that was brought forward to be read keeps the place that it came from.
  const { current = NOWHERE, previous = NOWHERE } = annotation._local?.transform ?? {};
  const away = isFocusedAnnotation(annotation) ? { x: current.x - previous.x, y: current.y - previous.y } : NOWHERE;
  const corner = { x: box.left - frame.left - away.x, y: box.top - frame.top - away.y };
  annotation.isNewVersion = true;
  annotation.coords = { ...annotation.coords, ...coordsOf(corner, isDot(annotation) ? box : undefined, frame) };
  if (!isDot(annotation)) annotation.styles = { ...annotation.styles, responsive: true };
  const transform = annotation._local?.transform;
  if (transform) {
    transform.current = away;
    transform.previous = NOWHERE;
  }
  for (const old of ['percentX', 'percentY', 'percent_x', 'percent_y', 'width_height_ratio'] as const) delete annotation[old];
  delete annotation.styles?.width;
  return annotation;
}

type Size = Pick<DOMRect, 'width' | 'height'>;

const coordsOf = ({ x, y }: Shift, dot: Size | undefined, picture: Size): PhotoAnnotation['coords'] => ({
  percentX: (x / picture.width) * 100,
  percentY: (y / picture.height) * 100,
  ...(dot && {
    middleX: ((x + dot.width / 2) / picture.width) * 100,
    middleY: ((y + dot.height / 2) / picture.height) * 100,
  }),
});

/** The annotations as they are stored: with text, and without what only their editor knows. */
export function cleanAnnotations(annotations?: readonly PhotoAnnotation[] | null): PhotoAnnotation[] {
  return (annotations ?? []).filter(isActiveAnnotation).map(({ _local, ...annotation }) => ({
    ...annotation,
    _id: annotation._id || generateUniqueId(),
    styles: {
      ...annotation.styles,
      backgroundColor: colorOf(annotation.styles?.backgroundColor || (isDot(annotation) ? 'success' : 'light')),
    },
  }));
}

/** The CSS value of a colour that is given as a theme name or as CSS. */
const colorOf = (color: string): string => themeColorValue(color, color);

/** A colour for text that can be read on the given colour. */
export const annotationContrastColor = (color: string): string => colorOf(contrastColorName(colorOf(color)));

export function annotationPosition(
  annotation?: PhotoAnnotation | null,
  { imageSize, dotSize = DOT_SIZE, placedDotSize = dotSize }: AnnotationLook = {},
): { left: string; top: string } {
  if (!annotation) return { left: '0%', top: '0%' };
  const { coords, styles } = annotation;
  const factor = annotation.isNewVersion ? 1 : 100;
  const isOldest = annotation.percent_x !== undefined;
  const x = ((isOldest ? annotation.percent_x : (coords?.percentX ?? annotation.percentX)) ?? 0) * factor;
  const y = ((isOldest ? annotation.percent_y : (coords?.percentY ?? annotation.percentY)) ?? 0) * factor;
  if (isDot(annotation)) {
    const { middleX, middleY } = coords ?? {};
    const place = (corner: number, middle: number | undefined): string =>
      middle === undefined ? shifted(corner, (placedDotSize - dotSize) / 2) : shifted(middle, -dotSize / 2);
    return { left: place(x, middleX), top: place(y, middleY) };
  }
  const width = parseFloat(String(styles?.width)) || 0;
  const pictureWidth = imageSize?.width;
  const isBeyond = pictureWidth && !styles?.responsive && (pictureWidth * x) / 100 + width > pictureWidth;
  return {
    left: isBeyond ? `calc(${((pictureWidth - width) / pictureWidth) * 100}% - 16px)` : `${x}%`,
    top: `${y}%`,
  };
}

const shifted = (percent: number, pixels: number): string =>
  pixels ? `calc(${percent}% ${pixels < 0 ? '-' : '+'} ${Math.abs(pixels)}px)` : `${percent}%`;

/** The inline styles of an annotation's element. */
export function annotationStyle(annotation?: PhotoAnnotation | null, look: AnnotationLook = {}): Record<string, string> {
  const { x, y } = currentShift(annotation);
  const place = { ...annotationPosition(annotation, look), transform: `translate3d(${x}px, ${y}px, 0px)` };
  if (!annotation || isDot(annotation)) return place;
  const {
    fontSize = TEXT_SIZE,
    backgroundColor = 'light',
    textColor = 'light',
    textAlignment = 'center',
  } = annotation.styles ?? {};
  const isLarge = look.isScaledUp && parseFloat(String(fontSize)) >= PREVIEW_TEXT_SIZE;
  return {
    ...place,
    fontSize: isLarge ? `${PREVIEW_TEXT_SIZE}px` : typeof fontSize === 'number' ? `${fontSize}px` : fontSize,
    backgroundColor: colorOf(backgroundColor),
    color: backgroundColor === 'transparent' ? colorOf(textColor) : annotationContrastColor(backgroundColor),
    textAlign: textAlignment,
  };
}

/** Brings a dragged element back within the bounds; resolves with the distance from its stored place. */
export async function clampAnnotationPosition(element: HTMLElement, bounds: Size): Promise<Shift> {
  const { x, y } = shiftOf(element);
  const within = (shift: number, offset: number, size: number, room: number): number =>
    Math.max(-offset, Math.min(shift, room - size - offset));
  const shift = {
    x: within(x, element.offsetLeft, element.offsetWidth, bounds.width),
    y: within(y, element.offsetTop, element.offsetHeight, bounds.height),
  };
  await moveTo(element, shift);
  return shift;
}

/** Moves the element at once; the animation only shows the way. */
async function moveTo(element: HTMLElement, { x, y }: Shift): Promise<void> {
  const from = getComputedStyle(element).transform;
  const to = `translate3d(${x}px, ${y}px, 0px)`;
  element.style.transform = to;
  if (animationsDisabled()) return;
  const way = element.animate([{ transform: from }, { transform: to }], { duration: MOVE_TIME, easing: 'ease-out' });
  // When the element is removed meanwhile, its animation ends with an error.
  await way.finished.catch(() => undefined);
}

export function setAnnotationLocalState<Annotation extends PhotoAnnotation | null | undefined>(
  annotation: Annotation,
  { transform, ...values }: NonNullable<PhotoAnnotation['_local']>,
): Annotation {
  if (annotation) {
    const local = annotation._local;
    annotation._local = { ...local, ...values, transform: { ...local?.transform, ...transform } };
  }
  return annotation;
}

/** Brings an annotation into the middle, so that its text can be read or written. Another one that is there goes back first. */
export async function focusAnnotation(
  annotation: PhotoAnnotation | null | undefined,
  annotations: readonly PhotoAnnotation[],
  container: HTMLElement,
): Promise<void> {
  const element = findAnnotationElement(annotation?._id, container);
  if (!annotation || !element || isFocusedAnnotation(annotation)) return;
  const other = annotations.find((candidate) => candidate !== annotation && isFocusedAnnotation(candidate));
  if (other) await blurAnnotation(other, container);
  const previous = currentShift(annotation);
  const [frame, box] = [container.getBoundingClientRect(), element.getBoundingClientRect()];
  const current = {
    x: previous.x + frame.left + frame.width / 2 - (box.left + box.width / 2),
    y: previous.y + frame.top + frame.height / 2 - (box.top + box.height / 2),
  };
  setAnnotationLocalState(annotation, { isFocusing: true, transform: { current, previous } });
  dragHandleOf(element)?.disable();
  await moveTo(element, current);
  element.classList.add('focused');
}

/** Brings an annotation back to its place. */
export async function blurAnnotation(annotation: PhotoAnnotation | null | undefined, container: HTMLElement): Promise<void> {
  const element = findAnnotationElement(annotation?._id, container);
  if (!annotation || !element) return;
  if (isDot(annotation) && isFocusedAnnotation(annotation)) await toggleAnnotationTooltip(tipOf(element), false);
  const current = annotation._local?.transform?.previous ?? NOWHERE;
  setAnnotationLocalState(annotation, { isFocusing: false, transform: { current } });
  element.classList.remove('focused');
  if (!isDot(annotation)) element.blur();
  await moveTo(element, current);
  dragHandleOf(element)?.enable();
}

const tipOf = (element: Element): Tip | null => element.querySelector('zux-tooltip');

/** Moves all annotations back to their stored places. */
export function resetDots(annotations: readonly PhotoAnnotation[], container: HTMLElement): void {
  for (const annotation of annotations) {
    const element = findAnnotationElement(annotation._id, container);
    setAnnotationLocalState(annotation, { isFocusing: false, transform: { current: NOWHERE, previous: NOWHERE } });
    element?.classList.remove('focused');
    if (element) void moveTo(element, NOWHERE);
  }
}

export interface DotOptions {
  /** Half the size of a dot, in pixels. */
  radius?: number;
  containerElement: HTMLElement;
  /** Moves a dot that still has no text to the pointer, instead of making a new one. */
  moveToTarget?: boolean;
  color?: string;
}

/** Makes a new dot under the pointer. Returns none while another dot waits for its text. */
export function placeDotAtEvent(
  event: MouseEvent | TouchEvent,
  { radius = DOT_SIZE / 2, containerElement, moveToTarget, color }: DotOptions,
  annotations: readonly PhotoAnnotation[] = [],
): PhotoAnnotation | null {
  const point = pointerPosition(event, containerElement);
  if (!point) return null;
  const size = 2 * radius;
  const corner = { x: point.x - radius, y: point.y - radius };
  const coords = coordsOf(corner, { width: size, height: size }, containerElement.getBoundingClientRect());
  const pending = annotations.find(
    (annotation) =>
      isDot(annotation) &&
      isEmptyAnnotation(annotation) &&
      !isDeletedAnnotation(annotation) &&
      findAnnotationElement(annotation._id, containerElement),
  );
  if (!pending) {
    const styles = color ? { backgroundColor: color } : {};
    return { _id: generateUniqueId(), type: 'dot', isNewVersion: true, coords, styles };
  }
  if (!moveToTarget) resetDots([pending], containerElement);
  else moveDot(pending, coords, containerElement, size);
  return null;
}

function moveDot(dot: PhotoAnnotation, coords: PhotoAnnotation['coords'], container: HTMLElement, dotSize: number): void {
  const element = findAnnotationElement(dot._id, container) as HTMLElement;
  const before = element.getBoundingClientRect();
  Object.assign(dot, { coords, isNewVersion: true });
  setAnnotationLocalState(dot, { transform: { current: NOWHERE, previous: NOWHERE } });
  Object.assign(element.style, annotationStyle(dot, { dotSize }));
  const after = element.getBoundingClientRect();
  element.style.transform = `translate3d(${before.left - after.left}px, ${before.top - after.top}px, 0px)`;
  void moveTo(element, NOWHERE);
}

/** Writes the numbers of the dots in the order of the list; a dot shows its number in the element "dot-number". */
export function renumberDots(annotations: readonly PhotoAnnotation[], container: ParentNode): void {
  annotations
    .filter((annotation) => isDot(annotation) && isActiveAnnotation(annotation))
    .forEach((annotation, index) => {
      const label = labelOf(findAnnotationElement(annotation._id, container));
      if (label && label.textContent !== String(index + 1)) label.textContent = String(index + 1);
    });
}

const labelOf = (element: Element | null): Element | null => element?.querySelector('.dot-number') ?? null;

/** Shows or hides the tooltip of a dot; null changes to the other state. */
export async function toggleAnnotationTooltip(element: Element | null | undefined, show: boolean | null = true): Promise<void> {
  if (element?.tagName !== 'ZUX-TOOLTIP') return;
  const box = await (element as Tip).getInstance?.();
  if (!box || box.state.isDestroyed) return;
  if (show ?? !box.state.isVisible) box.show();
  else box.hide();
}

/** Takes the text from the tooltip of a dot as the dot's text. */
export async function saveDotTooltip(
  event: CustomEvent<{ value: string; refTooltip?: Element } | undefined> | undefined,
  annotation?: PhotoAnnotation | null,
): Promise<PhotoAnnotation | null> {
  if (!event?.detail || !annotation) return null;
  const { value, refTooltip } = event.detail;
  annotation.text = value;
  const tip = refTooltip as Tip | undefined;
  if (tip) Object.assign(tip, { content: value, forceEditable: false });
  const element = tip?.closest('.dot');
  const label = labelOf(element ?? null);
  if (label && !label.textContent && value) {
    label.textContent = String(element?.parentElement?.querySelectorAll('.dot').length ?? 1);
  }
  return annotation;
}
