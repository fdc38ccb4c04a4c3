/**
 * What every form field has in common, as a test. A field joins with one line in its spec:
 * `holdsFieldContract('zux-form-time', { value: '2026-03-02T09:30', enter: () => userEvent.keyboard('0930') });`
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { findFieldElement } from '../foundation/fields/form-input-helpers';
import '../foundation/fields/zux-form-input';
import type { ZuxField } from '../foundation/fields/zux-field';
import { mount, settled, unmountAll } from './mount';

interface FieldUnderTest {
  /** A value that the field takes. */
  value: unknown;
  /** Enters that value as a user does, while the field has the focus. Without it, the value is typed. */
  enter?: (field: ZuxField) => unknown;
  /** Properties without which the field does not work, such as its options. */
  props?: object;
}

/**
 * `draw` records just these four; the tests for silence say nothing about other events.
 */
const EVENTS = ['inputFocused', 'validityChanged', 'inputChanged', 'inputBlurred'];

/**
 * Registers a whole `describe` block, so a spec calls it at the top level and not inside a test.
 * The default `enter` types the value as text, which suits values whose text form is what a user
 * would type.
 */
export function holdsFieldContract(
  tag: string,
  { value, enter = () => userEvent.keyboard(String(value)), props: needed }: FieldUnderTest,
): void {
  async function draw(props: Partial<ZuxField>) {
    const form = await mount(html`
      <div class="inputs-container" style="width:18rem"></div>
    `);
    // `props` comes after `needed`, so a test case wins over the field's standing properties. Both
    // are set before the field enters the page, so it is first drawn with them.
    const field = Object.assign(document.createElement(tag), needed, props) as ZuxField;
    const events: CustomEvent[] = [];
    // The listeners sit on the surrounding form and are added before the field, so events fired
    // while the field is being connected are caught as well, provided that they bubble.
    for (const name of EVENTS) form.addEventListener(name, (event) => events.push(event as CustomEvent));
    form.append(field);
    await settled(field);
    return { form, field, events, names: () => events.map(({ type }) => type) };
  }

  describe(`${tag} as a field`, () => {
    afterEach(() => {
      unmountAll();
      // The direction belongs to the document, not to a mounted frame, so unmounting would leave
      // it at 'rtl' for the next test.
      document.dir = 'ltr';
    });

    it('reports the focus, what is entered once it is checked, and its end', async () => {
      const { field, events, names } = await draw({ required: true });
      await field.setFocus();
      await enter(field);
      // Typing may report a change per key, so the latest one counts.
      await vi.waitFor(() => expect(events.findLast(({ type }) => type === 'inputChanged')?.detail).toEqual(value));
      await vi.waitFor(() => expect(field.validity).toBe(true));
      (document.activeElement as HTMLElement).blur();
      // Validity has to be reported before the value. Later repeats are allowed, hence the slice.
      expect(names().slice(0, 3)).toEqual(['inputFocused', 'validityChanged', 'inputChanged']);
      // The event may arrive only after the field has been drawn again.
      await vi.waitFor(() => expect(names().at(-1)).toBe('inputBlurred'));
      expect(events.every(({ bubbles, composed, cancelable }) => bubbles && composed && cancelable)).toBe(true);
    });

    it.each(['readonly', 'disabled'])('takes nothing while it is %s', async (state) => {
      const { field, names } = await draw({ value, [state]: true });
      await field.setFocus();
      await enter(field);
      // Even the focus must go unreported in these two states.
      expect(names()).toEqual([]);
      expect(field.value).toEqual(value);
    });

    it('says what is wrong until it is right', async () => {
      const message = (field: ZuxField) => field.shadowRoot?.querySelector('.invalid-message')?.textContent?.trim();
      // A field can be made required by its own property or by a validator in a list; both must
      // lead to the same messages.
      for (const rule of [{ required: true }, { validators: [{ name: 'required' }] }]) {
        const { field } = await draw(rule);
        // The value is missing already, but the message may appear only after a check.
        expect(message(field)).toBe('');
        expect(await field.check()).toBe(false);
        await settled(field);
        expect(message(field)).not.toBe('');
        field.value = value;
        await settled(field);
        expect(await field.check()).toBe(true);
        await settled(field);
        expect(message(field)).toBe('');
      }
    });

    it('can be emptied, silently', async () => {
      const { field, names } = await draw({ value });
      field.clear();
      await settled(field);
      // Null and undefined both count as empty; an empty string or an empty list would fail.
      expect(field.value ?? null).toBe(null);
      expect(names()).toEqual([]);
    });

    it('is marked while it has the focus', async () => {
      const { field } = await draw({});
      const isMarked = () => field.inputContainer?.classList.contains('focused');
      await field.setFocus();
      expect(isMarked()).toBe(true);
      (document.activeElement as HTMLElement).blur();
      await field.setFocus();
      // Focus returns right after the blur. The pause gives a delayed reaction to that blur time
      // to run, and it must not take the mark away.
      await new Promise((resolve) => setTimeout(resolve, 200));
      expect(isMarked()).toBe(true);
      (document.activeElement as HTMLElement).blur();
      await vi.waitFor(() => expect(isMarked()).toBe(false));
    });

    it('is found by its name, and fits where texts run from right to left', async () => {
      document.dir = 'rtl';
      // The quotes in the name would break an attribute selector that is put together without
      // escaping.
      const { form, field } = await draw({ name: 'a "strange" name', value });
      const other = (await mount(html`
        <zux-form-input></zux-form-input>
      `)) as ZuxField;
      // `mount` gave the second field a frame of its own; appending moves it into the same form,
      // where the search starts from it.
      form.append(other);
      expect(await findFieldElement(other, 'a "strange" name')).toBe(field);
      expect(field.classList.contains('rtl')).toBe(true);
      expect(field.scrollWidth).toBeLessThanOrEqual(field.clientWidth);
    });
  });
}
