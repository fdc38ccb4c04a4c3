/**
 * What is drawn over a photo: strokes on a transparent canvas, above the drawing that was stored before. Undoing, clearing
 * and a sharp picture follow from the list of strokes.
 */
import { convertLocalFileUrl } from '@design-system/foundation/helpers/media-hosts';
import { securedDocumentUrl } from '@design-system/foundation/helpers/secured-media';

interface Point {
  x: number;
  y: number;
}
interface Stroke {
  color: string;
  width: number;
  points: Point[];
}

/** Pixels of the longer side: more make the picture heavy and cannot be told apart. */
const LONGEST = 1600;

export class DrawingLayer {
  /** Finished ones, with those that were undone at the end. */
  private strokes: Stroke[] = [];
  private shown = 0;
  private current?: Stroke;
  private stored?: HTMLImageElement;
  private isCleared = false;
  private readonly context: CanvasRenderingContext2D;
  private readonly pencilContext: CanvasRenderingContext2D;

  constructor(
    readonly canvas: HTMLCanvasElement,
    /** Above it: shows the stroke under the finger with as few pixels as the screen has, which is done at once. */
    private readonly pencil: HTMLCanvasElement,
    photo: { width: number; height: number },
  ) {
    const scale = Math.min(1, LONGEST / Math.max(photo.width, photo.height));
    Object.assign(canvas, { width: Math.round(photo.width * scale), height: Math.round(photo.height * scale) });
    this.context = canvas.getContext('2d') as CanvasRenderingContext2D;
    this.pencilContext = pencil.getContext('2d') as CanvasRenderingContext2D;
  }

  /** Shows an earlier drawing. Fails when it is out of reach. */
  async load(address: string): Promise<void> {
    const image = new Image();
    // A picture from elsewhere could not be saved again.
    image.crossOrigin = 'anonymous';
    image.src = securedDocumentUrl(convertLocalFileUrl(address), { forceCookieUrlParam: true });
    await image.decode();
    this.stored = image;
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
    const { canvas, pencil, pencilContext } = this;
    const shown = pencil.getBoundingClientRect();
    this.current = { color, width: (width * canvas.width) / shown.width, points: [this.pointAt(event)] };
    const scale = Math.min((shown.width * devicePixelRatio) / canvas.width, 1);
    Object.assign(pencil, { width: Math.round(canvas.width * scale), height: Math.round(canvas.height * scale) });
    pencilContext.scale(scale, scale);
    this.extend(event);
  }

  extend(event: PointerEvent): void {
    const { current } = this;
    if (!current) return;
    const from = current.points.length - 1;
    // Fast fingers go a long way between two frames.
    const way = event.getCoalescedEvents();
    for (const step of way.length ? way : [event]) current.points.push(this.pointAt(step));
    draw(this.pencilContext, current, from);
  }

  end(): void {
    if (!this.current) return;
    draw(this.context, this.current);
    this.pencil.width = 0;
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

  /** Everything, the stored drawing too, until `restore`. */
  clear(): void {
    this.isCleared = true;
    this.strokes = [];
    this.show(0);
  }

  /** As it was stored. */
  restore(): void {
    this.isCleared = false;
    this.strokes = [];
    this.show(0);
  }

  /** A transparent picture as an address, null without anything on it. */
  get picture(): string | null {
    return this.isBlank ? null : this.canvas.toDataURL();
  }

  private show(count: number): void {
    this.shown = Math.max(0, Math.min(count, this.strokes.length));
    this.redraw();
  }

  private redraw(): void {
    const { context, canvas, stored } = this;
    context.clearRect(0, 0, canvas.width, canvas.height);
    if (stored && !this.isCleared) context.drawImage(stored, 0, 0, canvas.width, canvas.height);
    for (const stroke of this.strokes.slice(0, this.shown)) draw(context, stroke);
  }

  private pointAt({ clientX, clientY }: PointerEvent): Point {
    const { left, top, width, height } = this.canvas.getBoundingClientRect();
    return { x: ((clientX - left) * this.canvas.width) / width, y: ((clientY - top) * this.canvas.height) / height };
  }
}

function draw(context: CanvasRenderingContext2D, { color, width, points }: Stroke, from = 0): void {
  Object.assign(context, { strokeStyle: color, lineWidth: width, lineCap: 'round', lineJoin: 'round' });
  context.beginPath();
  points.slice(from).forEach(({ x, y }, index) => (index ? context.lineTo(x, y) : context.moveTo(x, y)));
  context.stroke();
}
