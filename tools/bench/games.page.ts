/*
 * Measures in the page what a frame takes while something is dragged, once for a word of the
 * categorising game and once for a plain box. Both works replace what stands in the same root, let
 * twenty frames pass so that drawing the element stays out of the figure, and hand the element to
 * `drag`. That sends pointer events of its own making, one move in each frame, and answers the
 * mean time of a frame.
 */
import '@forms/games/zux-form-categorize-words';
import type { ZuxFormCategorizeWordsComponent } from '@forms/games/zux-form-categorize-words';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const MOVES = 120;
const WORDS = ['Milk', 'Butter', 'Cheese', 'Cream', 'Yoghurt', 'Eggs', 'Rice', 'Tea', 'Flour', 'Salt', 'Sugar', 'Noodles'];

const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';

/** Drags an element in circles over the page, one step in each frame. Answers the milliseconds for a frame. */
async function drag(element: HTMLElement): Promise<number> {
  const { left, top } = element.getBoundingClientRect();
  const point = (type: string, move: number): void => {
    // Forty moves make one circle, so 120 make three and the last ends where the press began. At
    // move 10 the pointer is 120 px right of the start and 120 px above it.
    const angle = (move / 40) * 2 * Math.PI;
    const place = { clientX: left + 10 + 120 * Math.sin(angle), clientY: top + 10 - 120 * (1 - Math.cos(angle)) };
    element.dispatchEvent(new PointerEvent(type, { pointerId: 1, isPrimary: true, bubbles: true, composed: true, ...place }));
  };
  point('pointerdown', 0);
  const start = performance.now();
  for (let move = 1; move <= MOVES; move++) {
    point('pointermove', move);
    await new Promise(requestAnimationFrame);
  }
  const time = (performance.now() - start) / MOVES;
  // A drag that never began would pass as very quick frames, so the missing transform has to fail
  // here.
  if (!element.style.transform) throw new Error('Nothing was dragged');
  point('pointerup', MOVES);
  return time;
}

export const works: Works = {
  async word() {
    const game = Object.assign(document.createElement('zux-form-categorize-words') as ZuxFormCategorizeWordsComponent, {
      categories: ['Cold', 'Dry'],
      values: WORDS,
      answer: [WORDS.slice(0, 6), WORDS.slice(6)],
    });
    root.replaceChildren(game);
    const find = () => game.shadowRoot?.querySelector<HTMLElement>('.free .word');
    while (!find()) await nextFrame();
    for (let frame = 0; frame < 20; frame++) await nextFrame();
    // Looks the word up again, as the game may have put another element in its place during those
    // frames.
    return drag(find() as HTMLElement);
  },
  /** The yardstick: dragging a plain box, which is the least that any dragging costs. */
  async plain() {
    const box = document.createElement('div');
    box.style.cssText = 'position:absolute;top:300px;left:150px;width:80px;height:40px;background:green';
    box.addEventListener('pointermove', ({ clientX, clientY }) => {
      // 160 and 310 are the box's left and top plus the 10 px at which `drag` takes hold, so the
      // box starts without a jump.
      box.style.transform = `translate(${clientX - 160}px, ${clientY - 310}px)`;
    });
    root.replaceChildren(box);
    for (let frame = 0; frame < 20; frame++) await nextFrame();
    return drag(box);
  },
};
