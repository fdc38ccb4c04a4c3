/*
 * Checks the rules for values as plain functions first, and then drives real inputs in a browser
 * with keys, pastes, blurs and values set from outside. Most tests of typing follow one path:
 * mount a field, collect the details of its events in a list, act as a user would, then compare
 * the list and the shown text with what is expected. The stored value and the shown text are often
 * checked together, since they may differ while somebody types. Checks and reports come late, so
 * the tests wait for a state or for a fixed time before they judge.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import '@design-system/widgets/zux-ion-content';
import { setCurrentLanguage } from '@helpers/texts';
import { dateRuleValidator, type ExternalRule, fieldValidators } from './field-validators';
import { normalizeInputValue, runInputValidation, setInputValue } from './form-input-helpers';
import type { ZuxField } from './zux-field';
import './zux-form-input';
import type { ZuxFormInput } from './zux-form-input';
import './zux-form-input-container';
import type { ZuxFormInputContainer } from './zux-form-input-container';

holdsFieldContract('zux-form-input', { value: 'Lyon' });

/**
 * Even with 0 this ends in a later task, so reactions to promises that are already settled have
 * run by then.
 */
const wait = (time: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, time));

describe('the rules for values', () => {
  // Each row holds a rule, its options, good values and bad ones. The number -1337 is good in
  // spite of the minimum 0, because the mark for "not applicable" is let through before the bounds
  // are compared. A single photo that is not in a list counts as 1 and so misses the minimum 2,
  // while an empty list passes: being filled is the business of "required". For phones the digits
  // count, from 3 to 15, so "12" has too few and the last number, with 16, too many.
  it.each([
    ['email', {}, ['lyon@marigold.example', '', null], ['lyon@marigold', 'lyon marigold.example', 'a@b@c.de']],
    ['url', {}, ['https://marigold.example/a?b=1', 'marigold.example', ''], ['marigold', 'javascript:alert(1)', 'http://a b.c']],
    ['tel', {}, ['+33 4 72 00 00 00', '(04) 72-00', ''], ['call me', '12', '+1234567890123456']],
    ['number', { min: 0, max: '10' }, [0, 10, '7', null, -1337], [-1, 11, 'many']],
    ['multiphotos', { min: 2, max: 3 }, [['a', 'b'], []], [['a'], 'a', ['a', 'b', 'c', 'd']]],
    ['required', {}, [0, false, 'a'], [null, '', []]],
  ])('knows a good %s', (name, options, good, bad) => {
    const check = fieldValidators[name](options);
    // Filtering leaves the values that were judged wrongly, so a failing test names them instead
    // of saying just true or false.
    expect(good.filter((value) => !check(value))).toEqual([]);
    expect(bad.filter(check)).toEqual([]);
  });

  const MORNING = '2026-03-02T09:00';
  const NOON = '2026-03-02T12:00';
  // An empty date fails "lower" as soon as the other date is given, but passes "higher"; with both
  // empty, nothing is compared. The rules ending in "OrUndefined" compare two given dates just as
  // the shorter names do.
  it.each<[unknown, ExternalRule, unknown, boolean]>([
    [MORNING, 'lower', NOON, true],
    [NOON, 'lower', MORNING, false],
    [NOON, 'higherOrUndefined', MORNING, true],
    [NOON, 'equal', NOON, true],
    [NOON, 'equal', MORNING, false],
    [null, 'lower', NOON, false],
    [null, 'lower', null, true],
    [null, 'higher', NOON, true],
    [NOON, 'lower', undefined, true],
  ])('holds the date %s, %s than %s: %s', (value, rule, externalValue, good) => {
    expect(dateRuleValidator({ rule, externalValue })(value)).toBe(good);
  });

  it('takes only what is still to come as a date to plan for', () => {
    const check = dateRuleValidator({ isScheduleDate: true });
    // The first date is made before the rule reads the clock, so it can never lie after that
    // moment. The second has a minute to spare, which a slow run does not use up.
    expect([check(new Date()), check(Date.now() + 60_000)]).toEqual([false, true]);
  });

  // Swedish dates are written as year-month-day, and in local time. An ISO string would give the
  // day in UTC, which near midnight is another one.
  const today = new Date().toLocaleDateString('sv');
  // Months count from 0 here, so 2 is March. A time gets today's date in front, what cannot be
  // read as a date becomes null, and plain text keeps its outer spaces.
  it.each([
    ['', 'number', null],
    ['12', 'number', 12],
    [new Date(2021, 2, 4, 10), 'date', '2021-03-04'],
    ['some day', 'date', null],
    [new Date(2021, 2, 4, 10), 'datetime-local', '2021-03-04T10:00'],
    ['09:30', 'time', `${today}T09:30`],
    [undefined, 'time', null],
    [' as it is ', 'text', ' as it is '],
  ])('stores %s of the type %s as %s', (value, type, stored) => {
    expect(normalizeInputValue(value, type)).toEqual(stored);
  });
});

