/** The played phone's camera: the picture of the computer's camera over the whole page, and a button to take a photo or a film. */
import { chooseFiles } from './choose-files';
import { type PictureSize, toJpeg } from './jpeg';
import type { PictureOptions } from './native-plugins';

const STYLE = `
  dialog { width: 100vw; height: 100dvh; max-width: none; max-height: none; margin: 0; padding: 0; border: 0; background: #000; }
  video { width: 100%; height: 100%; object-fit: cover; }
  button { position: absolute; cursor: pointer; }
  .shoot { left: calc(50% - 2.25rem); bottom: 2rem; width: 4.5rem; height: 4.5rem; border: .3rem solid #fff; border-radius: 50%;
    background: #ffffff80; }
  .shoot.running { background: #d94030; }
  .close { top: 1rem; right: 1rem; border: 0; background: none; color: #fff; font: 2rem/1 sans-serif; }
`;

/** Longest side, in pixels, of the small picture that is shown at once. */
const SMALL = 480;
/** The entry that says, after the page was loaded anew, that the camera was open. */
const OPEN = 'played-camera';

/** The camera's picture over the page, with its buttons. */
interface Shown {
  video: HTMLVideoElement;
  shoot: HTMLButtonElement;
  stream: MediaStream;
  hide(): void;
  end(): void;
  /** Resolves when the user closes the camera. */
  closed: Promise<undefined>;
}

/**
 * The photo, or undefined when the user has closed the camera. Without a camera it asks for a file; a camera that the user
 * does not allow is an error.
 */
export async function takePhoto(size: PictureSize, onSeen?: PictureOptions['onSeen']): Promise<File | undefined> {
  const camera = await openCamera();
  if (!camera) return (await chooseFiles('image/*'))[0];
  const { video, shoot, closed } = camera;
  sessionStorage.setItem(OPEN, JSON.stringify(size));
  const taken = new Promise<true>((resolve) => (shoot.onclick = () => video.videoWidth && resolve(true)));
  try {
    if (!(await Promise.race([taken, closed]))) return undefined;
    if (onSeen) {
      // Making the photo takes a while. Until then the user is back on his page, which shows the small picture.
      video.pause();
      onSeen(smallPicture(video));
      camera.hide();
      await new Promise(requestAnimationFrame);
    }
    const photo = await toJpeg(video, size);
    return new File([photo], 'photo.jpg', { type: photo.type });
  } finally {
    camera.end();
    sessionStorage.removeItem(OPEN);
  }
}

/** Records a film until the second tap. Answers like `takePhoto`. */
export async function takeFilm(): Promise<File | undefined> {
  const camera = await openCamera(true);
  if (!camera) return (await chooseFiles('video/*'))[0];
  const { shoot, stream, closed } = camera;
  shoot.ariaLabel = 'Film';
  const type = ['video/webm', 'video/mp4'].find((kind) => MediaRecorder.isTypeSupported(kind)) ?? '';
  const recorder = new MediaRecorder(stream, { mimeType: type });
  const parts: Blob[] = [];
  recorder.ondataavailable = ({ data }) => parts.push(data);
  const filmed = new Promise<File>((resolve) => {
    recorder.onstop = () => resolve(new File(parts, `film.${type.split('/')[1] ?? 'webm'}`, { type }));
  });
  shoot.onclick = () => {
    if (recorder.state === 'recording') return recorder.stop();
    recorder.start();
    shoot.classList.add('running');
    shoot.ariaLabel = 'Stop';
  };
  try {
    return await Promise.race([filmed, closed]);
  } finally {
    camera.end();
  }
}

/** Undefined when the computer has no camera. */
async function openCamera(audio = false): Promise<Shown | undefined> {
  let stream: MediaStream;
  try {
    stream = await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', ...(!audio && { width: { ideal: 4032 }, height: { ideal: 3024 } }) },
      audio,
    });
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') throw error;
    return undefined;
  }
  const host = document.body.appendChild(document.createElement('div'));
  const page = host.attachShadow({ mode: 'open' });
  page.innerHTML = `<style>${STYLE}</style><dialog><video autoplay playsinline></video>
    <button class="shoot" aria-label="Take the photo"></button><button class="close" aria-label="Close">×</button></dialog>`;
  const find = <Found extends Element>(selector: string) => page.querySelector(selector) as Found;
  const dialog = find<HTMLDialogElement>('dialog');
  const video = find<HTMLVideoElement>('video');
  const shoot = find<HTMLButtonElement>('.shoot');
  const close = find<HTMLButtonElement>('.close');
  video.muted = true;
  video.srcObject = stream;
  dialog.showModal();
  return {
    video,
    shoot,
    stream,
    hide: () => host.remove(),
    end: () => {
      for (const track of stream.getTracks()) track.stop();
      host.remove();
    },
    closed: new Promise((resolve) => (close.onclick = dialog.oncancel = () => resolve(undefined))),
  };
}

/** `toDataURL` answers at once; other ways wait until the processor is idle. */
function smallPicture(video: HTMLVideoElement): string {
  const scale = SMALL / Math.max(video.videoWidth, video.videoHeight);
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width: video.videoWidth * scale, height: video.videoHeight * scale });
  canvas.getContext('2d')?.drawImage(video, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.75);
}

/** On a phone the camera is another app. It stays open when the system has ended this one, whose restart then gets the photo. */
export async function restorePhoto(): Promise<File | undefined> {
  const size = sessionStorage.getItem(OPEN);
  return size ? takePhoto(JSON.parse(size) as PictureSize) : undefined;
}
