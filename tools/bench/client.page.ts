/*
 * Stores and reads the same records with and without encryption, and draws or translates 1,000
 * small elements. The works share the store and the document: a read needs what the write of its
 * kind has left under the same key, and `translate` has something to change only after `draw` has
 * run.
 */
import { decryptValue, encryptValue } from '@core/platform/encrypted-value';
import { keyValueStore } from '@core/platform/key-value-store';
import { setTranslations, translateKey } from '@helpers/texts';
import { ZuxElement } from '@design-system/foundation/zux-element';
import { html } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

/**
 * One record is about 385 characters of JSON, so 5,000 of them make roughly 1.9 MB.
 */
const records = Array.from({ length: 5000 }, (_, index) => ({
  _id: String(index).padStart(24, '0'),
  title: `Mission ${index}`,
  description: 'Check the shelf. '.repeat(14),
  location: { title: `Shop ${index}`, city: 'Lyon', tags: ['north', 'large'] },
}));

class BenchText extends ZuxElement {
  protected override render() {
    return html`
      <span>${translateKey('TITLE')}</span>
      <p>${translateKey('DETAIL', { name: this.title })}</p>
    `;
  }
}
customElements.define('bench-text', BenchText);
/**
 * Counts up so that each translation differs from the one before. With equal texts there would be
 * nothing to redraw.
 */
let round = 0;

export const works: Works = {
  writeEncrypted: async () => keyValueStore.set('encrypted', await encryptValue(records)),
  writePlain: () => keyValueStore.set('plain', records),
  readEncrypted: async () => void (await decryptValue((await keyValueStore.get('encrypted')) as string)),
  readPlain: () => keyValueStore.get('plain'),
  draw() {
    // The old elements are dropped, so there are 1,000 however often this runs.
    document.body.replaceChildren(...Array.from({ length: 1000 }, () => document.createElement('bench-text')));
    return nextFrame();
  },
  translate() {
    const text = `Text ${round++}`;
    setTranslations({ TITLE: text, DETAIL: `${text} %{name}` });
    return nextFrame();
  },
};
