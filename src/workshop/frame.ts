/** One frame of the workshop: the examples of an element in one layout, both chosen by the address. */
import { html, render } from 'lit';
import type { Examples } from '@design-system/testing/examples';
import { examples } from '../../.generated/examples';
import { prepareLook } from './look';

const asked = new URLSearchParams(location.search);
/**
 * Each entry is a function that imports its file, so a frame loads just the examples it shows.
 */
const files: Record<string, () => Promise<{ default: Examples }>> = examples;

export async function showPage(): Promise<void> {
  // Must finish before the render, since it registers the elements and loads the translations that
  // the examples use.
  await prepareLook(asked);
  // The parameter has to equal a key of the generated list; there is no fallback for an unknown
  // name.
  const { templates } = (await files[asked.get('element') ?? '']()).default;
  // Draws all templates of the file below each other, each under its own title.
  render(
    html`
      <style>
        workshop-root {
          display: grid;
          grid-template-columns: minmax(0, 1fr);
          align-content: start;
          gap: 32px;
          height: 100%;
          padding: 16px;
          overflow: auto;
        }
        workshop-root > section > h2 {
          margin: 0 0 12px;
          font: 700 12px Lato;
          color: var(--text-color);
        }
      </style>
      <workshop-root class=${asked.get('device') === 'web' ? 'web' : 'mobile'}>
        ${Object.entries(templates).map(
          ([title, template]) => html`
            <section>
              <h2>${title}</h2>
              ${template()}
            </section>
          `,
        )}
      </workshop-root>
    `,
    document.body,
  );
}
