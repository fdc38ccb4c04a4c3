/*
 * Tests the phone field and its list of countries with real clicks and keys in a browser. The
 * shared contract for fields runs first, followed by the search for countries and by typing,
 * clearing and refilling. Answers and drawings come later than the keys, so the tests wait with
 * `settled` or `vi.waitFor` before they compare.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { allCountries, countryFlag, searchCountries } from './countries';
import './zux-form-phone-input';
import type { ZuxFormPhoneInputComponent } from './zux-form-phone-input';

holdsFieldContract('zux-form-phone-input', { value: '+33612345678' });

afterEach(unmountAll);

// "ger" also occurs inside other names, such as Algeria, so only the first hit is compared.
// "reuni" has to find Réunion without its accent.
it('knows the countries by name, calling code and flag', () => {
  expect([countryFlag('fr'), countryFlag('FR')]).toEqual(['🇫🇷', '🇫🇷']);
  const find = (text: string) => searchCountries(allCountries(), text).map(({ code }) => code);
  expect([find('ger')[0], find('+49'), find('reuni')]).toEqual(['DE', ['DE'], ['RE']]);
});

// Enter in the search takes the first hit, Germany, and the national number then loses its 0 and
// gains +49. "12" is no valid number, so it is kept as typed and reported as invalid.
it('takes a number of another country, and keeps what is none', async () => {
  const field = await mount<ZuxFormPhoneInputComponent>(html`
    <zux-form-phone-input></zux-form-phone-input>
  `);
  const press = async (selector: string) => {
    await userEvent.click(field.renderRoot.querySelector(selector)!);
    await settled(field);
  };
  await press('.country');
  await userEvent.keyboard('Germany{Enter}');
  await userEvent.keyboard('0151 12345678');
  await vi.waitFor(() => expect([field.value, field.validity]).toEqual(['+4915112345678', true]));
  await press('.clear button');
  expect([field.value, field.renderRoot.querySelector('input[type="tel"]')!.matches(':focus')]).toEqual([null, true]);
  await userEvent.keyboard('12');
  await vi.waitFor(() => expect([field.value, field.validity]).toEqual(['12', false]));
});

it('shows a freephone number for all countries so that it can be read again', async () => {
  const field = await mount<ZuxFormPhoneInputComponent>(html`
    <zux-form-phone-input .value=${'+80012345678'}></zux-form-phone-input>
  `);
  expect(field.inputElement).toMatchObject({ value: '+800 1234 5678' });
});

// The listener acts as a form that puts its number back whenever the answer is empty. The input
// must not show that number before it is left, as the next digits would be added to it.
it('stays empty while somebody writes another number, although its form fills it in', async () => {
  const field = await mount<ZuxFormPhoneInputComponent>(html`
    <zux-form-phone-input .value=${'+33612345678'}></zux-form-phone-input>
  `);
  field.addEventListener('inputChanged', ({ detail }: CustomEventInit) => void (detail || (field.value = '+33612345678')));
  const input = field.inputElement!;
  await userEvent.click(input);
  // Waiting after each round lets the refilling happen before the next keys are pressed.
  for (const keys of ['{Control>}a{/Control}{Backspace}', '0698765432']) {
    await userEvent.keyboard(keys);
    await settled(field);
  }
  expect([input.value, field.value]).toEqual(['0698765432', '+33698765432']);
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}{Tab}');
  await vi.waitFor(() => expect(input.value).toBe('06 12 34 56 78'));
});
