/*
 * Draws 500 rows of a button and an icon, 1,000 elements in all, either as the design system's own
 * or as plain HTML, and switches the theme for whatever is drawn at that moment. Each work ends
 * after the next frame.
 */
import '@design-system/foundation/components/zux-button';
import '@design-system/foundation/components/zux-icon';
import { setDarkTheme } from '@helpers/colors';
import { type TemplateResult, html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const rows = Array.from({ length: 500 }, (_, row) => row);
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';
let dark = false;

function draw(row: (row: number) => TemplateResult): Promise<void> {
  const page = document.createElement('main');
  // A new main element makes lit build the rows from nothing instead of updating the former ones.
  root.replaceChildren(page);
  render(rows.map(row), page);
  return nextFrame();
}

export const works: Works = {
  elements: () =>
    draw(
      (row) => html`
        <zux-button color="app-color">Row ${row}</zux-button>
        <zux-icon name="store" color="danger"></zux-icon>
      `,
    ),
  plain: () =>
    draw(
      (row) => html`
        <button style="color:red">
          <span><span>Row ${row}</span></span>
        </button>
        <svg viewBox="0 0 32 32"><path d="M0 0h9"></path></svg>
      `,
    ),
  theme() {
    // Flips the flag on each call, so that every round really changes the theme.
    setDarkTheme((dark = !dark));
    return nextFrame();
  },
};
