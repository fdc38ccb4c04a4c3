/*
 * Tests a handful of small components in a real browser: progress bar, change indicator,
 * collapsible section, mention tag, toast and zoom. Each test mounts a component, changes its
 * properties or sends it input, waits until it has settled and then reads the shadow DOM or the
 * events it sent. Animations are switched off around the tests, and the one about the moving bar
 * turns them on for itself. The cleanup after each test removes the mounted elements and sets the
 * animations back.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { mount, settled, unmountAll } from '../../testing/mount';
import { swipe } from '../../testing/swipe';
import { disableAnimations } from '@helpers/timelines';
import { translateKey } from '@helpers/texts';
import './zux-collapsible';
import './zux-display-increment';
import './zux-empty-state';
import './zux-mention-tag';
import './zux-progress-bar';
import type { ZuxProgressBar } from './zux-progress-bar';
import './zux-toast';
import type { ZuxToast } from './zux-toast';
import './zux-zoom';

/**
 * Gives an empty string both for a missing element and for one without text, so an expected ''
 * does not prove that the element is there.
 */
const textOf = (element: Element, selector: string): string =>
  element.shadowRoot!.querySelector(selector)?.textContent?.trim() ?? '';

describe('Small widgets', () => {
  beforeEach(() => disableAnimations(true));
  afterEach(() => {
    unmountAll();
    disableAnimations(false);
  });

  // Each row holds the properties, the text and the length of the line. The two are checked apart
  // because they differ: 33.333 is rounded to 33.3% in the text but not in the length, and 140 is
  // written in full while the line stops at 100%. 14 of 20 points gives 70%, and step 3 of 5 gives
  // 60%.
  it.each([
    [{ progressValue: 33.333, numberDecimalAfterComaProgressValue: 1 }, '33.3%', '33.333%'],
    [{ progressValue: 14, maxValue: 20, progressUnit: 'points' }, `14 ${translateKey('POINTUNIT')}`, '70%'],
    [{ currentStep: 3, maxStep: 5, progressUnit: 'step' }, '3/5', '60%'],
    [{ progressValue: 140, progressUnit: 'none' }, '140', '100%'],
    [{ allowNonAvailableValue: true }, '-', '0%'],
    [{}, '0%', '0%'],
  ])('shows the progress %o as %s', async (properties, text, length) => {
    const bar = await mount<ZuxProgressBar>(html`
      <zux-progress-bar></zux-progress-bar>
    `);
    // Set after mounting, so the bar has to react to a change and not only draw its first values.
    Object.assign(bar, properties);
    await settled(bar);
    const line = bar.shadowRoot!.querySelector('line.progress')!;
    expect([textOf(bar, '#primaryValue'), line.getAttribute('x2')]).toEqual([text, length]);
  });

  it('moves a bar to its new value and tells whole numbers on the way', async () => {
    disableAnimations(false);
    const seen: number[] = [];
    let finished = 0;
    const bar = await mount<ZuxProgressBar>(html`
      <zux-progress-bar
        shape="circle"
        listenToProgress
        listenToCompleteProgress
        .progressAnimationDuration=${0.1}
        @progressUpdate=${({ detail }: CustomEvent<number>) => seen.push(detail)}
        @progressFinished=${() => finished++}
      ></zux-progress-bar>
    `);
    // The first run, right after mounting, also reports its end. Waiting for it keeps it from
    // being counted as the end of the next one.
    await vi.waitFor(() => expect(finished).toBe(1));
    seen.length = 0;
    // Long enough for several steps on a busy machine.
    bar.progressAnimationDuration = 0.6;
    bar.progressValue = 80;
    await vi.waitFor(() => expect(finished).toBe(2));
    // Each value must be whole and no smaller than the one before it. The first has no predecessor
    // and is compared with 0.
    expect(seen.every((value, index) => Number.isInteger(value) && value >= (seen[index - 1] ?? 0))).toBe(true);
    // Starting at 0, ending at 80 and having more than two values shows that the bar really went
    // through steps and did not jump.
    expect([seen[0], seen.at(-1), seen.length > 2]).toEqual([0, 80, true]);

    // A new colour during the run must not end it early, so the count is still 2 and reaches 3
    // only when 90 is arrived at. A new colour afterwards must not report an end again.
    bar.progressValue = 90;
    await settled(bar);
    bar.progressValueColor = 'success';
    await settled(bar);
    expect(finished).toBe(2);
    await vi.waitFor(() => expect(finished).toBe(3));
    bar.progressValueColor = 'danger';
    await settled(bar);
    expect(finished).toBe(3);

    // A list may move the bar to another place while it is animated.
    bar.progressValue = 20;
    await settled(bar);
    // Appending an element that is already in the document moves it, which disconnects and
    // reconnects it in the middle of its run. The bar must still arrive at 20% and report that
    // once.
    bar.parentElement!.append(bar);
    await vi.waitFor(() => expect([textOf(bar, '#primaryValue'), finished]).toEqual(['20%', 4]));
  });

  // The sign shows in the colour and not in the amount: -3.456 is 'danger' with 3.46. Amounts have
  // two decimals, with 0.125 rounded up to 0.13. No change at all gives an empty text.
  it.each([
    [0, 'danger', ''],
    [-3.456, 'danger', '3.46'],
    [0.125, 'success', '0.13'],
  ])('shows a change of %d', async (changeValue, color, amount) => {
    const increment = await mount(html`
      <zux-display-increment .changeValue=${changeValue}></zux-display-increment>
    `);
    expect([increment.shadowRoot!.querySelector('zux-icon')!.getAttribute('color'), textOf(increment, 'div')]).toEqual([
      color,
      amount,
    ]);
  });

  it('opens and closes a section, and tells it', async () => {
    const seen: boolean[] = [];
    const section = await mount(html`
      <zux-collapsible
        header="Details"
        .collapsed=${false}
        @contentShown=${({ detail }: CustomEvent<boolean>) => seen.push(detail)}
      >
        <p>Text</p>
      </zux-collapsible>
    `);
    const text = section.querySelector('p')!;
    // Visibility is noted before the first click and after each of two, which gives three states
    // but two events: the section does not announce how it starts.
    const states = [text.checkVisibility()];
    for (const _ of [1, 2]) {
      section.shadowRoot!.querySelector('button')!.click();
      await settled(section);
      states.push(text.checkVisibility());
    }
    expect([states, seen]).toEqual([
      [true, false, true],
      [false, true],
    ]);
  });

  it('opens links of the web and of the app, nothing else', async () => {
    // Replaced so that no window opens, while the addresses are still recorded.
    const open = vi.spyOn(window, 'open').mockReturnValue(null);
    const posted: unknown[] = [];
    const listen = ({ data }: MessageEvent): unknown => posted.push(data);
    window.addEventListener('message', listen);
    const own = `${location.origin}/?mode=mission&id=1`;
    // One address per case: a script, which must not be opened, a foreign page, which goes to
    // `window.open`, and one of the app itself, which is posted as a message instead.
    for (const address of ['javascript:alert(1)', 'https://example.org/a', own]) {
      (
        await mount(html`
          <zux-mention-tag data-url=${address}>Link</zux-mention-tag>
        `)
      ).click();
    }
    // Messages are delivered later than the click, so the test has to wait before it looks. Other
    // messages may arrive as well, hence the search for one that fits.
    await vi.waitFor(() => expect(posted).toContainEqual([{ value: own }]));
    expect(open.mock.calls.map(([address]) => address)).toEqual(['https://example.org/a']);
    window.removeEventListener('message', listen);
    open.mockRestore();
  });

  it('lets the keyboard answer a toast that has no button', async () => {
    const toast = await mount<ZuxToast>(html`
      <zux-toast message="A message from Ann" closable></zux-toast>
    `);
    await toast.present();
    // Asked for before the key is pressed, so the dismissal cannot be missed. Enter on the focused
    // toast must answer with `data: true`.
    const answer = toast.onDidDismiss();
    await userEvent.tab();
    await userEvent.keyboard('{Enter}');
    expect(await answer).toMatchObject({ data: true });
  });

  it('moves a zoomed picture only while the mouse is pressed, also when it is released outside', async () => {
    const zoom = await mount(html`
      <zux-zoom style="width:100px"><div style="height:100px"></div></zux-zoom>
    `);
    // Passes `buttons` with each move, as a mouse does: 1 while the main button is held, 0 once it
    // is released.
    const tell = (type: string, clientX: number, buttons: number) =>
      zoom.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX, buttons }));
    // `e` is the horizontal shift of the matrix, in pixels.
    const left = () => new DOMMatrix(getComputedStyle(zoom.shadowRoot!.querySelector('.content')!).transform).e;
    const start = zoom.getBoundingClientRect().left;
    zoom.dispatchEvent(new MouseEvent('dblclick', { clientX: start + 50 }));
    tell('pointerdown', 50, 1);
    tell('pointermove', 60, 1);
    // A double click in the middle of the 100px box leaves the picture at -50, and the drag from
    // 50 to 60 adds 10.
    expect(left()).toBe(-40);
    // No `pointerup` is sent, as when the button is released outside. The moves without a pressed
    // button must leave the picture at -40.
    tell('pointermove', 20, 0);
    tell('pointermove', 10, 0);
    expect(left()).toBe(-40);
  });

  it('moves a zoomed picture under a finger', async () => {
    const zoom = await mount(html`
      <zux-zoom style="width:100px"><div style="height:100px"></div></zux-zoom>
    `);
    const { left, top } = zoom.getBoundingClientRect();
    zoom.dispatchEvent(new MouseEvent('dblclick', { clientX: left + 50, clientY: top + 50 }));
    // From the middle to 20% across and 90% down is -30px and +40px in a box of 100px. Added to
    // the -50 that the double click leaves in both directions, this gives -80 and -10.
    await swipe(zoom, [0.5, 0.5], [0.2, 0.9]);
    const { e, f } = new DOMMatrix(getComputedStyle(zoom.shadowRoot!.querySelector('.content')!).transform);
    expect([Math.round(e), Math.round(f)]).toEqual([-80, -10]);
  });
});
