/*
 * Runs the photo editor in a browser and uses it as a person would: pressing buttons, drawing,
 * typing and answering questions, then comparing what it hands over for storing. `open` mounts an
 * editor and returns the helpers for these steps, which look into its shadow root. The dialogs
 * appear in the document instead, through two controllers that are mounted before each test of the
 * group. Photos and drawings are painted on the spot as data addresses, so no image files are
 * needed. The last test stands outside the group, as joining two drawings needs no editor.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import { type PhotoAnnotation, annotationText } from '@helpers/annotations';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { joinDrawings } from './drawing-layer';
import './zux-photo-editor';
import type { PhotoEditorResult, ZuxPhotoEditor } from './zux-photo-editor';

/**
 * Paints a square of 100 pixels on a transparent ground of 400 by 300. With `left` at 40 it covers
 * 40 to 140 across, so its transparency tells where something was drawn.
 */
const picture = (color: string, left = 40): string => {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 300 });
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(left, 40, 100, 100);
  return canvas.toDataURL();
};
const PHOTO = picture('#7577ff');
const DRAWING = picture('#d44333');

/**
 * Resolves only when the canvas is there, as the helpers rely on it. The fixed size of the element
 * gives the photo a known space.
 */
async function open(props: Partial<ZuxPhotoEditor>) {
  const closed = vi.fn();
  const editor = await mount<ZuxPhotoEditor>(html`
    <zux-photo-editor
      style="width:400px;height:500px"
      src=${PHOTO}
      .drawings=${props.drawings}
      .annotations=${props.annotations}
      .closeHandler=${closed}
    ></zux-photo-editor>
  `);
  // Searches anew at each call, because drawing the editor again may add or remove elements.
  const find = (selector: string) => editor.shadowRoot!.querySelector<HTMLElement>(selector);
  const press = async (label: string) => {
    // A click on a disabled button would do nothing, so this waits until the button is both there
    // and enabled.
    const button = await vi.waitUntil(() => find(`button[aria-label="${label}"]:not(:disabled)`));
    button.click();
    await settled(editor);
  };
  const done = async () => {
    find('header zux-button')!.click();
    await settled(editor);
  };
  await vi.waitUntil(() => find('canvas'));
  const draw = async () => {
    const canvas = find('canvas')!;
    // The browser knows no active pointer with the id of a made-up event, and the real method
    // would throw.
    canvas.setPointerCapture = () => undefined;
    const { left, top } = canvas.getBoundingClientRect();
    // The stroke runs from 200 over 240 to 280 pixels from the left edge, at a constant height.
    for (const [index, type] of ['pointerdown', 'pointermove', 'pointerup'].entries()) {
      const place = { clientX: left + 200 + index * 40, clientY: top + 150 };
      canvas.dispatchEvent(new PointerEvent(type, { pointerId: 1, isPrimary: true, buttons: 1, ...place }));
    }
    await settled(editor);
  };
  const save = async (): Promise<PhotoEditorResult> => {
    // The listener is added before the click, so that an event sent during the click is not
    // missed.
    const saved = new Promise<PhotoEditorResult>((resolve) =>
      editor.addEventListener('saveChanges', (event) => resolve((event as CustomEvent<PhotoEditorResult>).detail)),
    );
    (await vi.waitUntil(() => find('zux-button.active'))).click();
    return saved;
  };
  // Presses a button of the open question by its position, counted from 0. It then waits until the
  // question is gone, as the next call could otherwise find the old one.
  const answer = async (index: number) => {
    const buttons = await vi.waitUntil(() => {
      const found = [...(document.querySelector('zux-alert')?.shadowRoot?.querySelectorAll<HTMLElement>('zux-button') ?? [])];
      return found.length > 1 && found;
    });
    buttons[index]!.click();
    await vi.waitUntil(() => !document.querySelector('zux-alert'));
  };
  return { editor, closed, find, press, done, draw, save, answer };
}

