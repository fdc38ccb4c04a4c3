/*
 * Draws 200 form fields, framed or plain, and measures how quickly a framed text field reports
 * what is typed. Both drawings replace what the page showed before, so typing works only while the
 * framed fields are the ones on show.
 */
import '@design-system/foundation/fields/zux-form-input';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import '@design-system/foundation/fields/zux-form-input-container';
import { type TemplateResult, html, render } from 'lit';
import { nextFrame } from './next-frame';
import type { Works } from './page';

const TYPES = ['text', 'number', 'email', 'password'] as const;
const fields = Array.from({ length: 200 }, (_, index) => index);
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'web';

function draw(field: (index: number) => TemplateResult): Promise<void> {
  // lit remembers what it rendered in a container. A fresh one makes each round create all the
  // fields instead of updating them.
  const page = document.createElement('main');
  root.replaceChildren(page);
  render(fields.map(field), page);
  return nextFrame();
}

export const works: Works = {
  fields: () =>
    draw(
      (index) => html`
        <zux-form-input-container .field=${{ name: `field${index}`, title: `Question ${index}`, required: true }}>
          <zux-form-input
            name=${`field${index}`}
            type=${TYPES[index % 4]}
            required
            .value=${index % 2 ? String(index) : null}
          ></zux-form-input>
        </zux-form-input-container>
      `,
    ),
  plain: () =>
    draw(
      (index) => html`
        <label>
          Question ${index}
          <input type=${TYPES[index % 4]} required .value=${String(index)} />
        </label>
      `,
    ),
  /** Types a hundred characters, and answers the average milliseconds until the field reports one. */
  async typing() {
    // Finds the field with index 0, as the types repeat every four fields and text comes first.
    const field = root.querySelector<ZuxFormInput>('zux-form-input[type="text"]');
    const input = field?.inputElement;
    if (!field || !input) throw new Error('The fields must be drawn first');
    input.value = '';
    const start = performance.now();
    for (let count = 0; count < 100; count++) {
      // The listener is in place before the event is sent, so a report that comes at once is not
      // missed. Waiting for it keeps the hundred keys from overlapping.
      const reported = new Promise((resolve) => field.addEventListener('inputChanged', resolve, { once: true }));
      input.value += 'a';
      input.dispatchEvent(new InputEvent('input', { data: 'a', inputType: 'insertText', bubbles: true }));
      await reported;
    }
    return (performance.now() - start) / 100;
  },
};
