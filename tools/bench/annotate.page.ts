/*
 * Runs the photo editor and the photo viewer inside a bench page, and answers one number per
 * measurement: a time, a size or a distance. The works share one root element and replace its
 * content when they start, so two of them must not run at the same time. Those that need the
 * editor get it from `openEditor`, which presses the real buttons and hands back what the
 * `saveChanges` event carries. Fingers are imitated with pointer events whose places are fractions
 * of the target, so the same gesture fits any width.
 */
import type { PhotoAnnotation } from '@helpers/annotations';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@media/photo-editor/zux-photo-editor';
import type { PhotoEditorResult, ZuxPhotoEditor } from '@media/photo-editor/zux-photo-editor';
import '@media/slides/zux-photo-view';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const STROKES = 20;
const MOVES = 40;
const SPOT = { x: 0.31, y: 0.67 };

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';

/** A photo of 12 megapixels. */
const photo = (() => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 4032, height: 3024 });
  const context = canvas.getContext('2d');
  // Fills 20 columns and 10 rows: rectangle 45 lands in column 5 of row 2, at 1000, 600.
  for (let at = 0; context && at < 200; at++) {
    context.fillStyle = `hsl(${at * 31} 60% 60%)`;
    context.fillRect((at % 20) * 200, Math.floor(at / 20) * 300, 190, 280);
  }
  // Encoded once, when the module loads: the editors and the viewer await the same promise and
  // share its address.
  return new Promise<string>((resolve) => canvas.toBlob((file) => resolve(URL.createObjectURL(file as Blob)), 'image/jpeg', 0.8));
})();

/**
 * Looks again after each frame and has no time limit, so a selector that never matches waits
 * forever. Falsy results count as not found.
 */
const until = async <Found>(find: () => Found | null | undefined | false): Promise<Found> => {
  for (;;) {
    const found = find();
    if (found) return found;
    await nextFrame();
  }
};

async function openEditor(width: number, annotations: PhotoAnnotation[] = []) {
  const editor = Object.assign(document.createElement('zux-photo-editor'), { src: await photo, annotations }) as ZuxPhotoEditor;
  editor.style.cssText = `display:flex;width:${width}px;height:800px`;
  root.replaceChildren(editor);
  const find = (selector: string) => editor.shadowRoot?.querySelector<HTMLElement>(selector);
  const press = async (label: string): Promise<void> => {
    (await until(() => find(`button[aria-label="${label}"]:not(:disabled)`))).click();
    await editor.updateComplete;
  };
  // Listens before any button is pressed, so the event cannot slip by. The promise settles once:
  // one editor serves one `save`, and a second call would get the first result again.
  const saved = new Promise<PhotoEditorResult>((resolve) =>
    editor.addEventListener('saveChanges', (event) => resolve((event as CustomEvent<PhotoEditorResult>).detail), { once: true }),
  );
  const save = async (): Promise<PhotoEditorResult> => {
    (await until(() => find('zux-button.active'))).click();
    return saved;
  };
  return { editor, find, press, save };
}

/**
 * `x` and `y` run from 0 to 1: on a canvas 390 px wide that starts at 0, an `x` of 0.5 becomes
 * 195. `composed` lets the event leave the shadow root.
 */
const point = (type: string, canvas: Element, x: number, y: number): PointerEvent => {
  const { left, top, width, height } = canvas.getBoundingClientRect();
  const place = { clientX: left + x * width, clientY: top + y * height };
  return new PointerEvent(type, { pointerId: 1, isPrimary: true, buttons: 1, bubbles: true, composed: true, ...place });
};

/** Draws circles on the canvas; `step` waits after each movement of the finger, for example for the next frame. */
async function draw(canvas: HTMLElement, strokes: number, step?: () => Promise<unknown>): Promise<void> {
  // The browser may refuse to capture a pointer that exists only in made-up events, so capturing
  // does nothing here.
  canvas.setPointerCapture = () => undefined;
  for (let stroke = 0; stroke < strokes; stroke++) {
    // Five circles stand in a row: stroke 7 has its centre at 0.49, 0.4. Twenty strokes reach down
    // to 0.87, but a fifth row would have its centre on the lower edge.
    const [x, y] = [0.15 + (stroke % 5) * 0.17, 0.2 + Math.floor(stroke / 5) * 0.2];
    for (let move = 0; move <= MOVES; move++) {
      const angle = (move / MOVES) * 2 * Math.PI;
      const type = move ? (move < MOVES ? 'pointermove' : 'pointerup') : 'pointerdown';
      canvas.dispatchEvent(point(type, canvas, x + 0.07 * Math.cos(angle), y + 0.07 * Math.sin(angle)));
      await step?.();
    }
  }
}

