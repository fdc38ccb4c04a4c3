/*
 * Sends synthetic clicks to two buttons and records which names are served. The clicks follow each
 * other at once, so the 400 milliseconds of a double click don't run out, and count, pointer type,
 * place and target decide. The guard's last click lives at module level and outlasts a test, so
 * the setup overwrites it.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { buildActionButton } from './actions';
import { guardSecondClicks, ignoreSecondClick } from './second-click';

const click = (on: Element, detail: number, pointerType = 'mouse', clientX = 0) =>
  on.dispatchEvent(new PointerEvent('click', { detail, pointerType, clientX, bubbles: true, cancelable: true }));

describe('the second click of a double one', () => {
  let served: string[] = [];
  let rows: HTMLButtonElement[] = [];

  beforeEach(() => {
    // Adding the same listener again does nothing, so the window still has one guard after several
    // tests.
    guardSecondClicks();
    served = [];
    rows = ['Ana', 'Bo'].map((name) => {
      const row = document.createElement('button');
      row.onclick = () => buildActionButton({ handler: (item: string) => served.push(item) }, name).handler?.();
      return row;
    });
    document.body.append(...rows);
    // A click of the test before must not count as the first one here.
    click(document.documentElement, 1, 'mouse', 500);
  });
  afterEach(() => rows.forEach((row) => row.remove()));

  // Each case gives the rows clicked, then the `detail` of both clicks. A mouse is judged by that
  // count, a finger by distance, here 0 pixels.
  it.each([
    ['does not reach the row that has moved up', [0, 1], [1, 2], 'mouse', ['Ana']],
    ['does not reach it under a finger, whose taps no phone counts', [0, 1], [1, 1], 'touch', ['Ana']],
    ['does not decide again about the same one', [0, 0], [1, 2], 'mouse', ['Ana']],
    ['is none where somebody goes on to another row', [0, 1], [1, 1], 'mouse', ['Ana', 'Bo']],
    ['is none for keys', [0, 1], [0, 0], '', ['Ana', 'Bo']],
  ])('%s', (_, [first, second], [before, after], pointer, expected) => {
    click(rows[first!]!, before!, pointer);
    click(rows[second!]!, after!, pointer);
    expect(served).toEqual(expected);
  });

  it('is none where a tapped label clicks its own field', () => {
    const label = document.createElement('label');
    label.innerHTML = 'Large <input type="radio" />';
    document.body.append(label);
    click(label, 1, 'touch');
    // A browser gives the field's click the same count and place.
    click(label.control!, 1, 'touch');
    expect(label.control).toHaveProperty('checked', true);
    label.remove();
  });

  it('does not reach what lay below a camera page', () => {
    // Stores a time without a place, so the next tap counts as second wherever it lands.
    ignoreSecondClick();
    click(rows[0]!, 1, 'touch');
    expect(served).toEqual([]);
  });
});
