/**
 * The drawing over a photo: new strokes above the drawing that was stored before. The list of strokes is kept, so that
 * they can be undone, and be drawn sharply for storing. The canvas itself has only as many pixels as the screen, to follow
 * the finger without delay.
 */
import { resolveOfflineFileUrl } from '@helpers/files';
import { convertLocalFileUrl } from '@helpers/media-hosts';
import { securedDocumentUrl } from '@helpers/secured-media';

interface Point {
  x: number;
  y: number;
}
interface Stroke {
  color: string;
  width: number;
  points: Point[];
}

/** The longer side of a stored drawing, in pixels. More would make it large, without a visible difference. */
const LONGEST = 1600;
/** A canvas whose size differs from the right one by less than this fraction stays as it is. */
const TOLERANCE = 0.1;

export class DrawingLayer {
  /** The finished strokes, with undone ones at the end. Their points are pixels of the stored drawing. */
  private strokes: Stroke[] = [];
  private shown = 0;
  private current?: Stroke;
  private stored?: HTMLImageElement;
  private isCleared = false;
  private readonly size: { width: number; height: number };
  /** The place of the canvas when the finger came down, as measuring it at each step would take longer than drawing. */
  private frame = new DOMRect();

  constructor(
    readonly canvas: HTMLCanvasElement,
    photo: { width: number; height: number },
  ) {
    const scale = Math.min(1, LONGEST / Math.max(photo.width, photo.height));
    this.size = { width: Math.round(photo.width * scale), height: Math.round(photo.height * scale) };
    this.fit();
  }

  /** Shows an earlier drawing. Rejects when it can't be loaded. */
  async load(address: string): Promise<void> {
    this.stored = await loadDrawing(address);
    this.redraw();
  }

  /** Adapts the canvas to its size on the screen, which changes when the photo is enlarged or turned. */
  fit(): void {
    const { canvas, size } = this;
    this.frame = canvas.getBoundingClientRect();
    const scale = Math.min(1, (this.frame.width * devicePixelRatio) / size.width || 1);
    const width = Math.round(size.width * scale);
    if (Math.abs(canvas.width / width - 1) < TOLERANCE) return;
    Object.assign(canvas, { width, height: Math.round(size.height * scale) });
    this.redraw();
  }

  get canUndo(): boolean {
    return this.shown > 0;
  }
  get canRedo(): boolean {
    return this.shown < this.strokes.length;
  }
  get isBlank(): boolean {
    return !this.shown && (this.isCleared || !this.stored);
  }
  get isChanged(): boolean {
    return this.isCleared || this.shown > 0;
  }

  /** `width` is in pixels of the screen. */
  begin(event: PointerEvent, color: string, width: number): void {
    this.fit();
    this.current = { color, width: (width * this.size.width) / this.frame.width, points: [this.pointAt(event)] };
    this.extend(event);
  }

  /** Continues the stroke. Returns false once it has reached the edge of the photo, where it ends. */
  extend(event: PointerEvent): boolean {
    const { current, canvas, frame } = this;
    if (!current) return true;
    const from = current.points.length - 1;
    // A fast finger moves far between two frames, so all points in between are drawn. Safari tells them since 18.2.
    const way = (event as Partial<PointerEvent>).getCoalescedEvents?.();
    for (const step of way?.length ? way : [event]) current.points.push(this.pointAt(step));
    draw(contextOf(canvas), current, from);
    const { clientX: x, clientY: y } = event;
    return x >= frame.left && x <= frame.right && y >= frame.top && y <= frame.bottom;
  }

  end(): void {
    if (!this.current) return;
    this.strokes = [...this.strokes.slice(0, this.shown), this.current];
    this.shown = this.strokes.length;
    this.current = undefined;
  }

  undo(): void {
    this.show(this.shown - 1);
  }
  redo(): void {
    this.show(this.shown + 1);
  }

  /** Removes everything, also the stored drawing, until `restore` is called. */
  clear(): void {
    this.isCleared = true;
    this.strokes = [];
    this.show(0);
  }

  /** Goes back to the stored drawing. */
  restore(): void {
    this.isCleared = false;
    this.strokes = [];
    this.show(0);
  }

  /** The drawing as the address of a transparent picture; null when it is empty. */
  get picture(): string | null {
    if (this.isBlank) return null;
    const canvas = Object.assign(document.createElement('canvas'), this.size);
    this.paint(canvas);
    return canvas.toDataURL();
  }

  private show(count: number): void {
    this.shown = Math.max(0, Math.min(count, this.strokes.length));
    this.redraw();
  }

  private redraw(): void {
    const { canvas } = this;
    const context = contextOf(canvas);
    context.resetTransform();
    context.clearRect(0, 0, canvas.width, canvas.height);
    context.scale(canvas.width / this.size.width, canvas.height / this.size.height);
    this.paint(canvas);
  }

  private paint(canvas: HTMLCanvasElement): void {
    const { stored, isCleared, size } = this;
    const context = contextOf(canvas);
    if (stored && !isCleared) context.drawImage(stored, 0, 0, size.width, size.height);
    for (const stroke of this.strokes.slice(0, this.shown)) draw(context, stroke);
  }

  private pointAt({ clientX, clientY }: PointerEvent): Point {
    const { frame, size } = this;
    return { x: ((clientX - frame.left) * size.width) / frame.width, y: ((clientY - frame.top) * size.height) / frame.height };
  }
}

async function loadDrawing(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  // Browsers don't let the page save a canvas with a picture from another origin that was loaded without this.
  image.crossOrigin = 'anonymous';
  image.src = securedDocumentUrl(convertLocalFileUrl(await resolveOfflineFileUrl(address)), { forceCookieUrlParam: true });
  await image.decode();
  return image;
}

/** Lays a drawing over another one, when two people have drawn on a photo at the same time. */
export async function joinDrawings(below: string, above: string): Promise<string> {
  const images = await Promise.all([below, above].map(loadDrawing));
  const [{ naturalWidth: width, naturalHeight: height }] = images as [HTMLImageElement];
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  for (const image of images) contextOf(canvas).drawImage(image, 0, 0, width, height);
  return canvas.toDataURL();
}

const contextOf = (canvas: HTMLCanvasElement): CanvasRenderingContext2D => canvas.getContext('2d') as CanvasRenderingContext2D;

function draw(context: CanvasRenderingContext2D, { color, width, points }: Stroke, from = 0): void {
  Object.assign(context, { strokeStyle: color, lineWidth: width, lineCap: 'round', lineJoin: 'round' });
  context.beginPath();
  for (let at = from; at < points.length; at++) {
    const { x, y } = points[at] as Point;
    if (at === from) context.moveTo(x, y);
    else context.lineTo(x, y);
  }
  context.stroke();
}
