/*
 * Tests the password form, the user picker and the user wizard in a real browser. Each test mounts
 * an element, collects the details of its events in a list, acts through the keyboard, clicks or
 * properties, and compares that list with what is drawn in the shadow root. Since whole lists are
 * compared, an unexpected event recorded by then fails the test too. Elements are removed after
 * each test.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import type { ZuxFormInput } from '@design-system/foundation/fields/zux-form-input';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import './zux-reset-password';
import type { ZuxResetPassword } from './zux-reset-password';
import './zux-user-picker';
import type { ZuxUserPicker } from './zux-user-picker';
import './zux-user-wizard';
import type { ZuxUserWizard } from './zux-user-wizard';

afterEach(unmountAll);

/**
 * The returned list keeps growing as events arrive, so it must be requested before the action
 * under test. Events of all given names share it, in the order they were sent.
 */
const listen = (element: Element, ...names: string[]): unknown[] => {
  const seen: unknown[] = [];
  for (const name of names) element.addEventListener(name, (event) => seen.push((event as CustomEvent).detail));
  return seen;
};
/**
 * Looks into the shadow root of this one element, not into those nested in it.
 */
const all = <T extends Element = HTMLElement>(element: Element, selector: string): T[] => [
  ...(element.shadowRoot?.querySelectorAll<T>(selector) ?? []),
];

describe('the forms for a forgotten and for a new password', () => {
  // Without a token the form has one field, for the address; with one it has two, for the password
  // and its repetition. `errors` is a function so that each call reads the current state of the
  // fields.
  const draw = async (token?: string) => {
    const form = await mount<ZuxResetPassword>(html`
      <zux-reset-password isMagicLink token=${token ?? ''}></zux-reset-password>
    `);
    const fields = all<ZuxFormInput>(form, 'zux-form-input');
    const seen = listen(form, 'passwordResetRequestSubmitted', 'passwordResetSubmitted');
    return { form, fields, seen, errors: () => fields.map((field) => field.invalid) };
  };

  it('asks for a link once the address can be one', async () => {
    const { form, fields, seen, errors } = await draw();
    await fields[0].setFocus();
    // An address without a dot after the @ must be marked as wrong and send nothing.
    await userEvent.keyboard('lea@marigold{Enter}');
    await vi.waitFor(() => expect(errors()).toEqual([true]));
    // Two clicks in quick succession would count as one.
    await new Promise((resolve) => setTimeout(resolve, 550));
    // The field still has the focus, so this completes the address typed before.
    await userEvent.keyboard('.example');
    const [button] = all(form, 'zux-button');
    // Two clicks without a pause must lead to a single request.
    button.click();
    button.click();
    await vi.waitFor(() => expect(seen).toEqual([{ email: 'lea@marigold.example', isMagicLink: true }]));
  });

  it('hands over a password that was typed twice alike', async () => {
    const { fields, seen, errors } = await draw('from-the-mail');
    await fields[0].setFocus();
    await userEvent.keyboard('first-one');
    await fields[1].setFocus();
    await userEvent.keyboard('first{Enter}');
    // "first" differs from "first-one", and the fault is shown at the repetition, not at the
    // password itself.
    await vi.waitFor(() => expect(errors()).toEqual([false, true]));
    await new Promise((resolve) => setTimeout(resolve, 550));
    await userEvent.keyboard('-one{Enter}');
    await vi.waitFor(() => expect(seen).toEqual([{ token: 'from-the-mail', password: 'first-one' }]));
  });
});

describe('strips of people', () => {
  const [lea, karim, sofia] = ['Léa', 'Karim', 'Sofia'].map((firstName, _id) => ({ _id: String(_id), firstName, lastName: 'B' }));

  it('keeps the signed-in user first and leaves the list of the page alone', async () => {
    // Kept in a variable to check afterwards that the picker has not added the signed-in user to
    // this very array.
    const given = [karim];
    const picker = await mount<ZuxUserPicker>(html`
      <zux-user-picker .currentUser=${lea} .usersList=${given}></zux-user-picker>
    `);
    expect([picker.usersList, given]).toEqual([[lea, karim], [karim]]);
    // A replaced list gets the signed-in user in front again, and Karim is gone.
    picker.usersList = [sofia];
    await settled(picker);
    expect(picker.usersList).toEqual([lea, sofia]);
    const chosen = listen(picker, 'userSelected');
    const selected = () => all(picker, '.strip button').map((button) => button.ariaPressed);
    all(picker, '.strip button')[1].click();
    await settled(picker);
    expect([chosen, selected()]).toEqual([[sofia], ['false', 'true']]);
    // Choosing from code moves the pressed state but sends no event, so the count stays at 1.
    picker.updateSelectedUser(lea);
    await settled(picker);
    expect([chosen.length, selected()]).toEqual([1, ['true', 'false']]);
  });

  it('counts what is new of a person, and names only whom it knows in full', async () => {
    // Tom has no last name, so his name stays empty, and his badge of "0" must not appear.
    const items = [
      { user: lea, topRightBadge: '3' },
      { user: { firstName: 'Tom' }, topRightBadge: '0' },
    ];
    const wizard = await mount(html`
      <zux-user-wizard .items=${items} .showAdd=${false}></zux-user-wizard>
    `);
    expect(all(wizard, '.name').map((name) => name.textContent?.trim())).toEqual(['Léa', '']);
    // A missing attribute would give null; undefined means that the badge element itself is
    // absent.
    expect(all(wizard, 'zux-avatar').map((avatar) => avatar.shadowRoot?.querySelector('.top')?.getAttribute('text'))).toEqual([
      '3',
      undefined,
    ]);
  });

  it('means the person on whom a press began, whoever comes before it ends', async () => {
    const wizard = await mount<ZuxUserWizard>(html`
      <zux-user-wizard .items=${[{ user: lea }, { user: karim }]} .showAdd=${false}></zux-user-wizard>
    `);
    const chosen = listen(wizard, 'itemSelected');
    const tile = all(wizard, '.tile')[1];
    tile.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, composed: true }));
    // Arrives between press and click, and moves Karim from the second place to the third.
    wizard.items = [{ user: sofia }, { user: lea }, { user: karim }];
    await new Promise(requestAnimationFrame);
    tile.click();
    expect(chosen).toEqual([{ user: karim }]);
    // The new order does appear after the click, and Karim keeps the same tile element, now at
    // index 2.
    await expect.poll(() => all(wizard, '.tile').indexOf(tile)).toBe(2);
  });
});
