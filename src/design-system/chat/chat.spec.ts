/*
 * Tests the grouping of messages, the single bubble and the scrolling of a whole conversation. The
 * grouping is checked as a plain function; the others are mounted and read through their shadow
 * roots. Messages come from one small factory, which gives Ann's by default and takes overrides,
 * such as `own` for the user's. The scroll tests need real layout and real time, so they wait for
 * positions instead of faking the clock.
 */
import { html } from 'lit';
import { disableAnimations } from '@helpers/timelines';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxIonContent } from '../widgets/zux-ion-content';
import type { ChatMessageDisplay } from './chat-message-display';
import { placesInRuns } from './message-runs';
import { holdFocus, releaseFocus } from '../foundation/overlays/overlay-focus';
import './zux-chat';
import type { ZuxChat } from './zux-chat';
import './zux-chat-message';
import type { ZuxChatMessage } from './zux-chat-message';

/**
 * The markup in the last name is deliberate: a test expects to read it as plain text.
 */
const ann = { _id: 'ann', firstName: 'Ann', lastName: '<i>Lee</i>' };

/** A message for each minute after nine. */
const message = (at: number, more: Partial<ChatMessageDisplay> = {}): ChatMessageDisplay => {
  // Minutes above 59 roll over into the hours, so 100 is 10:40. Four zeros after the milliseconds
  // make the time token, in the units that `dateOfToken` divides by 10,000.
  const time = new Date(2030, 0, 1, 9, at);
  return {
    content: `Said at ${at}`,
    type: 'text',
    time,
    timetoken: `${time.getTime()}0000`,
    author: ann,
    sender_id: 'ann',
    ...more,
  };
};
/**
 * Both the side and the sender change, since drawing goes by `isAlternate` and runs need another
 * sender.
 */
const own = { isAlternate: true, sender_id: 'me', author: { _id: 'me' } };

beforeEach(() => disableAnimations(true));
afterEach(() => {
  unmountAll();
  disableAnimations(false);
});

it('Puts together what one person says in one go', () => {
  const notice = message(3, { type: 'notification' });
  // Minutes 0 and 4 form one run. Minute 9 comes five minutes after the last and stands alone, as
  // does the notice, although Ann is its sender too. It also keeps minute 12 from joining anything
  // before it.
  const messages = [message(0), message(4), message(9), message(10, own), message(11, own), notice, message(12)];
  // Writes `[` for the first of a run, `]` for the last, both for a single message, and `-` for
  // one in the middle.
  const runs = placesInRuns(messages).map(({ isFirst, isLast }) => (isFirst ? '[' : '') + (isLast ? ']' : '') || '-');
  expect(runs).toEqual(['[', ']', '[]', '[', ']', '[]', '[]']);
});

