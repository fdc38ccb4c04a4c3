/** The files that a form shows, so that they can be kept for work without a network. */
import { extractLinks } from '@design-system/foundation/helpers/links';
import { isImageFile, mediaKindOf } from '@design-system/foundation/helpers/file-types';
import { compactList } from '@design-system/foundation/helpers/objects';

interface StoredFile {
  _downloadURL?: string | null;
}

interface Picture {
  image?: StoredFile | string | null;
}

/** The members of a field that lead to files. */
export interface FieldWithFiles {
  type?: string;
  value?: string | null;
  description?: string | null;
  explanation?: string | null;
  explanationDocument?: StoredFile | null;
  instructionsDocument?: StoredFile | null;
  document?: StoredFile | null;
  image?: StoredFile | null;
  imagesCarousel?: string[] | null;
  images?: StoredFile[] | null;
  /** May be columns of tiles to connect, each tile a text or the address of a picture. */
  values?: ({ file?: string | null } | Picture | string[])[] | null;
  scratchValues?: Picture[] | null;
  complexImageCollectionValues?: (Picture | Picture[])[] | null;
  videoData?: StoredFile | string | null;
  subtitles?: StoredFile[] | null;
}

const BY_TYPE: Record<string, (field: FieldWithFiles) => unknown[]> = {
  connect: ({ values }) =>
    listOf(values)
      .flat()
      .filter((tile) => typeof tile === 'string' && isImageFile(tile)),
  document: ({ document }) => [document?._downloadURL],
  image: ({ imagesCarousel }) => imagesCarousel ?? [],
  imagecollection: ({ values, complexImageCollectionValues: older }) =>
    picturesOf(listOf(values).length ? (values as Picture[]) : older?.flat()),
  imagetagging: ({ image }) => [image?._downloadURL],
  information: ({ value, description }) => mediaIn(value || description),
  scratch: ({ scratchValues }) => picturesOf(scratchValues),
  selectimage: ({ values, images }) => [
    ...picturesOf(listOf(values) as Picture[]),
    ...listOf(values).map((entry) => (entry as { file?: string } | null)?.file),
    ...addressesOf(images),
  ],
  swipecards: ({ images }) => addressesOf(images),
  videoplayer: ({ videoData, subtitles }) => [
    (videoData as StoredFile | null)?._downloadURL ?? videoData,
    ...addressesOf(subtitles),
  ],
};

/** Every address once, in the order of the fields. */
export function filesOfForm(slides: readonly { items?: FieldWithFiles[] | null }[] | null | undefined): string[] {
  const fields = (slides ?? []).flatMap((slide) => slide?.items ?? []);
  const found = fields.flatMap((field) => [
    ...(BY_TYPE[field.type ?? '']?.(field) ?? []),
    field.explanationDocument?._downloadURL,
    field.instructionsDocument?._downloadURL,
    ...mediaIn(field.description),
    ...mediaIn(field.explanation),
  ]);
  return [...new Set(compactList(found).filter((address): address is string => typeof address === 'string'))];
}

const listOf = <T>(value: T[] | null | undefined): T[] => (Array.isArray(value) ? value : []);
const addressesOf = (files: StoredFile[] | null | undefined): unknown[] => listOf(files).map((file) => file?._downloadURL);

const picturesOf = (entries: Picture[] | null | undefined): unknown[] =>
  listOf(entries).map((entry) => (entry?.image as StoredFile | null)?._downloadURL ?? entry?.image);

/** The pictures and videos in a text with markup. */
const mediaIn = (markup: unknown): string[] =>
  typeof markup !== 'string'
    ? []
    : extractLinks(markup)
        .links.map((address) => address.replaceAll('&amp;', '&'))
        .filter((address) => ['image', 'video'].includes(mediaKindOf(address) ?? ''));
