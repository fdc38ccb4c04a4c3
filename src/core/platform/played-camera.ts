/** The played phone's camera: the picture of the computer's camera over the whole page, and a button to take it. */
import { chooseFiles } from './choose-files';

const STYLE = `
  dialog { width: 100vw; height: 100dvh; max-width: none; max-height: none; margin: 0; padding: 0; border: 0; background: #000; }
  video { width: 100%; height: 100%; object-fit: cover; }
  button { position: absolute; cursor: pointer; }
  .shoot { left: calc(50% - 2.25rem); bottom: 2rem; width: 4.5rem; height: 4.5rem; border: .3rem solid #fff; border-radius: 50%;
    background: #ffffff80; }
  .close { top: 1rem; right: 1rem; border: 0; background: none; color: #fff; font: 2rem/1 sans-serif; }
`;

/** The photo taken, or nothing when the camera was closed. Without a camera a file is asked for. */
export async function takePhoto(): Promise<File | undefined> {
  let stream: MediaStream;
  try {
    stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } });
  } catch {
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
  const isTaken = await new Promise<boolean>((resolve) => {
    shoot.onclick = () => resolve(true);
    close.onclick = dialog.oncancel = () => resolve(false);
  });
  const photo = isTaken ? await pictureOf(video) : null;
  for (const track of stream.getTracks()) track.stop();
  host.remove();
  return photo ? new File([photo], 'photo.jpg', { type: photo.type }) : undefined;
}

function pictureOf(video: HTMLVideoElement): Promise<Blob | null> {
  const canvas = Object.assign(document.createElement('canvas'), { width: video.videoWidth, height: video.videoHeight });
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 0.9));
}
