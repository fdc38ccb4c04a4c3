/*
 * Types the same series of keys into many kinds of fields and compares, after each step, the text
 * that stands in the focused input with the answer that `getData` returns. `shown` finds the first
 * through shadow roots and frames, and `words` reduces the second to plain text. Both pass through
 * `bare`, so spacing does not count as a difference. The steps build on each other within one
 * field, so their order matters.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import type { ZuxField } from '@design-system/foundation/fields/zux-field';
import { FormFieldType as T } from '@helpers/field-types';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { FormQuestion } from './form-options';
import './zux-form-dynamic';
import type { ZuxFormDynamic } from './zux-form-dynamic';

// The loaders are registered before a form is mounted, because the rows below use fields from
// several folders.
beforeAll(() =>
  registerElements({
    'zux-form-input': () => import('@design-system/foundation/fields/zux-form-input'),
    'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area'),
    'zux-form-text-editor': () => import('@forms/inputs/zux-form-text-editor'),
    'zux-form-url': () => import('@forms/inputs/zux-form-url'),
    'zux-form-phone-input': () => import('@forms/phones/zux-form-phone-input'),
    'zux-form-multi-input': () => import('@forms/records/zux-form-multi-input'),
    'zux-form-range': () => import('@forms/filters/zux-form-range'),
  }),
);
afterEach(unmountAll);

const ALL = '{Control>}a{/Control}';
/**
 * Keys that change an answer, each with the text that follows. Where there is none, the result differs between types of
 * fields. Every change must be saved at once.
 */
const CHANGES: [keys: string, shown?: string][] = [
  ['1205', '1205'],
  ['{Backspace}', '120'],
  ['{ArrowLeft}{Delete}', '12'],
  [`${ALL}{Control>}c{/Control}{ArrowRight}{Control>}v{/Control}`],
  ['{Control>}z{/Control}'],
  [`${ALL}{Delete}`, ''],
  ['{Control>}z{/Control}'],
  [`${ALL}7`, '7'],
  ['{Backspace}', ''],
];

/** The text of the focused input, as a person reads it. */
function shown(): string {
  // `activeElement` of the document stops at the host of a shadow root. The loop goes down one
  // root at a time until it reaches an input, a text area or an element without an inner root,
  // such as the editable body inside a frame.
  let root: Document | ShadowRoot = document;
  for (let at = root.activeElement; at; at = root.activeElement) {
    if (at instanceof HTMLInputElement || at instanceof HTMLTextAreaElement) return at.value;
    const inner: Document | ShadowRoot | null | undefined = at instanceof HTMLIFrameElement ? at.contentDocument : at.shadowRoot;
    if (!inner) return at.textContent ?? '';
    root = inner;
  }
  // Reached when a root has no active element, so lost focus reads as an empty text.
  return '';
}

/** The plain text of an answer, without markup and without the names of its members. */
function words(answer: unknown): string {
  // An answer with several members is joined in the order of its keys: `{ from: 12, to: null }`
  // gives `12`. Null and undefined become an empty text, while 0 stays `0`.
  if (answer && typeof answer === 'object') return Object.values(answer).map(words).join('');
  return String(answer ?? '').replace(/<[^>]*>/g, '');
}

/**
 * Removes white space and invisible characters, so a number that is shown as `12 05` equals a
 * stored `1205`.
 */
const bare = (text: string): string => text.replace(/[\s\u200b\ufeff]/g, '');

describe('What stands in a field is what is stored', () => {
  it.each<[string, Omit<FormQuestion, 'name'> & Record<string, unknown>]>([
    ['a line', { type: T.text }],
    ['a line that waits for a pause', { type: T.text, debounce: 5000 }],
    ['a number', { type: T.number }],
    ['a password', { type: T.password }],
    ['an e-mail address', { type: T.email }],
    ['a phone number as it is typed', { type: T.tel }],
    ['a phone number of a country', { type: T.inttel }],
    ['several lines', { type: T.textarea }],
    ['lines in which people are named', { type: T.textarea, allowMention: true }],
    ['formatted text', { type: T.textarea, language: 'html' }],
    ['an address', { type: T.url }],
    ['a cell', { type: T.multiinput, isSimpleArray: true, columns: [{ label: '' }] }],
    ['one end of a range', { type: T.range }],
  ])('%s', async (_, kind) => {
    // `kind` is spread after the name, and the properties are set before mounting. The suffix
    // `.value` makes the form store `{ a: { value: … } }`, which is the shape read below.
    const form = Object.assign(document.createElement('zux-form-dynamic') as ZuxFormDynamic, {
      slides: [{ title: 'Page', items: [{ name: 'a', ...kind }] }],
      data: {},
      suffix: '.value',
      showRecap: false,
    });
    await mount(html`
      <div style="position:relative;width:390px;height:600px">${form}</div>
    `);
    await vi.waitFor(() => expect(form.getFieldByCode('a')).toBeTruthy());
    await settled(form);
    const input = form.getFieldByCode('a') as unknown as ZuxField;
    await input.setFocus();
    // Traced in a plain line: `1205`, then `120`, then the caret moves before the 0 and Delete
    // leaves `12`. Copying it and pasting it at the end gives `1212`.
    for (const [keys, expected] of CHANGES) {
      await userEvent.keyboard(keys);
      const stands = bare(shown());
      if (expected !== undefined) expect(stands, `after ${keys}`).toBe(expected);
      // Nothing waits between the keys and this call. The row with a pause of 5000 ms therefore
      // passes only if `getData` fetches text that has not been reported yet.
      const { a } = (await form.getData()) as { a?: { value?: unknown } };
      expect(bare(words(a?.value)), `after ${keys}`).toBe(stands);
    }
  });
});
