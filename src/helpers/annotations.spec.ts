/*
 * Runs the annotation helpers against real layout: `picture` puts a sized box into the document,
 * and its `draw` places an element for each annotation by `annotationStyle`. The annotations are
 * plain objects that the helpers change in place; `draw` carries their state onto the elements,
 * and `spotOf` measures where these stand. `tap` only returns a new dot, which appears once the
 * test has put it into the list and drawn again.
 */
import {
  type PhotoAnnotation,
  annotationStyle,
  blurAnnotation,
  cleanAnnotations,
  focusAnnotation,
  placeDotAtEvent,
  updateAnnotationCoords,
} from './annotations';
import { createDragHandle, shiftOf } from './drag-handle';

/** A picture with its annotations, drawn as an editor does it. */
function picture(width: number, annotations: PhotoAnnotation[], dotSize = 40) {
  // The height is half the width: a picture of 400 is 200 high, so a tap at (100, 50) lies at 0.25
  // both ways.
  const container = document.body.appendChild(document.createElement('div'));
  container.style.cssText = `position:relative;width:${width}px;height:${width / 2}px`;
  // Keeps the element that already has the annotation's id, but rewrites its whole inline style. A
  // shift that the annotation does not know about is lost.
  const draw = (): void => {
    for (const annotation of annotations) {
      const element = container.querySelector<HTMLElement>(`[id="${annotation._id}"]`) ?? document.createElement('div');
      element.id = annotation._id as string;
      element.style.cssText = `position:absolute;width:${dotSize}px;height:${dotSize}px`;
      Object.assign(element.style, annotationStyle(annotation, { dotSize, imageSize: { width } }));
      container.append(element);
    }
  };
  draw();
  return {
    container,
    draw,
    elementOf: ({ _id }: PhotoAnnotation) => container.querySelector(`[id="${_id}"]`) as HTMLElement,
    /** The middle of a dot, as fractions of the picture's size. */
    spotOf({ _id }: PhotoAnnotation): number[] {
      // Bounding boxes include transforms, so a drag or a running animation counts in the result.
      const frame = container.getBoundingClientRect();
      const box = (container.querySelector(`[id="${_id}"]`) as HTMLElement).getBoundingClientRect();
      const spot = [(box.left + box.width / 2 - frame.left) / frame.width, (box.top + box.height / 2 - frame.top) / frame.height];
      return spot.map((share) => Math.round(share * 1000) / 1000);
    },
    // Takes pixels within the picture and adds its offset, because the helper expects viewport
    // coordinates. The event is handed over directly, not dispatched.
    tap(x: number, y: number, moveToTarget = true): PhotoAnnotation | null {
      const { left, top } = container.getBoundingClientRect();
      const event = new MouseEvent('click', { clientX: left + x, clientY: top + y });
      return placeDotAtEvent(event, { containerElement: container, moveToTarget, radius: dotSize / 2 }, annotations);
    },
  };
}

const pointer = (target: EventTarget, type: string, clientX: number, clientY: number): boolean =>
  target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 7, clientX, clientY }));