export const works: Works = {
  /** Milliseconds for a frame while a finger draws. */
  async stroke() {
    const { press, find } = await openEditor(390);
    await press('DRAWONPHOTO');
    const start = performance.now();
    await draw(find('canvas') as HTMLElement, 2, () => new Promise(requestAnimationFrame));
    // Each circle sends 41 events, from 0 to `MOVES`, and waits for a frame after each: 82 frames
    // in all.
    return (performance.now() - start) / (2 * (MOVES + 1));
  },
  /** Milliseconds for a frame while a plain box moves, which is the least that any movement costs. */
  async box() {
    const box = document.createElement('div');
    box.style.cssText = 'width:8px;height:8px;background:green';
    root.replaceChildren(box);
    const start = performance.now();
    for (let move = 0; move < 2 * MOVES; move++) {
      box.style.transform = `translate(${move}px, ${move}px)`;
      await new Promise(requestAnimationFrame);
    }
    return (performance.now() - start) / (2 * MOVES);
  },
  /**
   * From the press on the editor's button until the drawing is saved, in milliseconds; with `size`, the size of the drawing
   * in bytes.
   */
  async save(size = 0) {
    const { editor, press, find, save } = await openEditor(390);
    await press('DRAWONPHOTO');
    // Without `step` the strokes are drawn in one go, because their time does not count here.
    await draw(find('canvas') as HTMLElement, STROKES);
    (await until(() => find('header zux-button'))).click();
    await editor.updateComplete;
    const start = performance.now();
    const { drawings } = await save();
    // Four characters of base64 stand for three bytes, so 400,000 characters count as 300,000
    // bytes. A missing drawing becomes `Infinity` and exceeds any limit.
    return size ? ((drawings?.length ?? Infinity) * 3) / 4 : performance.now() - start;
  },
  /**
   * Places a dot on a photo that is `from` pixels wide, and answers how far from this spot it appears at another width, in
   * percent of the photo.
   */
  async dot(from = 375) {
    const { editor, press, find, save } = await openEditor(from);
    await press('COMMENTONPHOTO');
    const container = await until(() => find('.annotations-container'));
    container.dispatchEvent(point('click', container, SPOT.x, SPOT.y));
    await until(() => find('.dot.focused'));
    const { notes } = editor as unknown as { notes: { active?: PhotoAnnotation } };
    if (notes.active) notes.active.text = 'Here';
    (await until(() => find('header zux-button'))).click();
    const { annotations } = await save();
    const to = from === 375 ? 1400 : 375;
    const view = Object.assign(document.createElement('zux-photo-view'), { src: await photo, annotations });
    view.style.cssText = `display:block;width:${to}px;height:1200px`;
    root.replaceChildren(view);
    const dot = await until(() => view.shadowRoot?.querySelector('.dot'));
    // The viewer may still be loading or arranging the photo. Its frame counts as ready when it
    // has the photo's ratio of 4 to 3 and fills over 90 % of the width, so more than 1,260 px of
    // 1,400.
    await until(() => {
      const { width, height } = (dot.parentElement as HTMLElement).getBoundingClientRect();
      return Math.abs(width / height - 4032 / 3024) < 0.01 && width > to * 0.9;
    });
    const [box, frame] = [dot.getBoundingClientRect(), (dot.parentElement as HTMLElement).getBoundingClientRect()];
    const x = (box.left + box.width / 2 - frame.left) / frame.width;
    const y = (box.top + box.height / 2 - frame.top) / frame.height;
    // The larger of the two deviations counts: 0.313 and 0.672 instead of 0.31 and 0.67 are off by
    // 0.003 and 0.002, which gives 0.3 %.
    return 100 * Math.max(Math.abs(x - SPOT.x), Math.abs(y - SPOT.y));
  },
};
