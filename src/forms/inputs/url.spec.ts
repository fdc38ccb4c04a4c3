/*
 * Checks how `zux-form-url` turns the links in its value into previews, with a `zux-app` element
 * that answers for each page. One field goes through the whole sequence, so every step builds on
 * the previews the step before left behind.
 */
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, unmountAll } from '@design-system/testing/mount';
import { html } from 'lit';
import './zux-form-url';
import type { ZuxFormUrlComponent } from './zux-form-url';

holdsFieldContract('zux-form-url', { value: 'https://shop.example/a' });

describe('the pages behind links', () => {
  afterEach(unmountAll);

  it('come one by one; one that fails keeps its address, and a closed one stays away', async () => {
    const getAsyncExtraData = async ({ params: { link } }: { params: { link: string } }) => {
      if (link.endsWith('/b')) throw new Error('no answer');
      // The title ends with the last character of the link, so ".../a" becomes "Page a".
      return { url: link, title: `Page ${link.at(-1)}` };
    };
    const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
    document.body.append(app);
    const field = await mount<ZuxFormUrlComponent>(html`
      <zux-form-url readonly canCloseLinkPreviews value="See https://shop.example/a and https://shop.example/b"></zux-form-url>
    `);
    const titles = (): string[] =>
      Array.from(field.renderRoot.querySelectorAll('.title'), ({ textContent }) => textContent ?? '');
    await vi.waitFor(() => expect(titles()).toEqual(['Page a', 'https://shop.example/b']));
    // The first close button belongs to "Page a".
    field.renderRoot.querySelector<HTMLElement>('.close')?.click();
    await vi.waitFor(() => expect(titles()).toEqual(['https://shop.example/b']));
    // The value still holds both links, so building again would bring back the closed page if the
    // field forgot it.
    await field.buildLinkPreviews();
    expect(titles()).toEqual(['https://shop.example/b']);
    // Messages contain previews that only consist of the address.
    field.linkPreviews = [{ url: 'https://shop.example/c' }];
    // The title was not in the given preview, so it must have been requested.
    await vi.waitFor(() => expect(titles()).toEqual(['Page c']));
    app.remove();
  });
});
