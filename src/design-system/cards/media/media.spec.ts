/*
 * Mounts the media card and checks which event a tap gives, what the fullscreen frame holds and
 * what the tag badge counts. The tests share the `card` helper, which sets the properties, waits
 * for the rendering and then records the listed events in the order they reach the element.
 */
import { html } from 'lit';
import { mount, unmountAll } from '../../testing/mount';
import '../../widgets/audio/zux-audio-player';
import './zux-card-media';
import type { ZuxCardMediaComponent } from './zux-card-media';

afterEach(unmountAll);

async function card(properties: Partial<ZuxCardMediaComponent>) {
  const element = await mount<ZuxCardMediaComponent>(html`
    <zux-card-media></zux-card-media>
  `);
  Object.assign(element, properties);
  await element.updateComplete;
  const told: string[] = [];
  for (const name of ['checkboxClicked', 'userClicked', 'headlineClicked', 'descriptionClicked', 'click']) {
    element.addEventListener(name, () => told.push(name));
  }
  const find = (selector: string) => element.shadowRoot?.querySelector<HTMLElement>(selector);
  return { element, told, find };
}

it('tells who was tapped: the box, the person, the place or the card', async () => {
  const { element, told, find } = await card({ userFullName: 'Ada', locationImage: 'data:image/png,', headline: 'Window' });
  const box = find('zux-form-checkbox');
  box?.shadowRoot?.querySelector('button')?.click();
  await vi.waitFor(() => expect(told).toEqual(['checkboxClicked']));
  find('.description .avatar')?.click();
  find('.footer > .avatar')?.click();
  find('.headline')?.click();
  // The last tap, on the headline, gives two entries: the description's own event, then the native
  // click that bubbles on to the card. The avatars give one each.
  expect(told.slice(1)).toEqual(['userClicked', 'headlineClicked', 'descriptionClicked', 'click']);
  element.mode = 'fullscreen';
  await element.updateComplete;
  expect(find('zux-form-checkbox')).toBeNull();
});

it('frames what a viewer puts into it, but for sounds', async () => {
  const { element, find } = await card({ mode: 'fullscreen' });
  expect(find('slot[name=main]')).toBeTruthy();
  element.type = 'audio';
  await element.updateComplete;
  // A sound has no slot to fill: the icon panel takes its place.
  expect([find('slot[name=main]'), find('.image') !== null]).toEqual([null, true]);
});

it('counts its tags where it is large', async () => {
  const { element, find } = await card({ size: 'large', tags: ['a', '', '<b>'] });
  const badge = () => find('.badges zux-tooltip')?.textContent.trim();
  // Of three tags the empty one is dropped, which leaves 2. Below, at size 'small', the badge is
  // an icon without text.
  expect(badge()).toBe('2');
  element.size = 'small';
  await element.updateComplete;
  expect(badge()).toBe('');
});
