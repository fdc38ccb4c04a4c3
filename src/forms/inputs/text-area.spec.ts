/*
 * Drives the text area in a real browser, from the shared field contract to the naming of people.
 * Requests of the field are answered by a `zux-app` element that the tests put into the page, and
 * what it was asked is recorded and compared. Much of the field appears only after such an answer,
 * so the tests wait for elements and events before they go on. That element is added by hand, so
 * each test that makes one also removes it.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import { holdsFieldContract } from '@design-system/testing/field-contract';
import { mount, unmountAll } from '@design-system/testing/mount';
import '@design-system/widgets/zux-tooltip';
import './zux-form-text-area';
import './zux-form-url';
import type { ZuxFormTextArea } from './zux-form-text-area';

holdsFieldContract('zux-form-text-area', { value: 'Two posters are missing' });

describe('the text box', () => {
  afterEach(unmountAll);

  it('tells how many text messages its text takes, and offers what can be done with it', async () => {
    const asked: unknown[] = [];
    // `push` returns the new length, so the first request is both noted and answered with 2.
    const answer = async (request: unknown) => asked.push(request) * 2;
    const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData: answer });
    document.body.append(app);
    const handler = vi.fn();
    const form = document.createElement('zux-form-dynamic');
    // What `getData` returns must turn up as `data` in the request for the count.
    Object.assign(form, { getData: async () => ({ store: 'Lyon' }) });
    const page = await mount(html`
      <main></main>
    `);
    const box = Object.assign(document.createElement('zux-form-text-area') as ZuxFormTextArea, {
      value: 'Your order is here',
      displaySegmentsCount: true,
      inlineActions: [{ text: 'SEND', icon: 'send', handler }],
    });
    // The box goes into the form before the form goes into the page, so it already has its form
    // around it when it is connected.
    form.append(box);
    page.append(form);
    await vi.waitFor(() => expect(box.shadowRoot?.querySelector('.segments')).toBeTruthy());
    expect(asked).toEqual([{ type: 'sms-segments-count', params: { value: 'Your order is here', data: { store: 'Lyon' } } }]);
    box.shadowRoot?.querySelector<HTMLElement>('.actions button')?.click();
    expect(handler).toHaveBeenCalledOnce();
    app.remove();
  });
});

it('the box grows with its text, also where the browser leaves that to the page', async () => {
  // Has to come before the mount, so that the field finds every CSS feature unsupported from the
  // start.
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const field = await mount<ZuxFormTextArea>(html`
    <zux-form-text-area maxRows="5"></zux-form-text-area>
  `);
  const box = await vi.waitUntil(() => field.renderRoot.querySelector('textarea'));
  // Switches off the browser's own growing, so that any growth measured below comes from the
  // field.
  box.style.setProperty('field-sizing', 'fixed');
  const { clientHeight } = box;
  await userEvent.type(box, 'One{Enter}Two{Enter}Three{Enter}Four');
  // Four lines stay under the limit of five rows, so the box must have grown, and by enough that
  // nothing is left to scroll.
  expect(box.clientHeight).toBeGreaterThan(clientHeight * 1.5);
  expect(box.scrollHeight).toBe(box.clientHeight);
  // This test stands outside the groups and their `afterEach`, so it cleans up itself; otherwise
  // the mocked `CSS.supports` would reach the tests after it.
  vi.restoreAllMocks();
  unmountAll();
});

describe('a text in which people are named', () => {
  afterEach(unmountAll);

  const USERS = [{ _id: 'ann', firstName: 'Ann', lastName: 'Lee' }];

  // Mounts a box that allows mentions and notes its events in the order in which they come. The
  // caller must call `end` to take the `zux-app` element away.
  async function write(properties: Partial<ZuxFormTextArea> = {}) {
    const requests: { type: string; params?: unknown }[] = [];
    const getAsyncExtraData = async (request: { type: string }) => {
      requests.push(request);
      // People for a mention, and the same page for any other request.
      return request.type === 'mention' ? { data: USERS } : { url: 'https://shop.example/a', title: 'A shop' };
    };
    const app = Object.assign(document.createElement('zux-app'), { getAsyncExtraData });
    document.body.append(app);
    const events: [string, unknown][] = [];
    const note = (event: Event): unknown => events.push([event.type, (event as CustomEvent).detail]);
    const box = await mount<ZuxFormTextArea>(html`
      <zux-form-text-area allowMention @inputChanged=${note} @mentionsChanged=${note}></zux-form-text-area>
    `);
    Object.assign(box, properties);
    const paragraph = await vi.waitUntil(() => box.renderRoot.querySelector<HTMLElement>('.mention-container'));
    // The editor is set some time after the paragraph is drawn, and keys typed before that would
    // miss it.
    await vi.waitUntil(() => (box as unknown as { editor?: object }).editor);
    paragraph.focus();
    return { box, paragraph, events, requests, end: () => app.remove() };
  }

  it('asks for them by an "@" that begins a word, and takes a name away as a whole', async () => {
    const { paragraph, events, requests, end } = await write();
    await userEvent.keyboard('a@b, thank you @');
    await vi.waitUntil(() => paragraph.querySelector('zux-mention-tag'));
    // Two "@" were typed but one request is expected: the one in "a@b" follows a letter, the last
    // one follows a space.
    expect(requests.filter(({ type }) => type === 'mention')).toHaveLength(1);
    await vi.waitUntil(() => events.some(([name]) => name === 'mentionsChanged'));
    expect(events.find(([name]) => name === 'mentionsChanged')).toEqual([
      'mentionsChanged',
      { mentions: [{ id: 'ann', content: '@Ann Lee' }] },
    ]);
    await userEvent.keyboard('!');
    // The space before "!" was not typed; it is put in behind the tag.
    await vi.waitFor(() => expect(events.at(-1)).toEqual(['inputChanged', 'a@b, thank you @Ann Lee !']));
    // The three keys take the "!", the space and then the whole tag, which leaves the space typed
    // before the "@".
    await userEvent.keyboard('{Backspace}{Backspace}{Backspace}');
    await vi.waitFor(() => expect(events.at(-1)).toEqual(['inputChanged', 'a@b, thank you ']));
    end();
  });

  it('names again whom the stored text names, and shows the pages of its links', async () => {
    const { box, paragraph, end } = await write({
      mentions: [{ id: 'ann', content: '@Ann Lee' }],
      value: 'Ask @Ann Lee',
      allowLinkPreview: true,
    });
    await vi.waitFor(() => expect(paragraph.querySelector('zux-mention-tag')?.textContent).toBe('@Ann Lee'));
    // The space at the end keeps the "x" typed next from becoming part of the address.
    await box.updateValueAndFocus(' https://shop.example/a ', true);
    await userEvent.keyboard('x');
    const previews = await vi.waitUntil(() => box.renderRoot.querySelector('zux-form-url'), { timeout: 4000 });
    await vi.waitFor(() => expect(previews.shadowRoot?.querySelector('.title')?.textContent).toBe('A shop'));
    end();
  });

  it('lets people go on at the end of a text that mentions somebody', async () => {
    const { box, paragraph, end } = await write({ mentions: [{ id: 'ann', content: '@Ann Lee' }] });
    await box.updateValueAndFocus('Ask @Ann Lee today');
    // Shows where the caret stands: the sign must land behind "today" and not beside the tag.
    await userEvent.keyboard('!');
    expect(paragraph.textContent).toBe('Ask @Ann Lee today!');
    end();
  });
});
