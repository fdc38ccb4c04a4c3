/** Brings the pieces of a recording to the backend while it is made, one after the other, also through a bad network. */

interface UploadServices {
  /** Sends a piece that begins there; false when it is refused for good. Fails without a network. */
  send(piece: Blob, start: number): Promise<boolean>;
  /** The backend takes no more of it. */
  onRefused(): void;
}

const AGAIN_MS = 2_000;
/** The backend then takes the recording for ended. */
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

  /** Resolves when all has arrived, or nothing more will. */
  async complete(): Promise<void> {
    await this.sending;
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
