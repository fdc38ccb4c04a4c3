/*
 * Drives the composer in a real browser with real keys and checks the events that reach the page.
 * `compose` mounts a bar, starts to record its events and waits for the text field, so each test
 * begins with the caret in place. The tests cover sending by Enter, the preview of the first
 * address, and the menu of attachments; the last calls its function directly and mounts nothing.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { registerElements } from '@design-system/element-registry';
import { mount, unmountAll } from '@design-system/testing/mount';
import { attachmentOptions } from './attachment-menu';
import './zux-input-bar';
import type { ZuxInputBarComponent } from './zux-input-bar';

registerElements({
  'zux-form-text-area': () => import('@forms/inputs/zux-form-text-area'),
  'zux-form-url': () => import('@forms/inputs/zux-form-url'),
});
afterEach(unmountAll);

async function compose(options: object = {}, layout: 'web' | 'mobile' = 'web') {
  const bar = await mount<ZuxInputBarComponent>(
    html`
      <zux-input-bar .advancedOptions=${options}></zux-input-bar>
    `,
    layout,
  );
  // Pairs of name and detail in the order of arrival. The listeners are added before the field
  // gets the focus, so nothing that typing sets off is missed.
  const heard: [string, unknown][] = [];
  for (const name of ['sendText', 'isTyping', 'urlPreviewAdded', 'browseLibrary']) {
    bar.addEventListener(name, (event) => heard.push([name, (event as CustomEvent).detail]));
  }
  // The text area is loaded on demand. Until its paragraph exists the callback throws, and
  // `waitFor` tries again.
  const paragraph = await vi.waitFor(() => {
    const found = bar.shadowRoot!.querySelector('zux-form-text-area')!.shadowRoot!.querySelector<HTMLElement>('p')!;
    found.focus();
    return found;
  });
  const of = (wanted: string) => heard.filter(([name]) => name === wanted).map(([, detail]) => detail);
  return { bar, paragraph, of };
}

it('Enter sends on the desktop what was typed as it was typed; with Shift, and on phones, it begins a line', async () => {
  const { paragraph, of, bar } = await compose();
  // A second attempt types the word again, which is why the pattern for `sendText` below is bound
  // to the end of the text and not to its start.
  await vi.waitFor(async () => {
    await userEvent.type(paragraph, 'stock<min');
    expect(bar.shadowRoot!.querySelector('.has-text')).toBeTruthy();
  });
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await userEvent.type(paragraph, 'Q & A');
  expect(of('sendText')).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(of('sendText')).toEqual([expect.stringMatching(/stock&lt;min\nQ &amp; A$/)]));
  // Many keys, yet a single true; the false comes with the end of typing.
  expect(of('isTyping')).toEqual([true, false]);
  expect(paragraph.textContent).toBe('');

  const phone = await compose({}, 'mobile');
  await userEvent.type(phone.paragraph, 'one{Enter}two');
  expect(phone.of('sendText')).toEqual([]);
});

it('shows the page behind the first address alone', async () => {
  const { of, bar } = await compose({ allowUrlPreview: true });
  const shown = () => (bar as unknown as { linkPreviews: { url: string }[] }).linkPreviews.map(({ url }) => url);
  const texts = [
    ['see https://one.example', 'https://one.example'],
    ['see https://one.example and https://two.example', 'https://one.example'],
    ['see https://two.example', 'https://two.example'],
    ['see', undefined],
  ] as const;
  // One bar goes through all the texts, so each step starts from the preview of the step before.
  // The second text keeps the first address and adds no event: four texts, three events.
  for (const [text, url] of texts) {
    await bar.updateValueAndFocus(text);
    expect(shown()).toEqual(url ? [url] : []);
  }
  expect(of('urlPreviewAdded')).toEqual([true, true, false]);
});

// The photo has no switch and so turns up in both phone rows. In the third row the video is
// missing although it is allowed, because it is offered on phones alone.
it.each([
  [{ gallery: true }, true, 'gallery'],
  [{ gallery: true }, false, 'photo gallery'],
  [{ video: true, gif: true, document: true, audio: true, gallery: false }, true, 'document audio gif'],
  [{ video: true, gif: true, document: true, audio: true }, false, 'photo video document audio gif'],
])('with %j on the desktop: %s it offers %s', (allowInput, isWeb, ways) => {
  const offered = attachmentOptions({ allowInput }, isWeb).map(({ way }) => way);
  expect(offered.join(' ')).toBe(ways);
});
