/** Catalogues and their products. */
import type { DemoTenant, Seed } from '../backend';
import { fileAddress } from '../media/addresses';
import { Dice } from './dice';
import { drawingName } from './drawings/drawing-names';
import { goodsOf } from './goods/goods';
import { organisationOf } from './organisation';
import { daysFrom } from './times';

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  const { companyGroupId } = organisationOf(context);
  // Catalogues and products share this: the company group reads, and no group writes.
  const access = { group: [companyGroupId], _acl: { groups: { r: [companyGroupId], w: [] }, creator: null } };
  return {
    catalogs: Object.keys(goodsOf(tenant.edition)).map((title) => ({
      _id: id('catalog', title),
      title,
      ...access,
      _ect: daysFrom(today, -700),
    })),
    products: productsOf(tenant).map(({ catalog, kind, reference, good: [title, shape, colour, price, line] }, number) => {
      // The seed is the domain and the title, so adding a product leaves the rolls of the others
      // alone. The rolls below run in a fixed order (step, stock, tag, age); one put in between
      // changes those after it.
      const dice = new Dice(`${tenant.domain}/${title}`);
      // The id counts the position in productsOf. The recognised sets build their productRef from
      // the same position, so both must number the unfiltered list.
      return {
        _id: id('product', number),
        title,
        reference,
        price,
        step: dice.roll() < 0.15 ? 6 : 1,
        outofstock: dice.roll() < 0.06,
        image: {
          _downloadURL: fileAddress(tenant._id, `${drawingName('product', shape, colour)}.jpg`),
          _filename: `${title}.jpg`,
        },
        color: `#${colour}`,
        shortdescription: line,
        description: `<p>${line.replaceAll('&', '&amp;')}</p>`,
        tags: [kind, ...(dice.roll() < 0.2 ? ['new'] : []), ...(kind === 'Fresh' ? ['weighted'] : [])],
        catalogRef: id('catalog', catalog),
        ...access,
        _ect: daysFrom(today, -Math.round(dice.between(5, 600))),
      };
    }),
  };
};

/** All products of a tenant, each with the code that is printed on it. */
export const productsOf = ({ edition }: DemoTenant) =>
  Object.entries(goodsOf(edition))
    .flatMap(([catalog, kinds]) => Object.entries(kinds).flatMap(([kind, rows]) => rows.map((good) => ({ catalog, kind, good }))))
    .map((product, number) => ({ ...product, reference: barcode(edition === 'tolvarin' ? 376012300 : 501234500, number) }));

/** A code of thirteen digits, of which the last one is the check digit. */
function barcode(maker: number, number: number): string {
  // Nine digits of the maker and three of the number make twelve. This holds up to number 999; a
  // larger one would make the code too long.
  const digits = `${maker}${String(number).padStart(3, '0')}`;
  // Digits weigh 1 and 3 in turn from the left. 376012300 with number 1 gives 376012300001 and the
  // sum 43, so the check digit is 7.
  const sum = [...digits].reduce((total, digit, at) => total + Number(digit) * (at % 2 ? 3 : 1), 0);
  // The outer remainder turns 10 into 0 where the sum is already a multiple of ten, as with 40.
  return `${digits}${(10 - (sum % 10)) % 10}`;
}
