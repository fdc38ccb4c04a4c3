import type { PhotoNotes, PhotosZipRequest } from './photos';
import type { RecognitionOffer } from './recognition';
import { takes } from './takes';

export const photoProcedures = {
  /** Stores the notes both with the mission's answer and with the photo's own record, or fails and changes neither. */
  annotatePhoto: takes({
    missionRef: 'text',
    name: 'text',
    multiIndex: 'number?',
    value: 'text?',
    drawings: 'text?',
    annotations: 'records?',
  })
    .with<PhotoNotes>()
    .answers<{ missionRef: string }>(),
  getRecognitions: takes({}).answers<RecognitionOffer[]>(),
  downloadPhotosZip: takes({ query: 'record', fields: 'list', options: 'record', channel: 'text' })
    .with<PhotosZipRequest>()
    .answers<{ accepted: true }>(),
};
