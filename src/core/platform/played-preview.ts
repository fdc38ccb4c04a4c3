/** The played phone's camera preview: what the computer's camera sees, behind the page. */
import { toDataUrl } from './data-url';
import { toJpeg } from './jpeg';
import type { NativeBridge } from './native-plugins';

const STYLE = 'position:fixed;inset:0;z-index:-1;width:100%;height:100%;object-fit:cover;background:#000';

export function playedPreview(keep: (file: File) => Promise<string>): NativeBridge['cameraPreview'] {
  let video: HTMLVideoElement | undefined;
  let facingMode = 'environment';

  // Forgetting the element also tells a `start` that still waits for the camera that its preview
  // is no longer wanted.
  const stop = (): Promise<void> => {
    endStream(video);
    video?.remove();
    video = undefined;
    return Promise.resolve();
  };
  const start = async (): Promise<void> => {
    // The old stream ends first, so `flip` can change cameras by calling `start` alone, and a
    // second start leaves no earlier camera running.
    await stop();
    const screen = (video = document.createElement('video'));
    Object.assign(screen, { autoplay: true, playsInline: true, muted: true });
    screen.style.cssText = STYLE;
    const size = { width: { ideal: 4032 }, height: { ideal: 3024 } };
    const stream = await navigator.mediaDevices.getUserMedia({ video: { facingMode, ...size } });
    screen.srcObject = stream;
    // The preview was closed before the user allowed the camera, so the camera has to be switched off here.
    if (video !== screen) return endStream(screen);
    document.body.append(screen);
    await screen.play();
  };
  const shown = (): HTMLVideoElement => {
    // A video has the width 0 until the size of its stream is known. A photo asked for before then
    // is refused, as there is no picture to draw.
    if (!video?.videoWidth) throw new Error('The camera is not ready.');
    return video;
  };

  return {
    start,
    stop,
    async capture(size) {
      const photo = await toJpeg(shown(), size);
      return keep(new File([photo], 'photo.jpg', { type: photo.type }));
    },
    snapshot: async () => toDataUrl(await toJpeg(shown(), { quality: 60, maxSize: 1024 })),
    // The chosen side lives outside `start`, so it outlasts `stop`: the next preview opens with
    // the same camera.
    flip() {
      facingMode = facingMode === 'environment' ? 'user' : 'environment';
      return start();
    },
    flashModes: () => Promise.resolve(['off', 'on', 'auto']),
    setFlashMode: () => Promise.resolve(),
  };
}

/**
 * Removing the element does not switch the camera off; only stopping its tracks does. Without an
 * element or a stream nothing happens.
 */
function endStream(video?: HTMLVideoElement): void {
  for (const track of (video?.srcObject as MediaStream | null)?.getTracks() ?? []) track.stop();
}