describe('fields of one form', () => {
  afterEach(unmountAll);

  /** A start and an end, each with a rule about the other. */
  const draw = async (type: string, start: unknown, end: unknown) => {
    // Both fields stand in one scrolling area, because that is where a field looks for the others
    // of its form. The rules mirror each other: the start must not exceed the end, and the end
    // must not fall below the start.
    const form = await mount(html`
      <zux-ion-content>
        <zux-form-input
          name="start"
          .type=${type as 'number'}
          .value=${start as string}
          .externalValidators=${[{ externalFieldName: 'end', rule: 'lower' as const }]}
        ></zux-form-input>
        <zux-form-input
          name="end"
          .type=${type as 'number'}
          .value=${end as string}
          .externalValidators=${[{ externalFieldName: 'start', rule: 'higher' as const }]}
        ></zux-form-input>
      </zux-ion-content>
    `);
    // The first checks run after the drawing; without this pause the tests could read a validity
    // that is not settled yet.
    await wait(0);
    return [...form.querySelectorAll<ZuxFormInput>('zux-form-input')];
  };

  // Low, middle and high go through three states. With numbers, 9 and 10 fit; a start of 11 makes
  // both wrong, as 11 > 10; an end of 11 makes both right again, since equal values satisfy either
  // rule. The days of the times run backwards on purpose: compared as full moments, the 5th at
  // 09:00 would come after the 2nd at 10:00, and the first check would fail.
  it.each([
    ['number', 9, 10, 11],
    ['date', '2026-03-02', '2026-03-03', '2026-03-04'],
    // Times contain the day on which they were entered, which must not matter here.
    ['time', '2026-03-05T09:00', '2026-03-02T10:00', '2026-03-01T11:00'],
  ])('judge each other again when a %s changes', async (type, low, middle, high) => {
    const [start, end] = await draw(type, low, middle);
    expect([start.validity, end.validity]).toEqual([true, true]);
    await setInputValue(high, start);
    expect([start.validity, end.validity]).toEqual([false, false]);
    await setInputValue(high, end);
    expect([start.validity, end.validity]).toEqual([true, true]);
  });

  it('compare with nothing once the other one is hidden', async () => {
    const [start, end] = await draw('date', '2026-03-02', '2026-03-03');
    // The 4th would be too late beside an end on the 3rd. With that field gone there is no value
    // to compare with, and the rule passes.
    end.remove();
    await setInputValue('2026-03-04', start);
    expect(start.validity).toBe(true);
  });

  it('free each other when the number that was in the way is erased', async () => {
    const [start, end] = await draw('number', 9, 5);
    expect([start.validity, end.validity]).toEqual([false, false]);
    // Erasing helps both sides: the start has nothing left to compare with, and an empty number
    // passes its own comparison. An empty date would fail a "lower" rule instead.
    await setInputValue(null, end);
    expect([start.validity, end.validity]).toEqual([true, true]);
  });

  it('lets no slow check overtake a later one', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input></zux-form-input>
    `);
    const reported: unknown[] = [];
    field.addEventListener('inputChanged', (event) => reported.push((event as CustomEvent).detail));
    // The first value takes 40 ms and is found wrong, the second is found right almost at once.
    // The verdict on "slow" thus arrives last, and would leave the field wrong if it still
    // counted.
    field._validator = async (value) => {
      await wait(value === 'slow' ? 40 : 0);
      return value !== 'slow';
    };
    // Both calls start before either is done, and waiting for both makes sure that the late
    // verdict has come in before the field is looked at.
    await Promise.all([setInputValue('slow', field), setInputValue('quick', field)]);
    expect([field.validity, reported]).toEqual([true, ['quick']]);
  });

  it('leaves an empty field alone that nobody requires', async () => {
    const [start] = await draw('number', null, 5);
    start._validator = () => false;
    // The validator refuses everything, so true can come only from skipping it for an empty value.
    // The third argument forces the check, as composite fields do when the state of their parts
    // changes.
    expect(await runInputValidation(start, '')).toBe(true);
    expect(await runInputValidation(start, '', true)).toBe(false);
  });
});

describe('typing', () => {
  afterEach(() => {
    // The language is shared by the whole module, so a test that reads numbers in German would
    // change how later ones read theirs.
    setCurrentLanguage('en');
    unmountAll();
  });

  // Each row gives the settings, the keys, the expected reports and the text left in the input. A
  // separator gets its meaning while typing goes on: in "2.980,20" the dot first stands for
  // decimals, giving 2.98, until the comma shows that it grouped thousands and the value becomes
  // 2980. In "1,250" the third digit after the comma turns 1.25 into 1250, but "0,125" stays a
  // decimal, as no group of thousands follows a lone 0. With whole steps the dot is dropped, so
  // "1.5" gives 15. A key that leaves the value as it was adds no report.
  it.each<[string, Partial<ZuxFormInput>, string, unknown[], string]>([
    ['a minus before the number only', { type: 'number' }, '-5-', [-5], '-5'],
    ['a minus in place of a number', { type: 'number', value: 4 }, '{Control>}a{/Control}-18', [-1, -18], '-18'],
    ['a digit in place of as many as fit', { type: 'number', value: 12, maxCharacters: 2 }, '{Control>}a{/Control}3', [3], '3'],
    ['no letters in numbers', { type: 'number', value: 1 }, 'e+x', [], '1'],
    ['decimals', { type: 'number' }, '1.05', [1, 1.05], '1.05'],
    ['a comma for thousands', { type: 'number' }, '1,250', [1, 1.2, 1.25, 1250], '1250'],
    ['a dot for thousands before the decimals', { type: 'number' }, '2.980,20', [2, 2.9, 2.98, 2980, 2980.2], '2980.20'],
    ['dots for thousands', { type: 'number' }, '1.250.000', [1, 1.2, 1.25, 1250, 1250000], '1250000'],
    ['a dot before three decimals', { type: 'number' }, '2.980', [2, 2.9, 2.98], '2.980'],
    ['a comma for decimals', { type: 'number' }, '0,125', [0, 0.1, 0.12, 0.125], '0.125'],
    ['no decimals where steps are whole', { type: 'number', step: 1 }, '1.5', [1, 15], '15'],
    ['halves where steps are halves', { type: 'number', step: 0.5 }, '1.5', [1, 1.5], '1.5'],
    ['no more than fits', { maxCharacters: 2 }, 'abc{Backspace}d', ['a', 'ab', 'a', 'ad'], 'ad'],
    ['no more digits than fit', { type: 'number', maxCharacters: 2 }, '123', [1, 12], '12'],
    ['only what matches', { regex: /[a-c]/ }, 'axb', ['a', 'ab'], 'ab'],
    ['one report for a pause', { debounce: 400 }, 'abc', ['abc'], 'abc'],
  ])('takes %s', async (_, props, keys, reports, shown) => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input></zux-form-input>
    `);
    Object.assign(field, props);
    await settled(field);
    const seen: unknown[] = [];
    // Listening starts after the settings are drawn, so the list holds what the keys caused and
    // nothing from the setup.
    field.addEventListener('inputChanged', (event) => seen.push((event as CustomEvent).detail));
    await field.setFocus();
    // The End key puts the caret behind a value that is already there, so that the keys add to it;
    // rows that replace it select everything first.
    await userEvent.keyboard(`{End}${keys}`);
    await vi.waitFor(() => expect(seen).toEqual(reports));
    expect(field.inputElement?.value).toBe(shown);
  });

  it('undoes what a keyboard with suggestions has typed although it does not fit', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input .regex=${/[a-c]/}></zux-form-input>
    `);
    const input = field.inputElement!;
    for (const data of ['a', 'ax']) {
      input.value = data;
      // Browsers do not let a page cancel text that is being composed, so the field can only
      // correct it afterwards. The test therefore writes the text itself and then sends the event:
      // "ax" must fall back to "a", the last text that fitted.
      input.dispatchEvent(new InputEvent('input', { data, inputType: 'insertCompositionText' }));
    }
    expect([input.value, field.localValue]).toEqual(['a', 'a']);
  });

  it('cuts what is pasted, and counts what is left', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input maxCharacters="5"></zux-form-input>
    `);
    await field.setFocus();
    // This command goes through the browser's own editing, so the field receives all eight
    // characters in one piece, as from a paste. Five fit, and the counter ends at 0.
    document.execCommand('insertText', false, '12345678');
    await settled(field);
    expect(field.inputElement?.value).toBe('12345');
    expect(field.shadowRoot?.querySelector('.remaining')?.textContent).toBe('0');
  });

  // The language settles what the text leaves open: "1.250" is 1250 in Greek, where dots group
  // thousands, but stays a decimal in English and French. Where both signs occur, as in
  // "1.234,50", the last one marks the decimals in any of them. A date has two dots but no groups
  // of three, so it is not taken for a number.
  it.each([
    ['99,90', '99.90'],
    ['1,250', '1250'],
    ['1.250', '1.250'],
    ['1.250', '1250', 'el'],
    ['1,250', '1.250', 'el'],
    ['1.250', '1.250', 'fr'],
    ['0,250', '0.250'],
    ['1.234,50', '1234.50'],
    ['-1 234 567,5 €', '-1234567.5'],
    ['12.03.2027', ''],
  ])('reads the copied number %s as %s', async (data, shown, language = 'en') => {
    setCurrentLanguage(language);
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number"></zux-form-input>
    `);
    await field.setFocus();
    const paste = new InputEvent('beforeinput', { data, inputType: 'insertFromPaste', cancelable: true });
    // The result is false when the field has cancelled the event, which it does for a number that
    // it can read, in order to write its own version. A scripted event inserts nothing by itself,
    // so the text checked next comes from the field; the date is not cancelled and leaves the
    // input empty.
    expect(field.inputElement!.dispatchEvent(paste)).toBe(!shown);
    expect(field.inputElement?.value).toBe(shown);
  });

  it.each([
    ['2.980,20', '2980.20', 'en'],
    ['1,250', '1.250', 'fr'],
  ])('reads the copied number %s that a keyboard offers and types at once', async (data, shown, language) => {
    setCurrentLanguage(language);
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number"></zux-form-input>
    `);
    await field.setFocus();
    // The event claims to be ordinary typing but carries several characters at once. Read key by
    // key the French "1,250" would be no different, yet here there are no keys, so the whole text
    // must be understood like a paste.
    const entry = new InputEvent('beforeinput', { data, inputType: 'insertText', cancelable: true });
    field.inputElement!.dispatchEvent(entry);
    expect(field.inputElement?.value).toBe(shown);
  });

  // The hint appears where a reader could take the number for another one: German groups thousands
  // with dots, but a typed "1.199" counts as a little more than one, written "1,199" there. A
  // comma after it settles the meaning, a leading 0 rules out thousands, and French and English do
  // not group with dots.
  it.each([
    ['de', '1.199', '= 1,199 kg'],
    ['de', '1.199,5', 'kg'],
    ['de', '0.199', 'kg'],
    ['fr', '1.199', 'kg'],
    ['en', '1.199', 'kg'],
  ])('says in %s beside the number %s how it is read', async (language, keys, unit) => {
    setCurrentLanguage(language);
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" textSuffix="kg"></zux-form-input>
    `);
    await field.setFocus();
    await userEvent.keyboard(keys);
    await settled(field);
    expect(field.renderRoot.querySelector('.unit')?.textContent).toBe(unit);
  });

  it('keeps what was typed when an owner that waits for pauses hands the last report back', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input debounce="30"></zux-form-input>
    `);
    field.addEventListener('inputChanged', (event) => {
      setTimeout(() => (field.value = (event as CustomEvent).detail), 20);
    });
    await field.setFocus();
    await userEvent.keyboard('a');
    // The timing makes the two cross: "a" is reported after about 30 ms and handed back 20 ms
    // later, while "b" is typed at about 40. The old "a" thus arrives when the input already shows
    // "ab", and must not replace it.
    await wait(40);
    await userEvent.keyboard('b');
    await vi.waitFor(() => expect(field.value).toBe('ab'));
    expect(field.inputElement?.value).toBe('ab');
  });

  it.each(['{Tab}', '{Enter}'])('takes nothing from its owner until it is finished by %s', async (end) => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" .value=${30}></zux-form-input>
    `);
    // Sold in tens
    field.addEventListener('inputChanged', (event) => {
      field.value = Math.ceil(Number((event as CustomEvent).detail) / 10) * 10;
    });
    await field.setFocus();
    await userEvent.keyboard('{Control>}a{/Control}2');
    await settled(field);
    // The owner has rounded 2 up to 10, but the input still shows 2. If it took the 10 at once,
    // the next key would not make 25, which the owner rounds to 30.
    expect([field.value, field.inputElement?.value]).toEqual([10, '2']);
    await userEvent.keyboard('5');
    await settled(field);
    await userEvent.keyboard(end);
    await vi.waitFor(() => expect([field.value, field.inputElement?.value]).toEqual([30, '30']));
  });

  it('reports what was typed before Enter and before the field is left', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input debounce="5000"></zux-form-input>
    `);
    const seen: unknown[] = [];
    for (const name of ['inputChanged', 'enterPressed'])
      field.addEventListener(name, (event) => seen.push((event as CustomEvent).detail));
    await field.setFocus();
    await userEvent.keyboard('a{Enter}b');
    field.inputElement?.blur();
    // The pause of 5000 ms is longer than this waits by default, so the reports can arrive in time
    // only if Enter and leaving the field send them early. The order counts, too: the value comes
    // before the Enter that confirms it.
    await vi.waitFor(() => expect(seen).toEqual(['a', true, 'ab']));
  });

  it('says that a question does not apply', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" min="0" .value=${4} .initialCheckboxParams=${{ header: 'N/A' }}></zux-form-input>
    `);
    const seen: unknown[] = [];
    field.addEventListener('inputChanged', (event) => seen.push((event as CustomEvent).detail));
    const box = field.shadowRoot?.querySelector<HTMLInputElement>('[type=checkbox]');
    box?.click();
    // The stored mark lies below the minimum of 0, and is reported all the same. The input stays
    // empty, so that nobody takes the mark for a number.
    await vi.waitFor(() => expect(seen).toEqual([-1337]));
    await settled(field);
    expect([field.disabled, field.inputElement?.value]).toEqual([true, '']);
    box?.click();
    // Taking the tick away gives null: the earlier 4 does not come back.
    await vi.waitFor(() => expect(seen).toEqual([-1337, null]));
    expect(field.disabled).toBe(false);
  });

  it('steps a number within its bounds, an empty one from the nearer bound', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" min="1" max="3"></zux-form-input>
    `);
    // The entries are awaited one after the other, so each step starts from the result before it.
    // From empty the first step lands on the minimum 1, the fourth stays at the maximum 3, and the
    // last goes back to 2.
    const steps = [
      await field.stepUp(),
      await field.stepUp(),
      await field.stepUp(),
      await field.stepUp(),
      await field.stepDown(),
    ];
    expect(steps).toEqual([1, 2, 3, 3, 2]);
  });

  // 1500 divided by 1000 is 1.5, shown rounded as 2. The password has six letters but eight dots,
  // so its length does not show either.
  it.each<[string, Partial<ZuxFormInput>, string]>([
    ['a number by its factor', { type: 'number', value: 1500, factor: 1000 }, '2'],
    ['markup as text', { value: '<b>bold</b>' }, '<b>bold</b>'],
    ['no password', { type: 'password', value: 'secret' }, '••••••••'],
  ])('shows, readonly, %s', async (_, props, shown) => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input readonly></zux-form-input>
    `);
    Object.assign(field, props);
    await settled(field);
    expect(field.shadowRoot?.querySelector('p')?.textContent?.trim()).toBe(shown);
  });

  it('marks a wrong number a moment after it is left, a text never', async () => {
    for (const [type, marked] of [
      ['number', true],
      ['text', false],
    ] as const) {
      const field = await mount<ZuxFormInput>(html`
        <zux-form-input type=${type} .validators=${[{ name: 'number', options: { max: 3 } }]}></zux-form-input>
      `);
      await field.setFocus();
      await userEvent.keyboard('7');
      field.inputElement?.blur();
      // An unmarked text field would pass at once, before a mark had time to appear. The pause
      // makes that half of the test mean something.
      await wait(200);
      await vi.waitFor(() => expect(field.inputContainer?.classList.contains('invalid')).toBe(marked));
    }
  });

  it('finds nothing wrong any more once somebody else has answered', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" required></zux-form-input>
    `);
    await field.check();
    const error = field.shadowRoot?.querySelector('#error');
    await vi.waitFor(() => expect(error).toHaveProperty('hidden', false));
    field.value = 5;
    await vi.waitFor(() => expect(error).toHaveProperty('hidden', true));
  });

  it('stays wrong when its form draws the last value once more before it hears of the new one', async () => {
    const field = await mount<ZuxFormInput>(html`
      <zux-form-input type="number" .value=${1} .validators=${[{ name: 'number', options: { max: 3 } }]}></zux-form-input>
    `);
    const draw = (value: number): unknown => (field.value = value);
    // The form draws the old 1 again while the field is reporting on 10. That 1 is within the
    // maximum of 3, so judging it anew would make the field right although it holds 10.
    field.addEventListener('validityChanged', () => draw(1), { once: true });
    field.addEventListener('inputChanged', (event) => draw((event as CustomEvent<number>).detail));
    await field.setFocus();
    await userEvent.keyboard('{End}0');
    // Waiting for a fixed time, and not for the first moment at which the result fits, also
    // catches a late check that would change it back.
    await wait(100);
    expect([field.value, field.validity]).toEqual([10, false]);
  });
});

