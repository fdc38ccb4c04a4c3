/** Stands in for a library of photos: it has the drawings of the demo data, in other colours. */
import type { OutsidePhoto } from '@contract/outside';
import { notFound } from '../../http/errors';
import { fileAddress } from '../../media/addresses';
import { type DrawingKind, drawingName } from '../../seed/drawings/drawing-names';

/**
 * Crossed with the six colours below, these give 36 photos. A search looks only at these words and
 * the name of the colour.
 */
const SUBJECTS: Partial<Record<DrawingKind, string>> = {
  storefront: 'A shop in the street',
  shelf: 'Goods on a shelf',
  display: 'A decorated shop window',
  team: 'Three colleagues of a team',
  delivery: 'Boxes of a delivery',
  spotlight: 'One product in the light',
};
const COLOURS = { blue: '276ef1', green: '3aa76d', orange: 'fcae49', pink: 'fc459e', red: 'd9574a', violet: '7577ff' };
/**
 * Matched to the colours by position: orange, the third, gets the mug. Each colour needs an entry
 * here, since the `!` below hides a gap from the compiler.
 */
const SPOTLIT = ['lamp', 'plant', 'mug', 'book', 'candle', 'basket'];

interface Photo {
  name: string;
  title: string;
}

const PHOTOS: Photo[] = Object.entries(COLOURS).flatMap(([colour, value], at) =>
  Object.entries(SUBJECTS).map(([kind, title]) => ({
    name: drawingName(kind as DrawingKind, value, kind === 'spotlight' ? SPOTLIT[at]! : `stock${at}`),
    title: `${title}, ${colour}`,
  })),
);

function shown({ name, title }: Photo, tenantId: string): OutsidePhoto {
  const full = fileAddress(tenantId, `${name}.jpg`);
  // An address without "/upload/" stays as it is, so the thumbnail is then the full picture.
  const thumb = full.replace('/upload/', '/upload/c_fill,h_200,w_200/');
  return { id: name, description: title, urls: { raw: `${full}?fm=jpg`, full, thumb } };
}

export function listPhotos(
  tenantId: string,
  search: string,
  page: number,
  size: number,
): { total: number; results: OutsidePhoto[] } {
  // A blank search leaves no words, and `every` holds for an empty list, so it finds all photos.
  const words = search.toLowerCase().split(/\s+/).filter(Boolean);
  const found = PHOTOS.filter(({ title }) => words.every((word) => title.toLowerCase().includes(word)));
  // Pages count from 1: page 2 of size 10 takes the matches at 10 to 19. A page past the end is
  // empty, while the total still counts every match.
  const results = found.slice((page - 1) * size, page * size).map((photo) => shown(photo, tenantId));
  return { total: found.length, results };
}

export function photoOf(tenantId: string, id: string): OutsidePhoto {
  const photo = PHOTOS.find(({ name }) => name === id);
  if (!photo) throw notFound('There is no such photo');
  return shown(photo, tenantId);
}
