/*
 * Plays three touch swipes on an element in the page and collects, for each one reported, whether
 * it went left. The handler should hear only of the first: the second runs down, and the third
 * comes after `destroy`.
 */
import { attachGesture, gestureDirections, isSwipeLeft } from './gestures';

it('tells swipes of its direction until it is ended', async () => {
  const element = document.body.appendChild(document.createElement('div'));
  const swipes: boolean[] = [];
  const handleFn = ({ direction }: { direction: number }) => swipes.push(isSwipeLeft(direction));
  // A slow swipe counts, as the test's fingers are slow on a busy machine.
  const gesture = attachGesture(element, 'swipe', { handleFn, direction: gestureDirections.horizontal, velocity: 0.01 });

  const swipe = async (x: number, y: number): Promise<void> => {
    // Moves and releases are heard on the window, so the events must bubble, and the element must
    // be in the document.
    const send = (type: string, part: number, target: EventTarget = element) =>
      target.dispatchEvent(
        new PointerEvent(type, {
          bubbles: true,
          pointerType: 'touch',
          pointerId: 1,
          button: 0,
          clientX: 200 + x * part,
          clientY: 200 + y * part,
        }),
      );
    send('pointerdown', 0);
    for (const part of [0.3, 0.6, 1]) {
      await new Promise((resolve) => setTimeout(resolve, 30));
      send('pointermove', part);
    }
    send('pointerup', 1);
  };
  await swipe(-150, 0);
  await swipe(0, 150);
  gesture.destroy();
  await swipe(-150, 0);
  expect(swipes).toEqual([true]);
  element.remove();
});