const comment: PhotoAnnotation = {
  _id: 'a',
  type: 'dot',
  text: 'Refill',
  isNewVersion: true,
  coords: { percentX: 10, percentY: 20 },
};

describe('a photo that is written on', () => {
  // The promise of `mount` is returned, so each test starts only when both controllers are ready.
  beforeEach(() =>
    mount(html`
      <div>
        <zux-ion-modal-controller></zux-ion-modal-controller>
        <zux-ion-alert-controller></zux-ion-alert-controller>
      </div>
    `),
  );
  afterEach(unmountAll);

  it('keeps the drawing that nobody touched, takes strokes in, and forgets what was undone or cleared', async () => {
    const { find, press, done, draw, save, editor } = await open({ drawings: DRAWING, annotations: [comment] });
    await press('DRAWONPHOTO');
    await draw();
    await press('UNDO');
    await done();
    // An undone stroke leaves nothing to save, so the button for saving is not active.
    expect(find('zux-button.active')).toBeNull();
    await press('DRAWONPHOTO');
    await draw();
    await done();
    const { drawings, annotations } = await save();
    expect(drawings).toMatch(/^data:image\/png/);
    // The stored drawing is a PNG address too, so only this comparison proves that the stroke was
    // taken in.
    expect(drawings).not.toBe(DRAWING);
    expect(annotations).toMatchObject([{ _id: 'a', text: 'Refill' }]);
    expect(annotations[0]).not.toHaveProperty('_local');
    await settled(editor);
  });

  it('is drawn on where the browser tells only the last point of a movement', async () => {
    const { getCoalescedEvents } = PointerEvent.prototype;
    // `extend` then finds no points in between and falls back to the event itself.
    Reflect.deleteProperty(PointerEvent.prototype, 'getCoalescedEvents');
    const { find, press, done, draw, save } = await open({});
    await press('DRAWONPHOTO');
    await draw();
    const canvas = find('canvas') as HTMLCanvasElement;
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    // There is no stored drawing here, so a single byte other than 0 among the pixels must come
    // from the stroke.
    expect(data.some(Boolean)).toBe(true);
    await done();
    expect((await save()).drawings).toMatch(/^data:image\/png/);
    // All tests share the prototype, so the method is put back.
    Object.assign(PointerEvent.prototype, { getCoalescedEvents });
  });

  it('is cleared only when somebody says so', async () => {
    const { press, answer, save } = await open({ drawings: DRAWING, annotations: [comment] });
    await press('CLEARPHOTO');
    await answer(1);
    expect(await save()).toEqual({ drawings: null, annotations: [] });
  });

  it('overwrites no drawing that is out of reach', async () => {
    const { find, answer, press, done, save } = await open({ drawings: '/no/such/drawing.png', annotations: [comment] });
    // Closes the message about the drawing that could not be loaded. Notes can still be written
    // afterwards, and the address of the drawing must come back unchanged.
    await answer(0);
    for (const tool of ['DRAWONPHOTO', 'CLEARPHOTO'])
      expect(find(`button[aria-label="${tool}"]`)).toHaveProperty('disabled', true);
    await press('WRITEONPHOTO');
    const text = await vi.waitUntil(() => find('.note.writing'));
    text.innerText = 'Well done';
    // Setting `innerText` from a script sends no input event, and without one `note.text` would
    // stay empty.
    text.dispatchEvent(new InputEvent('input'));
    await done();
    const { drawings, annotations } = await save();
    expect(drawings).toBe('/no/such/drawing.png');
    expect(annotations.map(({ text: written }) => written)).toEqual(['Refill', 'Well done']);
  });

  it('asks before it lets go what somebody did', async () => {
    const { editor, press, draw, answer, closed } = await open({});
    await press('DRAWONPHOTO');
    await draw();
    // The promise is not awaited yet, as it waits for the answer in the next line. Answer 0 stays
    // in the editor, and answer 1 leaves it.
    let leaving = editor.beforeDismiss();
    await answer(0);
    await leaving;
    expect(closed).not.toHaveBeenCalled();
    leaving = editor.beforeDismiss();
    await answer(1);
    await leaving;
    expect(closed).toHaveBeenCalled();
  });

  it('leaves the comments as they are when somebody only looks at one, also while he writes on the photo', async () => {
    const { find, press } = await open({ annotations: [comment] });
    await press('WRITEONPHOTO');
    // This has to be a real click with pointer events, as a note is chosen through its drag handle
    // and its own click handler only serves the keyboard.
    await userEvent.click(await vi.waitUntil(() => find('.dot button')));
    await vi.waitUntil(() => find('.cancel'));
    find('.cancel')!.click();
    await vi.waitUntil(() => !find('.cancel'));
    expect(document.querySelector('zux-alert')).toBeNull();
    expect(find('.dot button')).not.toBeNull();
  });

  it('keeps a comment as it was written, and one that was only read as it was', async () => {
    const first = await open({});
    await first.press('COMMENTONPHOTO');
    await userEvent.click(first.find('.annotations-container')!);
    // The box of the tooltip is in the document, outside the editor, so `find` can't reach it.
    const note = () => document.querySelector('.zux-tooltip-box')?.shadowRoot?.querySelector<HTMLElement>('.note');
    await vi.waitUntil(() => note()?.matches(':focus'));
    // The "<" could be taken for the start of a tag, and Enter for markup, but both must come back
    // as plain characters.
    await userEvent.keyboard('Sizes <M left{Enter}12 packs');
    await first.done();
    const { annotations } = await first.save();
    expect(annotations.map(annotationText)).toEqual(['Sizes <M left\n12 packs']);
    // Removes the first editor, so that the search through the document can't meet its tooltip.
    unmountAll();

    const { find, done } = await open({ annotations });
    await userEvent.click(await vi.waitUntil(() => find('.dot button')));
    await vi.waitUntil(note);
    await done();
    expect(find('zux-button.active')).toBeNull();
  });

  // Four forms of the same place, a quarter from the left and half from the top: 25 in today's
  // form equals 0.25 in the older ones.
  it.each<[string, PhotoAnnotation]>([
    ['today', { isNewVersion: true, coords: { percentX: 25, percentY: 50 } }],
    ['with shares', { coords: { percentX: 0.25, percentY: 0.5 } }],
    ['with shares of their own', { percentX: 0.25, percentY: 0.5 }],
    ['from the beginning', { percent_x: 0.25, percent_y: 0.5 }],
  ])('shows notes as they were stored %s', async (_, place) => {
    const { find } = await open({ annotations: [{ _id: 'old', type: 'text', text: 'Old', ...place }] });
    const [note, photo] = await vi.waitUntil(() => {
      const found = [find('.note'), find('.annotations-container')];
      return found[0] && found.map((element) => element!.getBoundingClientRect());
    });
    // One decimal place allows a difference of less than 0.05, so shares between 0.2 and 0.3 pass.
    expect((note!.left - photo!.left) / photo!.width).toBeCloseTo(0.25, 1);
    expect((note!.top - photo!.top) / photo!.height).toBeCloseTo(0.5, 1);
  });
});

it('keeps what two people have drawn at the same time', async () => {
  const image = new Image();
  image.src = await joinDrawings(DRAWING, picture('#7577ff', 240));
  await image.decode();
  // A canvas without a given size has 300 by 150 pixels, which is enough for the furthest point
  // read, at 290 and 90.
  const context = document.createElement('canvas').getContext('2d')!;
  context.drawImage(image, 0, 0);
  // The squares cover 40 to 140 and 240 to 340, so 90 and 290 lie inside them and 190 in the gap.
  // The fourth byte of a pixel is its opacity.
  const isDrawn = [90, 190, 290].map((left) => context.getImageData(left, 90, 1, 1).data[3]! > 0);
  expect(isDrawn).toEqual([true, false, true]);
});
