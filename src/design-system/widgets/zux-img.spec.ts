/*
 * Tests the picture element together with the helpers for measuring, file extensions and SVG. In
 * the first group, a fake `Image` records each request and answers only when a test calls `onload`
 * or `onerror`, which makes late and failed answers repeatable. Pictures with `instant` bypass
 * that fake at first, as they go straight into the page.
 */
import { html } from 'lit';
import { mount, settled, unmountAll } from '@design-system/testing/mount';
import { keyValueStore } from '@core/platform/key-value-store';
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import { fitImageSize, forceJpgExtension, measureImage } from '@helpers/image-fit';
import { safeSvg } from '@helpers/svg-injector';
import { notifyUi } from '@helpers/ui-state';
import './zux-avatar';
import type { ZuxImg } from './zux-img';
import './zux-img';

const MEDIA = `${location.origin}/cloudinary/t1/upload/`;

/** Pictures that load only when the test says so. */
class SlowImage {
  /**
   * Shared by all tests and kept in the order of creation, so it has to be emptied before each
   * one.
   */
  static asked: SlowImage[] = [];
  src = '';
  naturalWidth = 300;
  naturalHeight = 400;
  onload: () => void = () => undefined;
  onerror: () => void = () => undefined;
  constructor() {
    // Recorded before `src` is set. The element sets it in the same run, so a test that has waited
    // for the entry can read the address.
    SlowImage.asked.push(this);
  }
}

/**
 * `waitFor` repeats its callback while it throws, so a falsy result means another try until the
 * time is up.
 */
const until = (test: () => unknown): Promise<unknown> => vi.waitFor(() => expect(test()).toBeTruthy());

