/*
 * Drives the web page of the dialog with a real form inside, and replaces what would need a person
 * or a modal around it: the question, the action sheet and `closeModal`. Each test calls `open`,
 * acts through the form, the buttons or `beforeDismiss`, and then reads the spies or the drawn
 * elements. Drawing is asynchronous, hence the many `vi.waitFor`.
 */
import { provideHttpClient } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { DialogService } from '@core/ui/dialog.service';
import { FormFieldType } from '@helpers/field-types';
import '@design-system/widgets/slides/zux-ion-slide';
import '@design-system/widgets/slides/zux-ion-slides';
import '@design-system/widgets/tabs/zux-tabs';
import type { ZuxButton } from '@design-system/foundation/components/zux-button';
import '@forms/inputs/zux-form-text-area';
import type { ZuxFormDynamic } from '@forms/engine/zux-form-dynamic';
import type { FormDialogOptions, FormDialogSettings } from './form-dialog-options';
import { FormDialogWebPageComponent } from './form-dialog.web';

/**
 * Two pages with one text field each, named like its page, so "First" is both a title and the key
 * of an answer.
 */
const slides = ['First', 'Second'].map((title) => ({ title, items: [{ name: title, title, type: FormFieldType.text }] }));

describe('The form dialog', () => {
  // Answers no, so a dialog that asks is expected to stay open.
  const confirm = vi.fn(async () => false);
  const actionsheet = vi.fn();

  async function open(options: FormDialogOptions, data: object = {}) {
    const imports = [FormDialogWebPageComponent];
    await TestBed.configureTestingModule({ imports, providers: [provideHttpClient(), provideRouter([])] }).compileComponents();
    // Has to come before the component is created, and changes the very instance that the page
    // gets injected.
    Object.assign(TestBed.inject(DialogService), { confirm, actionsheet });
    // The two mocks are shared by all tests, so earlier calls would be counted without this.
    confirm.mockClear();
    actionsheet.mockClear();
    const fixture = TestBed.createComponent(FormDialogWebPageComponent);
    const page = fixture.componentInstance;
    // Nothing really closes, so a test can go on using the page after a call.
    const closed = vi.spyOn(page, 'closeModal').mockResolvedValue();
    // `ngOnInit` reads these members, so they are set before the first change detection. The
    // options come last and may replace the pages or the data.
    Object.assign(page, { slides, data, ...options });
    const element = fixture.nativeElement as HTMLElement;
    // Looks the form up anew on each call, as it is not drawn yet when this is defined.
    const form = () => element.querySelector<ZuxFormDynamic>('zux-form-dynamic');
    // With tabs, the pages beside the open one are drawn as well.
    await vi.waitFor(() => expect(form()?.inputElements.length).toBeGreaterThan(0));
    const type = async (text: string) => {
      await form()?.setFieldInputValue('First', text);
      await fixture.whenStable();
    };
    const button = (text: string) =>
      Array.from(element.querySelectorAll<ZuxButton>('zux-button')).find((each) => each.textContent?.includes(text));
    return { page, closed, type, button, form, fixture };
  }

  // In the last row nothing is typed: a record without `_id` is offered as a draft before changes
  // are even checked.
  it.each<[string, FormDialogSettings, boolean, 'closes' | 'asks' | 'offers a draft']>([
    ['nothing is changed', {}, false, 'closes'],
    ['something is changed', {}, true, 'asks'],
    ['it was typed before', { isUnsaved: true }, false, 'asks'],
    ['nobody wants to be asked', { disableCloseAlert: true }, true, 'closes'],
    ['the record is new and may wait', { allowDraft: true }, false, 'offers a draft'],
  ])('when somebody leaves and %s: %s', async (_, options, isChanged, outcome) => {
    const { page, closed, type } = await open(options);
    if (isChanged) await type('Lyon');
    await page.beforeDismiss();
    const calls = {
      closes: closed.mock.calls.length,
      asks: confirm.mock.calls.length,
      'offers a draft': actionsheet.mock.calls.length,
    };
    // The computed key overrides its own zero, so the expected outcome must happen once and the
    // other two not at all.
    expect(calls).toEqual({ closes: 0, asks: 0, 'offers a draft': 0, [outcome]: 1 });
  });

  it('runs a button once, on the answers of now, and lets a menu keep it open by exactly true', async () => {
    let finish = (): void => undefined;
    // The promise stays open until the test calls `finish`, which keeps the dialog busy during the
    // second click.
    const handler = vi.fn(
      (data: Record<string, unknown>) => new Promise<void>((done) => (finish = () => (data['First'], done()))),
    );
    // Changes the answers in place, which the dialog notices by comparing them with a copy made
    // before the call.
    const stay = { text: () => 'Stay', handler: (data: Record<string, unknown>) => ((data['First'] = 'Nice'), true) };
    // The text "true" is not the boolean, so this entry closes the dialog.
    const leave = { text: () => 'Leave', handler: () => 'true' };
    const options = { footerButtons: [{ text: () => 'Book', handler }], secondaryActions: [stay, leave], moreText: 'Menu' };
    const { page, closed, type, button, form } = await open(options);
    await type('Lyon');
    button('Book')?.click();
    button('Book')?.click();
    await vi.waitFor(() => expect(handler).toHaveBeenCalledOnce());
    expect(handler.mock.calls[0]?.[0]).toMatchObject({ First: 'Lyon' });
    finish();
    // The button is enabled again only after the handler has settled.
    await vi.waitFor(() => expect(button('Book')?.disabled).toBe(false));

    button('Menu')?.click();
    // The sheet is a mock, so the test takes the entries from its last call and runs their
    // handlers itself.
    const [{ buttons }] = actionsheet.mock.calls.at(-1) as [{ buttons: { handler(): Promise<void> }[] }];
    await buttons[0]?.handler();
    await vi.waitFor(() => expect(form()?.currentData).toMatchObject({ First: 'Nice' }));
    expect(closed).not.toHaveBeenCalled();
    await buttons[1]?.handler();
    // An entry of the menu closes with null, not with the answers.
    expect(closed).toHaveBeenCalledWith(null);
    expect(page.finalData).toMatchObject({ First: 'Nice' });
  });

  it('has one row of buttons: the next page stands beside saving, and is gone on the last one', async () => {
    const { button, form } = await open({});
    await vi.waitFor(() => expect(button('ZUVEXANEXT')).toBeTruthy());
    // The form draws inside its own render root, which a query from the page does not enter.
    expect(form()?.renderRoot.querySelector('zux-form-footer')).toBeNull();
    button('ZUVEXANEXT')?.click();
    // Pages count from 0, so 1 is the last of the two.
    await vi.waitFor(() => expect([form()?.pages.shown, button('ZUVEXANEXT')]).toEqual([1, undefined]));
    await form()?.goToSlide(0);
    await vi.waitFor(() => expect(button('ZUVEXANEXT')).toBeTruthy());
  });

  it('shows beside the form what people say about its record', async () => {
    const { fixture } = await open({ allowComments: true, commentsEntityType: 'missions', commentsEntityRef: 'window' });
    const element = fixture.nativeElement as HTMLElement;
    const panel = element.querySelector<HTMLElement>('.comments');
    await vi.waitFor(() => expect(panel?.querySelector('app-comments-page zux-input-bar')).toBeTruthy());
    // The panel is already filled but takes no width until the button is pressed.
    expect(panel?.offsetWidth).toBe(0);
    element.querySelector<ZuxButton>('app-comments-button zux-button')?.click();
    await vi.waitFor(() => expect(panel?.offsetWidth).toBe(320));
  });

  it('saves by itself, at the latest when it is left', async () => {
    const autosaveCallback = vi.fn();
    const { page, closed, type } = await open({ autosave: true, autosaveCallback });
    await type('Lyon');
    expect(autosaveCallback).not.toHaveBeenCalled();
    // `onCancel` awaits `finishSaving` before it decides about closing, so the pending text
    // reaches the callback here.
    await page.beforeDismiss();
    expect(autosaveCallback).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ First: 'Lyon' }));
    expect(closed).toHaveBeenCalledOnce();
  });

  it('opens with the tab that was open last, where that is wanted', async () => {
    const first = await open({ saveSelectedTab: true });
    await first.form()?.goToSlide(1);
    // The second dialog gets a fresh injector, so the remembered tab must be kept outside the
    // first one.
    first.fixture.destroy();
    TestBed.resetTestingModule();
    const next = await open({ saveSelectedTab: true });
    expect(next.form()?.pages.shown).toBe(1);
    TestBed.resetTestingModule();
    // Without the option the first tab opens, although a tab was remembered before.
    expect((await open({})).form()?.pages.shown).toBe(0);
  });
});
