/*
 * Runs the scanner in a browser, with the camera and the worker for codes imitated. The test
 * pictures are drawn on a canvas, whose stream takes the place of the camera's; what the scanner
 * reads from it arrives as events in the list that "scan" returns. Reading goes on after mounting,
 * so the tests wait until that list or the page has changed.
 */
import drawBarcode from 'jsbarcode';
import { html } from 'lit';
import { toCanvas } from 'qrcode/lib/browser';
import { mount, unmountAll } from '@design-system/testing/mount';
import type { ReadRequest } from './code-reader.worker';
import { readPicture } from './read-picture';
import './zux-scandit';
import type { ZuxScandit } from './zux-scandit';

const given: MediaStream[] = [];
const camerasOn = () => given.filter((stream) => stream.getTracks().some(({ readyState }) => readyState === 'live')).length;

/** Imitates a camera, which sees what the test draws on 1280 by 720 pixels. */
function holdBeforeCamera(draw: (context: CanvasRenderingContext2D) => unknown): void {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
    const context = canvas.getContext('2d')!;
    const timer = setInterval(() => {
      context.fillStyle = '#fff';
      context.fillRect(0, 0, 1280, 720);
      context.fillStyle = '#222';
      draw(context);
      // Closing the scanner ends the tracks. Without this check the timer would go on drawing
      // during the later tests.
      if (stream.getTracks().every(({ readyState }) => readyState === 'ended')) clearInterval(timer);
    }, 50);
    const stream = canvas.captureStream(20);
    given.push(stream);
    return stream;
  });
}

const barcode = (text: string, format: string) => {
  const canvas = document.createElement('canvas');
  drawBarcode(canvas, text, { format, width: 2, height: 120, margin: 20 });
  return canvas;
};
/**
 * The text must lie in the band that is read. In a window at least 600 pixels high, 230 are
 * covered at the top, so the band reaches from 230 + 370 / 2 - 120 = 295 to 335. The video is
 * enlarged by 600 / 720, which puts the middle of the band at 315 / 0.833 = 378 in the picture,
 * just above the baseline at 386.
 */
const line = (text: string) => (context: CanvasRenderingContext2D) => {
  context.font = '22px Lato, sans-serif';
  context.textAlign = 'center';
  context.fillText(text, 640, 386);
};

/** Reads codes in place of the worker, which can't be started in specs. */
class ReaderOfCodes extends EventTarget {
  async postMessage({ id, picture, most, reader }: ReadRequest) {
    const codes = await readPicture(picture, most, reader);
    this.dispatchEvent(new MessageEvent('message', { data: { id, codes } }));
  }
}
const BrowserWorker = Worker;
// Must be a "function", as it is called with "new"; the object it returns then replaces the new
// one. Workers that are no modules still start as usual.
vi.stubGlobal('Worker', function (address: URL | string, options?: WorkerOptions) {
  return options?.type === 'module' ? new ReaderOfCodes() : new BrowserWorker(address, options);
});
document.head.prepend(Object.assign(document.createElement('base'), { href: '/' }));

/**
 * Returns at once with a list that is still empty and fills later.
 */
async function scan(props: Partial<ZuxScandit>): Promise<string[]> {
  const found: string[] = [];
  await mount(html`
    <div
      style="width:390px;height:600px;position:fixed;inset:0"
      @scannedSuccess=${(event: CustomEvent<string>) => found.push(event.detail)}
    >
      <zux-scandit .scanMode=${props.scanMode ?? 'default'} .currentOcrRegex=${props.currentOcrRegex}></zux-scandit>
    </div>
  `);
  return found;
}

describe('the scanner', () => {
  afterEach(() => {
    unmountAll();
    vi.restoreAllMocks();
    given.length = 0;
  });

  it('reads several codes at once, and each once', async () => {
    const qr = document.createElement('canvas');
    await toCanvas(qr, 'https://shop.example/?mode=mission&id=42', { scale: 4 });
    const codes = [barcode('3760123000000', 'EAN13'), qr, barcode('BOX 93', 'CODE128')];
    holdBeforeCamera((context) => codes.forEach((code, at) => context.drawImage(code, 500, 20 + at * 230)));
    const found = await scan({ scanMode: 'matrix' });
    await vi.waitFor(() => expect(found.length).toBeGreaterThan(2), { timeout: 20_000 });
    // Sorted, as the codes may be found in any order. A code reported twice would make the list
    // too long.
    expect(found.toSorted()).toEqual(['3760123000000', 'BOX 93', 'https://shop.example/?mode=mission&id=42']);
  });

  it.each([
    ['a date', '12-06-2027', '[0-9]{2}-[0-9]{2}-[0-9]{4}'],
    ['a price', '4,99', '[0-9]{1,9}\\s?[.|,]\\s?[0-9]{2}'],
  ])('reads %s within its frame, and then rests', async (_, text, regex) => {
    holdBeforeCamera(line(text));
    const found = await scan({ scanMode: 'ocr', currentOcrRegex: { regex } });
    await vi.waitFor(() => expect(found).toEqual([text]), { timeout: 55_000 });
    // A text has no pause between repeats as several codes do: only the end of reading after the
    // first result keeps a second one out.
    await new Promise((resolve) => setTimeout(resolve, 500));
    expect(found).toEqual([text]);
  });

  it('leaves no camera on, however soon it is closed', async () => {
    holdBeforeCamera(() => undefined);
    for (let opening = 0; opening < 20; opening++) {
      await scan({ scanMode: opening % 2 ? 'ocr' : 'default' });
      // Waits from 0 to 190 milliseconds, so that closing meets the start of the camera at
      // different moments.
      await new Promise((resolve) => setTimeout(resolve, opening * 10));
      unmountAll();
    }
    // The 20 proves that each opening really got a camera, without which the 0 would mean nothing.
    await vi.waitFor(() => expect([given.length, camerasOn()]).toEqual([20, 0]));
  });

  it('says that the camera is refused', async () => {
    vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('no', 'NotAllowedError'));
    await scan({});
    const message = () => document.querySelector('zux-scandit')!.shadowRoot!.querySelector('[role=alert]')?.textContent;
    await vi.waitFor(() => expect(message()).toContain('NOCAMERAACCESS'));
  });
});