describe('zux-img', () => {
  // Keeps the real constructor, which `afterEach` puts back.
  const { Image } = globalThis;
  beforeEach(() => {
    SlowImage.asked = [];
    // The element looks up `Image` at each request, so replacing the global is enough.
    globalThis.Image = SlowImage as unknown as typeof Image;
  });
  afterEach(() => {
    globalThis.Image = Image;
    unmountAll();
  });
  // Gives undefined while there is no `img`, that is, during a placeholder.
  const shown = (image: Element) => image.shadowRoot?.querySelector('img')?.getAttribute('src');

  // Ben's picture answers first and Ana's afterwards. Ana's answer belongs to an older request and
  // must change nothing.
  it('asks for the size at which it is shown, and never shows a late picture', async () => {
    const image = await mount<ZuxImg>(html`
      <zux-img style="width:100px;height:50px" src="${MEDIA}ana.png"></zux-img>
    `);
    await until(() => SlowImage.asked.length);
    image.src = `${MEDIA}ben.png`;
    await until(() => SlowImage.asked.length > 1);
    const [ana, ben] = SlowImage.asked as [SlowImage, SlowImage];
    // Sizes are requested in device pixels: at a ratio of 2, a width of 100 becomes `w_200`.
    const size = (side: number) => side * devicePixelRatio;
    expect(ben.src).toContain(`/upload/w_${size(100)},h_${size(50)},c_fill,`);
    ben.onload();
    ana.onload();
    await settled(image);
    expect(shown(image)).toContain('ben.png');
    // A new source clears the old picture at once, so nobody sees Ben under Chloe's address.
    image.src = `${MEDIA}chloe.png`;
    await settled(image);
    expect(shown(image)).toBeUndefined();
  });

  // The frame is 200px high, so half a screen is 100px. The first picture starts at 250px, 50px
  // below the edge, and is requested. The second starts at 250 + 9 + 600 = 859px and waits until
  // printing.
  it('comes half a screen ahead inside a scroll area, and always before the page is printed', async () => {
    const frame = html`
      <div style="height:200px;overflow:auto">
        ${[250, 600].map(
          (top) => html`
            <zux-img style="width:9px;height:9px;margin-top:${top}px" src="${MEDIA}${top}.png"></zux-img>
          `,
        )}
      </div>
    `;
    await mount(frame);
    // Takes the digits before ".png", which name the picture by its margin.
    const asked = () => SlowImage.asked.map(({ src }) => /\d+(?=[.]png)/.exec(src)?.[0]);
    await until(() => asked().length);
    expect(asked()).toEqual(['250']);
    window.dispatchEvent(new Event('beforeprint'));
    await until(() => asked().length > 1);
  });

  // With `instant`, the first address is shown without a request through `Image`; only the change
  // of options makes one. Error events do not bubble, so the listener captures them at the shadow
  // root, before the `img` hears them and the element counts the picture as missing.
  it('shows marks on a photo until their sharper copy is there', async () => {
    const marks = await mount<ZuxImg>(html`
      <zux-img instant ignoreHeight style="width:9px;height:9px" src="${MEDIA}marks.png"></zux-img>
    `);
    // There is no such file here.
    marks.shadowRoot?.addEventListener('error', (event) => event.stopPropagation(), true);
    await until(() => shown(marks));
    marks.cloudinaryOptions = { width: 800 };
    await until(() => SlowImage.asked.length);
    expect(shown(marks)).not.toContain('w_800');
    SlowImage.asked[0]?.onload();
    await until(() => shown(marks)?.includes('w_800'));
  });

  // Each address gets an `img` of its own, so the old one is no longer in the shadow root when its
  // error arrives. The error must not clear the new picture.
  it('hears no more of a picture that another has replaced', async () => {
    // The two sources differ only in their fragment, which is enough to count as a change.
    const dot = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7';
    const image = await mount<ZuxImg>(html`
      <zux-img instant style="width:9px;height:9px" src="${dot}#ana"></zux-img>
    `);
    await until(() => shown(image));
    const ana = image.shadowRoot?.querySelector('img');
    image.src = `${dot}#ben`;
    await until(() => shown(image)?.endsWith('#ben'));
    ana?.dispatchEvent(new Event('error'));
    await settled(image);
    expect(shown(image)).toContain('#ben');
  });

  it.each([
    ['in the browser', 'data:image/png;base64,iVBORw0KGgo=', false],
    ['on a device', 'file:///caches/photo.png', true],
  ])('shows the stored copy while there is no network: %s', async (_, copy, native) => {
    const before = runtime.native;
    Object.assign(runtime, { native });
    // The prefix shows whether the address went through the bridge: expected for a file on a
    // device, not for a data address in the browser.
    vi.spyOn(nativeBridge().files, 'displayUrl').mockImplementation((address) => `page:${address}`);
    const app = Object.assign(document.createElement('zux-app'), { isOffline: true });
    document.body.append(app);
    // The copy is stored under the bare file name, not the full address.
    await keyValueStore.set('photo.png', copy);
    await mount(html`
      <zux-img style="width:9px;height:9px" src="${MEDIA}photo.png"></zux-img>
    `);
    await until(() => SlowImage.asked.length);
    expect(SlowImage.asked[0]?.src).toBe(native ? `page:${copy}` : copy);
    await keyValueStore.remove('photo.png');
    Object.assign(runtime, { native: before });
    app.remove();
  });

  // The avatar falls back to its sign after the failure. The signal "offline" stands for a change
  // of the network in either direction, and it must lead to a second request.
  it('asks for a face again when the network is back', async () => {
    const avatar = await mount(html`
      <zux-avatar .user=${{ firstName: 'Ana', imageData: `${MEDIA}ana.png` }}></zux-avatar>
    `);
    await until(() => SlowImage.asked.length);
    SlowImage.asked[0]?.onerror();
    await until(() => avatar.shadowRoot?.querySelector('.sign'));
    notifyUi('offline');
    await until(() => SlowImage.asked.length > 1);
  });

  // At a width of 300, 300 by 310 counts as a square and 400 by 300 as 1.33, about 225.6px high.
  // 900 by 300 is exactly 3, which gives 100px. The given dimensions suffice, so no picture has to
  // load.
  it.each([
    [300, 310, 300],
    [400, 300, 300 / 1.33],
    [900, 300, 100],
  ])('takes the shape that is nearest to %i by %i', async (width, height, expected) => {
    const frame = html`
      <div style="width:300px"><zux-img scaled-up .mediaDimension=${{ width, height }} src="a.png"></zux-img></div>
    `;
    const image = (await mount(frame)).firstElementChild as ZuxImg;
    await until(() => image.style.height);
    expect(parseFloat(image.style.height)).toBeCloseTo(expected, 1);
  });

  // Needs the real `Image`, as the fake would never report the broken address. In the last case
  // the width decides: 500 / 2000 is 0.25, so 1000 becomes 250.
  it('rejects or answers at once where nothing can be measured', async () => {
    globalThis.Image = Image;
    expect(await measureImage()).toEqual({ width: 0, height: 0 });
    await expect(measureImage('data:image/png,x', () => 'broken')).rejects.toBe('broken');
    expect(await fitImageSize({ maxWidth: 500, maxHeight: 500, imgSize: { width: 2000, height: 1000 } })).toEqual({
      width: 500,
      height: 250,
    });
  });

  // Videos and WebP become JPG, while SVG and GIF keep their extension. At another host, the
  // address stays as it is.
  it('changes the extension only at the media host', () => {
    const names = ['a.mp4', 'a.webp', 'a.svg', 'a.gif'].map((name) => forceJpgExtension(MEDIA + name).slice(MEDIA.length));
    expect(names).toEqual(['a.jpg', 'a.jpg', 'a.svg', 'a.gif']);
    expect(forceJpgExtension('https://shop.example/a.webp')).toBe('https://shop.example/a.webp');
  });
});

it.each([
  ['<script>alert(1)</script>', 'script'],
  ['<g onload="alert(1)"><path onclick="alert(1)"/></g>', '[onload], [onclick]'],
  ['<a href="javascript:alert(1)"><path/></a>', 'a'],
  ['<foreignObject><iframe src="https://evil.example"></iframe></foreignObject>', 'foreignObject, iframe'],
  ['<image href="https://evil.example/a.png"/>', '[href^=http]'],
  ['<use href="https://evil.example/a.svg#x"/>', '[href^=http]'],
  ['<path style="fill:url(https://evil.example/a)"/>', '[style]'],
])('takes out of an SVG: %s', (content, selector) => {
  // The root carries a handler as well, so the cleaning has to cover more than its descendants.
  const svg = safeSvg(`<svg xmlns="http://www.w3.org/2000/svg" onload="alert(1)"><path class="kept" d="M0 0"/>${content}</svg>`);
  // Harmless content must survive, or an empty result would pass.
  expect(svg?.querySelector('.kept')).toBeTruthy();
  // A missing `svg` would give undefined instead of null, and the comparison would fail.
  expect([svg?.getAttribute('onload'), svg?.querySelector(selector)]).toEqual([null, null]);
});
