/*
 * Runs the formatted text editor in a browser and checks the markup it stores, what it removes
 * from given or pasted markup, and how it handles mentions and link previews. Each test of the
 * suite mounts a field through `write`, which focuses it, collects its events and hands back the
 * body of the inner frame. The tests then type, click or paste, and poll the newest event of a
 * name until it has the expected detail. A `zux-app` element stands in the page during each of
 * these tests, to answer requests for people and pages.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, unmountAll } from '@design-system/testing/mount';
import './zux-form-text-editor';
import './zux-form-url';
import type { ZuxFormTextEditorComponent } from './zux-form-text-editor';

holdsFieldContract('zux-form-text-editor', {
  value: '<p>Two posters are missing</p>',
  // Only the words are typed; the paragraph around them in `value` has to come from the editor.
  enter: () => userEvent.keyboard('Two posters are missing'),
});

describe('the editor of formatted text', () => {
  const USERS = [{ _id: 'ann', firstName: 'Ann', lastName: 'Lee' }];
  let app: HTMLElement;
  beforeEach(() => {
    // Every request that is not for mentions gets a page with a title but no address, so the
    // `originalURL` checked further down cannot come from this answer.
    const getAsyncExtraData = async ({ type }: { type: string }) => (type === 'mention' ? { data: USERS } : { title: 'A shop' });
    app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
    document.body.append(app);
  });
  afterEach(() => {
    app.remove();
    unmountAll();
  });

  // Only `value` is taken from the properties. A test that needs another one has to bind it in the
  // template too.
  async function write(properties: Partial<ZuxFormTextEditorComponent> = {}) {
    const events: [string, unknown][] = [];
    const note = (event: Event): unknown => events.push([event.type, (event as CustomEvent).detail]);
    // The listeners are part of the template, so events fired while the field is mounting are
    // noted as well.
    const field = await mount<ZuxFormTextEditorComponent>(html`
      <zux-form-text-editor
        allowMention
        allowLinkPreview
        .value=${properties.value}
        @inputChanged=${note}
        @mentionsChanged=${note}
        @linkPreviewChanged=${note}
      ></zux-form-text-editor>
    `);
    // Typed keys go to whatever has the focus, so the field must have it before a test types.
    await field.setFocus();
    // The text lives in the document of a frame, which may not be there right after mounting.
    const { body } = await vi.waitUntil(() => field.renderRoot.querySelector('iframe')?.contentDocument);
    // Gives the detail of the newest event with that name, or undefined while there was none.
    const last = (name: string) => events.findLast(([type]) => type === name)?.[1];
    return { field, body, last };
  }

  it('makes words bold, and begins a line with Enter', async () => {
    const { field, last } = await write();
    // The first tool is pressed before and after "New". The second press ends the bold text, which
    // is why " window" stands outside `<strong>`.
    field.renderRoot.querySelector<HTMLElement>('.tools button')?.click();
    await userEvent.keyboard('New');
    field.renderRoot.querySelector<HTMLElement>('.tools button')?.click();
    await userEvent.keyboard(' window{Enter}Come');
    await vi.waitFor(() => expect(last('inputChanged')).toBe('<p><strong>New</strong> window</p><p>Come</p>'));
  });

  // In turn: plain text gets its line break and an escaped "&", markup loses its script and
  // handler but keeps the image, and an entity is not escaped a second time.
  it.each([
    ['One\nTwo & three', 'One<br>Two &amp; three'],
    ['<p>One</p><img src="x" onerror="window.top.hurt = 1"><script>window.top.hurt = 1</script>', '<p>One</p><img src="x">'],
    ['R&amp;D', 'R&amp;D'],
  ])('opens %j with its lines and nothing that runs', async (value, shown) => {
    const { body } = await write({ value });
    // Paragraph tags are taken out on both sides, so it makes no difference whether the editor
    // wraps the text.
    await vi.waitFor(() => expect(body.innerHTML.replace(/<\/?p>/g, '')).toContain(shown.replace(/<\/?p>/g, '')));
    expect((window.top as { hurt?: number }).hurt).toBeUndefined();
  });

  it('takes pasted markup without what could run', async () => {
    const { body, last } = await write();
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/html', '<b onclick="alert(1)">Sale</b><iframe src="javascript:alert(1)"></iframe>');
    // A browser inserts nothing for a paste event made by a script, so the text can only arrive
    // through the editor's own handler.
    body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
    await vi.waitFor(() => expect(last('inputChanged')).toMatch(/<b>Sale<\/b>/));
    expect(body.innerHTML).not.toMatch(/onclick|javascript/);
  });

  it('names people after "@", whose names go as a whole', async () => {
    const { body, last } = await write();
    // The "@" inside "a@b" must open nothing; only the one that begins a word counts.
    await userEvent.keyboard('a@b for @');
    const tag = await vi.waitUntil(() => body.querySelector('zux-mention-tag'));
    expect(tag.textContent).toBe('@Ann Lee');
    await vi.waitFor(() => expect(last('mentionsChanged')).toEqual({ mentions: [{ id: 'ann', content: '@Ann Lee' }] }));
    await new Promise((resolve) => setTimeout(resolve, 300));
    await userEvent.keyboard('!{Backspace}{Backspace}{Backspace}');
    await vi.waitFor(() => expect(last('mentionsChanged')).toEqual({ mentions: [] }));
    expect(body.textContent).toContain('a@b for');
  });

  it('shows the pages of the links in it, but none that was closed', async () => {
    const { field, last } = await write();
    const shows = (...pages: string[]) =>
      vi.waitFor(
        () => {
          // Before the first event this throws, which `waitFor` treats as one more failed try.
          const { linkPreviews } = last('linkPreviewChanged') as { linkPreviews: { originalURL?: string }[] };
          expect(linkPreviews.map(({ originalURL }) => originalURL)).toEqual(pages.map((page) => `https://shop.example/${page}`));
        },
        { timeout: 4000 },
      );
    await userEvent.keyboard('See https://shop.example/a and https://shop.example/b now');
    await shows('a', 'b');
    field.renderRoot.querySelector('zux-form-url')?.shadowRoot?.querySelector<HTMLElement>('.close')?.click();
    await shows('b');
    // The text still contains the address ending in "a", so a fresh search comes across it again.
    // It must stay out because its preview was closed.
    await userEvent.keyboard(', or https://shop.example/c later');
    await shows('b', 'c');
  });
});
