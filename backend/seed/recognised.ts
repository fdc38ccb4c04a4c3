/** Sets of products that the phone's camera recognises. Two are ready, one was never generated. */
import type { Seed } from '../backend';
import { fileAddress } from '../media/addresses';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { productsOf } from './products';
import { daysAgo } from './times';

/** The files of a set name each product by the key and its number: "coffee-0". */
const SETS = [
  { key: 'coffee', name: 'Coffee and tea', mode: 'image', kind: 'Coffee and tea', count: 6, isReady: true },
  { key: 'table', name: 'For the table', mode: 'object', kind: 'Table', count: 3, isReady: true },
  { key: 'pantry', name: 'Pantry', mode: 'image', kind: 'Pantry', count: 2, isReady: false },
] as const;

/** The number of the film "The full shelf" among the documents. */
const FILM = 8;

/**
 * The keys must be those of SETS: a set without an entry would show the word undefined in its
 * info. The texts go into the page as markup.
 */
const HOW: Record<string, string> = {
  coffee: 'Stands at eye level, its name to the front. <strong>Best before</strong> is printed on the bottom.',
  table: 'Dust it every morning. Never more than <strong>two</strong> on top of each other.',
  pantry: 'The oldest stand in front.',
};

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  // Tenants of another edition get no sets at all.
  if (tenant.edition !== 'tolvarin') return {};
  const { companyGroupId, officeGroupId, signIns } = organisationOf(context);
  const access = { _acl: { groups: { r: [companyGroupId], w: [officeGroupId] }, creator: signIns.admin._id } };
  // The number is fixed before the filter by kind, because it must be the position among all
  // products. Only then does id('product', number) below meet the id that the products' seed
  // gives.
  const products = productsOf(tenant).map((product, number) => ({ ...product, number }));
  // A set that is not ready lacks wtoUrl but still has its models. These count from 0 within their
  // set, so coffee runs from coffee-0 to coffee-5 at most; a kind with fewer goods than count
  // simply yields fewer.
  return {
    arexperience: SETS.map(({ key, name, mode, isReady }, at) => ({
      _id: id('experience', key),
      name,
      mode,
      ...access,
      _ect: daysAgo(today, 60 - at, 10),
      tcId: `demo-${key}`,
      ...(isReady && { wtoUrl: fileAddress(tenant._id, `demo-ar-${key}.json`) }),
    })),
    armodel: SETS.flatMap(({ key, mode, kind, count }) =>
      products
        .filter((product) => product.kind === kind)
        .slice(0, count)
        .map(({ number, good: [, shape, colour, , line] }, at) => {
          // Built from the same parts as the picture in the products' seed, so the model shows the
          // very drawing of its product.
          const photo = fileAddress(tenant._id, `${drawingName('product', shape, colour)}.jpg`);
          // Used for sets in object mode, here the table, whose models carry two photos in a list.
          // The others carry a single photo.
          const other = fileAddress(tenant._id, `${drawingName('spotlight', colour, shape)}.jpg`);
          return {
            _id: `${key}-${at}`,
            experienceRef: id('experience', key),
            productRef: id('product', number),
            ...(mode === 'object' ? { photos: [photo, other] } : { photo }),
            targetId: `demo-${key}-${at}`,
            info: `<p>${line}</p><p>${HOW[key]}</p>`,
            documentRef: id('document', FILM),
            ...access,
            _ect: daysAgo(today, 59, 11 + at),
          };
        }),
    ),
  };
};
