/** Records the microphone. Whoever starts a recording ends it, or the microphone stays open. */
const SOUND: MediaTrackConstraints & { volume: number } = { sampleRate: 192000, sampleSize: 48, volume: 1 };
const BITS_PER_SECOND = 128000;
/** What browsers can record, best first, with the ending of such files. */
const KINDS = { 'audio/webm': 'webm', 'audio/mp4': 'm4a' };

export class SoundRecorder {
  private recorder?: MediaRecorder;
  private stream?: MediaStream;
  /** Another start or an end makes an earlier start void, which may still wait for the user's permission. */
  private run = {};

  /** Resolves once it records, with the file to come; nothing when it was ended before. Fails when there is no microphone to use. */
  async start(): Promise<{ recording: Promise<File> } | undefined> {
    const run = (this.run = {});
    const stream = await navigator.mediaDevices.getUserMedia({ audio: SOUND, video: false });
    if (this.run !== run) {
      endStream(stream);
      return undefined;
    }
    this.stream = stream;
    const [type, ending] = Object.entries(KINDS).find(([kind]) => MediaRecorder.isTypeSupported(kind)) ?? ['', 'webm'];
    const recorder = (this.recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond: BITS_PER_SECOND }));
    const name = `${Date.now()}.${ending}`;
    const chunks: Blob[] = [];
    recorder.ondataavailable = ({ data }) => data.size && chunks.push(data);
    const recording = new Promise<File>((resolve) => {
      recorder.onstop = () => {
        endStream(stream);
        resolve(new File(chunks, name, { type }));
      };
    });
    recorder.start();
    return { recording };
  }

  end(): void {
    this.run = {};
    if (this.recorder?.state === 'recording') this.recorder.stop();
    else if (this.stream) endStream(this.stream);
  }
}

function endStream(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