describe('A message', () => {
  const draw = (properties: Partial<ZuxChatMessage>) =>
    mount<ZuxChatMessage>(html`
      <zux-chat-message
        .message=${properties.message}
        .hasStatus=${true}
        .isGroup=${true}
        .isFirst=${true}
        .receivedByOthers=${properties.receivedByOthers ?? false}
      ></zux-chat-message>
    `);
  const find = (element: Element, selector: string) => element.shadowRoot!.querySelector<HTMLElement>(selector);

  it('shows what was typed as it was typed, and markup in a name as text', async () => {
    // The content is markup, so its entities must come out as characters, while the `onerror`
    // attribute must not survive.
    const bubble = await draw({ message: message(1, { content: 'stock&lt;min, Q &amp; A <img src=x onerror=alert(1)>' }) });
    const words = find(bubble, 'zux-text')!.shadowRoot!.querySelector('span')!;
    await vi.waitFor(() => expect(words.textContent).toContain('stock<min, Q & A'));
    expect(words.querySelector('[onerror]')).toBeNull();
    expect(find(bubble, '.name')!.textContent).toBe('Ann <i>Lee</i>');
  });

  it.each<[string, Partial<ChatMessageDisplay>, boolean, string | undefined]>([
    ['waits', { ...own, options: { sentButNotPropagated: true } }, false, 'tick stable'],
    ['was sent', own, false, 'double-tick stable'],
    ['was read by all', own, true, 'double-tick app-color'],
    ['was refused', { ...own, options: { hasFailed: true } }, false, 'alert '],
    ['is by somebody else', {}, true, undefined],
    ['tells what happened', { ...own, type: 'notification' }, true, undefined],
  ])('that %s has its sign', async (_, more, receivedByOthers, expected) => {
    const bubble = await draw({ message: message(1, more), receivedByOthers });
    const icon = find(bubble, '.status-container zux-icon');
    // Joins name and colour; an icon without a colour leaves a space at the end, hence `alert ` in
    // the table.
    expect(icon ? `${icon.getAttribute('name')} ${icon.getAttribute('color') ?? ''}` : undefined).toBe(expected);
  });

  it('opens its call, but not while messages are chosen', async () => {
    const joined = vi.fn();
    // `readonly` is false while messages are chosen. Both bubbles report to the same mock, so a
    // single call in all means that the second press did nothing.
    for (const readonly of [true, false]) {
      const bubble = await draw({ message: message(1, { type: 'videocall', content: 'call', readonly }) });
      bubble.addEventListener('conferenceMessageClicked', joined);
      find(bubble, '.other-message')!.click();
    }
    expect(joined).toHaveBeenCalledTimes(1);
  });

  it('that is held tells it once, and not when the finger moves', async () => {
    const bubble = await draw({ message: message(1) });
    const held = vi.fn();
    bubble.addEventListener('presshold', held);
    const finger = (type: string, clientY = 0) =>
      find(bubble, '.message-content')!.dispatchEvent(new PointerEvent(type, { clientY, bubbles: true }));
    // Faked only after the mount, so that drawing the bubble runs on real time.
    vi.useFakeTimers();
    finger('pointerdown');
    // A move of 30 pixels ends the hold, so 1500 milliseconds with the finger down bring no event.
    finger('pointermove', 30);
    vi.advanceTimersByTime(1500);
    finger('pointerup', 30);
    finger('pointerdown');
    // The second press stays still: nothing yet after 999 milliseconds, then one event by 2999,
    // and no repeat while the finger remains down.
    vi.advanceTimersByTime(999);
    expect(held).not.toHaveBeenCalled();
    vi.advanceTimersByTime(2000);
    finger('pointerup');
    vi.useRealTimers();
    expect(held).toHaveBeenCalledOnce();
    // What has opened under the finger is pressed by the next touch, not by this one.
    const pressed = vi.fn();
    // The button lies outside the bubble, so this also checks that the click after a hold is held
    // back elsewhere on the page.
    const menu = document.body.appendChild(document.createElement('button'));
    menu.addEventListener('click', pressed);
    menu.click();
    expect(pressed).not.toHaveBeenCalled();
    // A new press ends that, and the same button then gets its click.
    menu.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    menu.click();
    menu.remove();
    expect(pressed).toHaveBeenCalledOnce();
  });
});

