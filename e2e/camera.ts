/** Plays the phone's camera in journeys. It films a picture, which the client reads like any other. */
import drawBarcode from 'jsbarcode';
import type { Page } from 'playwright';
import { toDataURL } from 'qrcode';

declare global {
  interface Window {
    /** The address of the picture that the camera films; without one it shows coloured boxes. */
    beforeCamera?: string;
    /** All that were ever opened. */
    cameras: MediaStreamTrack[];
  }
}

/** Gives the page a played camera, also after a reload. */
export async function connectCamera(page: Page, picture?: string): Promise<void> {
  await page.addInitScript(playCamera, picture);
  await page.evaluate(playCamera, picture);
}

export const holdBeforeCamera = (page: Page, picture: string): Promise<void> =>
  page.evaluate((address) => void (window.beforeCamera = address), picture);

/** How many cameras are still open. */
export const camerasOn = (page: Page): Promise<number> =>
  page.evaluate(() => window.cameras.filter(({ readyState }) => readyState === 'live').length);

/** Runs in the page: replaces the browser's camera. */
function playCamera(picture?: string): void {
  Object.assign(window, { beforeCamera: picture, cameras: [] });
  // On the prototype: WebKit forgets what was set on `navigator.mediaDevices` itself once nothing refers to that object.
  MediaDevices.prototype.getUserMedia = () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 });
    const context = canvas.getContext('2d')!;
    const image = new Image();
    const draw = (): void => {
      if (window.beforeCamera && image.src !== window.beforeCamera) image.src = window.beforeCamera;
      context.fillStyle = '#fff';
      context.fillRect(0, 0, 1280, 720);
      if (image.naturalWidth) {
        const scale = Math.min(1, 1200 / image.naturalWidth, 640 / image.naturalHeight);
        const [width, height] = [image.naturalWidth * scale, image.naturalHeight * scale];
        context.drawImage(image, (1280 - width) / 2, (720 - height) / 2, width, height);
      } else {
        for (let box = 0; box < 12; box++) {
          context.fillStyle = `hsl(${box * 30} 60% 60%)`;
          context.fillRect(box * 107, 90, 90, 540);
        }
      }
    };
    draw();
    const stream = canvas.captureStream(20);
    const [track] = stream.getVideoTracks();
    window.cameras.push(track!);
    const timer = setInterval(() => (track!.readyState === 'live' ? draw() : clearInterval(timer)), 50);
    return Promise.resolve(stream);
  };
}

/** A barcode as it is printed on products. */
export function barcodePicture(text: string, format = 'EAN13'): string {
  const code: { encodings?: { data: string }[] } = {};
  drawBarcode(code, text, { format });
  const bars = (code.encodings ?? []).map(({ data }) => data).join('');
  const bar = (black: string, at: number): string =>
    black === '1' ? `<rect x="${at * 4 + 60}" y="40" width="4" height="200"/>` : '';
  return svgPicture(bars.length * 4 + 120, 280, [...bars].map(bar).join(''));
}

export const qrPicture = (text: string): Promise<string> => toDataURL(text, { scale: 8, margin: 4 });

/** A picture of a printed line, by default in the place where the scanner reads. */
export const printedPicture = (text: string, { x, y, size } = { x: 600, y: 209, size: 22 }): string =>
  svgPicture(
    1200,
    640,
    `<text x="${x}" y="${y}" font-family="Lato, Arial, sans-serif" font-size="${size}" text-anchor="middle">${text}</text>`,
  );

/** Films a printed line so that it lies in the frame of the open scanner, as people would hold it. */
export async function holdInFrame(page: Page, text: string): Promise<void> {
  const place = await page.locator('zux-scandit .band').evaluate((band) => {
    const [frame, video] = [band, band.parentNode!.querySelector('video')!].map((element) => element.getBoundingClientRect());
    const scale = Math.max(video!.width / 1280, video!.height / 720);
    const middle = (start: 'left' | 'top', size: 'width' | 'height') =>
      (frame![start] + frame![size] / 2 - video![start] - video![size] / 2) / scale;
    const size = (frame!.height / scale) * 0.42;
    return { x: 600 + middle('left', 'width'), y: 320 + middle('top', 'height') + size * 0.35, size };
  });
  await holdBeforeCamera(page, printedPicture(text, place));
}

const svgPicture = (width: number, height: number, content: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="#fff"/>${content}</svg>`,
  )}`;
