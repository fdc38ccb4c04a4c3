/** Width, height and duration of pictures, videos and sounds, read from their headers. */
import type { UploadAnswer } from '@contract/wire';
import { ALL_FORMATS, FilePathSource, Input } from 'mediabunny';
import type { StoredFile } from './file-store';
import { kindOf } from './file-types';
import { measurePicture } from './pictures';

export async function measure(file: StoredFile): Promise<UploadAnswer['cloudinary']> {
  try {
    const kind = kindOf(file.ending);
    if (kind === 'picture') return await measurePicture(file.path);
    return kind === 'other' ? {} : await measureTracks(file.path);
  } catch {
    // A damaged file is kept all the same: whoever opens it sees what is left of it.
    return {};
  }
}

async function measureTracks(path: string) {
  const input = new Input({ source: new FilePathSource(path), formats: ALL_FORMATS });
  try {
    const track = await input.getPrimaryVideoTrack();
    const size = track ? { width: await track.getDisplayWidth(), height: await track.getDisplayHeight() } : {};
    return { ...size, duration: await input.computeDuration() };
  } finally {
    input.dispose();
  }
}
