/*
 * Puts a photo field on an otherwise bare page, plays its camera from a canvas, and offers
 * measurements of it through `works`. Fields are drawn into one shared `root`, where a new one
 * replaces the last. `fill` stores generated pictures through the native bridge and leaves a tall
 * field standing, which `scroll` then moves, so `fill` has to come before `scroll`. `shoot` begins
 * with an empty field of its own and thereby removes the photos of `fill`.
 */
import { nativeBridge } from '@core/platform/native-bridge';
import { runtime } from '@core/platform/runtime';
import '@design-system/foundation/overlays/zux-ion-toast-controller';
import '@media/capture/zux-form-capture';
import type { ZuxFormCapture } from '@media/capture/zux-form-capture';
import { nextFrame } from './next-frame';
import type { Works } from './page';

// The imported modules have already run when this is set, but no field has been created yet.
Object.assign(runtime, { native: true, os: 'android', layout: 'mobile' });
const root = document.body.appendChild(document.createElement('app-root'));
root.className = 'mobile';
root.style.cssText = 'display:block;height:100vh;overflow:auto';

/** A photo of 12 megapixels. */
function drawPhoto(number: number): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width: 4032, height: 3024 });
  const context = canvas.getContext('2d');
  // Twenty columns and ten rows of coloured boxes nearly cover the canvas: box 45 is in column 5
  // and row 2, at 1000, 600. The hue moves by 12 degrees per photo, so photos 0 to 29 all differ,
  // and photo 30 would have the colours of photo 0 again.
  for (let at = 0; context && at < 200; at++) {
    context.fillStyle = `hsl(${at * 31 + number * 12} 60% 60%)`;
    context.fillRect((at % 20) * 200, Math.floor(at / 20) * 300, 190, 280);
  }
  return canvas;
}

const seen = drawPhoto(0);
/** Plays a camera that delivers five frames and then stands still: drawing more frames would disturb the measurement. */
navigator.mediaDevices.getUserMedia = () => {
  // With a rate of 0 the stream captures nothing by itself; a frame leaves only through
  // `requestFrame` below.
  const stream = seen.captureStream(0);
  const [track] = stream.getVideoTracks() as CanvasCaptureMediaStreamTrack[];
  for (let frame = 1; frame <= 5; frame++) {
    setTimeout(() => {
      // One changed pixel makes each frame differ from the last.
      seen.getContext('2d')?.fillRect(frame, 0, 1, 1);
      track?.requestFrame();
    }, frame * 100);
  }
  return Promise.resolve(stream);
};

/**
 * Looks again in every frame and has no time limit, so a selector that never matches keeps the
 * caller waiting.
 */
const find = async <Found extends Element>(where: ParentNode, selector: string): Promise<Found> => {
  for (;;) {
    const found = where.querySelector<Found>(selector);
    if (found) return found;
    await nextFrame();
  }
};

async function draw(value: string[]): Promise<ZuxFormCapture> {
  const field = Object.assign(document.createElement('zux-form-capture') as ZuxFormCapture, { multiple: true, value });
  root.replaceChildren(field);
  await field.updateComplete;
  return field;
}

const waitForPictures = async ({ shadowRoot }: ZuxFormCapture, count: number): Promise<void> => {
  while (
    [...(shadowRoot?.querySelectorAll<HTMLImageElement>('img.picture') ?? [])].filter((img) => img.complete).length < count
  ) {
    await nextFrame();
  }
};

export const works: Works = {
  /** Milliseconds from the tap on the shutter until the photo appears in the form. */
  async shoot() {
    const field = await draw([]);
    (await find<HTMLElement>(field.shadowRoot as ShadowRoot, '.add')).click();
    for (;;) {
      // The camera is looked for among the children of the body, not in the field.
      const camera = [...document.body.children].find(({ shadowRoot }) => shadowRoot?.querySelector('.shoot'))?.shadowRoot;
      // The width stays 0 until the video knows its size, so the opening of the camera is not part
      // of the time.
      if (camera?.querySelector('video')?.videoWidth) {
        const start = performance.now();
        camera.querySelector<HTMLElement>('.shoot')?.click();
        await waitForPictures(field, 1);
        return performance.now() - start;
      }
      await nextFrame();
    }
  },
  /** Draws a form with `count` photos, and waits until all of them are shown. */
  async fill(count = 30) {
    const { files } = nativeBridge();
    const photos: string[] = [];
    for (let number = 0; number < count; number++) {
      const photo = await new Promise<Blob | null>((resolve) => drawPhoto(number).toBlob(resolve, 'image/jpeg', 0.7));
      if (photo) photos.push(await files.write(`${await files.folder('images')}${number}.jpg`, photo));
    }
    const field = await draw(photos);
    // The field is three times as high as `root`, which leaves two screens to scroll. The 60 steps
    // of 12 pixels in `scroll` need 720 pixels, so they don't reach the end if the window is at
    // least 360 pixels high.
    field.style.height = '300vh';
    await waitForPictures(field, count);
  },
  /** Milliseconds for a frame while the photos are scrolled. */
  async scroll() {
    const frames = 60;
    root.scrollTop = 0;
    await nextFrame();
    const start = performance.now();
    for (let frame = 0; frame < frames; frame++) {
      root.scrollTop += 12;
      await new Promise(requestAnimationFrame);
    }
    return (performance.now() - start) / frames;
  },
};
