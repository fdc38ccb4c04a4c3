/**
 * Sends the pieces of a recording to the backend while it is being made. They go one after another and are sent again when
 * the network fails.
 */

interface UploadServices {
  /** Sends a piece, which begins at byte `start`. Answers false when the backend refuses it for good; fails without a network. */
  send(piece: Blob, start: number): Promise<boolean>;
  /** Called when the backend takes no more pieces of this recording. */
  onRefused(): void;
}

const AGAIN_MS = 2_000;
/** Milliseconds after which the backend considers the recording finished. */
const LONGEST_SILENCE = 60_000;

export class RecordingUpload {
  private sending = Promise.resolve();
  private size = 0;
  private isRefused = false;

  constructor(private readonly services: UploadServices) {}

  add(piece: Blob): void {
    const start = this.size;
    this.size += piece.size;
    this.sending = this.sending.then(() => this.send(piece, start));
  }

  /** Resolves when all pieces have arrived, or with false when the backend takes no more. */
  async complete(): Promise<boolean> {
    await this.sending;
    return !this.isRefused;
  }

  private async send(piece: Blob, start: number): Promise<void> {
    const begun = Date.now();
    while (!this.isRefused) {
      const isTaken = await this.services.send(piece, start).catch(() => undefined);
      if (isTaken) return;
      if (isTaken === false || Date.now() - begun > LONGEST_SILENCE) {
        this.isRefused = true;
        this.services.onRefused();
      } else {
        await new Promise((resolve) => setTimeout(resolve, AGAIN_MS));
      }
    }
  }
}
