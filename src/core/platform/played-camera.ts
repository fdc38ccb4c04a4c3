/** The played phone's camera: the picture of the computer's camera over the whole page, and a button to take it. */
import { chooseFiles } from './choose-files';
import { type PictureSize, toJpeg } from './jpeg';
import type { PictureOptions } from './native-plugins';

const STYLE = `
  dialog { width: 100vw; height: 100dvh; max-width: none; max-height: none; margin: 0; padding: 0; border: 0; background: #000; }
  video { width: 100%; height: 100%; object-fit: cover; }
  button { position: absolute; cursor: pointer; }
  .shoot { left: calc(50% - 2.25rem); bottom: 2rem; width: 4.5rem; height: 4.5rem; border: .3rem solid #fff; border-radius: 50%;
    background: #ffffff80; }
  .close { top: 1rem; right: 1rem; border: 0; background: none; color: #fff; font: 2rem/1 sans-serif; }
`;

/** Longest side of the picture that is shown at once. */
const SMALL = 480;
/** Says after a restart of the page that the camera was open. */
const OPEN = 'played-camera';

/** The photo taken, or nothing when the camera was closed. Without a camera a file is asked for; a refused one fails. */
export async function takePhoto(size: PictureSize, onSeen?: PictureOptions['onSeen']): Promise<File | undefined> {
  let stream: MediaStream;
  try {
    stream = await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', width: { ideal: 4032 }, height: { ideal: 3024 } },
    });
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') throw error;
    return (await chooseFiles('image/*'))[0];
  }
  const host = document.body.appendChild(document.createElement('div'));
  const page = host.attachShadow({ mode: 'open' });
  page.innerHTML = `<style>${STYLE}</style><dialog><video autoplay playsinline muted></video>
    <button class="shoot" aria-label="Take the photo"></button><button class="close" aria-label="Close">×</button></dialog>`;
  const [dialog, video] = [page.querySelector('dialog'), page.querySelector('video')];
  const [shoot, close] = page.querySelectorAll('button');
  if (!dialog || !video) return undefined;
  video.srcObject = stream;
  dialog.showModal();
  sessionStorage.setItem(OPEN, JSON.stringify(size));
  const isTaken = await new Promise<boolean>((resolve) => {
    shoot.onclick = () => video.videoWidth && resolve(true);
    close.onclick = dialog.oncancel = () => resolve(false);
  });
  try {
    if (isTaken && onSeen) {
      // The photo itself takes its time: meanwhile people are back where they came from.
      video.pause();
      onSeen(smallPicture(video));
      host.remove();
      await new Promise(requestAnimationFrame);
    }
    const photo = isTaken && (await toJpeg(video, size));
    return photo ? new File([photo], 'photo.jpg', { type: photo.type }) : undefined;
  } finally {
    for (const track of stream.getTracks()) track.stop();
    host.remove();
    sessionStorage.removeItem(OPEN);
  }
}

/** Made at once: other ways wait until the processor has nothing else to do. */
function smallPicture(video: HTMLVideoElement): string {
  const scale = SMALL / Math.max(video.videoWidth, video.videoHeight);
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: video.videoWidth * scale, height: video.videoHeight * scale });
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.75);
}

/** On a phone the camera is another app: it still stands when the system has ended this one, and its photo comes late. */
export async function restorePhoto(): Promise<File | undefined> {
  const size = sessionStorage.getItem(OPEN);
  return size ? takePhoto(JSON.parse(size) as PictureSize) : undefined;
}
