/** Shows the picture of a camera in an element, and reads parts of it. */
export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const WANTED: MediaStreamConstraints = {
  video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
};

export class CameraFrames {
  private stream?: MediaStream;
  private opened = 0;
  private readonly canvas = document.createElement('canvas');

  /**
   * Shows the camera in the video element, which it fills. Resolves with false when it was closed meanwhile; rejects when
   * access is refused.
   */
  async open(video: HTMLVideoElement): Promise<boolean> {
    const turn = ++this.opened;
    const stream = await navigator.mediaDevices.getUserMedia(WANTED);
    if (turn !== this.opened) {
      endStream(stream);
      return false;
    }
    this.stream = stream;
    video.srcObject = stream;
    await video.play().catch(() => undefined);
    return turn === this.opened;
  }

  close(): void {
    this.opened++;
    endStream(this.stream);
    this.stream = undefined;
  }

  /** The picture within `part`, which is in pixels of the video's box, reduced to `size`. Undefined before the first frame. */
  take(video: HTMLVideoElement, part: Box, size: { width?: number; height?: number; filter?: string }): ImageData | undefined {
    const { videoWidth, videoHeight, clientWidth, clientHeight } = video;
    if (!videoWidth || !clientWidth || !part.width || !part.height) return undefined;
    const scale = Math.max(clientWidth / videoWidth, clientHeight / videoHeight);
    const [hiddenX, hiddenY] = [(videoWidth * scale - clientWidth) / 2, (videoHeight * scale - clientHeight) / 2];
    const [x, y] = [(part.left + hiddenX) / scale, (part.top + hiddenY) / scale];
    const [width, height] = [part.width / scale, part.height / scale];
    const factor = size.height ? size.height / height : Math.min((size.width ?? width) / width, 1);
    const { canvas } = this;
    Object.assign(canvas, { width: Math.round(width * factor), height: Math.round(height * factor) });
    const context = canvas.getContext('2d', { willReadFrequently: true });
    if (!context) return undefined;
    context.filter = size.filter ?? 'none';
    context.drawImage(video, x, y, width, height, 0, 0, canvas.width, canvas.height);
    return context.getImageData(0, 0, canvas.width, canvas.height);
  }
}

function endStream(stream?: MediaStream): void {
  for (const track of stream?.getTracks() ?? []) track.stop();
}
