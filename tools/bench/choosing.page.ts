/*
 * Draws a choice and an autocomplete dialog over the same list of strings, once with 20 of them
 * and once with 1,000. Both lists are made while the module loads, so building the strings does
 * not count towards the time of opening.
 */
import '@forms/choosing/zux-form-choice';
import '@forms/picking/zux-form-autocomplete-dialog';
import { html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const stores = (count: number) => Array.from({ length: count }, (_, index) => `Store ${index}`);
const [few, many] = [stores(20), stores(1000)];
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';

/** Opens a list of options in which the chosen one stands near the end. */
async function open(values: string[]): Promise<void> {
  // A fresh `main` makes lit build both elements anew. Rendering into the same one again would
  // only update them.
  const page = document.createElement('main');
  root.replaceChildren(page);
  // This is `Store 15` of 20 and `Store 995` of 1,000.
  const value = values.at(-5);
  render(
    html`
      <zux-form-choice .values=${values} .value=${value}></zux-form-choice>
      <zux-form-autocomplete-dialog style="height:400px" isLocal .values=${values} .value=${value}></zux-form-autocomplete-dialog>
    `,
    page,
  );
  await nextFrame();
}

export const works: Works = { few: () => open(few), many: () => open(many) };