describe('notes on a picture', () => {
  afterEach(() => document.body.replaceChildren());

  it('stand at the same spot on every size, also after a drag', () => {
    const large = picture(800, []);
    const dot = large.tap(600, 100) as PhotoAnnotation;
    // The 24 pixel dot shows why the middle is stored: its corner lies at 75% of 300 minus 12,
    // which is 213, and its middle at 225, again 0.75.
    for (const [width, dotSize] of [
      [800, 40],
      [200, 40],
      [300, 24],
    ]) {
      expect(picture(width, [dot], dotSize).spotOf(dot)).toEqual([0.75, 0.25]);
    }

    const small = picture(200, [dot]);
    const element = small.elementOf(dot);
    createDragHandle(element, { bounds: small.container });
    // The dot's middle starts at (150, 25) in a picture of 200 by 100. The pointer travels -50 and
    // +25, which brings it to (100, 50), the centre.
    const { left, top } = element.getBoundingClientRect();
    pointer(element, 'pointerdown', left + 5, top + 5);
    pointer(window, 'pointermove', left - 45, top + 30);
    pointer(window, 'pointerup', left - 45, top + 30);
    // Has to come before `draw`, since it reads the dragged place from the element, and the
    // annotation holds no shift of its own.
    updateAnnotationCoords(dot, small.container);
    small.draw();
    expect([small.spotOf(dot), picture(1000, [dot]).spotOf(dot)]).toEqual([
      [0.5, 0.5],
      [0.5, 0.5],
    ]);
  });

  // The third case holds both old forms, and `percent_x` wins over `coords`. In the last, 90% of
  // 400 plus a width of 100 makes 460, beyond the edge, so the box is set back to (400 - 100) /
  // 400 = 75%, less 16 pixels.
  it.each<[string, PhotoAnnotation, object]>([
    ['today', { isNewVersion: true, coords: { percentX: 25, percentY: 10 } }, { left: '25%', top: '10%' }],
    ['before', { coords: { percentX: 0.25, percentY: 0.1 } }, { left: '25%', top: '10%' }],
    ['long ago', { percent_x: 0.25, percent_y: 0.5, coords: { percentX: 9 } }, { left: '25%', top: '50%' }],
    ['beyond the edge', { percentX: 0.9, percentY: 0, styles: { width: 100 } }, { left: 'calc(75% - 16px)', top: '0%' }],
  ])('are found where they were written %s', (_, annotation, place) => {
    expect(annotationStyle({ type: 'text', ...annotation }, { imageSize: { width: 400 } })).toMatchObject(place);
  });

  it('lose their old places once they have a new one, and none while they are not drawn', () => {
    const text: PhotoAnnotation = { _id: 'a', type: 'text', text: 'Hi', percent_x: 0.5, percent_y: 0.25, styles: { width: 90 } };
    const { container } = picture(400, [text]);
    // No element has the id "b", so there is nothing to measure and the result is null.
    expect(updateAnnotationCoords({ ...text, _id: 'b' }, container)).toBe(null);
    updateAnnotationCoords(text, container);
    expect(cleanAnnotations([text, { type: 'dot' }, { ...text, _local: { isDeleted: true } }])).toEqual([
      {
        _id: 'a',
        type: 'text',
        text: 'Hi',
        isNewVersion: true,
        coords: { percentX: 50, percentY: 25 },
        styles: { responsive: true, backgroundColor: expect.any(String) as string },
      },
    ]);
  });

  it('let a dot without a text come to the next tap', async () => {
    const dots: PhotoAnnotation[] = [];
    const { tap, draw, spotOf } = picture(400, dots);
    dots.push(tap(100, 100) as PhotoAnnotation);
    draw();
    expect(tap(200, 50)).toBe(null);
    draw();
    // The waiting dot slides to its new place, and measuring sees it on the way, so the check
    // repeats until it has arrived.
    await vi.waitFor(() => expect(spotOf(dots[0])).toEqual([0.5, 0.25]));
  });

  it('come forward one at a time, and are stored where they belong', async () => {
    const dots: PhotoAnnotation[] = [];
    const { tap, draw, spotOf, elementOf, container } = picture(400, dots);
    for (const x of [100, 300]) {
      // The text matters: without it the first dot would still be waiting, and the second tap
      // would move it and return null.
      dots.push({ ...(tap(x, 50) as PhotoAnnotation), text: String(x) });
      draw();
    }
    const [first, second] = dots;
    await focusAnnotation(first, dots, container);
    expect(spotOf(first)).toEqual([0.5, 0.5]);
    // Focusing the second dot first sends the first one back and waits for that, so both places
    // are final here.
    await focusAnnotation(second, dots, container);
    expect([spotOf(first), spotOf(second)]).toEqual([
      [0.25, 0.25],
      [0.5, 0.5],
    ]);
    // Stores while the dot is still in the middle. Its shift of (-100, 50) is subtracted, so 0.75
    // and 0.25 are stored, not the centre.
    updateAnnotationCoords(second, container);
    await blurAnnotation(second, container);
    draw();
    expect([spotOf(second), shiftOf(elementOf(second))]).toEqual([[0.75, 0.25], { x: 0, y: 0 }]);
  });
});
