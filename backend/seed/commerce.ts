/** What customers can buy during a call: goods of the stores, some in several sizes, and live shows that sell them. */
import type { CommerceProduct, Sku } from '@contract/commerce';
import type { Seed, SeedContext } from '../backend';
import { COMMERCE_PRODUCTS } from '../features/commerce/catalogue';
import { fileAddress } from '../media/addresses';
import { drawingName } from './drawings/drawing-names';
import { organisationOf } from './organisation';
import { productsOf } from './products';
import { daysFrom } from './times';

const PRODUCTS = 80;
/**
 * Maps each value to a factor on the base price. The order of the keys counts: the first value has
 * the factor 1, so the first sku keeps the plain price.
 */
type Choice = [name: string, values: Record<string, number>];
/** The variants of a product, by its drawing, with their prices in relation to the first one. */
const CHOICES: Partial<Record<string, Choice[]>> = {
  cushion: [['Size', { '45 × 45 cm': 1, '60 × 60 cm': 1.4, '40 × 80 cm': 1.5 }]],
  mug: [['Size', { '350 ml': 1, '500 ml': 1.25 }]],
  candle: [['Size', { Small: 1, Medium: 1.5, Large: 2 }]],
  plant: [['Pot', { 'Clay pot': 1, 'Glazed pot': 1.3 }]],
  lamp: [
    ['Size', { Small: 1, Large: 1.5 }],
    ['Shade', { Cotton: 1, Linen: 1.1, Paper: 0.9, Silk: 1.6 }],
  ],
};
/**
 * Days from today, negative for past shows. The position goes into the id, title and products of a
 * show, so a number put in the middle changes those after it.
 */
const SHOWS = [-60, -45, -30, -14, -3, 2, 9, 16];
const TITLES = ['Gifts under €30', 'A table for friends', 'Light for long evenings', 'Small kitchens'];

export const seed: Seed = (context) => {
  const { tenant, id, today } = context;
  if (tenant.edition !== 'tolvarin') return {};
  const products = catalogueOf(context);
  const { companyGroupId } = organisationOf(context);
  const access = { groups: { r: [companyGroupId], w: [] }, creator: null };
  return {
    [COMMERCE_PRODUCTS]: products,
    liveshoppings: SHOWS.map((days, number) => {
      // Show 2 takes the products 10, 13 and 16. The steps of 3 keep the three different, and the
      // remainder keeps the index inside the list.
      const shown = [0, 1, 2].map((at) => products[(number * 5 + at * 3) % products.length]!);
      return {
        _id: id('liveshopping', number),
        title: TITLES[number % TITLES.length],
        description: 'Our favourites of the season, shown live. Ask whatever you want to know.',
        date: daysFrom(today, days, 18),
        language: 'en',
        enableChat: true,
        image: shown[0]!.image?._downloadURL,
        products: shown.map(({ _id, title, image, price }) => ({ _id, title, image, price })),
        _acl: access,
        _ect: daysFrom(today, days - 20),
      };
    }),
  };
};

function catalogueOf({ tenant, scale, id }: SeedContext): CommerceProduct[] {
  const goods = productsOf(tenant);
  // A scale below 1 does not shrink the list: 0.5 still gives 80 products, while 2 gives 160.
  const count = Math.round(PRODUCTS * Math.max(scale, 1));
  return Array.from({ length: count }, (_, number) => {
    // Goods for the home come first, since they have sizes.
    const { kind, good } = goods[goods.length - 1 - (number % goods.length)]!;
    const [title, shape, colour, price, line] = good;
    // Goods are used again once the list runs out. With 30 goods, product 65 takes the good at
    // index 24 in round 2 and is called "no. 3".
    const round = Math.floor(number / goods.length);
    const url = fileAddress(tenant._id, `${drawingName('product', shape, colour)}.jpg`);
    const name = round ? `${title} no. ${round + 1}` : title;
    const choices = CHOICES[shape] ?? [];
    // Without choices there is still one sku, with no variant values, so skus[0] below exists. Ids
    // leave room for ten skus per product: a lamp as product 3 has 40030 to 40037. Prices here are
    // in cents, but the product's own price is in euros.
    const skus = combinations(choices).map(([values, factor], at): Sku => ({
      id: String(40_000 + number * 10 + at),
      name,
      sale_price: Math.round(price * factor * 100),
      currency: 'EUR',
      albums: [{ media: [{ url }] }],
      variant_values: values,
    }));
    return {
      _id: id('commerce', number),
      title: name,
      description: line,
      image: { _downloadURL: url },
      tags: [kind],
      skus,
      price: skus[0]!.sale_price / 100,
      variants: choices.map(([choice, values]) => ({
        id: choice.toLowerCase(),
        name: choice,
        values: Object.keys(values).map((value) => ({ name: value })),
      })),
    };
  });
}

function combinations(choices: Choice[]): [Sku['variant_values'], number][] {
  // Starts from one empty combination with factor 1 and multiplies it by each choice, the last
  // choice changing fastest. A lamp gets 2 × 4 = 8 results, from Small and Cotton at 1 to Large
  // and Silk at 1.5 × 1.6 = 2.4.
  return choices.reduce<[Sku['variant_values'], number][]>(
    (known, [variant, values]) =>
      known.flatMap(([chosen, factor]) =>
        Object.entries(values).map(([value, more]): [Sku['variant_values'], number] => [
          [...chosen, { variant, value }],
          factor * more,
        ]),
      ),
    [[[], 1]],
  );
}
