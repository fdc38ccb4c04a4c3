/*
 * Runs the dialog service in a real browser against the actual overlay elements, not against
 * mocks. Before a test, a new app element with the overlay controllers is put into the document
 * and the service is injected. A typical test starts a dialog without awaiting it, waits until the
 * overlay is presented, answers it like a user, and then awaits the result. Awaiting the dialog at
 * once would block, as its promise settles only when the overlay is answered or dismissed. For the
 * same reason, tests close what they opened before they await the remaining promises.
 */
import { Component, Injectable, OnDestroy, inject, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { page, userEvent } from 'vitest/browser';
import '@design-system/foundation/components/zux-app';
import { generateUniqueId } from '@helpers/ids';
import { setTranslations } from '@helpers/texts';
import { disableAnimations } from '@helpers/timelines';
import { alerts, modals } from '@design-system/foundation/overlays/controllers';
import '@design-system/foundation/overlays/zux-action-sheet';
import '@design-system/foundation/overlays/zux-action-sheet-controller';
import '@design-system/foundation/overlays/zux-ion-alert-controller';
import '@design-system/foundation/overlays/zux-ion-modal';
import type { ZuxIonModal } from '@design-system/foundation/overlays/zux-ion-modal';
import '@design-system/foundation/overlays/zux-ion-modal-controller';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import { settled } from '@design-system/testing/mount';
import '@design-system/widgets/overlays/zux-alert';
import '@design-system/widgets/overlays/zux-context-menu-dialog';
import '@design-system/widgets/overlays/zux-toast';
import { DialogService } from './dialog.service';

@Injectable({ providedIn: 'root' })
class Stores {
  /**
   * Goes up when a `StorePage` is constructed and down when Angular destroys it. Back at 0, the
   * page was really destroyed and not just taken out of the document.
   */
  readonly open = signal(0);
}

/**
 * Takes its data in both ways that `giveProps` knows: `title` is a declared input, while `note`
 * and `isModal` are set as members. The exclamation mark depends on `isAnimationFinished`, which
 * no test passes in, so it shows that the modal has set it.
 */
@Component({ template: '{{ title() }}: {{ note() }}{{ isAnimationFinished() ? "!" : "" }}' })
class StorePage implements OnDestroy {
  readonly title = input('');
  readonly note = signal('');
  readonly isAnimationFinished = signal(false);
  isModal = false;
  readonly stores = inject(Stores);

  constructor() {
    this.stores.open.update((count) => count + 1);
  }
  ngOnDestroy(): void {
    this.stores.open.update((count) => count - 1);
  }
}

@Component({ template: '' })
class BrokenPage {
  /**
   * Throws while Angular creates the component, so `attach` fails before there is a reference to
   * clean up.
   */
  constructor() {
    throw new Error('This page is broken');
  }
}

describe('DialogService', () => {
  let app: HTMLElement;
  let dialog: DialogService;
  // Polls until the first element with this tag in the document is presented; being in the
  // document isn't enough. With several overlays of one kind it looks at the first in document
  // order.
  const find = <T extends HTMLElement>(tag: string): Promise<T> =>
    vi.waitFor(() => {
      const overlay = document.querySelector<T & { presented: boolean }>(tag);
      expect(overlay?.presented).toBe(true);
      return overlay!;
    });
  // Compares the whole trimmed label as the user sees it, so "Yes" and not the text key. A label
  // that isn't found makes the click throw, and the test fails there.
  const press = async (tag: string, text: string): Promise<void> => {
    const root = (await find(tag)).shadowRoot!;
    const button = [...root.querySelectorAll<HTMLElement>('zux-button, button')].find(
      (element) => element.textContent?.trim() === text,
    );
    button!.click();
  };

  beforeEach(async () => {
    disableAnimations(true);
    // `ZUVEXAVIEW` has no text here, which is why the toast test looks for its button by the key
    // itself.
    setTranslations({ ZUVEXANO: 'No', ZUVEXAYES: 'Yes', ZUVEXAOK: 'OK', CANCEL: 'Cancel', DELETE: 'Delete?' });
    app = document.createElement('zux-app');
    app.className = 'web';
    app.innerHTML = ['zux-ion-modal', 'zux-ion-alert', 'zux-ion-toast', 'zux-action-sheet']
      .map((name) => `<${name}-controller></${name}-controller>`)
      .join('');
    document.body.append(app);
    await settled(app);
    dialog = TestBed.inject(DialogService);
  });
  afterEach(() => {
    app.remove();
    disableAnimations(false);
  });

  it('shows a page of the application with its data and destroys it with its modal', async () => {
    const seen: string[] = [];
    dialog.modalOpened$.subscribe(() => seen.push('opened'));
    dialog.modalClosed$.subscribe(() => seen.push('closed'));
    const answer = dialog.modal({ component: StorePage, data: { title: 'Lyon', note: 'new' } });
    const modal = await find('zux-ion-modal');
    await vi.waitFor(() => expect(modal.textContent).toContain('Lyon: new!'));
    const { componentInstance } = modal as unknown as { componentInstance: StorePage };
    // `isModal` isn't in the data above: `openModal` adds it to the values of the component.
    expect([componentInstance.isModal, TestBed.inject(Stores).open()]).toEqual([true, 1]);
    await modals.dismiss('saved');
    expect(await answer).toMatchObject({ data: 'saved' });
    // Polled, because the page may be destroyed a little after the answer has arrived.
    await vi.waitFor(() => expect(TestBed.inject(Stores).open()).toBe(0));
    expect(seen).toEqual(['opened', 'closed']);
  });

  it('opens once what was tapped twice because it took its time', async () => {
    // The callback is a new function for each call, as it would be on a page that asks twice, so
    // the two requests can't be recognised by comparing their callbacks.
    const show = async (title: string, wait: number) => {
      await new Promise((resolve) => setTimeout(resolve, wait));
      const data = { title, reload: () => undefined, draft: { _id: generateUniqueId() } };
      return dialog.modal({ component: StorePage, data });
    };
    const openModals = async () => (await dialog.modalGetOpened()).size;
    const first = show('Lyon', 0);
    // Asked 300 ms after the first, with nothing touched in between: the answer is null and no
    // second modal opens.
    expect(await show('Lyon', 300)).toBeNull();
    // Another title makes it another request, so it opens above the first modal, which gives two.
    void show('Annecy', 0);
    await vi.waitFor(async () => expect(await openModals()).toBe(2));
    // A touch after the dialog has appeared: asking for it again is meant.
    window.dispatchEvent(new PointerEvent('pointerdown'));
    void show('Annecy', 0);
    await vi.waitFor(async () => expect(await openModals()).toBe(3));
    // `first` settles only once its modal is gone, so the modals are closed before it is awaited.
    await dialog.modalCloseAll();
    await first;
  });

  // Three outcomes have to stay apart: true for yes, false for an explicit no, and null when the
  // question was closed without an answer.
  it.each([
    ['Yes', true],
    ['No', false],
    ['Escape', null],
  ])('answers a confirmation by %s', async (choice, expected) => {
    const answer = dialog.confirm({ header: 'DELETE' });
    // The same question again gets null while the first is still unanswered; if it waited its turn
    // instead, this line would never finish.
    expect(await dialog.confirm({ header: 'DELETE' })).toBeNull();
    const alert = await find('zux-alert');
    expect(alert.shadowRoot!.querySelector('#title')!.textContent).toBe('Delete?');
    if (choice === 'Escape') await userEvent.keyboard('{Escape}');
    else await press('zux-alert', choice);
    expect(await answer).toBe(expected);
  });

  // The columns after the class are the fill of the "No" button, the fill of the "Yes" button, and
  // the label of the one that has the app's colour. With "danger" the emphasis moves from "Yes" to
  // "No".
  it.each([
    ['', 'solid', 'solid', 'Yes'],
    ['danger', 'solid', 'outline', 'No'],
  ])('lets the button stand out that loses nothing (%s)', async (cssClass, no, yes, strong) => {
    const answer = dialog.confirm({ header: 'DELETE', cssClass });
    const buttons = [...(await find('zux-alert')).shadowRoot!.querySelectorAll('zux-button')];
    // The order matters: the button to refuse comes first in the alert.
    expect(buttons.map((button) => button.getAttribute('fill'))).toEqual([no, yes]);
    expect(buttons.find((button) => button.getAttribute('color') === 'app-color')!.textContent.trim()).toBe(strong);
    await press('zux-alert', 'No');
    await answer;
  });

  it('asks the next question of somebody who answers before the first has come to rest', async () => {
    // With animations on, the first alert can still be moving when its answer arrives. The next
    // alert has to open all the same, and not be lost.
    disableAnimations(false);
    const answer = dialog.confirm({ header: 'DELETE' });
    await press('zux-alert', 'Yes');
    expect(await answer).toBe(true);
    const next = dialog.alert('DELETE');
    await press('zux-alert', 'OK');
    expect(await next).toBe(true);
  });

  it('shows plain lines as they stand, also where one is a text key', async () => {
    // A list is escaped line by line and joined with line breaks, without a look into the
    // translations. So "DELETE" stays as it is, though the same word as a plain string would
    // become "Delete?".
    const answer = dialog.alert(['DELETE <b>'], ['DELETE', "R&D's <new> FAQ"]);
    const { textContent } = (await find('zux-alert')).shadowRoot!;
    // The space between the two lines is optional in the pattern, as a line break element adds
    // nothing to `textContent`.
    expect(textContent.replace(/\s+/g, ' ')).toMatch(/DELETE <b>.*DELETE ?R&D's <new> FAQ/);
    await press('zux-alert', 'OK');
    await answer;
  });

  it('answers a prompt with what was typed, also by Enter', async () => {
    // Stands for the button that opened the prompt. It gets the focus back, and the Enter that
    // confirms the prompt must not press it again.
    const opener = app.appendChild(document.createElement('button'));
    const pressed = vi.fn();
    opener.addEventListener('click', pressed);
    opener.focus();
    const answer = dialog.rename('NAME', null, 'Lyon');
    const field = (await find('zux-alert')).shadowRoot!.querySelector('input')!;
    expect(field.value).toBe('Lyon');
    field.value = 'Annecy';
    // Setting `value` from a script fires no event, so the prompt has to be told of the new text
    // by hand.
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
    await userEvent.keyboard('{Enter}');
    expect(await answer).toBe('Annecy');
    expect([document.activeElement, pressed.mock.calls.length]).toEqual([opener, 0]);

    const refused = dialog.rename('NAME', null, 'Lyon');
    const cancel = (await find('zux-alert')).shadowRoot!.querySelector('zux-button')!;
    // Enter on the cancel button must not count as confirming the typed name. A dispatched key
    // event doesn't press the button by itself, hence the separate click.
    cancel.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, composed: true }));
    (cancel as HTMLElement).click();
    expect(await refused).toBeNull();
  });

  it('keeps a prompt within a phone that has room for a few letters only', async () => {
    const { innerWidth, innerHeight } = window;
    await page.viewport(260, 500);
    const answer = dialog.rename('NAME', null, 'Lyon');
    const box = (await find('zux-alert')).shadowRoot!.querySelector('.box')!;
    // Equal widths mean that nothing sticks out sideways at a viewport of 260 pixels.
    expect(box.scrollWidth).toBe(box.clientWidth);
    await alerts.dismiss();
    await answer;
    await page.viewport(innerWidth, innerHeight);
  });

  it('closes an alert by Escape, and not the modal that asks', async () => {
    const asking = dialog.modal({ component: StorePage });
    const modal = await find<HTMLElement & { presented: boolean }>('zux-ion-modal');
    const answer = dialog.confirm({ header: 'DELETE' });
    await find('zux-alert');
    await userEvent.keyboard('{Escape}');
    // One Escape closes the alert alone; the modal below needs a second one.
    expect([await answer, modal.presented]).toEqual([null, true]);
    await userEvent.keyboard('{Escape}');
    expect(await asking).toMatchObject({ overlayDismiss: false });
  });

  it('keeps a question that came while Escape was down', async () => {
    // The key goes down before the question is there and comes up after it. If the alert closed on
    // the release alone, the user would lose a question he has hardly seen.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    const answer = dialog.confirm({ header: 'DELETE' });
    await find('zux-alert');
    document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
    await press('zux-alert', 'Yes');
    expect(await answer).toBe(true);
  });

  it('closes an alert by the way back, and not what lies below it', async () => {
    const heard = vi.fn();
    document.addEventListener('backbutton', heard);
    const page = dialog.modal({ component: StorePage });
    await find('zux-ion-modal');
    const answer = dialog.confirm({ header: 'DELETE' });
    await find('zux-alert');
    document.dispatchEvent(new Event('backbutton', { cancelable: true }));
    // The alert uses up the event, so the listener on the document hears nothing.
    expect([await answer, heard.mock.calls.length]).toEqual([null, 0]);
    // With just the modal left, the event gets through to the listener.
    document.dispatchEvent(new Event('backbutton', { cancelable: true }));
    expect(heard.mock.calls.length).toBe(1);
    document.removeEventListener('backbutton', heard);
    await modals.dismiss();
    await page;
  });

  it('says why a page is to close, and closes what would cover another page', async () => {
    // Closes the modal itself and records the reason it was given. Without the dismissal the modal
    // would stay, and closing would answer false.
    const beforeDismiss = vi.fn(() => modals.dismiss());
    for (const close of [() => dialog.modalUncoverPage(), () => dialog.modalCloseAll()]) {
      const page = dialog.modal({ component: StorePage, data: { beforeDismiss } });
      await find('zux-ion-modal');
      // The entries are evaluated in order, so the modals are counted after closing has finished.
      expect([await close(), (await dialog.modalGetOpened()).size]).toEqual([true, 0]);
      await page;
    }
    expect(beforeDismiss.mock.calls).toEqual([['page'], ['logout']]);
  });

  it('asks about what was entered in a part of the page before something else opens there', async () => {
    const place = app.appendChild(document.createElement('section'));
    const elsewhere = dialog.modal({ component: StorePage });
    await find('zux-ion-modal');
    // Lives inside `place`, unlike the modal opened before it. `leave` picks its modals by
    // containment, so it must ask about this one and leave the other alone.
    const form = dialog.modal({ component: StorePage, host: place, data: { isDirty: () => true } });
    await vi.waitFor(async () => expect((await dialog.modalGetOpened()).size).toBe(2));
    // A page without `isDirty` counts as unchanged.
    expect([...(await dialog.modalGetOpened()).values()].map(({ hasChanges }) => hasChanges)).toEqual([false, true]);
    // After "No" both modals are still open and `leave` answers false; after "Yes" the form is
    // gone and the one elsewhere remains.
    for (const [answer, left] of [
      ['No', 2],
      ['Yes', 1],
    ] as const) {
      const leaving = dialog.leave(place);
      await press('zux-alert', answer);
      expect([await leaving, (await dialog.modalGetOpened()).size]).toEqual([answer === 'Yes', left]);
    }
    await modals.dismiss();
    await Promise.all([form, elsewhere]);
  });

  it('closes nothing around a form that its user wants to go on with', async () => {
    const around = dialog.modal({ component: StorePage });
    const list = await find<ZuxIonModal>('zux-ion-modal');
    // The form sits inside the content of the list's modal, so closing the list would take the
    // form with it. "No" therefore has to keep both, and "Yes" closes both.
    const form = dialog.modal({ component: StorePage, host: list.dialogContentElement, data: { isDirty: () => true } });
    await vi.waitFor(async () => expect((await dialog.modalGetOpened()).size).toBe(2));
    for (const [answer, left] of [
      ['No', 2],
      ['Yes', 0],
    ] as const) {
      const closing = list.closeModal();
      await press('zux-alert', answer);
      await closing;
      expect((await dialog.modalGetOpened()).size).toBe(left);
    }
    await Promise.all([around, form]);
  });

  it('closes what lies open before its user signs out, but nothing with work that is to stay', async () => {
    let isFinished = false;
    // Until the work is finished it returns without dismissing, so `closeEach` finds the same
    // modal on top again and answers false.
    const beforeDismiss = async (): Promise<void> => (isFinished ? modals.dismiss() : undefined);
    const editor = dialog.modal({ component: StorePage, data: { beforeDismiss } });
    await find('zux-ion-modal');
    expect(await dialog.modalCloseAll()).toBe(false);
    isFinished = true;
    // Opens above the editor and is closed first, as the higher overlay id goes first; then the
    // editor, now finished, lets itself be closed too.
    const page = dialog.modal({ component: StorePage });
    await vi.waitFor(async () => expect((await dialog.modalGetOpened()).size).toBe(2));
    expect([await dialog.modalCloseAll(), (await dialog.modalGetOpened()).size]).toEqual([true, 0]);
    await Promise.all([editor, page]);
  });

  it('opens the next overlay after one that could not be shown', async () => {
    // The failed opening must free the way for others, or the alert below would wait forever.
    await expect(dialog.modal({ component: BrokenPage })).rejects.toThrow('broken');
    const answer = dialog.alert('DELETE');
    await press('zux-alert', 'OK');
    expect(await answer).toBe(true);
  });

  // Shows how `openToast` settles its options: no duration or a negative one becomes 3000, while 0
  // is kept. A progress event sets 0 even where 50 was asked for. An explicit `showCloseButton`
  // wins over `closable`.
  it.each([
    [{}, 3000, true],
    [{ duration: 0 }, 0, true],
    [{ duration: -1, closable: false }, 3000, false],
    [{ duration: 50, progressEvent: { subscribe: () => ({ unsubscribe: () => undefined }) } }, 0, true],
    [{ closable: false, showCloseButton: true }, 3000, true],
  ])('shows a toast with %o for %i ms', async (options, duration, showCloseButton) => {
    const toast = await dialog.createToast({ message: 'SAVED', ...options });
    expect(toast).toMatchObject({ duration, showCloseButton, presented: true });
    await toast.dismiss();
  });

  it('covers no toast with another', async () => {
    const open = (message: string) => dialog.createToast({ message, duration: 0, position: 'top' });
    // The second toast is opened after the first stands, so it is the one that has to make room.
    const [first, second] = [await open('Sending 12 photos'), await open('Two fields need an answer')];
    const edges = (toast: HTMLElement) => toast.shadowRoot!.querySelector('.outer-container')!.getBoundingClientRect();
    const { top, bottom } = edges(first);
    await vi.waitFor(() => expect(edges(second).top).toBeGreaterThan(bottom));
    await first.dismiss();
    // Once the first is gone, the second moves up to exactly the place where the first began.
    await vi.waitFor(() => expect(edges(second).top).toBe(top));
    await second.dismiss();
  });

  it('leaves a toast that asks something until it is answered', async () => {
    const extraButtons = [
      { text: () => 'Answer', handler: (_: unknown, toast: Pick<ZuxIonModal, 'dismiss'>) => toast.dismiss() },
    ];
    const ringing = await dialog.createToast({ message: 'Ann is calling', duration: 9000, closable: false, extraButtons });
    const notices = [1, 2, 3, 4, 5].map((number) => dialog.createToast({ message: `Post ${number}`, duration: 9000 }));
    const isOpen = async () => Promise.all(notices.map(async (notice) => (await notice).presented));
    // Five notices come on top of the call, and the oldest notice gives way instead of the call,
    // though the call is older still.
    await vi.waitFor(async () => expect(await isOpen()).toEqual([false, true, true, true, true]));
    await userEvent.keyboard('{Escape}');
    // Escape takes the latest notice, number 5, and leaves the call and the other three.
    expect([ringing.presented, await isOpen()]).toEqual([true, [false, true, true, true, false]]);
    for (const notice of notices) await (await notice).dismiss();
    // Now the call is the one toast left, and Escape still doesn't close it.
    await userEvent.keyboard('{Escape}');
    expect(ringing.presented).toBe(true);
    await press('zux-toast', 'Answer');
  });

  it('takes a question back', async () => {
    const asking = new AbortController();
    const { signal } = asking;
    const answer = dialog.confirm({ header: 'DELETE', signal });
    await find('zux-alert');
    asking.abort();
    // The open question is withdrawn with null, and a new one whose signal is already aborted
    // answers null without waiting for the user.
    expect([await answer, await dialog.confirm({ header: 'DELETE', signal })]).toEqual([null, null]);
  });

  it('tells a toast that was chosen from one that went by itself', async () => {
    const chosen = dialog.toast({ message: 'New message', duration: 0 });
    // Presses the toast's own button, whose label falls back to `ZUVEXAVIEW` when the options name
    // none.
    await press('zux-toast', 'ZUVEXAVIEW');
    expect((await chosen)?.data).toBeTruthy();
    expect((await dialog.toast({ message: 'New message', duration: 10 }))?.data).toBeUndefined();
    // The work is already finished when its toast appears.
    const progressEvent = { subscribe: (tell: (percentage: number) => void) => (tell(100), { unsubscribe: () => undefined }) };
    // `subscribe` reports 100 before it has even returned its subscription. The toast must still
    // end, as a progress event sets its duration to 0 and no timer would close it.
    expect((await dialog.toast({ message: 'Sending', progressEvent }))?.data).toBeUndefined();
  });

  it('offers actions as a menu beside their button on the desktop, else as a sheet', async () => {
    const chosen: string[] = [];
    const buttons = ['Edit', 'Share'].map((text) => ({ text, handler: () => chosen.push(text) }));
    const button = app.appendChild(document.createElement('button'));
    // With an anchor and an event the menu opens and there is no promise to await; the choice
    // reaches the caller through the button's handler.
    expect(dialog.actionsheet({ buttons }, button, new MouseEvent('click'))).toBeUndefined();
    await find('zux-ion-modal');
    const menu = document.querySelector('zux-context-menu-dialog')!;
    menu.shadowRoot!.querySelectorAll<HTMLElement>('[role=menuitem]')[1].click();
    await vi.waitFor(() => expect(chosen).toEqual(['Share']));

    // Without the event the same call opens the sheet, which does answer.
    const answer = dialog.actionsheet({ buttons }, button);
    // While the first sheet is on its way, a second request is dropped with null instead of
    // queued.
    expect(await dialog.actionsheet({ buttons }, button)).toBeNull();
    await press('zux-action-sheet', 'Edit');
    // The sheet answers with the chosen button itself as `data`, and its handler has run as well.
    expect([(await answer)?.data, chosen]).toEqual([buttons[0], ['Share', 'Edit']]);
  });
});
