/*
 * Tests saveFileToDevice on both of its paths: in a browser, where a fetched file is saved through
 * a link, and on a device, where the native bridge loads it. The user's side is checked through
 * the toast, so each test needs a toast controller in the page.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import '../widgets/overlays/zux-toast';
import { saveFileToDevice } from './documents';
import './overlays/zux-ion-toast-controller';

const MEDIA = `${location.origin}/cloudinary/t1/upload/`;

describe('saveFileToDevice', () => {
  // A copy of the settings from before the tests. The device test overwrites `native` and `os`,
  // and afterEach writes the old values back.
  const played = { ...runtime };
  // The toast appears some time after the call, so this waits for it instead of looking once.
  const toastText = () =>
    vi.waitUntil(() => document.querySelector<HTMLElement & { message: string }>('zux-toast')).then(({ message }) => message);
  beforeEach(() => document.body.append(document.createElement('zux-ion-toast-controller')));
  afterEach(() => {
    Object.assign(runtime, played);
    vi.restoreAllMocks();
    // A toast left behind would be found by toastText() in the next test.
    for (const element of document.querySelectorAll('zux-toast, zux-ion-toast-controller')) element.remove();
  });

  it.each([
    [200, 'DOWNLOADSUCCESS', ['report.pdf']],
    [404, 'DOWNLOADFAILED', []],
  ])('saves what a browser gets with status %i', async (status, message, expected) => {
    const saved: string[] = [];
    vi.spyOn(window, 'fetch').mockResolvedValue(new Response('content', { status }));
    // A `function` and not an arrow, as `this` has to be the clicked link. The mock also keeps the
    // browser from starting a real download.
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
      saved.push(this.download);
    });
    // fetch() resolves for a 404 too, so the failure has to be told from the status.
    expect(await saveFileToDevice('https://a.example/report.pdf')).toBe(status === 200);
    expect([await toastText(), saved]).toEqual([message, expected]);
  });

  // A `.mov` is fetched as `.mp4` and filed under images, and an ending already in the name isn't
  // doubled, even in capitals. In the last row the pattern allows no slash after the digits, so
  // `../` must not survive in the file name.
  it.each([
    [`${MEDIA}a.mov`, 'Film', `${MEDIA}a.mp4`, /\/images\/Film\.mp4$/],
    [`${MEDIA}a.mov`, 'Film.MP4', `${MEDIA}a.mp4`, /\/images\/Film\.MP4$/],
    [`${MEDIA}a.pdf`, 'Report', `${MEDIA}a.pdf`, /\/Download\/\d+\.pdf$/],
    [`${MEDIA}a.pdf`, '../x.pdf', `${MEDIA}a.pdf`, /\/Download\/\d+_[\w.]+x\.pdf$/],
  ])('loads %s as %s onto a device', async (url, name, source, target) => {
    Object.assign(runtime, { native: true, os: 'android' });
    const { files } = nativeBridge();
    // Answers with the target path, which lets the test read from the result where the file would
    // go.
    const load = vi.spyOn(files, 'download').mockImplementation((_, place) => Promise.resolve(place));
    const keep = vi.spyOn(files, 'saveToAlbum').mockImplementation((place) => Promise.resolve(place));
    expect(await saveFileToDevice(url, name, true)).toMatchObject({ nativeURL: expect.stringMatching(target) as string });
    // Only the film goes into the album; documents must not.
    expect([load.mock.calls[0]?.[0], keep.mock.calls.length]).toEqual([source, url.endsWith('.mov') ? 1 : 0]);
    expect(await toastText()).toBe('DOWNLOADSUCCESS');
  });
});