describe('the frame', () => {
  // The comments use a text area that is loaded on demand; its loader must be known before a frame
  // draws one.
  beforeAll(() => registerElements({ 'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area') }));
  afterEach(unmountAll);

  const draw = (props: Partial<ZuxFormInputContainer>) =>
    mount<ZuxFormInputContainer>(html`
      <zux-form-input-container
        .field=${props.field}
        ?readonly=${props.readonly}
        .comments=${props.comments}
        ?invalid=${props.invalid}
      >
        <zux-form-input></zux-form-input>
      </zux-form-input-container>
    `);
  const text = (frame: Element, selector: string) => frame.shadowRoot?.querySelector(selector)?.textContent?.trim();

  it('names its field, gives it the focus and shows its error there', async () => {
    const frame = await draw({ field: { title: 'Visitors', required: true }, invalid: true });
    const field = frame.querySelector<ZuxFormInput>('zux-form-input');
    await settled(frame);
    expect(field?.inputElement?.ariaLabel).toBe('Visitors');
    expect(text(field!, '.invalid-message')).not.toBe('');
    frame.shadowRoot?.querySelector<HTMLElement>('.label')?.click();
    // Focus inside a shadow root is seen from the document as focus on its host, so the field
    // itself is expected here and not its inner input.
    await vi.waitFor(() => expect(document.activeElement).toBe(field));
  });

  it('opens comments, reports them after a pause, and keeps their events to itself', async () => {
    const frame = await draw({ field: { name: 'poster', allowComments: true } });
    frame.shadowRoot?.querySelector<HTMLElement>('.footer button')?.click();
    await settled(frame);
    const seen: unknown[] = [];
    // Listening on the parent catches whatever leaves the frame. An event of the inner text area
    // that got through would stand in the list as "inputChanged", and a form could take the
    // comment for an answer.
    for (const name of ['commented', 'inputChanged'])
      frame.parentElement?.addEventListener(name, (event) => seen.push(name, (event as CustomEvent).detail));
    const area = frame.shadowRoot?.querySelector<ZuxField>('.comments');
    // The text area can take the focus and the keys only once its code has loaded and it has drawn
    // itself.
    await vi.waitFor(() => expect(area?.classList.contains('hydrated')).toBe(true));
    await area?.setFocus();
    await userEvent.keyboard('Later');
    await vi.waitFor(() => expect(seen).toEqual(['commented', 'Later']));
  });

  it('runs nothing that stands in a title', async () => {
    const frame = await draw({ field: { title: '<img src=x onerror="window.hacked = true"><b>Poster</b>' } });
    await vi.waitFor(() => expect(frame.shadowRoot?.querySelector('.label b')).toBeTruthy());
    // The picture itself must still be there: without it the result would be undefined, not false.
    // Harmless markup such as bold text is kept, and just the handler is removed.
    expect(frame.shadowRoot?.querySelector('.label img')?.hasAttribute('onerror')).toBe(false);
  });
});
