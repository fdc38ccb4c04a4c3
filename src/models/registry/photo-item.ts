import { FormFieldType } from '@helpers/field-types';
import { storedNotes } from '@helpers/stored-notes';
import type { FormField } from '../form-field';

/** The answers to one mission. Besides its own fields, they contain each answer under the name of the form's field. */
export type MissionAnswers = Record<string, unknown>;

export interface PhotoSource {
  /** The answer to one field, or the picture itself. */
  data?: unknown;
  missiondata?: MissionAnswers | null;
  field: FormField;
  name?: string;
  type?: FormFieldType;
  hideUser?: boolean;
  /** The index of the photo in an answer with several photos. */
  multiIndex?: number;
}

/** A photo with its notes, for galleries. */
export interface PhotoItem {
  value?: unknown;
  name?: string;
  title?: string;
  isImage?: boolean;
  isMulti?: boolean;
  [attribute: string]: unknown;
}

type Answer = Record<string, unknown>;

/** The beginning of a photo's address: on the web, or on the device while the photo waits to be uploaded. */
const PHOTO_ADDRESS = /^(http|data:image\/|blob:|file:|content:|cdvfile:|capacitor:)/i;
const isPhotoReference = (value: unknown): boolean =>
  value instanceof Blob || (typeof value === 'string' && PHOTO_ADDRESS.test(value));

// prettier-ignore
const MISSION_ATTRIBUTES = [
  'missiondescriptionRef', 'missiondescription', 'mission', 'missionRef', 'userRef', 'address', 'location', 'validated', '_acl',
];

/** Creates the gallery's entry for a photo from an answer or from a form; null when there is no photo. */
export function extractPhoto({ hideUser = false, ...source }: PhotoSource): PhotoItem | null {
  const { data, missiondata, field, multiIndex } = source;
  const name = field.name || source.name;
  const isImage = field.type === FormFieldType.image;
  if (!data && !(isImage && field.image?._downloadURL)) return null;
  const item = photoOfAnswer(source, name) ?? (isImage ? pictureOfForm(field, name, multiIndex) : null);
  if (!item) return null;

  if (!isImage) {
    Object.assign(item, { title: field.title, name, multiIndex, _id: `${missiondata?._id} _${name}` });
    for (const attribute of MISSION_ATTRIBUTES) item[attribute] = missiondata?.[attribute];
    item.missiondata = missiondata;
    item.missiondataRef = missiondata?._id;
    item.userDisplayname = hideUser ? '' : missiondata?.userDisplayname;
  }
  if (field.isImageRecognition && item.stitch) item.value = item.stitch;
  return item;
}

function photoOfAnswer({ data, missiondata, type, multiIndex = 0 }: PhotoSource, name?: string): PhotoItem | null {
  const answer = data as Answer | null | undefined;
  const isOfType = !type || !answer?.fieldType || answer.fieldType === type;
  if (isPhotoReference(answer?.value) && isOfType) {
    return { value: answer?.value, comments: answer?.comments, ...notesOf(answer), annotations: annotationsOf(answer) };
  }
  if (!isPhotoReference(data)) return null;
  if (type !== FormFieldType.multiphotos) return { value: data };
  const extraData = (missiondata?.[name ?? ''] as Answer | undefined)?.extraData as Answer[] | undefined;
  const extra = extraData?.[multiIndex];
  return { value: data, ...notesOf(extra), annotations: extra ? annotationsOf(extra) : [], isMulti: true };
}

const notesOf = (answer: Answer | null | undefined) => ({
  tags: answer?.tags ?? null,
  flagged: answer?.flagged ?? null,
  stitch: answer?.stitch ?? null,
  editBy: answer?.editBy ?? null,
  editWidth: answer?.editWidth ?? null,
  editHeight: answer?.editHeight ?? null,
  drawings: storedNotes(answer).drawings ?? null,
});

const annotationsOf = (answer: Answer | null | undefined) => storedNotes(answer).annotations;

function pictureOfForm(field: FormField, name: string | undefined, multiIndex = -1): PhotoItem | null {
  const carousel = field.imagesCarousel ?? [];
  const picture = multiIndex >= 0 && carousel.length ? carousel[multiIndex] : field.image?._downloadURL;
  return picture ? { name, title: field.title, value: picture, isImage: true } : null;
}
