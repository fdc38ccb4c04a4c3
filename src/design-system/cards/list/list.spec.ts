/*
 * Mounts real `zux-card-list` elements and checks what their shadow roots show and how they answer
 * to clicks and touches. The `row` helper builds one card from an entry, its classes and a layout,
 * and returns two query functions bound to that card. Both read the shadow root anew at each call,
 * so they also see later renders. Tests that replace the entry wait for `settled` before they go
 * on, and content that may come late is polled with `vi.waitFor`. `unmountAll` clears the page
 * after each test.
 */
import { html } from 'lit';
import '../../foundation/overlays/zux-ion-toast-controller';
import { mount, settled, unmountAll } from '../../testing/mount';
import type { CardEntry } from '../card-entry';
import '../zux-card-translation';
import './zux-card-list';
import type { ZuxCardListComponent } from './zux-card-list';

afterEach(unmountAll);

/**
 * The classes choose the kind of row, so a test that names none gets a `missions` row on the web.
 */
async function row(entry: CardEntry, classes = 'missions', layout: 'web' | 'mobile' = 'web') {
  const card = await mount<ZuxCardListComponent>(
    html`
      <zux-card-list class=${classes} .entry=${entry}></zux-card-list>
    `,
    layout,
  );
  // A missing shadow root gives an empty array, so tests can compare lengths and whole lists
  // without a null check.
  const find = (selector: string): HTMLElement[] => [...(card.shadowRoot?.querySelectorAll<HTMLElement>(selector) ?? [])];
  // Line breaks and indents of the template collapse into single spaces. The result is undefined
  // when nothing matches, which differs from an element without words.
  const text = (selector: string): string | undefined => find(selector)[0]?.textContent.replace(/\s+/g, ' ').trim();
  return { card, find, text };
}

it('shows a place in a ranking beside points only', async () => {
  // Zero points still count as points. A check for truthiness would drop both the figure and the
  // place.
  const ranked = await row({ heading: 'Ada', rank: 3, points: 0 });
  expect([ranked.text('.rank'), ranked.text('.points'), ranked.find('.leaderboard').length]).toEqual(['3', '0', 1]);
  const unranked = await row({ heading: 'Ada', rank: 3 });
  expect(unranked.find('.rank, .points, .leaderboard')).toEqual([]);
});

it('puts points into the heading on the web, and behind the words on a phone', async () => {
  const entry = { heading: 'Ada', points: 12 };
  expect((await row(entry)).find('.heading .points').length).toBe(1);
  expect((await row(entry, 'users', 'mobile')).find('.content > .points').length).toBe(1);
  expect((await row(entry, 'users locked')).find('.lock').length).toBe(1);
});

it('tells the progress, also when nothing is done yet', async () => {
  // Zero is a real progress and must not vanish like a missing one. A number gets the percent
  // sign, while a string such as 3/7 is shown as it stands.
  expect((await row({ heading: 'Shelf', progress: 0 })).text('.progress')).toBe('0 %');
  expect((await row({ heading: 'Shelf', progress: '3/7' })).text('.progress')).toBe('3/7');
  expect((await row({ heading: 'Shelf' })).find('.progress')).toEqual([]);
});

it('counts the people for whom there is no room', async () => {
  const people = ['Ada', 'Ben', 'Cem', 'Dev', 'Eva', 'Fay', 'Gus'].map((firstName) => ({ firstName, lastName: 'Roy' }));
  // The null is dropped, which leaves seven people. Three get a face and the fourth avatar says
  // +4, so 3 + 4 covers all seven.
  const { find } = await row({ heading: 'Sale', usersInline: [null, ...people] });
  const faces = find('.faces zux-avatar');
  expect([faces.length, faces.at(-1)?.shadowRoot?.textContent.trim()]).toEqual([4, '+4']);
});

it('shows names as they were typed, and of rich texts the words', async () => {
  // The name holds both a tag and escaped brackets. The heading must equal it character for
  // character, so neither may be parsed or decoded.
  const name = '"><script>alert(1)</script>&lt;b&gt;';
  // Three subheadings give two lines, because the null leaves no empty line behind.
  const { text, find } = await row({ heading: name, subheadings: ['So <b>far</b>', null, '<img src=x onerror=alert(1)>'] });
  expect(text('.heading')).toBe(name);
  await vi.waitFor(() =>
    expect(find('.line').map((line) => line.textContent.trim())).toEqual(['So far', '<img src=x onerror=alert(1)>']),
  );
  // With `allowCustomHtml` the same text keeps its `b` as an element, where the row above showed
  // only the words.
  const rich = await row({ heading: 'Ada', subheadings: ['So <b>far</b>'], allowCustomHtml: true });
  await vi.waitFor(() => expect(rich.text('.line b')).toBe('far'));
});

