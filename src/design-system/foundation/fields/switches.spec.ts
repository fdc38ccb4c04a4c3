/*
 * Checks the check box, the toggle and the radio group in a real browser, with real clicks and
 * keys. All three first go through the shared field contract, with the space key as the way to
 * enter a value. The tests after it mount one element, collect the details of its `inputChanged`
 * events and compare them with what was done. Elements are unmounted after each of these tests.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-form-checkbox';
import type { ZuxFormCheckbox } from './zux-form-checkbox';
import './zux-form-radio';
import type { ZuxFormRadio } from './zux-form-radio';
import './zux-form-toggle';

const press = () => userEvent.keyboard(' ');
holdsFieldContract('zux-form-checkbox', { value: true, enter: press });
holdsFieldContract('zux-form-toggle', { value: true, enter: press });
holdsFieldContract('zux-form-radio', { value: 'Never', enter: press, props: { options: ['Never', 'Once'] } });

/**
 * Call it before acting on the element, as earlier events are missed. The array it returns keeps
 * growing with later events.
 */
const reportsOf = (element: Element): unknown[] => {
  const reports: unknown[] = [];
  element.addEventListener('inputChanged', (event) => reports.push((event as CustomEvent).detail));
  return reports;
};

describe('a check box', () => {
  afterEach(unmountAll);

  it('tells "no" from "not answered", and reports only changes', async () => {
    const box = await mount<ZuxFormCheckbox>(html`
      <zux-form-checkbox></zux-form-checkbox>
    `);
    const reports = reportsOf(box);
    // Starting without a value, the first "no" is a change and is reported; the second is not.
    await box.setUnchecked();
    await box.setUnchecked();
    await box.setChecked();
    expect(await box.setChecked()).toBe(false);
    expect(reports).toEqual([false, true]);
  });

  it('takes back what its owner refuses', async () => {
    const box = await mount<ZuxFormCheckbox>(html`
      <zux-form-checkbox .value=${false}></zux-form-checkbox>
    `);
    // The owner answers within the event itself, so the refusal arrives while the click is still
    // being handled.
    box.addEventListener('inputChanged', () => (box.value = false));
    await userEvent.click(box);
    await settled(box);
    expect(box.shadowRoot?.querySelector('[role=checkbox]')?.ariaChecked).toBe('false');
  });

  it('takes "no" as an answer to a required question', async () => {
    const box = await mount<ZuxFormCheckbox>(html`
      <zux-form-checkbox required .value=${false}></zux-form-checkbox>
    `);
    expect(await box.check()).toBe(true);
  });
});

describe('a radio group', () => {
  afterEach(unmountAll);

  it('reports options as they are, and one focus while the keys move in it', async () => {
    // The value matches neither option, so no radio is checked at first. The arrow key then moves
    // from the first to the second, and the report must be the boolean `false`, not its text.
    const group = await mount<ZuxFormRadio>(html`
      <zux-form-radio .options=${[true, false]} .value=${'elsewhere'}>
        <span slot="0">On the day</span>
        <span slot="1">Never</span>
      </zux-form-radio>
    `);
    const reports = reportsOf(group);
    const focuses: string[] = [];
    for (const name of ['inputFocused', 'inputBlurred']) group.addEventListener(name, () => focuses.push(name));
    expect(group.shadowRoot?.querySelector(':checked')).toBe(null);
    await group.setFocus();
    await userEvent.keyboard('{ArrowDown}');
    await vi.waitFor(() => expect(reports).toEqual([false]));
    // Moving between radios inside the group must not count as leaving it.
    expect(focuses).toEqual(['inputFocused']);
  });
});
