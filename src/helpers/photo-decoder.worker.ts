/** Decodes one photo in a worker, so that the page is not blocked. */
import { type DecodedKind, jpegOf } from './photo-decoder';

export interface DecodeRequest extends DecodedKind {
  file: Blob;
}
/** Without a JPEG and an error, the photo can't be read. */
export interface DecodeAnswer {
  jpeg?: Blob;
  error?: string;
}

const scope = self;

scope.onmessage = ({ data: { file, ...kind } }: MessageEvent<DecodeRequest>): void => {
  const answer = (outcome: DecodeAnswer): void => scope.postMessage(outcome);
  jpegOf(file, kind).then(
    (jpeg) => answer({ jpeg }),
    (error: unknown) => answer({ error: String(error) }),
  );
};
