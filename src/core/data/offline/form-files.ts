/** The files that a form shows, so that they can be kept for work without a network. */
import { getSlideFields } from '@helpers/conditions/field-value';
import { extractLinks } from '@helpers/links';
import { isImageFile, mediaKindOf } from '@helpers/file-types';
import { compactList } from '@helpers/objects';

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
  url?: string | null;
  podcast?: string | null;
}

/** A wiki article as the device has it. */
export interface Article {
  _id: string;
  description?: string | null;
  document?: StoredFile | null;
  imageData?: string | null;
  videoData?: StoredFile | string | null;
}

export interface Form {
  slides?: readonly { items?: object[] | null }[] | null;
}

const BY_TYPE: Record<string, (field: FieldWithFiles) => unknown[]> = {
  connect: ({ values }) =>
    listOf(values)
      .flat()
      .filter((tile) => typeof tile === 'string' && isImageFile(tile)),
  document: ({ document }) => [document?._downloadURL],
  image: ({ image, imagesCarousel }) => [image?._downloadURL, ...(imagesCarousel ?? [])],
  imagecollection: ({ values, complexImageCollectionValues: older }) =>
    picturesOf(listOf(values).length ? (values as Picture[]) : older?.flat()),
  imagetagging: ({ image }) => [image?._downloadURL],
  information: ({ value, description }) => mediaIn(value || description),
  podcast: ({ url, podcast }) => [url ?? podcast],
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

/** The files of lessons and other forms, and those of the wiki articles that they show. */
export const filesOfForms = (forms: readonly Form[], articles: readonly Article[]): string[] => {
  const ids = new Set(articleIdsIn(forms));
  return filesOfForm([...forms.flatMap(({ slides }) => slides ?? []), ...articles.filter(({ _id }) => ids.has(_id)).map(asPage)]);
};

/** The files of an article itself. */
export const filesOfArticle = (article: Article): string[] => filesOfForm([asPage(article)]);

/** The ids of the wiki articles that forms show, in a field itself or through its document. */
export const articleIdsIn = (forms: readonly Form[]): string[] => [
  ...new Set(
    forms
      .flatMap(({ slides }) => getSlideFields<{ wikiRef?: string; document?: { wikiRef?: string } | null }>(slides))
      .flatMap(({ wikiRef, document }) => wikiRef ?? document?.wikiRef ?? []),
  ),
];

/** Gives an article the shape of a form, so that its files are found in the same way. */
const asPage = ({ description, document, imageData, videoData }: Article): { items: FieldWithFiles[] } => ({
  items: [
    { type: 'information', value: description },
    { type: 'document', document },
    { type: 'image', imagesCarousel: imageData ? [imageData] : [] },
    { type: 'videoplayer', videoData },
  ],
});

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
