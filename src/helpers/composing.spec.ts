/*
 * Sends key events through the window of a frame and compares those that still reach a listener on
 * its body.
 */
import { keepComposingKeys } from './composing';

it('keeps the keys of an unfinished word, however fast somebody types, and no others', () => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  const place = frame.contentWindow!;
  keepComposingKeys(place);
  const heard: string[] = [];
  for (const type of ['keydown', 'keyup'] as const) {
    place.document.body.addEventListener(type, ({ code }) => heard.push(`${type} ${code}`));
  }
  const press = (type: string, code: string, keyCode: number): unknown =>
    place.document.body.dispatchEvent(new KeyboardEvent(type, { code, keyCode, bubbles: true }));
  // Escape with 229 is stopped at the window, while KeyA with the same code passes because KEYS
  // does not match letters.
  press('keydown', 'Escape', 229);
  press('keydown', 'KeyA', 229);
  // This keyup carries 27, not 229, and is stopped only because its keydown was held.
  press('keyup', 'Escape', 27);
  // "Go" on Android comes while a word is being composed, and belongs to the page.
  press('keydown', 'Enter', 13);
  press('keyup', 'Enter', 13);
  expect(heard).toEqual(['keydown KeyA', 'keydown Enter', 'keyup Enter']);
  frame.remove();
});