it('shows three hashtags, and what can be done on the web only', async () => {
  // Tags come as plain strings or as objects, and both forms must show. The fourth, d, is over the
  // limit of three.
  const entry = { heading: 'Ada', tags: ['a', { tag: 'b' }, 'c', 'd'], actions: [{ text: 'Delete' }] };
  const web = await row(entry);
  expect([web.find('.hashtag').map((tag) => tag.textContent), web.find('.more').length]).toEqual([['#a', '#b', '#c'], 1]);
  expect((await row(entry, '', 'mobile')).find('.more')).toEqual([]);
});

it('keeps a tap on a like from opening the row', async () => {
  const [liked, opened] = [vi.fn(), vi.fn()];
  const { card, find } = await row(
    { heading: 'Ada', icons: [{ icon: 'heart', color: 'danger', value: 3, handler: liked }] },
    'feedsComments',
  );
  // A click inside the shadow root bubbles out to the host, so this listener would hear it if the
  // button's handler did not stop it.
  card.addEventListener('click', opened);
  find('.icon-text')[0]?.click();
  expect([liked.mock.calls.length, opened.mock.calls.length, find('.tags').length]).toEqual([1, 0, 1]);
});

it('looks touched only while a finger is down, and not as an answer of a form', async () => {
  const { card, find } = await row({ heading: 'Ada' }, 'users', 'mobile');
  const [container] = find('.outer-container');
  // The class is read right after the dispatch, so the row has to change it synchronously and not
  // with the next render.
  const touch = (name: string): boolean | undefined => {
    container?.dispatchEvent(new Event(name));
    return container?.classList.contains('tapped');
  };
  expect([touch('touchstart'), touch('touchcancel'), touch('touchend')]).toEqual([true, false, false]);
  card.classList.add('form-choice');
  expect(touch('touchstart')).toBe(false);
});

it('asks for a translation once, and again after a failure', async () => {
  await mount(html`
    <zux-ion-toast-controller></zux-ion-toast-controller>
  `);
  // Only the first call fails; later ones resolve with the same words unless a test step overrides
  // one.
  const translationCallback = vi.fn<() => Promise<string>>().mockRejectedValueOnce(new Error()).mockResolvedValue('Guten Tag');
  const { card, find } = await row({ heading: 'Ada', subheadings: ['Hello'], translationCallback }, 'feedsComments');
  await vi.waitFor(() => expect(find('zux-card-translation').length).toBe(1));
  const [block] = find('zux-card-translation');
  const press = async (): Promise<string | undefined> => {
    block?.shadowRoot?.querySelector('button')?.click();
    // A timer runs after the pending promise callbacks, so the mocked answer has reached the
    // component before the render is awaited.
    await new Promise((resolve) => setTimeout(resolve));
    await settled(card);
    return block?.shadowRoot?.querySelector('.text')?.textContent.trim();
  };
  // The first press fails and shows nothing, the second asks again and shows the answer, the third
  // hides it, and the fourth shows the kept answer. That makes four presses but two calls.
  expect([await press(), await press(), await press(), await press()]).toEqual([undefined, 'Guten Tag', undefined, 'Guten Tag']);
  expect(translationCallback).toHaveBeenCalledTimes(2);
  card.entry = { heading: 'Ada', subheadings: ['Good evening'], translationCallback };
  await settled(card);
  // Another text needs another translation.
  expect(await press()).toBe('Guten Tag');
  expect(translationCallback).toHaveBeenCalledTimes(3);
  // The author corrects his words while they are being translated.
  let answer = (_text: string): void => undefined;
  // This promise stays open until the test calls `answer`, which lets the entry change while the
  // request is under way.
  translationCallback.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  card.entry = { heading: 'Ada', subheadings: ['Good nihgt'], translationCallback };
  await settled(card);
  await press();
  card.entry = { heading: 'Ada', subheadings: ['Good night'], translationCallback };
  await settled(card);
  // The late answer belongs to the misspelt text and must not appear under the corrected one. The
  // expected words are the mock's default answer.
  answer('Gute Ncaht');
  await vi.waitFor(() => expect(block?.shadowRoot?.querySelector('.text')?.textContent.trim()).toBe('Guten Tag'));
});
