/*
 * Runs modals in a real page, from the call that opens them to the answer that their opener gets.
 * Each test builds an app with a button and a modal controller, opens modals through the
 * presenters or the controller, and then acts as a user would, with keys, taps, drags and swipes.
 * Answers are promises that settle only when a modal closes, so tests keep them and await them
 * after the closing step. Animations are off throughout, and removing the app clears away what a
 * test left open.
 */
import { html, render } from 'lit';
import { page } from 'vitest/browser';
import { registerElements } from '../../element-registry';
import { settled } from '../../testing/mount';
import { swipe } from '../../testing/swipe';
import '../../widgets/slides/zux-ion-slides';
import type { ZuxIonSlides } from '../../widgets/slides/zux-ion-slides';
import '../components/zux-app';
import '../components/zux-ion-scroll';
import { disableAnimations } from '@helpers/timelines';
import { dismissTopModal, presentInTurn, presentModal, showContextMenu } from './presenters';
import './zux-ion-modal';
import type { ZuxIonModal } from './zux-ion-modal';
import './zux-ion-modal-controller';
import type { ZuxIonModalController } from './zux-ion-modal-controller';

let app: HTMLElement;
const controller = (): ZuxIonModalController => document.querySelector('zux-ion-modal-controller')!;
const modals = (): ZuxIonModal[] => [...document.querySelectorAll<ZuxIonModal>('zux-ion-modal')];
const release = (key: string): boolean => document.dispatchEvent(new KeyboardEvent('keyup', { key }));
/**
 * This keydown cannot be cancelled, so dispatchEvent returns true and the keyup follows it.
 */
const press = (key: string): boolean => document.dispatchEvent(new KeyboardEvent('keydown', { key })) && release(key);
/**
 * Counts the modals that are presented, not those that merely exist, and tries again until the
 * number fits, since opening and closing take time.
 */
const isShown = (count: number) => vi.waitFor(() => expect(modals().filter((modal) => modal.presented).length).toBe(count));

async function startPage(layout: 'web' | 'mobile'): Promise<void> {
  app = document.createElement('zux-app');
  app.className = layout;
  document.body.append(app);
  render(
    html`
      <main><button>Open</button></main>
      <zux-ion-modal-controller></zux-ion-modal-controller>
    `,
    app,
  );
  await settled(app);
}

/**
 * Opens a modal and waits until it is presented. The answer comes back inside an object, because
 * an async function that returned the promise itself would wait for it, and so for the modal to
 * close.
 */
async function open(props?: object, cssClass?: string): Promise<{ content: HTMLElement; answer: Promise<unknown> }> {
  const content = document.createElement('section');
  content.innerHTML = '<h2>Filters</h2><input />';
  const answer = presentModal(content, props, cssClass, 'slideYEnterAnimation', 'slideYLeaveAnimation', true);
  await vi.waitFor(() => expect(content.closest<ZuxIonModal>('zux-ion-modal')?.presented).toBe(true));
  return { content, answer };
}

