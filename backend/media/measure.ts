/** Width, height and duration of pictures, videos and sounds, read from their headers. */
import type { UploadAnswer } from '@contract/wire';
import type { StoredFile } from './file-store';
import { kindOf } from './file-types';
import { measureFilm } from './films';
import { measurePicture } from './pictures';

export async function measure(file: StoredFile): Promise<UploadAnswer['cloudinary']> {
  try {
    const kind = kindOf(file.ending);
    if (kind === 'picture') return await measurePicture(file.path);
    return kind === 'other' ? {} : await measureFilm(file.path);
  } catch {
    // A damaged file is kept all the same: whoever opens it sees what is left of it.
    return {};
  }
}
