/*
 * Mounts the viewer with three photos, presses its buttons by their names and compares the events
 * it sends. The helper "viewer" prepares this for each test and records the events in the order in
 * which they come. The test of the tags also needs an imitated host, which must be in the page
 * before the editor asks for suggestions.
 */
import { html } from 'lit';
import { userEvent } from 'vitest/browser';
import type { HostBridge } from '@helpers/host-bridge';
import { queryShadowSelector } from '@helpers/dom';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import type { ZuxIonSlides } from '@design-system/widgets/slides/zux-ion-slides';
import type { SlideMediaItem } from './slide-item';
import type { ZuxSlidesMediaComponent } from './zux-slides-media';
import './zux-slides-media';

const PICTURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * Creates new objects with each call, so that a flag or tag set in one test does not reach the
 * next.
 */
const photos = (): SlideMediaItem[] => ['a', 'b', 'c'].map((title) => ({ title, value: PICTURE, type: 'photo', tags: ['old'] }));

async function viewer(displayType?: string, isReadonly = false) {
  const items = photos();
  const element = await mount<ZuxSlidesMediaComponent>(
    html`
      <zux-slides-media
        style="width:400px;height:500px"
        displayType=${displayType ?? ''}
        ?isReadonly=${isReadonly}
        .items=${items}
      ></zux-slides-media>
    `,
    displayType ? 'web' : 'mobile',
  );
  const events: [string, unknown][] = [];
  for (const name of ['flag', 'tag', 'slideChanges']) {
    // Keeps a copy of the detail. If the viewer sent the same object twice, a later change would
    // also alter the first entry.
    element.addEventListener(name, (event) => events.push([name, structuredClone((event as CustomEvent).detail)]));
  }
  const buttons = (): HTMLElement[] => queryShadowSelector(element, 'button, zux-button', true);
  // Looks for the label first, then for the text, and fails when no button has exactly that name.
  // Tests can therefore repeat it until the button appears.
  const press = async (text: string): Promise<void> => {
    const button = buttons().find((one) => (one.getAttribute('aria-label') ?? one.textContent).trim() === text);
    if (!button) throw new Error(`There is no button "${text}"`);
    button.click();
    await settled(element);
  };
  return { element, items, events, press, buttons };
}

describe('photos over the whole screen', () => {
  afterEach(unmountAll);

  it('are leafed through, and only those near the one in front are drawn', async () => {
    const { element, events } = await viewer();
    const drawn = (): number => element.shadowRoot?.querySelectorAll('zux-photo-view').length ?? 0;
    // At the start these are the first photo and the one after it. On the second of three, both
    // neighbours count, which makes 3.
    expect(drawn()).toBe(2);
    await (element.shadowRoot?.querySelector('zux-ion-slides') as ZuxIonSlides).slideNext();
    await vi.waitFor(() => expect(events).toEqual([['slideChanges', 1]]));
    await settled(element);
    expect(drawn()).toBe(3);
  });

  it('tell of a flag', async () => {
    const { events, press } = await viewer();
    await press('ZUVEXAFLAG');
    await press('UNFLAG');
    expect(events).toMatchObject([
      ['flag', { title: 'a', flagged: true }],
      ['flag', { title: 'a', flagged: false }],
    ]);
  });

  it('tell of new tags also when somebody leaves without saying that he is done', async () => {
    const asked: unknown[] = [];
    const bridge = Object.assign(document.createElement('zux-app'), {
      getAsyncExtraData: ({ params }) => {
        asked.push(params);
        // Suggestions come as texts or as objects, so both forms are given.
        return Promise.resolve({ data: [{ tag: 'new' }, 'old', 'other'] });
      },
    } satisfies HostBridge);
    document.body.prepend(bridge);
    const { element, events, press } = await viewer('card-media');
    await press('ZUVEXATAG');
    await vi.waitFor(() => press('new'));
    (element.shadowRoot?.querySelector('input') as HTMLElement).focus();
    await userEvent.keyboard('mine{Enter}');
    // On a busy machine there may be a second request.
    expect([asked[0], events]).toEqual([{ text: '', lastUpdated: true }, []]);
    // Nothing was sent up to here; leaving the page is what sends the tags, in a single event.
    element.remove();
    bridge.remove();
    expect(events).toMatchObject([['tag', { title: 'a', tags: ['old', 'new', 'mine'] }]]);
  });

  it('offer nothing to those who only look', async () => {
    // The empty type gives the same page as in the test of the flag, so only "isReadonly" makes
    // the difference.
    const { buttons } = await viewer('', true);
    expect(buttons().map((button) => button.getAttribute('aria-label'))).not.toContain('ZUVEXAFLAG');
  });
});
