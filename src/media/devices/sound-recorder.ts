/** Records sound from the microphone. Callers must end each recording, or the microphone stays open. */
const SOUND: MediaTrackConstraints & { volume: number } = { sampleRate: 192000, sampleSize: 48, volume: 1 };
const BITS_PER_SECOND = 128000;
/** The formats that browsers can record, with the ending of their files. The first one plays on all phones. */
const KINDS = { 'audio/mp4': 'm4a', 'audio/webm': 'webm' };

export class SoundRecorder {
  private recorder?: MediaRecorder;
  private stream?: MediaStream;
  /**
   * Each start and each end sets a new object. An earlier start that still waits for the user's permission compares it, and stops
   * when it has changed.
   */
  private run = {};

  /**
   * Resolves when the recording has begun, with the promise of its file, or with undefined when it was ended before.
   * Rejects when there is no usable microphone.
   */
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
