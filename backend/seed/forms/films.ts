/** The films of the demo, with their subtitles. */
import { fileAddress } from '../../media/addresses';

const fileOf = (tenantId: string, name: string) => ({ _downloadURL: fileAddress(tenantId, `demo-${name}`), _filename: name });

/** The settings of a question that shows the film. */
export const shelfFilm = (tenantId: string) => ({
  videoData: fileOf(tenantId, 'full-shelf.webm'),
  subtitles: [
    { ...fileOf(tenantId, 'full-shelf-en.vtt'), language: 'en' },
    { ...fileOf(tenantId, 'full-shelf-fr.srt'), language: 'fr' },
  ],
});

export const openingFilm = (tenantId: string): string => fileAddress(tenantId, 'demo-opening.mp4');
