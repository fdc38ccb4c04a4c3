/*
 * Checks the arithmetic of the basket with one product sold singly and one sold in steps of six.
 * Each basket is compared as a whole, and its stored sums must match those computed anew from its
 * quantities.
 */
import {
  type Product,
  productIdsOf,
  productWithCode,
  soldQuantity,
  sumsOf,
  withProduct,
  withQuantity,
  withoutProduct,
} from './basket';

const jar: Product = { _id: 'jar', price: 4 };
/**
 * One step costs 9. Two crates count as 2 in the total but are paid as six.
 */
const crate: Product = { _id: 'crate', price: 1.5, step: 6 };
const products = new Map([jar, crate].map((product) => [product._id, product]));

it.each([
  ['one more of a product', withProduct(null, jar, products), { jar: 1, total: 1, price: 4 }],
  ['a whole step at once', withProduct({ jar: 1 }, crate, products), { jar: 1, crate: 6, total: 7, price: 13 }],
  ['less than a step, which is paid whole', withQuantity({}, crate, 2, products), { crate: 2, total: 2, price: 9 }],
  ['none of a product, which stays', withQuantity({ jar: 3 }, jar, 0, products), { jar: 0, total: 0, price: 0 }],
  ['a product that nobody knows', withProduct({ other: 2 }, jar, products), { other: 2, jar: 1, total: 3, price: 4 }],
  ['nothing of what was taken out', withoutProduct({ jar: 1, crate: 6 }, 'jar', products), { crate: 6, total: 6, price: 9 }],
])('a basket holds %s', (_, basket, expected) => {
  expect(basket).toEqual(expected);
  expect(sumsOf(basket, products)).toEqual({ total: basket['total'], price: basket['price'] });
  expect(productIdsOf(basket)).not.toContain('total');
});

// None of the old price of 10 belongs to a known product, so it is carried over: 10 + 4 = 14.
it('keeps what was paid for products that are not known without a network', () =>
  expect(withProduct({ other: 2, total: 2, price: 10 }, jar, products)).toEqual({ other: 2, jar: 1, total: 3, price: 14 }));

// A leading zero may be missing or added between 12 and 13 digits, but no other digit, and short
// codes are not padded.
it.each([
  ['0071234500000', '0071234500000'],
  ['0071234500000', '071234500000'],
  ['071234500000', '0071234500000'],
  ['3760123456789', '760123456789', false],
  ['02', '2', false],
])('the product %s is found by %s', (reference, scanned, isFound = true) => {
  // Each product gets a map of its own, so a match by `reference` cannot hide a failing one by
  // `extraReferences`.
  const own = { _id: 'own', reference };
  const others = { _id: 'others', extraReferences: [reference] };
  expect([own, others].map((product) => !!productWithCode(new Map([[product._id, product]]), scanned))).toEqual([
    isFound,
    isFound,
  ]);
});

it('shows a quantity below the step as one step', () =>
  expect([0, 2, 12].map((n) => soldQuantity(n, crate))).toEqual([0, 6, 12]));