describe('A conversation', () => {
  // Opens a conversation too tall for its 400 pixels and waits until it has scrolled to its end.
  // Its messages begin at minute 100, which leaves the lower minutes free for older ones.
  const open = async (count: number) => {
    const chat = await mount<ZuxChat>(html`
      <zux-chat style="height:400px" .messages=${Array.from({ length: count }, (_, at) => message(at + 100))}></zux-chat>
    `);
    const scroll = (await chat.shadowRoot!.querySelector<ZuxIonContent>('zux-ion-content')!.getScrollElement())!;
    // Pixels between the view and the end of the list, rounded because `scrollTop` can be a
    // fraction.
    const fromEnd = () => Math.round(scroll.scrollHeight - scroll.clientHeight - scroll.scrollTop);
    await vi.waitFor(() => expect([scroll.scrollHeight > 600, fromEnd()]).toEqual([true, 0]));
    const add = async (...messages: ChatMessageDisplay[]) => {
      // A new array, because Lit by default compares properties by identity and would miss a
      // `push`.
      chat.messages = [...chat.messages, ...messages];
      await settled(chat);
    };
    return { chat, scroll, fromEnd, add };
  };

  it('stays at its end while others write, and with whoever reads what was said before', async () => {
    const { chat, scroll, fromEnd, add } = await open(30);
    const seen = vi.fn();
    chat.addEventListener('chatFocused', seen);
    await add(message(200));
    await vi.waitFor(() => expect([fromEnd(), seen.mock.calls.length > 0]).toEqual([0, true]));
    scroll.scrollTop = 200;
    await vi.waitFor(() => expect(fromEnd()).toBeGreaterThan(100));
    // Lets the effects of scrolling run out, so that after `mockClear` a call can only come from
    // what follows.
    await new Promise((resolve) => setTimeout(resolve, 200));
    seen.mockClear();
    await add(message(201));
    // The typing sign adds to the list as well, and must not move the reader either.
    chat.usersTyping = new Map([['ann', ann]]);
    await settled(chat);
    expect([scroll.scrollTop, seen.mock.calls.length]).toEqual([200, 0]);
    // The user's own message brings the view to the end, even from further up.
    await add(message(202, own));
    await vi.waitFor(() => expect(fromEnd()).toBe(0));
  });

  it('is not read behind a dialog, but as soon as that closes', async () => {
    const { chat, fromEnd, add } = await open(30);
    await vi.waitFor(() => expect(fromEnd()).toBe(0));
    // A bare element with the two members that `holdFocus` is given here in place of a real
    // dialog.
    const dialog = Object.assign(document.createElement('div'), { overlayId: 1, focusTarget: () => null });
    document.body.append(dialog);
    holdFocus(dialog);
    const seen = vi.fn();
    chat.addEventListener('chatFocused', seen);
    await add(message(200));
    // That an event does not come can only be shown by waiting for a while.
    await new Promise((resolve) => setTimeout(resolve, 200));
    expect(seen).not.toHaveBeenCalled();
    releaseFocus(dialog);
    // There is no wait in between, so the event has to come during `releaseFocus` itself.
    expect(seen).toHaveBeenCalled();
    dialog.remove();
  });

  it('stays at its end when what was said last grows late, as by the page behind its link', async () => {
    const { chat, scroll, fromEnd } = await open(30);
    const last = chat.shadowRoot!.querySelector<HTMLElement>('zux-chat-message:last-of-type')!;
    // Makes the list 96 pixels taller without any change to `messages`.
    last.style.marginBottom = '96px';
    // When the view moves to its end, its scroll event arrives before the change of its size is reported.
    chat.shadowRoot!.querySelector('zux-ion-content')!.dispatchEvent(new CustomEvent('ionScroll'));
    // Read at once, before the chat can react to the new size; this proves that there is a gap to
    // close.
    expect(fromEnd()).toBe(96);
    await vi.waitFor(() => expect(fromEnd()).toBe(0));
    // Now the reader has moved away by 200 pixels. Taking back the 96 leaves about 104, so a
    // result above 50 shows that the view wasn't pulled to the end.
    scroll.scrollTop -= 200;
    await new Promise((resolve) => setTimeout(resolve, 200));
    last.style.marginBottom = '0';
    await new Promise((resolve) => setTimeout(resolve, 100));
    expect(fromEnd()).toBeGreaterThan(50);
  });

  it('keeps its place while older messages come above it, which it asks for once', async () => {
    const { chat, scroll, fromEnd } = await open(30);
    const asked = vi.fn();
    chat.addEventListener('loadMoreClicked', asked);
    scroll.scrollTop = 0;
    await vi.waitFor(() => expect(asked).toHaveBeenCalledOnce());
    // What is added above changes `scrollTop` but not the distance from the end, so that distance
    // marks the reader's place.
    const before = fromEnd();
    chat.onLoadMoreCompleted(false);
    // Minutes 0 to 19 go in front, before the 30 messages that begin at minute 100.
    chat.messages = [...Array.from({ length: 20 }, (_, at) => message(at)), ...chat.messages];
    await settled(chat);
    // `scrollTop` must grow by the height of the new messages, while the distance from the end may
    // differ by less than 40 pixels.
    await vi.waitFor(() => expect([scroll.scrollTop > 300, Math.abs(fromEnd() - before) < 40]).toEqual([true, true]));
    expect(asked).toHaveBeenCalledOnce();
  });
});