describe('Modals', () => {
  // With animations off, play returns at once, so sizes and places can be measured without waiting
  // for a movement to end.
  beforeEach(() => disableAnimations(true));
  afterEach(() => {
    app.remove();
    disableAnimations(false);
  });

  it('fills the window and gets its own size back', async () => {
    await startPage('web');
    const { content, answer } = await open({ width: 300, height: 'small' });
    const modal = content.closest<ZuxIonModal>('zux-ion-modal')!;
    const size = () => [modal.dialogElement!.offsetWidth, modal.dialogElement!.offsetHeight];
    // The height 'small' is min(20rem, 100% - 7rem) and so depends on the window. That is why the
    // size is measured here and compared later, not written down as a number.
    const own = size();
    modal.setFullscreen(true);
    await modal.updateComplete;
    expect(size()).toEqual([innerWidth, innerHeight]);
    modal.setFullscreen(false);
    await modal.updateComplete;
    expect(size()).toEqual(own);
    await dismissTopModal(undefined, content);
    await answer;
  });

  it('answers its opener, holds the focus meanwhile and gives it back', async () => {
    await startPage('web');
    const opener = app.querySelector('button')!;
    opener.focus();
    const { content, answer } = await open();
    const box = content.closest<HTMLElement>('.modal-wrapper')!;
    // No title was given, so the name 'Filters' comes from the heading in the content. The page
    // behind is inert while the modal is open.
    expect([document.activeElement, box.ariaLabel, app.querySelector('main')!.inert]).toEqual([box, 'Filters', true]);
    // Pressing beside the modal moves the focus to what lies around it.
    app.tabIndex = -1;
    // Without a tabIndex the app could not take the focus, and this call would change nothing.
    app.focus();
    await dismissTopModal('chosen', content);
    // A modal that is closed on purpose reports overlayDismiss as false and hands over the data.
    expect(await answer).toEqual({ data: 'chosen', overlayDismiss: false });
    expect([document.activeElement, app.querySelector('main')!.inert, modals().length]).toEqual([opener, false, 0]);
  });

  it('gives the focus back to where it all began when a dialog outlives the one that opened it', async () => {
    await startPage('web');
    const opener = app.querySelector('button')!;
    opener.focus();
    const first = await open();
    first.content.querySelector('input')!.focus();
    // This modal is opened from the input inside the first one. When it closes, that input has
    // gone with its modal, so the focus has to go further back, to the button.
    const second = await open();
    await dismissTopModal(undefined, first.content);
    await dismissTopModal(undefined, second.content);
    expect(document.activeElement).toBe(opener);
  });

  it('leaves the focus to a field that takes it before the content shows', async () => {
    await startPage('web');
    const content = document.createElement('section');
    const field = content.appendChild(document.createElement('input'));
    // attachContent reads updateComplete right after it has appended the content. The getter uses
    // that moment to focus the field, before the modal is shown; the modal must then not draw the
    // focus to its own box.
    Object.defineProperty(content, 'updateComplete', { get: () => field.focus() });
    void presentModal(content);
    await isShown(1);
    expect(document.activeElement).toBe(field);
  });

  it('closes the topmost by Escape and by a press beside it, unless its content keeps it', async () => {
    await startPage('web');
    const first = await open(undefined, 'no-esc-close');
    const second = await open();
    let answer = (): void => undefined;
    // Each call stores the resolver of a new promise in answer, so the question whether the modal
    // may close stays open until the test calls answer.
    const refuse = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
    Object.assign(second.content, { beforeDismiss: refuse });
    press('Escape');
    press('Escape');
    // The second Escape comes while the first is still undecided. It neither asks the content
    // again nor goes on to the modal below.
    expect([refuse.mock.calls.length, modals().length]).toEqual([1, 2]);
    answer();

    Object.assign(second.content, { beforeDismiss: undefined });
    press('Escape');
    await isShown(1);
    // The modal that is left was opened with 'no-esc-close', so Escape has to leave it open.
    press('Escape');
    await Promise.resolve();
    expect(modals().length).toBe(1);

    // Selecting text and releasing the mouse beside the modal is no press there.
    const backdrop = modals()[0].querySelector('.overlay')!;
    // Only a press that both begins and ends on the backdrop closes the modal. Here it begins in
    // the content, so the click that follows on the backdrop does not count.
    first.content.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    backdrop.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    expect(modals()[0].presented).toBe(true);
    backdrop.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    backdrop.dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // The role tells the opener that the backdrop was pressed, which an answer from
    // dismissTopModal does not contain.
    expect(await first.answer).toEqual({ role: 'backdrop', overlayDismiss: false });
  });

  it('leaves the Escape key to a list or tip inside that takes it', async () => {
    await startPage('web');
    const { content } = await open();
    const input = content.querySelector('input')!;
    // Swallows the keydown as an open list would. The keyup still reaches the document, so a keyup
    // alone must not close the modal.
    const take = (event: Event): void => {
      event.preventDefault();
      event.stopPropagation();
    };
    input.addEventListener('keydown', take, { once: true });
    // The listener works once: the first Escape is taken and one modal stays, the second gets
    // through and none is left.
    for (const count of [1, 0]) {
      input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
      release('Escape');
      await isShown(count);
    }
  });

  it('answers its opener when the page around it is taken away', async () => {
    await startPage('web');
    const { answer } = await open();
    app.remove();
    // Nobody chose to close this modal, so overlayDismiss is true and there is no data.
    expect(await answer).toEqual({ overlayDismiss: true });
  });

  it('lets go who no longer waits for content that does not come', async () => {
    // The loader of this element never settles, so presentModal keeps waiting and the page shows
    // its loading sign.
    registerElements({ 'slow-page': () => new Promise(() => undefined) });
    await startPage('web');
    const { content } = await open();
    const answer = presentModal('slow-page');
    await vi.waitFor(() => expect(app.querySelector('zux-loader')).toBeTruthy());
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));
    release('Escape');
    expect(await answer).toEqual({ overlayDismiss: true });
    // Escape gives up only the modal that was still loading; the one opened before stays in the
    // page.
    expect([modals().length, content.isConnected]).toEqual([1, true]);
  });

  it('opens once what was asked for twice, however long the second tap has to wait', async () => {
    await startPage('web');
    const ask = () => presentInTurn(() => presentModal('section', { title: 'Add a row' }));
    // Both calls are made before any dialog shows, as with a quick double tap, so the second has
    // to wait its turn.
    const answers = [ask(), ask()];
    await isShown(1);
    // People use the dialog as soon as they see it.
    window.dispatchEvent(new PointerEvent('pointerdown'));
    // The second request ends without having opened anything, while the first dialog is still
    // open.
    expect(await answers[1]).toEqual({ overlayDismiss: true });
    await modals()[0].dismiss('saved');
    // No modal is left after the first one closes, so the second request did not open late either.
    expect([(await answers[0]).data, modals().length]).toEqual(['saved', 0]);
  });

  it('opens one at a time, and the next one after one that failed', async () => {
    await startPage('web');
    // Not awaited on purpose: the next request must arrive while this modal is still opening, and
    // it is answered with null.
    const opening = open();
    expect(await presentModal(document.createElement('p'))).toBeNull();
    await (await opening).content.closest<ZuxIonModal>('zux-ion-modal')!.dismiss();
    // The object is neither a tag nor an element, and no delegate is given, so attachContent
    // throws. The half-made modal has to go, and open below must still succeed, or one failure
    // would block later modals.
    await expect(presentModal({ not: 'an element' })).rejects.toThrow('framework delegate is missing');
    expect(modals().length).toBe(0);
    await open();
  });

  it('takes the second tap of a double one for no wish to leave, however late it hears of it', async () => {
    await startPage('web');
    const { answer } = await open();
    const opened = performance.now();
    const [modal] = modals();
    const tap = (target: Element, timeStamp: number): boolean => {
      const click = new MouseEvent('click', { bubbles: true, cancelable: true, detail: 2 });
      // The timeStamp of an event is read-only, so it is defined on the instance. That lets a tap
      // claim an earlier moment than the one at which it arrives, as on a busy page.
      Object.defineProperty(click, 'timeStamp', { value: timeStamp });
      target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
      return target.dispatchEvent(click);
    };
    const backdrop = modal.querySelector('.overlay')!;
    const button = app.querySelector('button')!;
    tap(button, opened);
    await new Promise((resolve) => setTimeout(resolve, 600));
    // The tap arrives more than 600 ms after the opening but is stamped only 100 ms after it. The
    // stamp decides, so the modal stays.
    tap(backdrop, opened + 100);
    expect(modal.presented).toBe(true);
    const left = performance.now();
    tap(backdrop, left);
    await answer;
    // The second click of a double click must not reach what lies below, so the test waits.
    await new Promise((resolve) => setTimeout(resolve, 400));
    // A click stamped 100 ms after the closing tap is cancelled, so dispatchEvent returns false.
    // One stamped 600 ms after it goes through.
    expect([tap(button, left + 100), tap(button, left + 600)]).toEqual([false, true]);
  });

  it('opens one menu for a double click, which closes once', async () => {
    await startPage('web');
    const told: string[] = [];
    const options = {
      multipleSelection: false,
      contentButtons: [{ text: 'Edit' }],
      hostElement: app.querySelector('button')!,
      contextMenuOpened: { emit: () => told.push('opened') },
      contextMenuClosed: { emit: () => told.push('closed') },
    };
    // Both calls start before the first menu is there. Each promise settles, but only one menu
    // opens, and the events are told once.
    const answers = [showContextMenu(new MouseEvent('click'), options), showContextMenu(new MouseEvent('click'), options)];
    await isShown(1);
    expect(told).toEqual(['opened']);
    await controller().dismiss();
    await Promise.all(answers);
    expect(told).toEqual(['opened', 'closed']);
  });

  // The way is a share of the window's height, negative upwards, and the sheet starts with its top
  // at 0.5. Moved by -0.2 it is let go at 0.3 and falls back; by -0.3, at 0.2, it fills the
  // screen. Downwards, 0.7 returns to half and 0.8 closes. An empty mode stands for closed.
  it.each([
    ['up a little: back to half', -0.2, 0.5, 'half'],
    ['nearly to the top: the whole screen', -0.3, 1, 'fullscreen'],
    ['down a little: back to half', 0.2, 0.5, 'half'],
    ['far down: closed', 0.3, 0, ''],
  ])('drags a half sheet %s', async (_, way, share, mode) => {
    await startPage('mobile');
    const { answer } = await open({ half: true });
    const [modal] = modals();
    const height = window.innerHeight;
    const handle = modal.querySelector('.sheet-handle')!;
    const drag = (type: string, y: number) =>
      handle.dispatchEvent(new PointerEvent(type, { pointerId: 1, isPrimary: true, bubbles: true, clientY: height / 2 + y }));
    // Events made by a script have no active pointer, so the real method would throw.
    handle.setPointerCapture = () => undefined;
    drag('pointerdown', 0);
    // The first move goes half the way, to check that the sheet follows the finger before it is
    // released. For -0.3 its top is then at 0.35 of the height.
    drag('pointermove', (way / 2) * height);
    expect(modal.dialogElement!.offsetTop).toBeCloseTo((0.5 + way / 2) * height, 0);
    drag('pointerup', way * height);
    if (!mode) return expect(await answer).toEqual({ overlayDismiss: true });
    await vi.waitFor(() => expect(modal.classList.contains(mode)).toBe(true));
    expect(modal.dialogElement!.offsetHeight).toBeCloseTo(share * height, 0);
  });

  it('lets a finger pull a half sheet up', async () => {
    await startPage('mobile');
    await open({ half: true });
    const [modal] = modals();
    await swipe(modal, [0.5, 0.52], [0.5, 0.1]);
    await vi.waitFor(() => expect(modal.classList.contains('fullscreen')).toBe(true));
  });

  it('lets a finger push a page away to the right', async () => {
    await startPage('mobile');
    const content = document.createElement('zux-ion-scroll');
    // The content is taller than the screen and can scroll, so the swipe, which also drifts down a
    // little, must still be taken as one to the right.
    content.innerHTML = '<div style="height:200vh"></div>';
    const modal = await controller().create({ component: content, swipeRightToClose: true });
    await modal.present();
    // The answer is asked for before the swipe, and unlike a sheet dragged down, this modal
    // reports overlayDismiss as false.
    const answer = modal.onDidDismiss();
    await swipe(modal, [0.2, 0.5], [0.9, 0.52]);
    expect(await answer).toEqual({ overlayDismiss: false });
  });

  it('shows beside slides the arrows that lead on, however these are turned', async () => {
    await startPage('web');
    const slides = document.createElement('zux-ion-slides') as ZuxIonSlides;
    slides.append(document.createElement('zux-ion-slide'), document.createElement('zux-ion-slide'));
    const modal = await controller().create({ component: slides, navigable: true });
    await modal.present();
    const arrows = () => Array.from(modal.querySelectorAll<HTMLElement>('.arrow-container'), ({ style }) => style.opacity);
    // On the first of two slides only the right arrow leads on. Moving the slides directly, not by
    // an arrow, must turn this round as well.
    await vi.waitFor(() => expect(arrows()).toEqual(['0', '1']));
    await slides.slideNext();
    await vi.waitFor(() => expect(arrows()).toEqual(['1', '0']));
  });

  it('gives a half sheet its half of a phone that is turned', async () => {
    // Kept before the test resizes the window, to restore it at the end; otherwise later tests
    // would measure a window of 300 by 600.
    const { innerWidth, innerHeight } = window;
    await startPage('mobile');
    await open({ half: true });
    const box = modals()[0].dialogElement!;
    await page.viewport(640, 400);
    // Half of the new height of 400 is 200. The sheet must work out its place again when the
    // window changes, in its full size too, as the step to 600 shows.
    await vi.waitFor(() => expect([box.offsetTop, box.offsetHeight]).toEqual([200, 200]));
    const handle = box.querySelector<HTMLElement>('.sheet-handle button')!;
    handle.click();
    await vi.waitFor(() => expect(box.offsetTop).toBe(0));
    await page.viewport(300, 600);
    await vi.waitFor(() => expect(box.offsetHeight).toBe(600));
    handle.click();
    await vi.waitFor(() => expect([box.offsetTop, box.offsetHeight]).toEqual([300, 300]));
    await page.viewport(innerWidth, innerHeight);
  });

  it('orders overlays by ids of one counter, which pinned ones leave alone', async () => {
    await startPage('web');
    // Creating a modal without presenting it reveals where the counter stands, so the ids below
    // can be written relative to it.
    const next = (await controller().create({ component: 'p' })).overlayId + 1;
    const ids = [];
    // The pinned id next + 50 leaves the counter alone, so the second modal gets next + 0. The
    // unpinned next + 10 moves it on, and the last one gets next + 11.
    for (const options of [{ overlayId: next + 50, pinned: true }, {}, { overlayId: next + 10 }, {}]) {
      const modal = await controller().create({ component: 'p', ...options });
      await modal.present();
      ids.push(modal.overlayId - next);
    }
    expect(ids).toEqual([50, 0, 10, 11]);
    // Without an id the topmost unpinned modal closes, which is next + 11, although the pinned
    // next + 50 lies higher. The call after it closes exactly the modal with the id next.
    await controller().dismiss();
    await controller().dismiss(undefined, undefined, next);
    expect([...(await controller().getOpened()).keys()]).toEqual([next + 50, next + 10]);
    // The new id comes first, the old one second. The modal rises above the pinned one and becomes
    // the top.
    await controller().updateOverlayId(next + 99, next + 10);
    expect((await controller().getTop())?.overlayId).toBe(next + 99);
    await controller().dismiss(undefined, undefined, -2);
    expect((await controller().getTop())?.overlayId).toBe(next + 50);
    await controller().updateOverlayId(next + 12, next + 50);
    // A modal that is given a new id also sets the counter: after next + 12 comes next + 13,
    // although next + 99 was in use before.
    expect((await controller().create({ component: 'p' })).overlayId).toBe(next + 13);
  });

  it('closes nothing else when the modal that is to close has gone', async () => {
    await startPage('web');
    const [below, gone] = [await open(), await open()];
    await dismissTopModal(undefined, gone.content);
    // This content has already left the page. The call must end without effect and not fall back
    // to the topmost modal, which is now the one below.
    await dismissTopModal(undefined, gone.content);
    await isShown(1);
    await dismissTopModal(undefined, below.content);
  });
});
