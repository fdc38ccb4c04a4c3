/*
 * Plays key presses with a chosen pause between them and a final Enter, and compares the codes
 * that `zux-zebra` reports with the expected ones.
 */
import { html } from 'lit';
import { mount, unmountAll } from '@design-system/testing/mount';
import './zux-zebra';

describe('built-in barcode reader', () => {
  // The element listens on the document, so one left over would hear the next case too.
  afterEach(unmountAll);

  it.each([
    ['a reader types a code', '4006381333931', 5, false, ['4006381333931']],
    ['somebody types slowly', '4006381333931', 90, false, []],
    ['the code goes into a field', '4006381333931', 5, true, []],
    ['a key is pressed by itself', 'a', 5, false, []],
  ])('when %s', async (_, keys, pause, inField, codes) => {
    const heard: string[] = [];
    const page = await mount(html`
      <div @scannedSuccess=${(event: CustomEvent<string>) => heard.push(event.detail)}>
        <zux-zebra></zux-zebra>
        <input />
      </div>
    `);
    const target = inField ? (page.querySelector('input') as HTMLElement) : document.body;
    for (const [index, key] of [...keys, 'Enter'].entries()) {
      const event = new KeyboardEvent('keydown', { key, bubbles: true, composed: true });
      // The time stamp of an event is read-only, so it is defined over; thus 90 milliseconds
      // between keys need no waiting.
      Object.defineProperty(event, 'timeStamp', { value: 1000 + index * pause });
      target.dispatchEvent(event);
    }
    expect(heard).toEqual(codes);
  });
});
