/** Brings the pieces of a recording to the backend while it is made, one after the other, also through a bad network. */
import { recordingRoutes } from '@contract/call.procedures';

interface UploadServices {
  /** Sends a piece; fails without a network. */
  post(path: string, piece: Blob): Promise<Response>;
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

  constructor(
    private readonly id: string,
    private readonly services: UploadServices,
  ) {}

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
    const path = recordingRoutes.piece.path.replace(':id', this.id).replace(':start', String(start));
    const begun = Date.now();
    while (!this.isRefused) {
      const answer = await this.services.post(path, piece).catch(() => undefined);
      if (answer?.ok) return;
      const isLost = Date.now() - begun > LONGEST_SILENCE;
      if (isLost || (answer && answer.status < 500)) {
        this.isRefused = true;
        this.services.onRefused();
      } else {
        await new Promise((resolve) => setTimeout(resolve, AGAIN_MS));
      }
    }
  }
}
